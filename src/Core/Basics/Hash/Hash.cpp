/*
 * Computes MD5 without a library: Compute pads the text to whole blocks of 64 bytes, and Digest
 * adds them one after another to a state of four words.
 */
#include "Core/Basics/Hash/Hash.h"

#include <fmt/format.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>

namespace Core {

// Words and the length are copied as they lie in memory, and MD5 wants their low byte first.
static_assert(std::endian::native == std::endian::little);

namespace {

using State = std::array<uint32_t, 4>;

const std::array<uint32_t, 64>& Sines() {
    static const auto sines = [] {
        std::array<uint32_t, 64> table{};
        for (size_t i = 0; i < table.size(); ++i)
            table[i] = static_cast<uint32_t>(std::abs(std::sin(i + 1.0)) * 0x1p32);
        return table;
    }();
    return sines;
}

void Digest(State& state, const char* block) {
    constexpr int Turns[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    const auto word = [&](uint32_t index) {
        uint32_t value = 0;
        std::memcpy(&value, block + index * 4, sizeof value);
        return value;
    };
    auto [a, b, c, d] = state;
    for (uint32_t i = 0; i < 64; ++i) {
        uint32_t mix = 0, index = 0;
        switch (i / 16) {
            case 0: mix = (b & c) | (~b & d), index = i; break;
            case 1: mix = (d & b) | (~d & c), index = 5 * i + 1; break;
            case 2: mix = b ^ c ^ d, index = 3 * i + 5; break;
            default: mix = c ^ (b | ~d), index = 7 * i; break;
        }
        mix += a + Sines()[i] + word(index % 16);
        // Passes the words round: a gets the old d, d the old c, c the old b, and b the new sum.
        a = std::exchange(d, std::exchange(c, std::exchange(b, b + std::rotl(mix, Turns[i / 16][i % 4]))));
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

}  // namespace

std::string Hash::Compute(std::string_view text) {
    std::string padded = std::string(text) + '\x80';
    // Leaves 8 bytes of the last block for the length: "abc" with its mark has 4 bytes and grows
    // to 56, while 57 grow to 120.
    padded.resize((padded.size() + 8 + 63) / 64 * 64 - 8);
    const uint64_t bits = text.size() * 8;
    padded.append(reinterpret_cast<const char*>(&bits), sizeof bits);
    State state{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    for (size_t begin = 0; begin < padded.size(); begin += 64) Digest(state, padded.data() + begin);
    std::string digits;
    // Swapped because the digits begin with the lowest byte of each word.
    for (const uint32_t part : state) digits += fmt::format("{:08x}", __builtin_bswap32(part));
    return digits;
}

}  // namespace Core
