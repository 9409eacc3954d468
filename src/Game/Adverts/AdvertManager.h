#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Game/Adverts/AdvertPlacement.h"
#include "Game/Adverts/AdvertRepository.h"

namespace Game {

/// Whether a placement can show an advert now.
class RequirementPlacementReady final : public Requirement<bool> {
    DESCRIBED(RequirementPlacementReady)
public:
    std::string Placement;
};

/// Finds placements by ID. Each game state registers its own.
class AdvertManager final : public Object, public IAdvertManager {
    DESCRIBED(AdvertManager)
public:
    /// Adds a placement. Returns false if its ID is already taken. The caller must also call `Begin`, and `End` before
    /// `Unregister`.
    bool Register(std::shared_ptr<AdvertPlacement> placement);
    void Unregister(const AdvertPlacement& placement);

    bool IsReady(const std::string& placement) const override;
    bool Offer(const std::string& placement) override;
    void RecordOffer(const std::string& placement) override;
    Handle KeepOffer(const std::string& placement) override;
    Task<AdvertResult> Watch(std::string placement) override;

    AdvertPlacement* Find(const std::string& placement) const;
    const std::vector<std::shared_ptr<AdvertPlacement>>& Placements() const { return _placements; }

    /// Creates a placement that is not part of the configuration. Returns null if adverts are disabled.
    std::shared_ptr<AdvertPlacement> Make(const AdvertPlacementConfig& placement) const;

private:
    void AnswerConditions(RequirementChecker* checker);
    void OnSetup(const SetupEvent& event);
    Task<> TrackWhenReady() const;

    std::vector<std::shared_ptr<AdvertPlacement>> _placements;
    Container* _container = nullptr;
    AdvertRepository* _repository = nullptr;
    IAdvertNetwork* _network = nullptr;
    AdvertTracker* _tracker = nullptr;
};

}  // namespace Game
