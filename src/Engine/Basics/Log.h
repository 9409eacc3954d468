#pragma once

#include <exception>
#include <string>
#include <string_view>

namespace Engine {

/// The program's log. Each line begins with the component that writes it, in brackets: "[Profile] ...".
class Log {
public:
    enum class Level { Info, Warning, Error };
    using Sink = void (*)(Level level, std::string_view line);

    static void Info(std::string_view line) { Write(Level::Info, line); }
    static void Warning(std::string_view line) { Write(Level::Warning, line); }
    static void Error(std::string_view line) { Write(Level::Error, line); }
    static void Exception(const std::exception_ptr& error) { Write(Level::Error, Describe(error)); }

    /// Returns the message of an exception, followed by those of its nested exceptions.
    static std::string Describe(const std::exception_ptr& error);

    /// Sets the function that writes the lines, by default to standard error. Returns the previous one.
    static Sink SetSink(Sink sink);

    /// Sets a second function that also receives every line, on the thread that logs it. Null removes it.
    static void SetListener(Sink listener);

private:
    static void Write(Level level, std::string_view line);
};

}  // namespace Engine
