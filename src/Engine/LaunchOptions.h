#pragma once

#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Geometry.h"

namespace Engine {

/// The command-line options. While the program runs, `Current<LaunchOptions>()` returns them.
struct LaunchOptions {
    bool isHeadless = false;
    double seconds = 0;                 ///< time limit, measured by `Loop::UnscaledTime`; 0 for none
    std::string shot;                   ///< path of a PNG file to save the last frame to
    std::string scene;                  ///< address of a template to show instead of the game
    Vector2 size{1080, 1920};           ///< in pixels; a window shrinks to fit the desktop
    std::vector<std::string> switches;  ///< arguments like "level=24", for the layers above the engine

    /// Parses the command line. Throws `std::invalid_argument` with a message for the player.
    static LaunchOptions Parse(std::span<const char* const> arguments);
};

}  // namespace Engine
