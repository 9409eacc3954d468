#pragma once

#include <algorithm>
#include <compare>
#include <concepts>
#include <functional>
#include <ranges>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

namespace Core {

// What the standard library lacks for lists and dictionaries.

// ---- One element ----

/// Takes an element out of a list: the last one, unless a place is given. An empty list gives a default value.
/// A vector with `push_back` and `Pop` is also the pool for things to use again.
template<class T> T Pop(std::vector<T>& list, int place = -1) {
    if (list.empty()) return {};
    T element = std::move(place < 0 ? list.back() : list.at(static_cast<size_t>(place)));
    list.erase(place < 0 ? list.end() - 1 : list.begin() + place);
    return element;
}

/// The element at a place, or the fallback where the list has none.
template<class T> T Get(const std::vector<T>& list, std::integral auto place, std::type_identity_t<T> fallback = {}) {
    return std::cmp_greater_equal(place, 0) && std::cmp_less(place, list.size()) ? list[static_cast<size_t>(place)]
                                                                                 : std::move(fallback);
}

/// The value of a key, or the fallback. That may be a function, which is only called when it is needed.
template<class Map, class Fallback = typename Map::mapped_type>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key, Fallback fallback = {}) {
    const auto found = map.find(key);
    if (found != map.end()) return found->second;
    if constexpr (std::invocable<Fallback&>)
        return fallback();
    else
        return std::move(fallback);
}

/// The value behind the pointer that stands under a key, if there is one and it is a T.
template<class T, class Map> T* TryGetValueOfType(const Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() || !found->second ? nullptr : dynamic_cast<T*>(&*found->second);
}

// ---- Places ----

/// The place of the first element that passes the test; -1 when none does.
template<std::ranges::forward_range List, class Test> int IndexOf(const List& list, Test test) {
    const auto found = std::ranges::find_if(list, std::move(test));
    if (found == std::ranges::end(list)) return -1;
    return static_cast<int>(std::ranges::distance(std::ranges::begin(list), found));
}

/// The places of all that pass the test.
template<std::ranges::forward_range List, class Test> std::vector<size_t> FindAllIndexes(const List& list, Test test) {
    std::vector<size_t> places;
    size_t place = 0;
    for (const auto& element : list) {
        if (std::invoke(test, element)) places.push_back(place);
        ++place;
    }
    return places;
}

/// Moves an element to another place; those between the two make room. Nothing happens where the list has no such
/// place.
template<class T> void Move(std::vector<T>& list, int from, int to) {
    const int count = static_cast<int>(list.size());
    if (std::min(from, to) < 0 || std::max(from, to) >= count) return;
    const auto element = list.begin() + from, place = list.begin() + to;
    if (from < to)
        std::rotate(element, element + 1, place + 1);
    else
        std::rotate(place, element, element + 1);
}

// ---- Lists from lists ----

/// Cuts the list, or makes what it lacks, each anew.
template<class T, std::invocable Make> void Resize(std::vector<T>& list, size_t size, Make make) {
    if (size < list.size()) list.erase(list.begin() + static_cast<std::ptrdiff_t>(size), list.end());
    list.reserve(size);
    while (list.size() < size) list.push_back(make());
}

/// Each different element once, where it came first.
template<std::ranges::input_range List> std::vector<std::ranges::range_value_t<List>> Unique(const List& list) {
    std::vector<std::ranges::range_value_t<List>> unique;
    for (const auto& element : list) {
        if (std::ranges::find(unique, element) == unique.end()) unique.push_back(element);
    }
    return unique;
}

/// Runs of so many elements; the last one may be shorter. With 0, one run has them all.
template<class T> std::vector<std::vector<T>> ChunkBy(const std::vector<T>& list, size_t size) {
    std::vector<std::vector<T>> chunks;
    for (size_t place = 0; place < list.size(); ++place) {
        if (size == 0 ? place == 0 : place % size == 0) chunks.emplace_back();
        chunks.back().push_back(list[place]);
    }
    return chunks;
}

/// Every element with each that comes after it.
template<std::ranges::forward_range List, class T = std::ranges::range_value_t<List>>
std::vector<std::pair<T, T>> GetUniquePairs(const List& list) {
    std::vector<std::pair<T, T>> pairs;
    for (auto one = std::ranges::begin(list); one != std::ranges::end(list); ++one) {
        for (auto other = std::next(one); other != std::ranges::end(list); ++other) pairs.emplace_back(*one, *other);
    }
    return pairs;
}

/// Adds a pair for each element of a list. A key that is there already is an error.
template<class Map, std::ranges::input_range List, class Key, class Value>
void AddMany(Map& map, const List& list, Key key, Value value) {
    for (const auto& element : list) {
        if constexpr (requires { map.Add(std::invoke(key, element), std::invoke(value, element)); })
            map.Add(std::invoke(key, element), std::invoke(value, element));
        else if (!map.try_emplace(std::invoke(key, element), std::invoke(value, element)).second)
            throw std::invalid_argument("The key is there already");
    }
}

// ---- Order ----

/// Compares by one key after the other, until two differ. In place of a key, a function may compare the two itself.
///
///     CompareTo(one, other, &Player::Score, [](const Player& a, const Player& b) { return NaturalCompare(a.Name,
///     b.Name); })
template<class T, class... Keys> std::partial_ordering CompareTo(const T& self, const T& other, Keys... keys) {
    std::partial_ordering order = std::partial_ordering::equivalent;
    const auto isDecided = [&](auto& key) {
        if constexpr (std::is_invocable_v<decltype(key), const T&, const T&>)
            order = std::invoke(key, self, other) <=> 0;
        else
            order = std::invoke(key, self) <=> std::invoke(key, other);
        return order != 0;
    };
    static_cast<void>((isDecided(keys) || ...));
    return order;
}

}  // namespace Core
