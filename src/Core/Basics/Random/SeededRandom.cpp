/*
 * Generates numbers by subtraction: each result is the difference of two entries in a table of 55,
 * and replaces the first of them. The constructor fills the table from the seed, and all other
 * methods draw through Next(). The number of draws per call is therefore part of the sequence, as
 * is every rounding.
 */
#include "Core/Basics/Random/SeededRandom.h"

#include <cstdlib>
#include <limits>
#include <stdexcept>

namespace Core {

namespace {

constexpr int32_t Modulus = 2147483647;
constexpr int32_t SeedConstant = 161803398;

/// Subtracts two numbers. An overflow wraps around, and the sequences depend on that.
int32_t WrappedDifference(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

/// Adds the modulus to a negative number. This sum may wrap around as well.
int32_t Positive(int32_t value) {
    // For example, -1 becomes 2147483646.
    return value < 0 ? static_cast<int32_t>(static_cast<uint32_t>(value) + Modulus) : value;
}

}  // namespace

SeededRandom::SeededRandom(int32_t seed) {
    // The absolute value of the smallest integer does not fit. A seed and its negative give the
    // same sequence.
    const int32_t magnitude = seed == std::numeric_limits<int32_t>::min() ? Modulus : std::abs(seed);
    int32_t last = SeedConstant - magnitude, next = 1;
    _entries[55] = last;
    for (size_t i = 1; i < 55; ++i) {
        // 21 and 55 have no common factor, so this visits each index from 1 to 54 once: 21, 42, 8
        // and so on. Entry 0 stays unused.
        const size_t index = 21 * i % 55;
        _entries[index] = next;
        next = Positive(WrappedDifference(last, next));
        last = _entries[index];
    }
    for (int pass = 0; pass < 4; ++pass) {
        // The order matters: from i = 25 on, the subtracted entry has already been changed in this
        // pass.
        for (size_t i = 1; i < 56; ++i)
            _entries[i] = Positive(WrappedDifference(_entries[i], _entries[1 + (i + 30) % 55]));
    }
}

int32_t SeededRandom::Next() {
    if (++_a > 55) _a = 1;
    if (++_b > 55) _b = 1;
    int32_t value = WrappedDifference(_entries[static_cast<size_t>(_a)], _entries[static_cast<size_t>(_b)]);
    // Keeps the result below the modulus, and so NextDouble below 1.
    if (value == Modulus) --value;
    value = Positive(value);
    _entries[static_cast<size_t>(_a)] = value;
    return value;
}

double SeededRandom::NextDouble() { return Next() * (1.0 / Modulus); }

int32_t SeededRandom::Next(int32_t max) {
    if (max < 0) throw std::invalid_argument("The upper limit of a random number can't be negative");
    return static_cast<int32_t>(NextDouble() * max);
}

int32_t SeededRandom::Next(int32_t min, int32_t max) {
    if (min > max) throw std::invalid_argument("The lower limit of a random number can't exceed the upper limit");
    const int64_t range = static_cast<int64_t>(max) - min;
    if (range <= Modulus) return static_cast<int32_t>(NextDouble() * static_cast<double>(range)) + min;
    // A range wider than the modulus takes two draws, one for the size and one for the sign. The
    // sum below lies between 0 and 4294967292 and is divided by 4294967293, so the part stays
    // below 1.
    int32_t wide = Next();
    if (Next() % 2 == 0) wide = -wide;
    const double part = (static_cast<double>(wide) + (Modulus - 1)) / (2 * static_cast<double>(Modulus) - 1);
    return static_cast<int32_t>(static_cast<int64_t>(part * static_cast<double>(range)) + min);
}

void SeededRandom::Fill(std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(Next());
}

}  // namespace Core
