#include "Core/Basics/Background.h"

#include <sys/resource.h>

namespace Core {

Background::~Background() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasChanged.notify_all();
    for (std::thread& thread : _threads) thread.join();
}

/// Adds a piece of work to the queue. If the system cannot create any thread, does it at once on the calling thread.
void Background::Add(std::function<void()> piece) {
    try {
        if (_threads.size() < _threadCount) _threads.emplace_back(&Background::DoAll, this);
    } catch (const std::system_error&) {
        if (_threads.empty()) return piece();
    }
    {
        const std::lock_guard lock(_mutex);
        _pieces.push_back(std::move(piece));
    }
    _hasChanged.notify_all();
}

void Background::Finish() {
    std::unique_lock lock(_mutex);
    _hasChanged.wait(lock, [this] { return _pieces.empty() && _inProgress == 0; });
}

void Background::DoAll() {
    constexpr int Niceness = 10;
    if (_threadCount > 1) setpriority(PRIO_PROCESS, 0, Niceness);  // this thread only; the thread that draws goes first
    std::unique_lock lock(_mutex);
    while (true) {
        _hasChanged.wait(lock, [this] { return !_pieces.empty() || _isEnding; });
        if (_pieces.empty()) return;
        auto piece = std::move(_pieces.front());
        _pieces.pop_front();
        ++_inProgress;
        lock.unlock();
        piece();
        piece = {};
        lock.lock();
        --_inProgress;
        _hasChanged.notify_all();
    }
}

}  // namespace Core
