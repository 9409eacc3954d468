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

// Functions for lists and dictionaries that the standard library lacks.

// ---- Single elements ----

/// Whether an element equals the value. `Contains(packs, coin, &Pack::Reference)` compares a member of the elements.
template<std::ranges::input_range List, class T, class Member = std::identity>
bool Contains(const List& list, const T& value, Member member = {}) {
    return std::ranges::find(list, value, member) != std::ranges::end(list);
}

/// Removes an element from a list and returns it: the last one, unless an index is given. Returns a default value if
/// the list is empty. With `push_back` and `Pop`, a vector also serves as an object pool.
template<class T> T Pop(std::vector<T>& list, int index = -1) {
    if (list.empty()) return {};
    T element = std::move(index < 0 ? list.back() : list.at(static_cast<size_t>(index)));
    list.erase(index < 0 ? list.end() - 1 : list.begin() + index);
    return element;
}

/// Returns the element at an index, or the fallback if the index is out of range.
template<class T> T Get(const std::vector<T>& list, std::integral auto index, std::type_identity_t<T> fallback = {}) {
    return std::cmp_greater_equal(index, 0) && std::cmp_less(index, list.size()) ? list[static_cast<size_t>(index)]
                                                                                 : std::move(fallback);
}

/// Returns the value of a key, or the fallback if the key is missing. The fallback may be a function, which is only
/// called when it is needed.
template<class Map, class Fallback = typename Map::mapped_type>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key, Fallback fallback = {}) {
    const auto found = map.find(key);
    if (found != map.end()) return found->second;
    if constexpr (std::invocable<Fallback&>)
        return fallback();
    else
        return std::move(fallback);
}

/// Returns the pointer stored under a key as a `T*`. Returns null if there is none, or if its object is not a T.
template<class T, class Map> T* TryGetValueOfType(const Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() || !found->second ? nullptr : dynamic_cast<T*>(&*found->second);
}

// ---- Indexes ----

/// Returns the index of the first element that passes the test, or -1.
template<std::ranges::forward_range List, class Test> int IndexOf(const List& list, Test test) {
    const auto found = std::ranges::find_if(list, std::move(test));
    if (found == std::ranges::end(list)) return -1;
    return static_cast<int>(std::ranges::distance(std::ranges::begin(list), found));
}

/// Returns the indexes of all elements that pass the test.
template<std::ranges::forward_range List, class Test> std::vector<size_t> FindAllIndexes(const List& list, Test test) {
    std::vector<size_t> indexes;
    size_t index = 0;
    for (const auto& element : list) {
        if (std::invoke(test, element)) indexes.push_back(index);
        ++index;
    }
    return indexes;
}

/// Moves an element to another index and shifts those in between. Does nothing if an index is out of range.
template<class T> void Move(std::vector<T>& list, int from, int to) {
    const int count = static_cast<int>(list.size());
    if (std::min(from, to) < 0 || std::max(from, to) >= count) return;
    const auto element = list.begin() + from, target = list.begin() + to;
    if (from < to)
        std::rotate(element, element + 1, target + 1);
    else
        std::rotate(target, element, element + 1);
}

// ---- Whole lists ----

/// Shortens the list, or extends it with new elements, each from a call of `make`.
template<class T, std::invocable Make> void Resize(std::vector<T>& list, size_t size, Make make) {
    if (size < list.size()) list.erase(list.begin() + static_cast<std::ptrdiff_t>(size), list.end());
    list.reserve(size);
    while (list.size() < size) list.push_back(make());
}

/// Returns each distinct element once, in the order of the first occurrences.
template<std::ranges::input_range List> std::vector<std::ranges::range_value_t<List>> Unique(const List& list) {
    std::vector<std::ranges::range_value_t<List>> unique;
    for (const auto& element : list) {
        if (!Contains(unique, element)) unique.push_back(element);
    }
    return unique;
}

/// Splits a list into chunks of `size` elements; the last one may be shorter. If `size` is 0, there is only one chunk.
template<class T> std::vector<std::vector<T>> ChunkBy(const std::vector<T>& list, size_t size) {
    std::vector<std::vector<T>> chunks;
    for (const T& element : list) {
        if (chunks.empty() || chunks.back().size() == size) chunks.emplace_back();
        chunks.back().push_back(element);
    }
    return chunks;
}

/// Returns each pair of elements once, in the order of the list.
template<std::ranges::forward_range List, class T = std::ranges::range_value_t<List>>
std::vector<std::pair<T, T>> GetUniquePairs(const List& list) {
    std::vector<std::pair<T, T>> pairs;
    for (auto first = std::ranges::begin(list); first != std::ranges::end(list); ++first) {
        for (auto second = std::next(first); second != std::ranges::end(list); ++second)
            pairs.emplace_back(*first, *second);
    }
    return pairs;
}

/// Adds an entry to a map for each element of a list. Throws if a key exists already.
template<class Map, std::ranges::input_range List, class Key, class Value>
void AddMany(Map& map, const List& list, Key key, Value value) {
    for (const auto& element : list) {
        if constexpr (requires { map.Add(std::invoke(key, element), std::invoke(value, element)); })
            map.Add(std::invoke(key, element), std::invoke(value, element));
        else if (!map.try_emplace(std::invoke(key, element), std::invoke(value, element)).second)
            throw std::invalid_argument("The key already exists");
    }
}

// ---- Order ----

/// Compares two objects by several keys, each of which counts only if all previous ones are equal. Instead of a key, a
/// function may compare both objects.
///
///     CompareTo(player, rival, &Player::Score, [](auto& a, auto& b) { return NaturalCompare(a.Name, b.Name); })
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
