#pragma once

#include <sys/resource.h>
#include <csignal>
#include <functional>

namespace Game {

/// The disk of a player. While it is full, this process can write nothing more.
class Disk {
public:
    static bool IsFull() { return Limit().rlim_cur == 0; }
    static void SetFull(bool isFull) {
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit limit = Limit();
        limit.rlim_cur = isFull ? 0 : limit.rlim_max;
        setrlimit(RLIMIT_FSIZE, &limit);
    }

    /// What lies elsewhere is written all the same: the books, and what the store knows.
    static void Elsewhere(const std::function<void()>& write) {
        const bool isFull = IsFull();
        if (isFull) SetFull(false);
        write();
        if (isFull) SetFull(true);
    }

private:
    static rlimit Limit() {
        rlimit limit{};
        getrlimit(RLIMIT_FSIZE, &limit);
        return limit;
    }
};

}  // namespace Game
