#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Game/Adverts/AdvertPlacement.h"
#include "Game/Adverts/AdvertRepository.h"

namespace Game {

/// Whether a placement could play an advert now.
class RequirementPlacementReady final : public Requirement<bool> {
    DESCRIBED(RequirementPlacementReady)
public:
    std::string Placement;
};

/// Knows all placements by their names. Every state of the game brings new ones, and so may a feature.
class AdvertManager final : public Object, public IAdvertManager {
    DESCRIBED(AdvertManager)
public:
    /// Of two with one ID the first counts. Whoever brings one begins it, and ends it when he takes it back.
    bool Register(std::shared_ptr<AdvertPlacement> placement);
    void Unregister(const AdvertPlacement& placement);

    bool IsReady(const std::string& placement) const override;
    void Display(const std::string& placement) override;
    bool Offer(const std::string& placement) override;
    Task<AdvertResult> Watch(std::string placement) override;

    AdvertPlacement* Find(const std::string& placement) const;
    const std::vector<std::shared_ptr<AdvertPlacement>>& Placements() const { return _placements; }

    /// One that isn't in the configuration; null when there are no adverts at all.
    std::shared_ptr<AdvertPlacement> Make(const AdvertPlacementConfig& placement) const;

private:
    void AnswerConditions(RequirementChecker* checker);
    void OnSetup(const SetupEvent& event);
    Task<> TellWhenReady() const;

    std::vector<std::shared_ptr<AdvertPlacement>> _placements;
    Container* _container = nullptr;
    AdvertRepository* _repository = nullptr;
    IAdvertNetwork* _network = nullptr;
    AdvertTracker* _tracker = nullptr;
};

}  // namespace Game
