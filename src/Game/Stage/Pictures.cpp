#include "Game/Stage/Pictures.h"

#include <fmt/format.h>

#include "Engine/Assets/Template.h"
#include "Engine/Scene/Scene.h"

namespace Game {

std::string PictureOf(BlockType type) { return fmt::format("art/level/block-{}", static_cast<int>(type)); }

SpriteRenderer& AddPicture(SceneObject& parent, const std::string& address, Vector2 at, float scale) {
    SceneObject& object = parent.GetScene().Create(address.substr(address.rfind('/') + 1), &parent);
    object.GetTransform().SetLocalPosition(at);
    auto& picture = object.Add<SpriteRenderer>();
    ShowPicture(picture, address, scale);
    return picture;
}

void ShowPicture(SpriteRenderer& picture, const std::string& address, float scale) {
    picture.sprite = Current<Assets>().Load<const Sprite>(address);
    picture.Size = picture.sprite->size / PixelsPerUnit * scale;
}

void ShowEffect(const std::string& address, Vector2 at, Vector2 scale) {
    constexpr double LongestEffect = 2;
    const auto show = [](Link<SceneObject> effect) -> Task<> {
        co_await Delay(LongestEffect);
        if (effect) effect->Destroy();
    };
    SceneObject& effect = Instantiate(address);
    effect.GetTransform().SetPosition(at);
    effect.GetTransform().SetLocalScale(scale);
    show(&effect).Forget();
}

}  // namespace Game
