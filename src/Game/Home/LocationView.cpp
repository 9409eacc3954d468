/*
 * Builds the scene of a location from its layout and shows how far it has been built. Build
 * creates the objects once and sorts them by depth; SetupLocation then gives each step its state
 * for a step index, where -1 means locked and the number of steps means finished. During building,
 * SetStepProgress raises the colour of the current step, and ShowNextStep completes it and opens
 * the next. Guests and details depend on the same index, so ShowGuests must follow its changes.
 */
#include "Game/Home/LocationView.h"

#include "Core/Basics/Random/Random.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"

namespace Game {

// ---- A step --------------------------------------------------------------------------------------------------------

DESCRIBE(LocationStepView) { is.A<Component>(); }

// `step` must belong to `layout`: only its address is kept, and the shared pointer keeps it alive.
// The object is placed at the step's target, because LocationView hands it out as the destination
// of the supplies.
void LocationStepView::Initialize(std::shared_ptr<const LocationLayout> layout, const LocationStep& step) {
    _layout = std::move(layout);
    _step = &step;
    GetTransform().SetLocalPosition(_layout->ToLocal(step.Target));
}

void LocationStepView::Add(const LocationPicture& picture, SpriteRenderer& print, SpriteRenderer& object) {
    object.Pivot = {0.5f, 0};  // so that it stays on the ground while it jumps
    _parts.push_back({&picture, &print, &object, {}});
}

// A closed step shows only its prints. One in progress shows the prints and the "-progress"
// pictures, which Show uncovers. A completed one shows only the finished pictures.
void LocationStepView::SetState(LocationStepState state) {
    const auto load = [&](const Part& part, const char* look) {
        return Current<Assets>().Load<const Sprite>(_layout->AddressOf(part.Picture->Sprite + look));
    };
    for (Part& part : _parts) {
        const bool isBuilt = state == LocationStepState::Completed;
        // Also loaded while in progress, because its size determines where the object stands.
        part.Built = state == LocationStepState::Close ? nullptr : load(part, "");
        part.Print->sprite = isBuilt ? nullptr : load(part, "-closed");
        part.Object->sprite = isBuilt ? part.Built : part.Built ? load(part, "-progress") : nullptr;
        if (!part.Built) continue;
        const Vector2 size = part.Built->size;
        // Bottom centre of the picture, to match the pivot set in Add: a picture of 300 x 400 at
        // (100, 200) stands at (250, 600).
        part.Object->GetTransform().SetLocalPosition(_layout->ToLocal(part.Picture->At + Vector2{size.x / 2, size.y}));
    }
    Show(state == LocationStepState::Completed ? 1 : 0);
}

void LocationStepView::Show(float progress) {
    _progress = progress;
    const float height = _step->FillAt(progress);
    for (const Part& part : _parts) {
        if (!part.Object->sprite) continue;
        const float lowest = part.Picture->At.y + part.Object->sprite->size.y;
        // Uncovers the part below the fill line, as y grows downwards in the layout. A picture
        // from y 1000 to 1400 with the line at 1300 is shown by a quarter. Finished pictures are
        // shown whole, whatever the line.
        part.Object->Shown = part.Object->sprite == part.Built ? 1 : (lowest - height) / part.Object->sprite->size.y;
    }
}

void LocationStepView::SetProgress(float progress) {
    KillTweens(*this);
    // Only growth is animated; a lower or equal value appears at once.
    if (progress <= _progress) return Show(progress);
    // Show updates `_progress` all the time, so a new value that interrupts the motion continues
    // from the height reached.
    Change<float>(*this, _progress, progress, 0.25f, [this](float between) { Show(between); });
}

Task<> LocationStepView::PlayNextAnimation() {
    // A rising colour that is still running would otherwise overwrite the progress of the
    // completed step.
    KillTweens(*this);
    SetState(LocationStepState::Completed);
    const Sequence jumps;
    for (const Part& part : _parts) {
        Transform& transform = part.Object->GetTransform();
        const Sequence jump;
        // Squashes the object, stretches it, and lets it spring back to its normal size.
        jump.Append(ScaleTo(transform, {1.06f, 0.92f}, 0.09f)).Append(ScaleTo(transform, {0.96f, 1.08f}, 0.12f));
        jump.Append(ScaleTo(transform, 1, 0.3f).Ease(Ease::OutBack));
        // The parts start one after another by their index: the third one after 0.12 s.
        jumps.Insert(0.06f * static_cast<float>(&part - _parts.data()), jump);
    }
    co_await jumps;
}

Task<> LocationStepView::PlayStartAnimation() {
    const Sequence all;
    for (const Part& part : _parts) {
        part.Print->SetAlpha(0.2f);
        all.Insert(0, FadeTo(*part.Print, 1, 0.5f));
    }
    co_await all;
}

// ---- Animated details ----------------------------------------------------------------------------------------------

namespace {

// Plays the curves of a detail in a loop around its rest position. It keeps a pointer into the
// layout, which must therefore outlive it.
class LocationDetailView final : public Component {
    DESCRIBED(LocationDetailView)
public:
    void Initialize(const LocationLayout& layout, const LocationDetail& detail) {
        _detail = &detail;
        _picture = Owner().Get<SpriteRenderer>();
        _picture->sprite = Current<Assets>().Load<const Sprite>(layout.AddressOf(detail.Sprite));
        // Converts pixels from the top left corner into a fraction from the bottom left one: (50,
        // 25) in a picture of 200 x 100 becomes (0.25, 0.75).
        _picture->Pivot = Vector2{0, 1} + detail.Pivot / _picture->sprite->size * Vector2{1, -1};
        _restPosition = layout.ToLocal(detail.At);
        GetTransform().SetLocalPosition(_restPosition);
        // A detail without a length stays a still picture. OnUpdate would otherwise take the
        // remainder of a division by zero.
        SetEnabled(detail.Length > 0);
    }
    void OnUpdate() override {
        const auto time = static_cast<float>(std::fmod(Current<Loop>().Time(), _detail->Length));
        Transform& transform = GetTransform();
        // The curves use the layout's downward y axis, so y changes its sign, and so does the
        // angle below.
        transform.SetLocalPosition(_restPosition + Vector2{_detail->X.At(time), -_detail->Y.At(time)} / PixelsPerUnit);
        transform.SetLocalRotation(-_detail->Angle.At(time));
        transform.SetLocalScale({_detail->ScaleX.At(time), _detail->ScaleY.At(time)});
        _picture->SetAlpha(_detail->Alpha.At(time));
    }

private:
    const LocationDetail* _detail = nullptr;
    SpriteRenderer* _picture = nullptr;
    Vector2 _restPosition;
};
DESCRIBE(LocationDetailView) { is.A<Component>(); }

}  // namespace

void LocationView::Guest::Cheer() const {
    View->Play("happy");
    View->Queue(Waiting());
}

// ---- The location --------------------------------------------------------------------------------------------------

DESCRIBE(LocationView) {
    is.A<Component>();
    is.Stored<&LocationView::_layout>("Layout");
    is.Stored<&LocationView::_barrier>("Barrier");
}

void LocationView::OnCreated() {
    Build();
    CheerPeriodically().Forget();
}

// Creates everything as children of this object. The objects are collected with their order and
// arranged at the end, so the order of creation matters only between equals.
void LocationView::Build() {
    if (!_layout) throw std::logic_error("The Layout of LocationView is missing: " + Owner().Path());
    std::vector<std::pair<float, SceneObject*>> sorted;
    const auto make = [&](const std::string& name, float order) -> SceneObject& {
        return *sorted.emplace_back(order, &GetScene().Create(name, &Owner())).second;
    };
    // The step views come first, because the pictures below are added to them by index.
    for (const LocationStep& step : _layout->Steps) {
        _stepViews.push_back(&make(step.Name, 0).Add<LocationStepView>());
        _stepViews.back()->Initialize(_layout, step);
    }
    for (const LocationPicture& picture : _layout->Sprites) {
        const auto order = static_cast<float>(picture.Order);
        // Order 12 gives 1.012, so prints keep their order among themselves. For orders from 1 to
        // 999 they fall between 1 and 2.
        const float printed = 1 + order / 1000;  // prints lie on the ground, behind all standing objects
        auto& print = make(picture.Sprite, picture.Step > 0 ? printed : order).Add<SpriteRenderer>();
        print.Pivot = {0, 1};
        print.GetTransform().SetLocalPosition(_layout->ToLocal(picture.At));
        if (picture.Step > 0) {
            auto& object = make(picture.Sprite, order).Add<SpriteRenderer>();
            // Steps are numbered from 1 in the layout, and 0 means none. The sprites of both
            // objects are left empty until SetState chooses them.
            _stepViews[picture.Step - 1]->Add(picture, print, object);
        } else {
            print.sprite = Current<Assets>().Load<const Sprite>(_layout->AddressOf(picture.Sprite));
        }
    }
    for (const LocationDetail& detail : _layout->Details) {
        SceneObject& object = make(detail.Sprite, static_cast<float>(detail.Order));
        object.Add<SpriteRenderer>();
        object.Add<LocationDetailView>().Initialize(*_layout, detail);
        _details.emplace_back(&detail, &object);
    }
    for (const LocationCharacter& character : _layout->Characters) {
        auto& view = make(character.Guest, static_cast<float>(character.Order)).Add<Character>();
        view.SetRig(Current<Assets>().Load<const Rig>("art/guests/" + character.Guest + "/rig"));
        view.GetTransform().SetLocalScale(character.Scale);
        // The layout gives the top left corner, but the guest is placed by its centre: a rig of
        // 200 x 400 at scale 0.5 moves from (100, 100) to (150, 200).
        view.GetTransform().SetLocalPosition(
            _layout->ToLocal(character.At + view.GetRig()->size / 2 * character.Scale));
        _guests.push_back({&character, &view});
        view.Play(_guests.back().Waiting());
    }
    // The sort is stable, so objects of equal order stay as they were created, and the result
    // doesn't change between runs.
    std::ranges::stable_sort(sorted, {}, &std::pair<float, SceneObject*>::first);
    for (size_t i = 0; i < sorted.size(); ++i) sorted[i].second->SetSiblingIndex(static_cast<int>(i));
}

void LocationView::SetupLocation(int stepIndex) {
    _currentStepIndex = stepIndex;
    // With 4 steps and index 2, steps 0 and 1 are completed, 2 is in progress and 3 is closed. An
    // index of -1 closes all of them.
    for (int step = 0; step < StepsCount(); ++step) {
        _stepViews[step]->SetState(step < stepIndex    ? LocationStepState::Completed
                                   : step == stepIndex ? LocationStepState::InProgress
                                                       : LocationStepState::Close);
    }
    SetLocked(false);
    ShowGuests();
}

/// Shows the guests and details of the steps built so far. Those of the celebration appear with the last step.
void LocationView::ShowGuests() {
    // The index of the current step equals the number of finished ones. A finished location counts
    // one more: with 5 steps this is 6, which also admits objects whose step is 6.
    const int built = _currentStepIndex < StepsCount() ? std::max(_currentStepIndex, 0) : StepsCount() + 1;
    for (const auto& [detail, object] : _details) object->SetActive(detail->Step <= built && built < detail->Until);
    for (const Guest& guest : _guests) guest.View->Owner().SetActive(guest.Settings->Step <= built);
}

void LocationView::SetLocked(bool isLocked) {
    if (!_barrier) return;
    _barrier->Owner().SetActive(isLocked);
    _barrier->SetBool("lock", isLocked);
}

void LocationView::SetupLockedLocationView() {
    SetupLocation(-1);
    SetLocked(true);
}

Task<> LocationView::SetupUnlockedLocationView() {
    // The barrier must finish opening first, because SetupLocation hides it at once.
    if (_barrier) co_await _barrier->SetBoolAsync("lock", "any", false, 5);
    SetupLocation(0);
}

void LocationView::SetStepProgress(float progress) {
    if (_currentStepIndex >= 0 && _currentStepIndex < StepsCount())
        _stepViews[_currentStepIndex]->SetProgress(progress);
}

Task<> LocationView::ShowNextStep() {
    if (_currentStepIndex < 0 || _currentStepIndex >= StepsCount()) co_return;
    // Takes the finished step and moves the index on in one go, so everything below already sees
    // the new state.
    LocationStepView& finished = *_stepViews[_currentStepIndex++];
    ShowGuests();
    PlayCharactersAnimations().Forget();
    if (_currentStepIndex < StepsCount()) {
        _stepViews[_currentStepIndex]->SetState(LocationStepState::InProgress);
        // Runs beside the jump of the finished step, which is the only animation the caller waits
        // for.
        _stepViews[_currentStepIndex]->PlayStartAnimation().Forget();
    }
    co_await finished.PlayNextAnimation();
}

SceneObject* LocationView::GetCurrentUpgradeTarget() const {
    // A locked location has index -1 and gives its first step. A finished one has no target, so
    // callers must expect null.
    if (_currentStepIndex < StepsCount()) return &_stepViews[std::max(_currentStepIndex, 0)]->Owner();
    Log::Error("Current step index is out of range. Current step index: {}; location {}", _currentStepIndex,
               Owner().Name);
    return nullptr;
}

Task<> LocationView::PlayCharactersAnimations() {
    for (const Guest& guest : _guests) {
        if (!guest.View->IsActive()) continue;
        guest.Cheer();
        // A random pause between the guests, so that they don't cheer in unison.
        co_await Delay(UnseededRandom().NextFloat(0.1f, 0.4f));
    }
}

Task<> LocationView::CheerPeriodically() {
    for (;;) {
        co_await Delay(UnseededRandom().NextFloat(3, 8));
        // The index is checked after each pause, so cheering begins by itself once the last step
        // is finished.
        if (_currentStepIndex >= StepsCount() && !_guests.empty()) Random(_guests).Cheer();
    }
}

}  // namespace Game
