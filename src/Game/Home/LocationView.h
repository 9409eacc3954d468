#pragma once

#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Motion/Character.h"
#include "Game/Home/LocationLayout.h"
#include "Game/Home/Locations.h"

namespace Game {

/// What is built in one step. Before, its print on the ground shows what it will be, and while it is being built colour
/// rises over the print.
class LocationStepView final : public Component {
    DESCRIBED(LocationStepView)
public:
    void Initialize(std::shared_ptr<const LocationLayout> layout, const LocationStep& step);

    /// A picture in its three looks.
    void Add(const LocationPicture& picture, SpriteRenderer& print, SpriteRenderer& thing);

    void SetState(LocationStepState state);
    void SetProgress(float progress);

    /// It is finished, and jumps for joy.
    Task<> PlayNextAnimation();

    /// It is the next one to be built.
    Task<> PlayStartAnimation();

private:
    struct Part {
        const LocationPicture* picture;
        Link<SpriteRenderer> print;
        Link<SpriteRenderer> thing;
        std::shared_ptr<const Sprite> built;
    };
    void Show(float progress);

    std::shared_ptr<const LocationLayout> _layout;
    const LocationStep* _step = nullptr;
    std::vector<Part> _parts;
    float _progress = 0;
};

/// A place of the street, put together as its layout says.
class LocationView final : public Component {
    DESCRIBED(LocationView)
public:
    /// So many steps are built.
    void SetupLocation(int stepIndex);
    void SetupFinalLocationView() { SetupLocation(StepsCount()); }
    void SetupLockedLocationView();
    Task<> SetupUnlockedLocationView();

    void SetStepProgress(float progress);  ///< of the one that is being built
    Task<> ShowNextStep();

    /// The step that is being built; the last one when there is none.
    SceneObject* GetCurrentUpgradeTarget() const;

    void OnCreated() override;

private:
    int StepsCount() const { return static_cast<int>(_stepViews.size()); }
    void Build();
    void ShowGuests();
    void SetLocked(bool isLocked);

    /// Everybody cheers, one after another.
    Task<> PlayCharactersAnimations();

    /// In a finished place somebody is always glad about something.
    Task<> Live();

    struct Guest {
        const LocationCharacter* character;
        Link<Character> view;
        std::string_view Waiting() const { return view->Has("wait") ? "wait" : "idle"; }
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
