#include "Game/Stage/MechanicView.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "Core/Sound/IAudioManager.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(MechanicView) { is.A<Component>(); }

namespace {

constexpr Colour Ink{0.278f, 0.125f, 0.31f};

/// Where tunnels and scoops look, in the names of their pictures.
const char* WayOf(MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown:
        case MechanicType::ScoopDown: return "down";
        case MechanicType::TunnelLeft:
        case MechanicType::ScoopLeft: return "left";
        case MechanicType::TunnelRight:
        case MechanicType::ScoopRight: return "right";
        default: return "up";
    }
}

const char* MetalOf(LockMechanicType type) {
    switch (type) {
        case LockMechanicType::Silver: return "silver";
        case LockMechanicType::Gold: return "gold";
        default: return "bronze";
    }
}

/// The number of a tunnel stands beside its mouth.
Vector2 NumberPlaceOf(MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown: return {-0.01f, 0.19f};
        case MechanicType::TunnelLeft: return {0.15f, 0.03f};
        case MechanicType::TunnelRight: return {-0.17f, 0.03f};
        default: return {-0.01f, -0.13f};
    }
}

/// A thing can't see to its own end, which cancels its coroutines. Two moves may open it at the same time; who comes
/// second has nothing to wait for any more.
Task<> ThenDestroy(Task<> animation, Link<SceneObject> object) {
    try {
        co_await animation;
    } catch (const Canceled&) {}
    if (object) object->Destroy();
}

/// A scoop is three cells long, and lies on the one with its ball.
Vector2 MiddleOfScoop(MechanicType type) {
    const GridPoint ahead = InFrontOf({}, type);
    return {static_cast<float>(-ahead.x), static_cast<float>(-ahead.y)};
}

}  // namespace

void MechanicView::Initialize(const MechanicModel& model) {
    _type = model.type;
    _durability = model.durability;
    if (model.IsTunnel()) {
        _picture = fmt::format("art/stage/tunnel-{}", WayOf(_type));
        _body = &AddPicture(Owner(), _picture);
        _door = &AddPicture(Owner(), _picture + "-door").Owner();
        SceneObject& number = GetScene().Create("Number", &Owner());
        number.GetTransform().SetLocalPosition(NumberPlaceOf(_type));
        _number = &number.Add<Label>();
        _number->Size = 27;
        _number->colour = Ink;
        SetSize(static_cast<int>(model.blocks.size()));
    } else if (model.IsScoop()) {
        _picture = fmt::format("art/stage/scoop-{}", WayOf(_type));
        _body = &AddPicture(Owner(), _picture, MiddleOfScoop(_type));
    } else {
        switch (_type) {
            case MechanicType::Lock: _picture = fmt::format("art/stage/lock-{}", MetalOf(model.lockType)); break;
            case MechanicType::Key: _picture = fmt::format("art/stage/key-{}", MetalOf(model.lockType)); break;
            case MechanicType::Ice: _picture = fmt::format("art/stage/ice-{}", model.durability); break;
            default: _picture = "art/stage/box";
        }
        _body = &AddPicture(Owner(), _picture);
    }
}

Task<> MechanicView::Open() { return ThenDestroy(PlayOpen(), &Owner()); }

Task<> MechanicView::PlayOpen() {
    const Vector2 here = GetTransform().Position();
    if (_type == MechanicType::Box) {
        PlayAudio("audio/box-open");
        ShowEffect("game/effects/splinters", here, GetTransform().Scale());
    } else {
        PlayAudio(_type == MechanicType::Lock ? "audio/lock-open" : "audio/scoop-turn");
        ShowPicture(*_body, _picture + "-open");
        co_await Delay(0.25);
    }
    FadeTo(*_body, 0, 0.2f);
    co_await ScaleTo(_body->GetTransform(), 1.25f, 0.2f);
}

Task<> MechanicView::OpenDoor() {
    PlayAudio("audio/tunnel-pop");
    co_await ScaleTo(_door->GetTransform(), 0.4f, 0.1f);
    co_await Delay(0.15);
    co_await ScaleTo(_door->GetTransform(), 1, 0.15f).Ease(Ease::OutBack);
}

void MechanicView::SetSize(int blocksLeft) { _number->Text = std::to_string(blocksLeft); }

void MechanicView::SetDurability(int durability) {
    if (_durability == 0 || durability == _durability) return;
    _durability = durability;
    ShowEffect("game/effects/ice", GetTransform().Position(), GetTransform().Scale());
    if (durability > 0) {
        PlayAudio("audio/ice-crack");
        ShowPicture(*_body, fmt::format("art/stage/ice-{}", durability));
    } else {
        PlayAudio("audio/ice-break");
        Owner().Destroy();
    }
}

Task<> MechanicView::Fly(Vector2 keyhole) { return ThenDestroy(PlayFly(keyhole), &Owner()); }

Task<> MechanicView::PlayFly(Vector2 keyhole) {
    Owner().Get<BlockOrderSorter>()->SetForeground(true);
    RotateTo(GetTransform(), 40, 0.45f);
    co_await MoveTo(GetTransform(), keyhole, 0.45f).Ease(Ease::InOutCubic);
    co_await RotateTo(GetTransform(), -30, 0.12f);
}

Task<> MechanicView::Fade() { return ThenDestroy(FadeTo(*_body, 0, 0.3f).GetTask(), &Owner()); }

// ---- Rubber bands --------------------------------------------------------------------------------------------------

DESCRIBE(RubberConnectionView) { is.A<Component>(); }

void RubberConnectionView::Initialize(BlockView& origin, BlockView& destination, bool isRed) {
    _origin = &origin;
    _destination = &destination;
    _picture = isRed ? "art/stage/band-red" : "art/stage/band-blue";
    _band = &AddPicture(Owner(), _picture);
    _band->SortingLayer = "Gameplay";
    _band->SortingOrder = 100;  // over all blocks that rest
    OnLateUpdate();
}

void RubberConnectionView::OnLateUpdate() {
    if (_isSnapped || !_origin || !_destination) return;
    constexpr float Pegs = 0.15f;  // it ends so much before the middles of the blocks, both together
    constexpr float Shortest = 0.775f;
    const Vector2 from = _origin->WorldPosition(), to = _destination->WorldPosition(), way = to - from;
    const float length = way.Length() / GetTransform().Scale().x;
    GetTransform().SetPosition((from + to) / 2);
    GetTransform().SetRotation(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>);
    _band->Size = Vector2{std::max(length - Pegs, Shortest), 0.35f};
}

void RubberConnectionView::Remove() {
    _isSnapped = true;
    PlayAudio("audio/rubber-snap");
    ShowPicture(*_band, _picture + "-snap");
    MoveLocalYTo(GetTransform(), GetTransform().LocalPosition().y + 0.4f, 0.3f);
    ThenDestroy(FadeTo(*_band, 0, 0.3f).GetTask(), &Owner()).Forget();
}

}  // namespace Game
