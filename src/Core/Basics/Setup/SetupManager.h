#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Diagnostics.h"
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

/// A service that is set up asynchronously at the start. Its description lists what it grants when it is ready, and
/// what must be granted before its setup starts:
///
///     is.Marked(SetupAttribute{.Grant = {SetupID::Lives}, .Dependency = {SetupID::Profile}});
class ISetupable {
public:
    virtual ~ISetupable() = default;
    virtual Task<bool> Setup() = 0;  ///< returns whether it succeeded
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

/// The IDs that must be granted before the game starts.
struct RequiredSetup {
    std::vector<SetupID> Ids{SetupID::Localization, SetupID::Profile, SetupID::GDPR};
};

class ISetupManager {
public:
    virtual ~ISetupManager() = default;

    /// Starts the setup of all services. Completes when all these IDs are granted.
    virtual Task<> Setup(std::vector<SetupID> ids, IScope* scope) = 0;
    virtual bool IsReady(SetupID id) const = 0;
    virtual bool IsReady(const std::vector<SetupID>& ids) const = 0;
    virtual float Progress(const std::vector<SetupID>& ids) const = 0;  ///< fraction of the IDs that are granted

    /// Adds a service of a scene that is loaded later. Services of the whole run are found automatically.
    virtual void Register(ISetupable& setupable) = 0;

    /// Returns the names of the failed services because of which these IDs are not granted, including failed
    /// dependencies.
    virtual std::vector<std::string> Failures(const std::vector<SetupID>& ids) const = 0;

    /// Starts the setup of all failed services again.
    virtual void Retry() = 0;
};

/// Starts the setup of each service as soon as its dependencies are granted.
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
        ISetupable* Setupable;
        std::weak_ptr<Object> Life;  // expires when the service is destroyed with its scene
        std::string Name;
        SetupAttribute Attribute;
        SetupStatus Status = SetupStatus::Waiting;
    };
    std::vector<SetupID> Grantable(std::vector<SetupID> ids) const;
    void StartAll();
    Task<> Start(size_t index);

    Container* _container = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::vector<Entry> _services;
    IScope* _scope = nullptr;
    bool _isInitialized = false;
};

}  // namespace Core
