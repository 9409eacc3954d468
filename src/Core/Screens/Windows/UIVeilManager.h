#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Core/Screens/UI/IUIManager.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// The one veil of all windows. It lies beneath the newest that wants one, and dims everything else.
class UIVeilManager final : public Object {
    DESCRIBED(UIVeilManager)
public:
    /// The veil is there while the handle lives.
    Handle Show(Component& window, std::optional<Colour> colour = {}, bool isInstant = false);

    /// Only the newest listener hears the taps beside the windows.
    Handle Listen(std::function<void()> onClick);

private:
    struct Holder {
        int number = 0;
        Link<Component> window;
        std::optional<Colour> colour;
    };
    Handle HandleOf(int number);
    void Forget(int number);
    Task<> Refresh(bool isInstant);
    Task<> Create();
    void OnClick();

    IUIManager* _uiManager = nullptr;
    std::vector<Holder> _holders;
    std::vector<std::pair<int, std::function<void()>>> _listeners;
    int _lastNumber = 0;

    Link<Image> _veil;  // of this scene
    Colour _colour;     // as its template has it
    Handle _click;
    double _hearsFrom = 0;
};

}  // namespace Core
