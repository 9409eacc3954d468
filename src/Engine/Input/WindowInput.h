#pragma once

union SDL_Event;

namespace Engine {

/// Passes mouse, touch and keyboard events of the window on to `Input`. Returns false for all other events.
bool HandleInput(const SDL_Event& event);

/// Shows the on-screen keyboard while a text field is being edited, and hides it afterwards. Called in every frame.
void UpdateKeyboard();

}  // namespace Engine
