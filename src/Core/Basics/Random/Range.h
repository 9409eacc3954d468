#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "Core/Basics/Random/Random.h"
#include "Engine/Basics/JsonForm.h"

namespace Core {

/// A range of numbers that includes both ends. In JSON it is [from, to].
template<class T> struct Range {
    T From{};
    T To{};

    T Length() const { return To - From; }
    T Center() const { return static_cast<T>((static_cast<Wide>(From) + static_cast<Wide>(To)) / 2); }
    bool Contains(double value) const { return From <= value && value <= To; }

    /// Returns the relative position of a value in the range, from 0 to 1.
    float Ratio(T value) const {
        if (value <= From) return 0;
        return value >= To ? 1 : static_cast<float>((static_cast<double>(value) - From) / Span());
    }

    /// Returns the value at a relative position; the inverse of `Ratio`. Integer ranges accept ratios above 1 and
    /// continue beyond `To`.
    T Lerp(float ratio) const {
        if (ratio <= 0) return From;
        if constexpr (std::is_floating_point_v<T>)
            return From + std::min(ratio, 1.0f) * Length();
        else
            return static_cast<T>(std::nearbyint(From + ratio * Span()));
    }

    T Random() const {
        if constexpr (std::same_as<T, int>)
            return static_cast<T>(UnseededRandom().Next<int64_t>(From, int64_t{To} + 1));
        else
            return Lerp(UnseededRandom().NextFloat(0, 1));
    }
    /// Returns a random number out of From, From + step, From + 2 * step ... A step of 0 allows every number.
    T GetRandom(T step) const
        requires std::same_as<T, int>
    {
        return step == 0 ? Random() : From + step * UnseededRandom().Next(0, Length() / step + 1);
    }
    T Random(SeededRandom& random) const
        requires std::same_as<T, int>
    {
        if (To == std::numeric_limits<T>::max())
            throw std::invalid_argument("The upper end is too large for a seeded random number");
        return random.Next(From, To + 1);
    }

    /// Returns the intersection of two ranges, or nothing if they do not overlap or only touch.
    std::optional<Range> Intersect(const Range& other) const {
        if (other.From >= To || From >= other.To) return {};
        return Range{std::max(From, other.From), std::min(To, other.To)};
    }

    /// Iterates over all integers from the lower to the higher end, even if `From` is the higher one.
    auto begin() const
        requires std::integral<T>
    {
        return Iterator{std::min(From, To)};
    }
    auto end() const
        requires std::integral<T>
    {
        return Iterator{static_cast<Wide>(std::max(From, To)) + 1};
    }

    std::string ToString() const { return fmt::format("[{}:{}]", From, To); }
    bool operator==(const Range&) const = default;

private:
    using Wide = std::conditional_t<std::is_floating_point_v<T>, T, __int128>;  // can hold the sum of both ends
    struct Iterator {
        Wide Number;
        T operator*() const { return static_cast<T>(Number); }
        Iterator& operator++() { return ++Number, *this; }
        bool operator==(const Iterator&) const = default;
    };
    double Span() const { return static_cast<double>(To) - static_cast<double>(From); }
};

using RangeInt = Range<int>;
using RangeLong = Range<int64_t>;
using RangeFloat = Range<float>;

}  // namespace Core

template<class T> struct Engine::JsonForm<Core::Range<T>> {
    using Bounds = std::array<T, 2>;

    static JsonTree Write(const Core::Range<T>& value, const JsonMode& mode) {
        return JsonForm<Bounds>::Write({value.From, value.To}, mode);
    }
    static void Read(const JsonTree& json, Core::Range<T>& value, const JsonMode& mode) {
        Bounds bounds{};
        JsonForm<Bounds>::Read(json, bounds, mode);
        value = {bounds[0], bounds[1]};
    }
};
