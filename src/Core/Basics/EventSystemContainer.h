#pragma once

#include <string_view>
#include <vector>

#include "Core/Core.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// Time in seconds that the player needs to notice something new on the screen, and to hold back a tap that was meant
/// for something else.
inline constexpr double SecondsToNotice = 0.6;

/// A listener for the back key, such as a window. Must also be an `Object`.
class IBackButtonListener {
public:
    virtual ~IBackButtonListener() = default;
    virtual void OnBackButton() = 0;
};

/// Decides whether the interface receives touches, and which listener receives the back key. Code that must not be
/// interrupted holds a blocker. Input is enabled while there is no blocker.
class EventSystemContainer {
public:
    EventSystemContainer();

    /// Blocks all input while the handle lives. The context names the holder in the log.
    [[nodiscard]] static Handle Block(std::string_view context) {
        return Current<EventSystemContainer>().AddBlocker(context);
    }

    /// Removes all blockers and all back key listeners. Their handles have no effect any more.
    static void ResetBlockers(std::string_view context);

    /// Registers a listener for the back key while the handle lives. Only the newest listener receives the key. If it
    /// is an inactive component, nothing happens.
    [[nodiscard]] Handle RegisterBackButtonListener(IBackButtonListener& listener);

    /// Disables the back key while the handle lives.
    [[nodiscard]] Handle LockBackButton();

    int Counter() const { return _counter; }
    bool IsFree() const { return _counter == 0; }

    bool Logging = false;
    Signal<bool> OnCounter;  ///< raised when a blocker is added or removed; the argument is `IsFree()`

private:
    struct Listener {
        int Number;
        Link<IBackButtonListener> Link;
    };
    Handle AddBlocker(std::string_view context);
    void ChangeCounter(int delta, std::string_view context);
    void HandleBackKey();

    int _counter = 0;     // number of blockers
    int _generation = 0;  // increased by `ResetBlockers`; handles of earlier generations have no effect
    int _backLocks = 0;
    int _lastNumber = 0;
    std::vector<Listener> _listeners;
    Handle _updates;
};

}  // namespace Core
