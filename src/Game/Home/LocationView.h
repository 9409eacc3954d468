#pragma once

#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Motion/Character.h"
#include "Game/Home/LocationLayout.h"
#include "Game/Home/Locations.h"

namespace Game {

/// The pictures of one building step. Beforehand, their print on the ground shows what will be built. During the step,
/// colour rises over the print.
class LocationStepView final : public Component {
    DESCRIBED(LocationStepView)
public:
    void Initialize(std::shared_ptr<const LocationLayout> layout, const LocationStep& step);

    /// Adds a picture, with the renderers for its print on the ground and for the object itself.
    void Add(const LocationPicture& picture, SpriteRenderer& print, SpriteRenderer& object);

    void SetState(LocationStepState state);
    void SetProgress(float progress);

    /// Shows the step as finished, with a jumping animation.
    Task<> PlayNextAnimation();

    /// Fades in the print of the step, as the next one to be built.
    Task<> PlayStartAnimation();

private:
    struct Part {
        const LocationPicture* Picture;
        Link<SpriteRenderer> Print;
        Link<SpriteRenderer> Object;
        std::shared_ptr<const Sprite> Built;
    };
    void Show(float progress);

    std::shared_ptr<const LocationLayout> _layout;
    const LocationStep* _step = nullptr;
    std::vector<Part> _parts;
    float _progress = 0;
};

/// A location of the street, created from its layout.
class LocationView final : public Component {
    DESCRIBED(LocationView)
public:
    /// Shows the location with this number of finished steps.
    void SetupLocation(int stepIndex);
    void SetupFinalLocationView() { SetupLocation(StepsCount()); }
    void SetupLockedLocationView();
    Task<> SetupUnlockedLocationView();

    void SetStepProgress(float progress);  ///< of the current step, from 0 to 1
    Task<> ShowNextStep();

    /// Returns the object of the current step; the first one if the location is locked, and null if all steps are
    /// finished.
    SceneObject* GetCurrentUpgradeTarget() const;

    void OnCreated() override;

private:
    int StepsCount() const { return static_cast<int>(_stepViews.size()); }
    void Build();
    void ShowGuests();
    void SetLocked(bool isLocked);

    /// Lets all visible guests cheer, one after another.
    Task<> PlayCharactersAnimations();

    /// Lets a random guest cheer every few seconds while the location is finished.
    Task<> CheerPeriodically();

    struct Guest {
        const LocationCharacter* Settings;
        Link<Character> View;
        std::string_view Waiting() const { return View->Has("wait") ? "wait" : "idle"; }
        void Cheer() const;
    };

    std::shared_ptr<const LocationLayout> _layout;
    Link<AnimatorAsync> _barrier;
    std::vector<Link<LocationStepView>> _stepViews;
    std::vector<std::pair<const LocationDetail*, Link<SceneObject>>> _details;
    std::vector<Guest> _guests;
    int _currentStepIndex = -1;
};

}  // namespace Game
