#include "Engine/Graphics/Renderer.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "Engine/Context.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

namespace {

Rect BoundsOf(const std::array<Vector2, 4>& corners) {
    const auto [left, right] = std::ranges::minmax(corners, {}, &Vector2::x);
    const auto [low, high] = std::ranges::minmax(corners, {}, &Vector2::y);
    return {{left.x, low.y}, {right.x - left.x, high.y - low.y}};
}

Rect Intersect(const Rect& a, const Rect& b) {
    const Vector2 min{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)};
    const Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
    return {min, {std::max(max.x - min.x, 0.0f), std::max(max.y - min.y, 0.0f)}};
}

}  // namespace

Renderer::Renderer() : _everyFrame(Current<Loop>().Every(Phase::Render, [this] { Draw(); })) {}

void Renderer::Collect(const SceneObject& object, Surroundings around) {
    if (!object.IsActive()) return;
    const SortingLayers& layers = Current<SortingLayers>();
    Visual* clipping = nullptr;
    std::vector<Visual*> visuals;
    for (const auto& component : object.Components()) {
        if (!component->IsActive()) continue;
        if (const auto* canvas = dynamic_cast<const Canvas*>(component.get())) {
            if (canvas->OverridesSorting) around.group = {layers.IndexOf(canvas->SortingLayer), canvas->SortingOrder};
        } else if (const auto* sorting = dynamic_cast<const SortingGroup*>(component.get())) {
            around.group = {layers.IndexOf(sorting->SortingLayer), sorting->SortingOrder};
        } else if (const auto* group = dynamic_cast<const CanvasGroup*>(component.get())) {
            around.alpha = group->Alpha * (group->IgnoresParentGroups ? 1 : around.alpha);
        } else if (auto* visual = dynamic_cast<Visual*>(component.get())) {
            visuals.push_back(visual);
            if (visual->ClipsChildren()) clipping = visual;
        }
    }
    if (around.alpha <= 0) return;
    for (Visual* visual : visuals) {
        const Sorting own{layers.IndexOf(visual->SortingLayer), visual->SortingOrder};
        _items.push_back({visual, around.group.value_or(own), Colour{}.WithAlpha(around.alpha), object.Layer, around.clip});
    }
    if (clipping) {
        const Rect area = BoundsOf(object.GetTransform().WorldCorners());
        around.clip = around.clip ? Intersect(*around.clip, area) : area;
    }
    for (const auto& child : object.Children()) Collect(*child, around);
}

void Renderer::Draw() {
    Display& display = Current<Display>();
    if (!display.IsDrawn()) return;
    _items.clear();
    std::vector<Camera*> cameras;
    for (const auto& root : Current<Scene>().Roots()) {
        Collect(*root, {});
        for (Camera* camera : root->GetAllInChildren<Camera>()) {
            if (camera->IsActive()) cameras.push_back(camera);
        }
    }
    std::ranges::stable_sort(_items, {}, &Item::sorting);
    std::ranges::stable_sort(cameras, {}, &Camera::Depth);

    SDL_SetRenderDrawColor(display.Renderer(), 0, 0, 0, 255);
    SDL_RenderClear(display.Renderer());
    Painter painter(display.Renderer());
    for (const Camera* camera : cameras) {
        painter.Begin(camera->ToPixels());
        if (camera->Background) {
            const Vector2 size = camera->ViewSize();
            painter.Fill(camera->GetTransform().ToWorld(), {size / -2, size}, *camera->Background);
        }
        for (const Item& item : _items) {
            if (!camera->Shows(item.layer)) continue;
            painter.SetClip(item.clip);
            item.visual->Draw(painter, item.tint);
        }
        painter.End();
    }
    display.Present();
}

}  // namespace Engine
