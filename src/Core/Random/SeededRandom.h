#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <type_traits>
#include <vector>

#include "Core/Core.h"
#include "Engine/Device/Device.h"

namespace Core {

/// Random numbers that a seed repeats exactly, on every machine and in every version. Levels are dealt with it, and
/// their stored seeds carry measured win rates, so not one draw may ever change.
class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);

    int32_t Next();                          ///< 0 to 2147483646
    int32_t Next(int32_t max);               ///< 0 to max - 1
    int32_t Next(int32_t min, int32_t max);  ///< min to max - 1
    double NextDouble();                     ///< 0 up to, not including, 1

private:
    std::array<int32_t, 56> _entries{};
    int _a = 0;
    int _b = 21;
};

/// The device's chance, for everything that need not be repeated.
class UnseededRandom {
public:
    int32_t Next(int32_t min, int32_t max) const;  ///< min to max - 1; min when there is nothing between them
    float NextFloat(float min, float max) const;   ///< both ends are possible
};

/// One element, each as likely as the others; an empty list gives a default value. A seeded generator makes no draw then.
template<class List, class Generator = UnseededRandom>
auto Random(const List& list, Generator&& random = {}) -> std::ranges::range_value_t<List> {
    const auto count = static_cast<int32_t>(std::ranges::size(list));
    if (count == 0) return {};
    return list[static_cast<size_t>(random.Next(0, count))];
}

/// One element, as likely as its weight. The last one is taken when nothing has any.
template<class List, class Weight>
auto WeightedRandom(const List& list, Weight weight, float target) -> std::ranges::range_value_t<List> {
    for (const auto& element : list) {
        const float share = weight(element);
        if (target < share) return element;
        target -= share;
    }
    return std::ranges::empty(list) ? std::ranges::range_value_t<List>{} : *std::ranges::prev(std::ranges::end(list));
}
template<class List, class Weight>
float TotalWeight(const List& list, Weight weight) {
    double total = 0;
    for (const auto& element : list) total += weight(element);
    return static_cast<float>(total);
}
template<class List, class Weight>
auto Random(const List& list, Weight weight)
    requires std::is_invocable_r_v<float, Weight, std::ranges::range_value_t<List>>
{
    return WeightedRandom(list, weight, UnseededRandom().NextFloat(0, TotalWeight(list, weight)));
}
template<class List, class Weight>
auto Random(const List& list, Weight weight, SeededRandom& random) {
    if (std::ranges::empty(list)) return std::ranges::range_value_t<List>{};
    const auto draw = static_cast<float>(random.NextDouble());
    return WeightedRandom(list, weight, TotalWeight(list, weight) * draw);
}

/// Puts the list in any order, each as likely as the others.
template<class List, class Generator = UnseededRandom>
void Shuffle(List& list, Generator&& random = {}) {
    const auto count = static_cast<int32_t>(std::ranges::size(list));
    for (int32_t i = 0; i + 1 < count; ++i) {
        const int32_t other = random.Next(i, count);
        std::swap(list[static_cast<size_t>(i)], list[static_cast<size_t>(other)]);
    }
}

}  // namespace Core
