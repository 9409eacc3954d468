/*
 * Turns blocks and mechanics into picture addresses, and puts pictures and short effects into the
 * scene. AddPicture creates the object and leaves loading and sizing to ShowPicture, which can
 * also swap the picture of an existing renderer.
 */
#include "Game/Stage/Pictures.h"

#include <fmt/format.h>

#include <algorithm>

#include "Engine/Assets/Template.h"
#include "Engine/Scene/Scene.h"
#include "Game/Board/BoardModel.h"

namespace Game {

namespace {

/// Returns the direction of a tunnel or scoop as it appears in the names of pictures.
const char* DirectionOf(MechanicType type) {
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

}  // namespace

// The address contains the numeric value of the type, so renumbering the enumeration would change
// which picture is shown.
std::string PictureOf(BlockType type) { return fmt::format("art/level/block-{}", static_cast<int>(type)); }

std::string PictureOf(const MechanicModel& model) {
    switch (model.Type) {
        case MechanicType::TunnelDown:
        case MechanicType::TunnelLeft:
        case MechanicType::TunnelRight:
        case MechanicType::TunnelUp: return fmt::format("art/stage/tunnel-{}", DirectionOf(model.Type));
        case MechanicType::ScoopDown:
        case MechanicType::ScoopLeft:
        case MechanicType::ScoopRight:
        case MechanicType::ScoopUp: return fmt::format("art/stage/scoop-{}", DirectionOf(model.Type));
        case MechanicType::Box: return "art/stage/box";
        case MechanicType::Lock: return fmt::format("art/stage/lock-{}", MetalOf(model.LockType));
        case MechanicType::Key: return fmt::format("art/stage/key-{}", MetalOf(model.LockType));
        case MechanicType::Ice:
            // A durability of 3 or more looks like 2, and 0 looks like 1.
            return fmt::format("art/stage/ice-{}", std::clamp(model.Durability, 1, 2));  // 1 shows cracks
        case MechanicType::Rubber:
        case MechanicType::None: break;
    }
    throw std::out_of_range(fmt::format("mechanic type {} has no picture", static_cast<int>(model.Type)));
}

SpriteRenderer& AddPicture(SceneObject& parent, const std::string& address, Vector2 at, float scale) {
    // Names the object after the last part of the address, so "art/level/tray" becomes "tray".
    // Without a slash, rfind returns npos, adding 1 wraps to 0 and the whole address is used.
    SceneObject& object = parent.GetScene().Create(address.substr(address.rfind('/') + 1), &parent);
    object.GetTransform().SetLocalPosition(at);
    auto& picture = object.Add<SpriteRenderer>();
    ShowPicture(picture, address, scale);
    return picture;
}

void ShowPicture(SpriteRenderer& picture, const std::string& address, float scale) {
    picture.sprite = Current<Assets>().Load<const Sprite>(address);
    // Replaces any size set before, so callers that need another size must set it afterwards. At
    // 100 pixels per unit, 200 pixels and scale 0.5 give 1 unit.
    picture.Size = picture.sprite->size / PixelsPerUnit * scale;
}

void ShowEffect(const std::string& address, Vector2 at, Vector2 scale) {
    constexpr double EffectDuration = 2;
    // The link is a parameter and not a capture, because parameters are kept in the coroutine,
    // while captures would be gone with the lambda when ShowEffect returns.
    const auto show = [](Link<SceneObject> effect) -> Task<> {
        co_await Delay(EffectDuration);
        if (effect) effect->Destroy();
    };
    SceneObject& effect = Instantiate(address);
    effect.GetTransform().SetPosition(at);
    effect.GetTransform().SetLocalScale(scale);
    show(&effect).Forget();
}

}  // namespace Game
