#pragma once

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Game/Adverts/AdvertPlacement.h"

namespace Game {

/// Whether a placement could play an advert now.
class RequirementPlacementReady final : public Requirement<bool> {
    DESCRIBED(RequirementPlacementReady)
public:
    std::string Placement;
};

/// Holds the placements of the configuration that applies to this player. Every state of the game gets new ones.
class AdvertManager final : public Object, public IAdvertManager, public IDisposable, public ICheatProvider {
    DESCRIBED(AdvertManager)
public:
    /// Beside the profile while adverts are switched off from afar, for the next start of the network.
    static constexpr const char* DISABLED_KEY = "System.Advert.DISABLED";

    bool IsReady(const std::string& placement) const override;
    void Display(const std::string& placement) override;
    bool Offer(const std::string& placement) override;
    Task<AdvertResult> Watch(std::string placement) override;

    AdvertPlacement* Find(const std::string& placement) const;
    const std::vector<std::shared_ptr<AdvertPlacement>>& Placements() const { return _placements; }

    /// One that isn't in the configuration; null when there are no adverts at all.
    std::shared_ptr<AdvertPlacement> Make(const AdvertPlacementConfig& placement) const;

    void Dispose() override { End(); }
    std::vector<CheatList> Cheats() override;

private:
    void AnswerConditions(RequirementChecker* checker);
    void OnSetup(const SetupEvent& event);
    void OnRemoteConfigUpdate();
    bool IsEnabled() const;
    void Begin();
    void End();
    std::string Inspect(const AdvertConfig& config) const;
    void AddInspection(JsonTree& json, const Requirements& requirements) const;

    std::shared_ptr<const AdvertConfig> _config;  // null when none applies
    std::vector<std::shared_ptr<AdvertPlacement>> _placements;
    bool _isSwitchedOff = false;

    Container* _container = nullptr;
    AdvertSettings* _settings = nullptr;
    AdvertProvider* _provider = nullptr;
    AdvertTracker* _tracker = nullptr;
    AdvertJournal* _journal = nullptr;
    IAdvertNetwork* _network = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    RequirementChecker* _checker = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    IRemoteConfigRepository* _repository = nullptr;
};

}  // namespace Game
