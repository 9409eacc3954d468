#include "Engine/Basics/Log.h"

#include <fmt/format.h>

#include <atomic>
#include <cstdio>
#include <mutex>
#include <utility>

namespace Engine {

namespace {

void Print(Log::Level level, std::string_view line) {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const char* prefix = level == Log::Level::Error ? "ERROR " : level == Log::Level::Warning ? "WARNING " : "";
    const std::string text = fmt::format("{}{}\n", prefix, line);
    std::fwrite(text.data(), 1, text.size(), stderr);  // fmt::print throws if the disk is full or the terminal closed
}

Log::Sink sink = Print;
std::atomic<Log::Sink> listener = nullptr;

}  // namespace

Log::Sink Log::SetSink(Sink newSink) { return std::exchange(sink, newSink); }

void Log::SetListener(Sink newListener) { listener = newListener; }

void Log::Write(Level level, std::string_view line) {
    sink(level, line);
    if (const Sink current = listener) current(level, line);
}

/// Does not throw if the format fails, as it does for a null C string: a log line must never stop the game.
void Log::Write(Level level, fmt::string_view format, fmt::format_args arguments) {
    std::string line;
    try {
        line = fmt::vformat(format, arguments);
    } catch (const fmt::format_error& error) { line = fmt::format("{} ({})", format, error.what()); }
    Write(level, line);
}

std::string Log::Describe(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        std::string text = exception.what();
        try {
            std::rethrow_if_nested(exception);
        } catch (...) { text += ": " + Describe(std::current_exception()); }
        return text;
    } catch (...) { return "unknown error"; }
}

}  // namespace Engine
