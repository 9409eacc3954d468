/*
 * Turns command-line arguments into options, from left to right, so a repeated option keeps its
 * last value. Unknown names, missing values and malformed numbers throw.
 */
#include "Engine/LaunchOptions.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

namespace Engine {

namespace {

double ReadSeconds(const std::string& text) {
    double seconds = 0;
    char trailing = 0;
    // The extra %c catches trailing text: "5" fills one field and passes, "5s" fills two and is
    // refused.
    if (std::sscanf(text.c_str(), "%lf%c", &seconds, &trailing) == 1 && seconds > 0) return seconds;
    throw std::invalid_argument("--seconds " + text + ": not a number above 0");
}

Vector2 ReadSize(const std::string& text) {
    int width = 0, height = 0;
    char trailing = 0;
    if (std::sscanf(text.c_str(), "%dx%d%c", &width, &height, &trailing) == 2 && std::min(width, height) > 0 &&
        std::max(width, height) <= 8192)
        return {static_cast<float>(width), static_cast<float>(height)};
    throw std::invalid_argument("--size " + text + ": not a size like 540x960, up to 8192x8192");
}

}  // namespace

LaunchOptions LaunchOptions::Parse(std::span<const char* const> arguments) {
    LaunchOptions options;
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        const std::string name = *argument;
        // Moves the loop's own iterator on to the value, so it must be called just once per
        // option. The name was copied before and still fits the message.
        const auto value = [&]() -> std::string {
            if (++argument == arguments.end()) throw std::invalid_argument(name + ": missing value");
            return *argument;
        };
        if (name == "--headless")
            options.isHeadless = true;
        else if (name == "--seconds")
            options.seconds = ReadSeconds(value());
        else if (name == "--shot")
            options.shot = value();
        else if (name == "--scene")
            options.scene = value();
        else if (name == "--size")
            options.size = ReadSize(value());
        else if (!name.starts_with('-') && name.find('=') != std::string::npos)
            options.switches.push_back(name);
        else
            throw std::invalid_argument(name + ": unknown option");
    }
    // ReadSeconds refuses 0, so 0 here means that no limit was given. Without a window, the run
    // then gets a limit of one second.
    if (options.isHeadless && options.seconds == 0) options.seconds = 1;
    return options;
}

}  // namespace Engine
