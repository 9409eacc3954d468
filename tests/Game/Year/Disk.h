#pragma once

#include <sys/resource.h>
#include <csignal>
#include <functional>

namespace Game {

/// The player's disk. While it is full, this process cannot write to files.
class Disk {
public:
    static bool IsFull() { return Limit().rlim_cur == 0; }
    static void SetFull(bool isFull) {
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit limit = Limit();
        limit.rlim_cur = isFull ? 0 : limit.rlim_max;
        setrlimit(RLIMIT_FSIZE, &limit);
    }

    /// Writes even if the disk is full, for files that are not on the player's disk: the books and the payments of the
    /// store.
    static void WriteAnyway(const std::function<void()>& write) {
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
