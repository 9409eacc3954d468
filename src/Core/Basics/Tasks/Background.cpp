/*
 * Hands pieces of work to one thread, which the first `Add` starts. The mutex guards the queue and
 * the ending flag, and one condition variable wakes both the worker and `Finish`.
 */
#include "Core/Basics/Tasks/Background.h"

namespace Core {

Background::~Background() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasChanged.notify_all();
    if (_thread.joinable()) _thread.join();
}

void Background::Add(std::function<void()> piece) {
    {
        const std::lock_guard lock(_mutex);
        _pieces.push_back(std::move(piece));
    }
    if (!_thread.joinable()) _thread = std::thread(&Background::DoAll, this);
    _hasChanged.notify_all();
}

void Background::Finish() {
    std::unique_lock lock(_mutex);
    _hasChanged.wait(lock, [this] { return _pieces.empty(); });
}

void Background::DoAll() {
    std::unique_lock lock(_mutex);
    while (true) {
        _hasChanged.wait(lock, [this] { return !_pieces.empty() || _isEnding; });
        // Checked instead of `_isEnding`, so the destructor still lets queued pieces finish.
        if (_pieces.empty()) return;
        const auto& piece = _pieces.front();  // others come behind it, and leave it where it is
        lock.unlock();
        piece();
        lock.lock();
        // Removed only after it ran, so an empty queue tells `Finish` that nothing is in progress.
        _pieces.pop_front();
        _hasChanged.notify_all();
    }
}

}  // namespace Core
