#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Core.h"
#include "Engine/Container/Container.h"

namespace Core {

enum class SetupID {
    Localization,
    Consent,
    Profile,
    GDPR,
    Analytics,
    Session,
    Facebook,
    ABTest,
    Saviour,
    History,
    Manifest,
    Feature,
    AdvertProvider,
    Inventory,
    Billing,
    Audio,
    World,
    ExtendContent,
    Attribution,
    AppAnalytics,
    ReturnUser,
    Fonts,
    Items,
    Lives,
    LevelTracker,
    Advert,
    Tutorial
};

enum class SetupStatus { Waiting, Loading, Failure, Success };

/// A service that needs time at the start. Its description says what it grants and what must be granted before:
///
///     is.Marked(SetupAttribute{.Grant = {SetupID::Lives}, .Dependency = {SetupID::Profile}});
class ISetupable {
public:
    virtual ~ISetupable() = default;
    virtual Task<bool> Setup() = 0;  ///< true for success
};

struct SetupAttribute {
    std::vector<SetupID> Grant;
    std::vector<SetupID> Dependency;
};

class SetupEvent final : public Event {
public:
    static constexpr std::string_view SUCCESS = "SetupEvent.SUCCESS";
    static constexpr std::string_view FAILURE = "SetupEvent.FAILURE";
    SetupEvent(std::string_view type, std::vector<SetupID> setupIDs) : Event(type), SetupIDs(std::move(setupIDs)) {}
    const std::vector<SetupID> SetupIDs;
};

/// What the start waits for.
struct RequiredSetup {
    std::vector<SetupID> ids{SetupID::Localization, SetupID::Profile, SetupID::GDPR};
};

class ISetupManager {
public:
    virtual ~ISetupManager() = default;

    /// Starts the services, and ends when all of these are granted.
    virtual Task<> Setup(std::vector<SetupID> ids, IScope* scope) = 0;
    virtual bool IsReady(SetupID id) const = 0;
    virtual bool IsReady(const std::vector<SetupID>& ids) const = 0;
    virtual float Progress(const std::vector<SetupID>& ids) const = 0;

    /// For a service of a later scene; those of the project are found by themselves.
    virtual void Register(ISetupable& setupable) = 0;

    /// Names of the services that failed and keep these from being granted, by themselves or through the needs of
    /// others.
    virtual std::vector<std::string> Failures(const std::vector<SetupID>& ids) const = 0;

    /// Another try for all that failed.
    virtual void Retry() = 0;
};

/// Starts every service as soon as what it needs is granted.
class SetupManager final : public Object, public ISetupManager {
    DESCRIBED(SetupManager)
public:
    Task<> Setup(std::vector<SetupID> ids, IScope* scope) override;
    bool IsReady(SetupID id) const override;
    bool IsReady(const std::vector<SetupID>& ids) const override;
    float Progress(const std::vector<SetupID>& ids) const override;
    void Register(ISetupable& setupable) override;
    std::vector<std::string> Failures(const std::vector<SetupID>& ids) const override;
    void Retry() override;

private:
    struct Entry {
        ISetupable* setupable;
        std::weak_ptr<Object> life;  // a service of a scene goes with it
        std::string name;
        SetupAttribute attribute;
        SetupStatus status = SetupStatus::Waiting;
    };
    std::vector<SetupID> Grantable(std::vector<SetupID> ids) const;
    void StartAll();
    Task<> Start(size_t number);

    Container* _container = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::vector<Entry> _services;
    IScope* _scope = nullptr;
    bool _isInitialized = false;
};

}  // namespace Core
