#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Core/Screens/UI/IUIManager.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Shows the veil that dims everything behind a window. All windows share it: it is beneath the newest one that
/// requests it.
class UIVeilManager final : public Object {
    DESCRIBED(UIVeilManager)
public:
    /// Shows the veil while the handle lives.
    Handle Show(Component& window, std::optional<Colour> colour = {}, bool isInstant = false);

    /// Calls the function when the player taps the veil. Only the newest listener is called.
    Handle Listen(std::function<void()> onClick);

private:
    struct Request {
        int Number = 0;
        Link<Component> Window;
        std::optional<Colour> Colour;
    };
    Handle HandleOf(int number);
    void Remove(int number);
    Task<> Refresh(bool isInstant);
    Task<> Create();
    void OnClick();

    IUIManager* _uiManager = nullptr;
    std::vector<Request> _requests;  // newest last
    std::vector<std::pair<int, std::function<void()>>> _listeners;
    int _lastNumber = 0;

    Link<Image> _veil;      // belongs to the current scene
    Colour _defaultColour;  // from its template
    Handle _click;
    double _ignoresTapsUntil = 0;
};

}  // namespace Core
