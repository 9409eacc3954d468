/*
 * Counts blockers to switch the interface on and off, and passes the back key to the newest
 * listener. Blockers, listeners and locks are undone by the handles given out here, which find the
 * container through `Current`.
 */
#include "Core/Basics/EventSystemContainer.h"

#include "Engine/Input/Input.h"

namespace Core {

EventSystemContainer::EventSystemContainer() {
    Current<Input>();  // created first, so that it runs first in each frame
    _updates = Current<Loop>().Every(Phase::Input, [this] { HandleBackKey(); });
}

void EventSystemContainer::ChangeCounter(int delta, std::string_view context) {
    if (Logging) Log::Info("[EventSystem] Blocker count changed {} -> {} | {}", _counter, _counter + delta, context);
    // The counter changes first, so that the input and the signal both see the new state. The
    // signal is raised for each change, even from 1 to 2.
    _counter += delta;
    Current<Input>().SetInterfaceEnabled(IsFree());
    OnCounter(IsFree());
}

Handle EventSystemContainer::AddBlocker(std::string_view context) {
    ChangeCounter(1, context);
    // Remembers its generation: a handle from generation 0 that is released after a reset to 1
    // must not lower the counter to -1. The context is copied because the view may not live as
    // long.
    return Handle([generation = _generation, context = std::string(context)] {
        auto& container = Current<EventSystemContainer>();
        if (generation == container._generation) container.ChangeCounter(-1, context);
    });
}

void EventSystemContainer::ResetBlockers(std::string_view context) {
    auto& container = Current<EventSystemContainer>();
    // Increased before the signal is raised, so that handles released by its receivers are already
    // void. Locks of the back key remain.
    ++container._generation;
    container._listeners.clear();
    if (container._counter > 0) container.ChangeCounter(-container._counter, context);
}

Handle EventSystemContainer::RegisterBackButtonListener(IBackButtonListener& listener) {
    _listeners.push_back({++_lastNumber, &listener});
    // Erases by number, since positions shift when other listeners leave.
    return Handle([number = _lastNumber] {
        std::erase_if(Current<EventSystemContainer>()._listeners,
                      [=](const Listener& listener) { return listener.Number == number; });
    });
}

Handle EventSystemContainer::LockBackButton() {
    ++_backLocks;
    return Handle([] { --Current<EventSystemContainer>()._backLocks; });
}

void EventSystemContainer::HandleBackKey() {
    if (!IsFree() || _backLocks > 0 || !Current<Input>().WentDown(Input::Key::Back)) return;
    // Drops listeners whose object is gone, so that the newest living one gets the key.
    std::erase_if(_listeners, [](const Listener& listener) { return !listener.Link; });
    if (_listeners.empty()) return;
    IBackButtonListener* top = _listeners.back().Link.Get();
    const auto* component = dynamic_cast<const Component*>(top);
    // An inactive component still uses up the key; older listeners do not get it.
    if (!component || component->IsActive()) top->OnBackButton();
}

}  // namespace Core
