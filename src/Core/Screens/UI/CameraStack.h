#pragma once

#include "Core/Screens/UI/SceneSingleton.h"
#include "Engine/Graphics/Camera.h"

namespace Core {

/// The two cameras of the game: one shows the board and the street, the other the interface. They persist across
/// scenes.
class CameraStack final : public SceneSingleton<CameraStack> {
    DESCRIBED(CameraStack)
public:
    Camera& CameraGameplay() const { return *_gameplay; }
    Camera& CameraUI() const { return *_ui; }

    void SetOrthographicSize(float size);

    /// Restores the settings with which every scene starts.
    void Reset();

private:
    Link<Camera> _gameplay;
    Link<Camera> _ui;
};

/// The gameplay camera's settings for a scene. They are reset when the scene is left.
class CameraSettings final : public Component {
    DESCRIBED(CameraSettings)
public:
    Vector2 Position;
    float Rotation = 0;
    float OrthographicSize = 18;
    std::optional<Colour> Background;
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Core
