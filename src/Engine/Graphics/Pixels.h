#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "Engine/Math/Geometry.h"

namespace Engine {

/// A picture in memory: four bytes a pixel, red first, row by row from the top.
struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<uint8_t> bytes;

    Pixels() = default;
    Pixels(int width, int height) : width(width), height(height), bytes(static_cast<size_t>(width) * height * 4) {}

    uint8_t* At(int x, int y) { return &bytes[(static_cast<size_t>(y) * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &bytes[(static_cast<size_t>(y) * width + x) * 4]; }

    static Pixels Load(const std::filesystem::path& file);
};

/// Half as wide and high, each pixel the mean of four.
Pixels Halve(const Pixels& pixels);

/// Gives transparent pixels the colour of their neighbours. Filtering mixes it in at every edge, so it must not be black.
void SpreadColours(Pixels& pixels);

}  // namespace Engine
