#pragma once

#include <fmt/core.h>

#include <exception>
#include <string>
#include <string_view>

namespace Engine {

/// The program's log. Each line begins with the component that writes it, in brackets: "[Profile] ...".
///
/// `Log::Info("[Offer] {} started", id)` formats a line as fmt::format does, and the compiler checks the format. A text
/// that is only known at run time may contain braces, so it is an argument: `Log::Error("{}", error.what())`.
class Log {
public:
    enum class Level { Info, Warning, Error };
    using Sink = void (*)(Level level, std::string_view line);

    template<class... Arguments> static void Info(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
        Write(Level::Info, format, fmt::make_format_args(arguments...));
    }
    template<class... Arguments>
    static void Warning(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
        Write(Level::Warning, format, fmt::make_format_args(arguments...));
    }
    template<class... Arguments> static void Error(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
        Write(Level::Error, format, fmt::make_format_args(arguments...));
    }
    static void Exception(const std::exception_ptr& error) { Write(Level::Error, Describe(error)); }

    /// Returns the message of an exception, followed by those of its nested exceptions.
    static std::string Describe(const std::exception_ptr& error);

    /// Sets the function that writes the lines, by default to standard error. Returns the previous one.
    static Sink SetSink(Sink sink);

    /// Sets a second function that also receives every line, on the thread that logs it. Null removes it.
    static void SetListener(Sink listener);

private:
    static void Write(Level level, std::string_view line);
    static void Write(Level level, fmt::string_view format, fmt::format_args arguments);
};

}  // namespace Engine
