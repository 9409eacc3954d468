#pragma once

#include <string_view>
#include <vector>

#include "Core/Core.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// So many seconds it takes to see what has just come, and to hold back a tap that was meant for something else.
inline constexpr double TimeToSee = 0.6;

/// Gets the back key while nothing newer does.
class IBackButtonListener {
public:
    virtual ~IBackButtonListener() = default;
    virtual void OnBackButton() = 0;
};

/// Decides whether touches reach the interface, and who gets the back key. Whatever must not be interrupted holds a
/// blocker; input is free while nobody does.
class EventSystemContainer {
public:
    EventSystemContainer();

    /// Blocks all input while the handle lives. The context names the holder in the log.
    [[nodiscard]] static Handle Block(std::string_view context) {
        return Current<EventSystemContainer>().Raise(context);
    }

    /// Drops all blockers and all back-key listeners. Handles from before do nothing any more.
    static void ResetBlockers(std::string_view context);

    /// The newest listener gets the back key. A component that is not active uses the key up without doing anything.
    [[nodiscard]] Handle RegisterBackButtonListener(IBackButtonListener& listener);

    /// The back key is ignored while the handle lives.
    [[nodiscard]] Handle LockBackButton();

    int Counter() const { return _counter; }
    bool IsFree() const { return _counter == 0; }

    bool Logging = false;
    Signal<bool> OnCounter;  ///< with whether input is free

private:
    struct Listener {
        int number;
        Link<IBackButtonListener> link;
    };
    Handle Raise(std::string_view context);
    void Change(int delta, std::string_view context);
    void HandleBackKey();

    int _counter = 0;
    int _generation = 0;
    int _backLocks = 0;
    int _lastNumber = 0;
    std::vector<Listener> _listeners;
    Handle _everyFrame;
};

}  // namespace Core
