#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

/// A screen of 1080 x 1920 pixels with a canvas; children are written as in templates.
class ScreenFixture : public testing::Test {
protected:
    ScreenFixture() {
        Current<Input>();
        camera.Add<Camera>().Layers = 1 << 5;
        canvas.Layer = 5;
        canvas.Add<GraphicRaycaster>();
        canvas.Add<Canvas>();
    }

    SceneObject& Add(const char* json) { return Template(JsonTree::parse(json)).Instantiate(&canvas); }

    /// In pixels from the top left, as pictures are measured.
    void Tap(float x, float y) {
        Current<Input>().Tap({x, 1920 - y});
        Current<Loop>().Step(1.0f / 60);
    }
    void Drag(Vector2 from, Vector2 to, int frames) {
        Input& input = Current<Input>();
        input.Press({from.x, 1920 - from.y});
        for (int i = 1; i <= frames; ++i) {
            const Vector2 at = Lerp(from, to, static_cast<float>(i) / static_cast<float>(frames));
            input.Move({at.x, 1920 - at.y});
            Current<Loop>().Step(1.0f / 60);
        }
        input.Lift({to.x, 1920 - to.y});
        Current<Loop>().Step(1.0f / 60);
    }

    Scene& scene = Current<Scene>();
    SceneObject& camera = scene.Create("Camera");
    SceneObject& canvas = scene.Create("Canvas");
};
