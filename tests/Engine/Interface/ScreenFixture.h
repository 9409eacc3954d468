#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

/// A screen of 1080 x 1920 pixels with a canvas. Tests add objects to it as JSON templates. Points are in pixels from
/// the top left.
class ScreenFixture : public testing::Test {
protected:
    ScreenFixture() {
        camera.Add<Camera>().Layers = 1 << 5;
        canvas.Layer = 5;
        canvas.Add<GraphicRaycaster>();
        canvas.Add<Canvas>();
    }

    SceneObject& Add(const std::string& json) { return Template(JsonTree::parse(json)).Instantiate(&canvas); }

    /// Adds an object and returns its first button. Buttons add their name to `events` when they are clicked.
    Button& AddButton(const std::string& json) {
        SceneObject& object = Add(json);
        for (Button* button : object.GetAllInChildren<Button>()) {
            handles.push_back(button->OnClick.Listen([this, name = button->Owner().Name] { events.push_back(name); }));
        }
        return *object.GetInChildren<Button>();
    }

    static void Step() { Current<Loop>().Step(1.0f / 60); }
    void Tap(float x, float y) {
        input.Tap(At(x, y));
        Step();
    }
    void Drag(Vector2 from, Vector2 to, int frames) {
        input.Press(At(from.x, from.y));
        for (int i = 1; i <= frames; ++i) {
            const Vector2 point = Lerp(from, to, static_cast<float>(i) / static_cast<float>(frames));
            input.Move(At(point.x, point.y));
            Step();
        }
        input.Lift(At(to.x, to.y));
        Step();
    }
    static Vector2 At(float x, float y) { return {x, 1920 - y}; }

    Input& input = Current<Input>();
    Scene& scene = Current<Scene>();
    SceneObject& camera = scene.Create("Camera");
    SceneObject& canvas = scene.Create("Canvas");
    std::vector<std::string> events;
    std::vector<Handle> handles;
};
