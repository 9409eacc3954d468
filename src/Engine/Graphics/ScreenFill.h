#pragma once

struct SDL_Color;
struct SDL_Rect;
struct SDL_Renderer;

namespace Engine {

/// Blends a colour over a part of the screen, for use without a graphics card. Gives the same result as SDL, but many
/// times faster. Returns false if the format of the screen's pixels is not supported.
bool FillScreen(SDL_Renderer* renderer, const SDL_Rect& area, const SDL_Color& colour);

}  // namespace Engine
