/*
 * Ties drawing to two phases of the loop. In the input phase the display is refreshed and sprites
 * are uploaded to its atlas; in the render phase `Draw` clears the window, lets each camera draw
 * the collected visuals, and presents the result.
 */
#include "Engine/Graphics/Renderer.h"

#include <SDL2/SDL.h>

#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/ScaledPictures.h"

namespace Engine {

Renderer::Renderer() {
    _phases.push_back(Current<Loop>().Every(Phase::Input, [] {
        Display& display = Current<Display>();
        display.Refresh();
        if (display.IsDrawn()) Current<SpriteLoader>().Upload(display.GetPainter().GetAtlas());
    }));
    _phases.push_back(Current<Loop>().Every(Phase::Render, [this] { Draw(); }));
}

void Renderer::Draw() {
    Display& display = Current<Display>();
    // Returning here also skips `EndFrame`, so scaled copies do not age while nothing is drawn.
    if (!display.IsDrawn() || display.IsHidden) return;
    SDL_SetRenderDrawColor(display.Renderer(), 0, 0, 0, 255);
    SDL_RenderClear(display.Renderer());
    Painter& painter = display.GetPainter();
    // Collected once and shared by all cameras.
    const auto& items = _visible.Collect();
    for (const Camera* camera : Camera::All()) {
        painter.Begin(camera->ToPixels());
        if (camera->Background) {
            const Vector2 size = camera->ViewSize();
            painter.Fill(camera->GetTransform().ToWorld(), {size / -2, size}, *camera->Background);
        }
        for (const VisibleList::Item& item : items) {
            if (!camera->Shows(item.layer) || item.alpha <= 0) continue;
            // Set for each item, even without a clip, as the one of the previous item would
            // otherwise remain.
            painter.SetClip(item.clip);
            try {
                item.visual->Draw(painter, Colour{}.WithAlpha(item.alpha));
            } catch (...) { Log::Exception(std::current_exception()); }  // the other visuals are still drawn
        }
        painter.End();
    }
    // Runs after the last camera, so a frame counts once however many cameras there are.
    Current<ScaledPictures>().EndFrame();
    display.Present();
}

}  // namespace Engine
