#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Core {

/// A random number generator whose results depend only on the seed, on every machine and in every version. Levels are
/// dealt with it, and win rates were measured for their stored seeds, so no result may ever change.
class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);

    int32_t Next();                          ///< 0 to 2147483646
    int32_t Next(int32_t max);               ///< 0 to max - 1
    int32_t Next(int32_t min, int32_t max);  ///< min to max - 1
    double NextDouble();                     ///< 0 up to, not including, 1
    void Fill(std::span<uint8_t> bytes);

private:
    std::array<int32_t, 56> _entries{};
    int _a = 0;
    int _b = 21;
};

}  // namespace Core
