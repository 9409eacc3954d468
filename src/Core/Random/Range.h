/*
 * Provides a closed interval of numbers with interpolation, random picks and intersection, and
 * stores it in JSON as an array of two values.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "Core/Random/SeededRandom.h"

namespace Core {

/// A closed interval, written as [from, to].
template<class T>
struct Range {
    T From{};
    T To{};

    T Length() const { return To - From; }
    bool Contains(T value) const { return From <= value && value <= To; }

    /// Where a value lies, from 0 to 1.
    float Ratio(T value) const { return value <= From ? 0 : value >= To ? 1 : static_cast<float>(value - From) / static_cast<float>(Length()); }

    T Lerp(float ratio) const {
        // Whole numbers are rounded to the nearest: in [0, 10] a ratio of 0.26 gives 2.6 and so 3.
        if constexpr (std::is_floating_point_v<T>) return From + std::clamp(ratio, 0.0f, 1.0f) * Length();
        else return ratio <= 0 ? From : static_cast<T>(std::nearbyint(static_cast<double>(From) + static_cast<double>(ratio) * static_cast<double>(Length())));
    }

    /// Both ends are possible.
    T Random() const {
        // `Next` leaves out its upper bound, hence the added one: [1, 6] asks for 1 up to, not
        // including, 7. At the largest int that sum would overflow, so `Lerp` makes the pick.
        if constexpr (std::is_same_v<T, int>) return To == std::numeric_limits<int>::max() ? Lerp(UnseededRandom().NextFloat(0, 1)) : UnseededRandom().Next(From, To + 1);
        else return Lerp(UnseededRandom().NextFloat(0, 1));
    }
    T Random(SeededRandom& random) const { return random.Next(From, To + 1); }

    std::optional<Range> Intersect(const Range& other) const {
        // Ranges that merely touch give nothing: [1, 3] and [3, 5] have no result, while [1, 4]
        // and [3, 5] give [3, 4].
        if (other.From >= To || From >= other.To) return {};
        return Range{std::max(From, other.From), std::min(To, other.To)};
    }
    bool operator==(const Range&) const = default;
};

using RangeInt = Range<int>;
using RangeLong = Range<int64_t>;
using RangeFloat = Range<float>;

}  // namespace Core

template<class T>
struct Engine::JsonForm<Core::Range<T>> {
    static JsonTree Write(const Core::Range<T>& value, const JsonMode& mode) { return JsonForm<std::array<T, 2>>::Write({value.From, value.To}, mode); }
    static void Read(const JsonTree& json, Core::Range<T>& value, const JsonMode& mode) {
        // Both ends are read aside first, so `value` keeps its old bounds if reading throws.
        std::array<T, 2> bounds{};
        JsonForm<std::array<T, 2>>::Read(json, bounds, mode);
        value = {bounds[0], bounds[1]};
    }
};
