#pragma once

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <type_traits>
#include <vector>

namespace Core {

/// A two-dimensional array with a value for each cell of a board. It is stored column by column, from the lower left.
template<class T> class Grid {
public:
    Grid() = default;
    Grid(int width, int height, T value = {})
        : _width(width), _height(height), _cells(static_cast<size_t>(width) * static_cast<size_t>(height), value) {}

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }

    typename std::vector<T>::reference At(int x, int y) { return _cells[IndexOf(x, y)]; }
    typename std::vector<T>::const_reference At(int x, int y) const { return _cells[IndexOf(x, y)]; }

    void Fill(const T& value) { _cells.assign(_cells.size(), value); }

    /// Returns a grid with the function's result for each value.
    template<class Function> auto Select(Function function) const {
        Grid<std::decay_t<std::invoke_result_t<Function&, const T&>>> selected(_width, _height);
        std::ranges::transform(_cells, selected.begin(), std::ref(function));
        return selected;
    }

    /// Returns the values for which `test(value, x, y)` is true, in the order in which they are stored.
    template<class Test> std::vector<T> Where(Test test) const {
        std::vector<T> found;
        for (int x = 0; x < _width; ++x) {
            for (int y = 0; y < _height; ++y) {
                if (test(At(x, y), x, y)) found.push_back(At(x, y));
            }
        }
        return found;
    }

    auto begin() { return _cells.begin(); }
    auto end() { return _cells.end(); }
    auto begin() const { return _cells.begin(); }
    auto end() const { return _cells.end(); }
    bool operator==(const Grid&) const = default;

private:
    size_t IndexOf(int x, int y) const {
        if (!Contains(x, y)) throw std::out_of_range("The cell is outside the board");
        return static_cast<size_t>(x) * static_cast<size_t>(_height) + static_cast<size_t>(y);
    }

    int _width = 0;
    int _height = 0;
    std::vector<T> _cells;
};

}  // namespace Core
