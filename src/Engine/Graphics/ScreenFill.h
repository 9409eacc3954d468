#pragma once

struct SDL_Color;
struct SDL_Rect;
struct SDL_Renderer;

namespace Engine {

/// Lays a colour over a part of the screen, where there is no graphics card. Each pixel becomes what SDL would make of
/// it, many times faster. False when the screen has other pixels than these.
bool FillScreen(SDL_Renderer* renderer, const SDL_Rect& place, const SDL_Color& colour);

}  // namespace Engine
