#pragma once

#include <exception>
#include <string>
#include <string_view>

namespace Engine {

/// Lines for people. Each begins with its component in brackets: "[Profile] ...".
class Log {
public:
    enum class Level { Info, Warning, Error };
    using Sink = void (*)(Level level, std::string_view line);

    static void Info(std::string_view line) { Write(Level::Info, line); }
    static void Warning(std::string_view line) { Write(Level::Warning, line); }
    static void Error(std::string_view line) { Write(Level::Error, line); }
    static void Exception(const std::exception_ptr& error) { Write(Level::Error, Describe(error)); }

    /// What went wrong, with its causes.
    static std::string Describe(const std::exception_ptr& error);

    /// Where lines go; by default to the standard error output. Returns where they went before.
    static Sink SetSink(Sink sink);

    /// Hears every line as well, on the thread that writes it; null for nobody.
    static void SetWitness(Sink witness);

private:
    static void Write(Level level, std::string_view line);
};

}  // namespace Engine
