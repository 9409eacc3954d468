#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <functional>
#include <limits>
#include <random>
#include <ranges>
#include <set>
#include <stdexcept>
#include <type_traits>
#include <vector>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Random/SeededRandom.h"
#include "Core/Core.h"
#include "Engine/Device/Device.h"

namespace Core {

/// Random numbers that do not have to be repeatable. Tests can seed `Current<Chance>()`.
class UnseededRandom {
public:
    /// Returns a number from min to max - 1, or min if that range is empty.
    template<std::integral Number> Number Next(Number min, std::type_identity_t<Number> max) const {
        return max <= min ? min : std::uniform_int_distribution<Number>(min, max - 1)(Current<Chance>().generator);
    }
    double NextDouble() const { return Next(0, Steps + 1) / static_cast<double>(Steps); }  ///< 0 to 1, both included
    float NextFloat(float min, float max) const { return std::lerp(min, max, static_cast<float>(NextDouble())); }

private:
    static constexpr int Steps = 1 << 24;  // as many as a float can distinguish
};

/// Returns a random seed, for a `SeededRandom` that does not have to be repeatable.
inline int32_t RandomSeed() {
    return UnseededRandom().Next(std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max());
}

template<class T>
concept RandomSource = requires(std::remove_reference_t<T>& random) {
    { random.Next(0, 1) } -> std::convertible_to<int>;
    { random.NextDouble() } -> std::convertible_to<double>;
};

// ---- Picks and shuffles, unseeded or with a seed: `Random(names)`, `Shuffle(blocks, random)` ----

/// Returns a random element of a list or a set, all with equal probability, and sets `index` to its index. If the list
/// is empty, returns a default value, sets `index` to -1, and draws no number from `random`.
template<std::ranges::forward_range List, RandomSource Source = UnseededRandom>
std::ranges::range_value_t<List> Random(const List& list, int& index, Source&& random = {}) {
    index = std::ranges::empty(list) ? -1 : random.Next(0, static_cast<int32_t>(std::ranges::size(list)));
    return index < 0 ? std::ranges::range_value_t<List>{} : *std::ranges::next(std::ranges::begin(list), index);
}
template<std::ranges::forward_range List, RandomSource Source = UnseededRandom>
std::ranges::range_value_t<List> Random(const List& list, Source&& random = {}) {
    int index = 0;
    return Random(list, index, random);
}

/// Returns a random element with a probability proportional to its weight. If all weights are 0, returns the last
/// element.
template<std::ranges::forward_range List, class Weight, RandomSource Source = UnseededRandom>
    requires std::regular_invocable<Weight&, std::ranges::range_reference_t<const List>>
std::ranges::range_value_t<List> Random(const List& list, Weight weight, Source&& random = {}) {
    if (std::ranges::empty(list)) return {};
    const auto share = static_cast<float>(random.NextDouble());
    double total = 0;
    for (const auto& element : list) total += std::invoke(weight, element);
    float remaining = static_cast<float>(total) * share;  // must be a float: what a seed picks depends on its rounding
    auto last = std::ranges::begin(list);
    for (auto element = last; element != std::ranges::end(list); last = element++) {
        const float own = std::invoke(weight, *element);
        if (remaining < own) return *element;
        remaining -= own;
    }
    return *last;
}

/// Like the function for lists, but returns the first element of the set if all weights are 0.
template<class T, class Less, class Weight>
    requires std::regular_invocable<Weight&, const T&>
T Random(const std::set<T, Less>& set, Weight weight) {
    double total = 0;
    for (const T& element : set) total += std::invoke(weight, element);
    const float threshold = static_cast<float>(total) * static_cast<float>(UnseededRandom().NextDouble());
    float sum = 0;
    for (const T& element : set) {
        if ((sum += std::invoke(weight, element)) >= threshold) return element;
    }
    return {};
}

/// Returns a random element that is not excluded. Equal elements count once.
template<std::ranges::input_range List, std::ranges::forward_range Excluded, RandomSource Source = UnseededRandom>
std::ranges::range_value_t<List> Random(const List& list, const Excluded& excluded, Source&& random = {}) {
    auto candidates = Unique(list);
    std::erase_if(candidates, [&](const auto& element) { return Contains(excluded, element); });
    return Random(candidates, random);
}

/// Shuffles a list; all orders have equal probability. `Shuffle(std::span(list).first(3))` shuffles only a part of it.
template<std::ranges::random_access_range List, RandomSource Source = UnseededRandom>
void Shuffle(List&& list, Source&& random = {}) {
    const auto count = static_cast<int32_t>(std::ranges::size(list));
    const auto elements = std::ranges::begin(list);
    for (int32_t i = 0; i + 1 < count; ++i) std::ranges::iter_swap(elements + i, elements + random.Next(i, count));
}

/// Shuffles `count` elements, beginning at index `from`. Swaps each with any of them, so some orders are more probable
/// than others.
template<std::ranges::random_access_range List, RandomSource Source = UnseededRandom>
void Shuffle(List&& list, int from, int count, Source&& random = {}) {
    if (count < 2) return;
    if (from < 0 || count > static_cast<int64_t>(std::ranges::size(list)) - from) {
        throw std::out_of_range("The elements to shuffle are not all in the list");
    }
    const auto elements = std::ranges::begin(list);
    const int end = from + count;
    for (int i = from; i + 1 < end; ++i) std::ranges::iter_swap(elements + i, elements + random.Next(from, end));
}

}  // namespace Core
