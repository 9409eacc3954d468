#pragma once

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

namespace Core {

/// Takes an element out of a list: the last one, unless a place is given. An empty list gives a default value.
/// A vector with `push_back` and `Pop` is also the pool for things to use again.
template<class T> T Pop(std::vector<T>& list, int place = -1) {
    if (list.empty()) return {};
    T element = std::move(place < 0 ? list.back() : list.at(static_cast<size_t>(place)));
    list.erase(place < 0 ? list.end() - 1 : list.begin() + place);
    return element;
}

/// The place of the first element that passes the test; -1 when none does.
template<std::ranges::forward_range List, class Test> int IndexOf(const List& list, Test test) {
    const auto found = std::ranges::find_if(list, std::move(test));
    if (found == std::ranges::end(list)) return -1;
    return static_cast<int>(std::ranges::distance(std::ranges::begin(list), found));
}

}  // namespace Core
