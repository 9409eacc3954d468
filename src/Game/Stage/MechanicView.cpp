/*
 * Builds the view of each mechanic and plays its reactions. Create picks a template by type,
 * instantiates it and calls the virtual Initialize, which stores a picture address that later
 * steps extend with endings such as "-door" or "-open". Boxes, scoops, locks and keys end through
 * ThenDestroy, so their task completes after the object has been told to go. Breaking ice is
 * destroyed at once, and tunnels stay. Rubber bands are a separate component, which follows two
 * blocks until Remove snaps it.
 */
#include "Game/Stage/MechanicView.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Motion/Tween.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(MechanicView) {
    is.A<Component>();
    is.Stored<&MechanicView::_body>("Body");
    is.Stored<&MechanicView::_sound>("Sound");
    is.Stored<&MechanicView::_effect, KnownAsset>("Effect");
}
DESCRIBE(OpeningMechanicView) {
    is.A<MechanicView>();
    is.Stored<&OpeningMechanicView::SpawnBlockDelay>("SpawnBlockDelay");
}
DESCRIBE(TunnelMechanicView) {
    is.A<MechanicView>();
    is.Stored<&TunnelMechanicView::OpenDelay>("OpenDelay");
    is.Stored<&TunnelMechanicView::SpawnDelay>("SpawnDelay");
    is.Stored<&TunnelMechanicView::_door>("Door");
    is.Stored<&TunnelMechanicView::_number>("Number");
}
DESCRIBE(IceMechanicView) {
    is.A<MechanicView>();
    is.Stored<&IceMechanicView::_breakSound>("BreakSound");
}
DESCRIBE(KeyMechanicView) {
    is.A<MechanicView>();
    is.Stored<&KeyMechanicView::_flyCurve>("FlyCurve");
    is.Stored<&KeyMechanicView::_flyDuration>("FlyDuration");
    is.Stored<&KeyMechanicView::_fadeDuration>("FadeDuration");
}

namespace {

// Being noreturn, this lets TemplateOf end in a call instead of a return value.
[[noreturn]] void ThrowUnknown(MechanicType type) {
    throw std::out_of_range(fmt::format("unknown mechanic type {}", static_cast<int>(type)));
}

const char* TemplateOf(const MechanicModel& model) {
    switch (model.Type) {
        case MechanicType::TunnelDown:
        case MechanicType::TunnelLeft:
        case MechanicType::TunnelRight:
        case MechanicType::TunnelUp: return "game/mechanics/tunnel";
        case MechanicType::ScoopDown:
        case MechanicType::ScoopLeft:
        case MechanicType::ScoopRight:
        case MechanicType::ScoopUp: return "game/mechanics/scoop";
        case MechanicType::Box: return "game/mechanics/box";
        case MechanicType::Lock: return "game/mechanics/lock";
        case MechanicType::Key: return "game/mechanics/key";
        case MechanicType::Ice: return "game/mechanics/ice";
        case MechanicType::Rubber:  // shown as bands between its blocks
        case MechanicType::None: break;
    }
    // Reached for Rubber, None and numbers outside the enumeration.
    ThrowUnknown(model.Type);
}

/// Returns the position of a tunnel's number, which is beside its opening.
Vector2 NumberPositionOf(MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown: return {-0.01f, 0.19f};
        case MechanicType::TunnelLeft: return {0.15f, 0.03f};
        case MechanicType::TunnelRight: return {-0.17f, 0.03f};
        // Meant for TunnelUp, but any other type also ends here without an error.
        default: return {-0.01f, -0.13f};
    }
}

/// Destroys an object after its animation. This is not a member function, since destruction cancels the coroutines of
/// an object. If two moves open the same object, the animation of the second one is cancelled, which is ignored.
Task<> ThenDestroy(Task<> animation, Link<SceneObject> object) {
    try {
        // Only a cancellation is swallowed. Any other exception leaves through the task, and the
        // object then stays.
        co_await animation;
    } catch (const Canceled&) {}
    // The object may have been destroyed while the animation ran, so the link is checked first.
    if (object) object->Destroy();
}

/// Returns the centre of a scoop relative to its main cell, which has the ball. A scoop is three cells long.
Vector2 MiddleOfScoop(MechanicType type) {
    // The main cell is the front one, so the centre lies one cell behind it. If the cell ahead is
    // (1, 0), the centre is (-1, 0) and the scoop covers 0, -1 and -2 along x.
    const GridPoint ahead = InFrontOf({}, type);
    return {static_cast<float>(-ahead.x), static_cast<float>(-ahead.y)};
}

}  // namespace

MechanicView& MechanicView::Create(const MechanicModel& model, SceneObject& parent) {
    // The template decides which subclass is created. It must hold a MechanicView, since the
    // result is dereferenced directly.
    auto& view = *Instantiate(TemplateOf(model), &parent).Get<MechanicView>();
    view.Initialize(model);
    return view;
}

void MechanicView::Initialize(const MechanicModel& model) {
    _picture = PictureOf(model);
    ShowPicture(*_body, _picture);
    // Only the picture is shifted. The object itself stays at the main cell.
    if (model.IsScoop()) _body->GetTransform().SetLocalPosition(MiddleOfScoop(model.Type));
}

void MechanicView::PlaySoundAndEffect(const AudioReference& sound) const {
    PlayAudio(sound);
    // An empty address means that the template has no effect. Position and scale are passed on
    // because the effect is not made a child of this view, which may be destroyed right
    // afterwards.
    if (!_effect.empty()) ShowEffect(_effect, GetTransform().Position(), GetTransform().Scale());
}

Task<> MechanicView::Play(const std::string& animation) const {
    constexpr float MaxDuration = 2;
    return Owner().Get<Core::AnimatorAsync>()->SetTriggerAsync(animation, "end_" + animation, MaxDuration);
}

// ---- Boxes, scoops and locks ---------------------------------------------------------------------------------------

Task<> OpeningMechanicView::Open() {
    PlaySoundAndEffect(_sound);
    const std::string open = _picture + "-open";
    // The open picture is optional. "art/stage/box" becomes "art/stage/box-open" if that asset
    // exists, otherwise the body keeps its picture and only the animation shows the opening.
    if (Current<Assets>().Has(open)) ShowPicture(*_body, open);
    return ThenDestroy(Play("open"), &Owner());
}

// ---- Tunnels -------------------------------------------------------------------------------------------------------

void TunnelMechanicView::Initialize(const MechanicModel& model) {
    // Must come first, since it sets the _picture from which the address of the door is built.
    MechanicView::Initialize(model);
    ShowPicture(*_door, _picture + "-door");
    _number->GetTransform().SetLocalPosition(NumberPositionOf(model.Type));
    SetSize(static_cast<int>(model.Blocks.size()));
}

// Returns the plain animation without ThenDestroy, so the tunnel remains for its next block.
Task<> TunnelMechanicView::OpenDoor() {
    PlaySoundAndEffect(_sound);
    return Play("open");
}

// ---- Ice -----------------------------------------------------------------------------------------------------------

void IceMechanicView::Initialize(const MechanicModel& model) {
    MechanicView::Initialize(model);
    _durability = model.Durability;
}

void IceMechanicView::SetDurability(int durability) {
    // A durability of 0 marks ice that has already broken, so later calls do nothing. An unchanged
    // value is no hit and must not play a sound.
    if (_durability == 0 || durability == _durability) return;
    _durability = durability;
    // Comes before Destroy, because the effect reads the transform of this view. Going from 2 to 1
    // plays _sound, going from 1 to 0 plays _breakSound.
    PlaySoundAndEffect(durability > 0 ? _sound : _breakSound);
    if (durability <= 0) return Owner().Destroy();
    // The picture of ice depends on these two fields only, so a partial model is enough. PictureOf
    // limits the durability to 2, so a drop from 4 to 3 changes nothing visible.
    ShowPicture(*_body, PictureOf({.Type = MechanicType::Ice, .Durability = durability}));
}

// ---- Keys ----------------------------------------------------------------------------------------------------------

/// Completes when the key has arrived and turned in the lock.
Task<> KeyMechanicView::Fly(Vector2 keyHole) {
    PlaySoundAndEffect(_sound);
    // Lifts the key above the blocks that it crosses.
    Owner().Get<BlockOrderSorter>()->SetForeground(true);
    const Task<> flight = MoveTo(GetTransform(), keyHole, _flyDuration).Ease(_flyCurve).GetTask();
    // The key is destroyed when both the flight and the animation are over, whichever takes
    // longer.
    return ThenDestroy(WhenAll(flight, Play("work")), &Owner());
}

// Fades the body alone, without the sound and effect of Fly.
Task<> KeyMechanicView::Fade() { return ThenDestroy(FadeTo(*_body, 0, _fadeDuration).GetTask(), &Owner()); }

// ---- Rubber bands --------------------------------------------------------------------------------------------------

DESCRIBE(RubberConnectionView) {
    is.A<Component>();
    is.Stored<&RubberConnectionView::_band>("Band");
    is.Stored<&RubberConnectionView::_sound>("Sound");
}

void RubberConnectionView::Initialize(BlockView& origin, BlockView& destination, bool isRed) {
    _origin = &origin;
    _destination = &destination;
    _picture = isRed ? "art/stage/band-red" : "art/stage/band-blue";
    ShowPicture(*_band, _picture);
    // Must follow ShowPicture, which resets the size. It also puts the band in place at once
    // instead of at the next late update.
    OnLateUpdate();
}

void RubberConnectionView::OnLateUpdate() {
    // Without both blocks, or once snapped, the band keeps its last position and rotation.
    if (_isSnapped || !_origin || !_destination) return;
    constexpr float Pegs = 0.15f;  // how much shorter the band is than the distance between the blocks
    constexpr float MinLength = 0.775f;
    const Vector2 from = _origin->WorldPosition(), to = _destination->WorldPosition(), offset = to - from;
    // The size is multiplied by the scale of the transform, so the world distance is divided by
    // it. A distance of 0.5 at scale 0.5 gives a length of 1.
    const float length = offset.Length() / GetTransform().Scale().x;
    GetTransform().SetPosition((from + to) / 2);
    // Converts radians to degrees. A destination straight above the origin gives 90.
    GetTransform().SetRotation(std::atan2(offset.y, offset.x) * 180 / std::numbers::pi_v<float>);
    // A length of 1 gives a band of 0.85. A length of 0.9 would give 0.75 and is raised to 0.775.
    _band->Size = Vector2{std::max(length - Pegs, MinLength), 0.35f};
}

void RubberConnectionView::Remove() {
    constexpr float MaxDuration = 2;
    // Stops OnLateUpdate, which would otherwise stretch the snapped picture that ShowPicture is
    // about to show at its own size.
    _isSnapped = true;
    PlayAudio(_sound);
    ShowPicture(*_band, _picture + "-snap");
    ThenDestroy(Owner().Get<Core::AnimatorAsync>()->SetTriggerAsync("collapse", "end_collapse", MaxDuration), &Owner())
        .Forget();
}

}  // namespace Game
