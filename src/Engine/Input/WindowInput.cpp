/*
 * Translates SDL events into calls of `Input`, which only queues them until its next run in the
 * loop. In the other direction, `UpdateKeyboard` compares SDL's text input with the area requested
 * through `AskForKeyboard` and starts or stops it to match. Both convert between SDL's window
 * coordinates and the screen pixels that `Input` works with.
 */
#include "Engine/Input/WindowInput.h"

#include <SDL2/SDL.h>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"

namespace Engine {

static Input::Key ToKey(SDL_Keysym pressed) {
    using Key = Input::Key;
    switch (pressed.sym) {
        case SDLK_AC_BACK:
        case SDLK_ESCAPE: return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return Key::Enter;
        case SDLK_BACKSPACE: return Key::Backspace;
        case SDLK_DELETE: return Key::Delete;
        case SDLK_LEFT: return Key::Left;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_UP: return Key::Up;
        case SDLK_DOWN: return Key::Down;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_TAB: return Key::Tab;
        case SDLK_SPACE: return Key::Space;
        case SDLK_LCTRL:
        case SDLK_RCTRL: return Key::Control;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT: return Key::Shift;
        // Without Ctrl or the GUI key, V is an ordinary letter, which reaches the game as text.
        case SDLK_v: return pressed.mod & (KMOD_CTRL | KMOD_GUI) ? Key::Paste : Key::Other;
        case SDLK_a: return Key::A;
        case SDLK_l: return Key::L;
        case SDLK_n: return Key::N;
        case SDLK_p: return Key::P;
        case SDLK_q: return Key::Q;
        case SDLK_s: return Key::S;
        case SDLK_z: return Key::Z;
        default: return Key::Other;
    }
}

bool HandleInput(const SDL_Event& event) {
    using Key = Input::Key;
    Input& input = Current<Input>();
    const Display& display = Current<Display>();
    // SDL gives mouse positions in window units, which the density turns into pixels.
    const auto mouse = [&](int x, int y) {
        return display.FromWindow(Vector2{static_cast<float>(x), static_cast<float>(y)} * display.Density());
    };
    // SDL gives finger positions as fractions of the window from 0 to 1, so they are scaled by its
    // whole size instead of the density.
    const auto finger = [&] {
        return display.FromWindow(Vector2{event.tfinger.x, event.tfinger.y} * display.WholeSize());
    };
    const auto fingerNumber = [&] { return static_cast<int>(event.tfinger.fingerId); };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            // The right button goes in as a key, so it never presses anything in the scene by
            // itself.
            if (event.button.button == SDL_BUTTON_RIGHT) input.PressKey(Key::RightButton);
            // SDL can also report a touch as a mouse event. Those are skipped here and below,
            // since the finger events already deliver the touch and it would otherwise count
            // twice, as a finger and as the mouse.
            if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                input.Press(mouse(event.button.x, event.button.y), Input::Mouse);
            return true;
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID)
                input.Move(mouse(event.motion.x, event.motion.y), Input::Mouse);
            return true;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_RIGHT) input.ReleaseKey(Key::RightButton);
            if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                input.Lift(mouse(event.button.x, event.button.y), Input::Mouse);
            return true;
        case SDL_MOUSEWHEEL:
            input.Scroll(mouse(event.wheel.mouseX, event.wheel.mouseY), {event.wheel.preciseX, event.wheel.preciseY});
            return true;
        case SDL_FINGERDOWN: input.Press(finger(), fingerNumber()); return true;
        case SDL_FINGERMOTION: input.Move(finger(), fingerNumber()); return true;
        case SDL_FINGERUP: input.Lift(finger(), fingerNumber()); return true;
        // SDL repeats this event while a key is held. `Input` records a stroke for each repeat,
        // but counts the key as gone down only once.
        case SDL_KEYDOWN: input.PressKey(ToKey(event.key.keysym)); return true;
        case SDL_KEYUP: input.ReleaseKey(ToKey(event.key.keysym)); return true;
        // Written text comes apart from the key events, so one press of a letter can queue both a
        // key and a text.
        case SDL_TEXTINPUT: input.Type(event.text.text); return true;
        default: return false;
    }
}

void UpdateKeyboard() {
    const auto area = Current<Input>().KeyboardArea();
    // Nothing to do if text input is already on with an area, or off without one. This makes it
    // cheap to call repeatedly.
    if (area.has_value() == (SDL_IsTextInputActive() == SDL_TRUE)) return;
    if (!area) return SDL_StopTextInput();
    const Display& display = Current<Display>();
    // The reverse of the conversion for the mouse: at a density of 2, 300 pixels become 150 units.
    const auto units = [&](float pixels) { return static_cast<int>(pixels / display.Density()); };
    // Screen positions count upwards from the lower left corner, but SDL expects the upper left
    // corner of the rectangle, hence the largest y.
    const Vector2 corner = display.ToWindow({area->min.x, area->Max().y});
    const SDL_Rect textArea{units(corner.x), units(corner.y), units(area->size.x), units(area->size.y)};
    // Set before the start, so that SDL knows the area when the keyboard appears.
    SDL_SetTextInputRect(&textArea);
    SDL_StartTextInput();
}

}  // namespace Engine
