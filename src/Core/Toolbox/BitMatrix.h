#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <vector>

namespace Core {

/// A matrix of bits with up to 32 columns and any number of rows. Whole shapes can be added and removed at once. Its
/// `Length` is the number of rows.
class BitMatrix {
public:
    explicit BitMatrix(int length) : _rows(static_cast<size_t>(length)) {}

    int Length() const { return static_cast<int>(_rows.size()); }
    std::span<const uint32_t> Raw() const { return _rows; }
    uint32_t GetLine(int row) const { return _rows.at(static_cast<size_t>(row)); }
    bool IsSet(int column, int row) const { return GetLine(row) >> (column & 31) & 1; }

    void Set(int column, int row) { Row(row) |= 1u << (column & 31); }
    void Clear(int column, int row) { Row(row) &= ~(1u << (column & 31)); }
    void Clear() { std::ranges::fill(_rows, 0); }

    /// `Add` sets the bits of a shape whose first bit is at this cell, `Subtract` clears them. Bits beyond the last
    /// column are ignored.
    void Add(int column, int row, const BitMatrix& shape) {
        for (int i = 0; i < shape.Length(); ++i) Row(row + i) |= shape.GetLine(i) << (column & 31);
    }
    void Subtract(int column, int row, const BitMatrix& shape) {
        for (int i = 0; i < shape.Length(); ++i) Row(row + i) &= ~(shape.GetLine(i) << (column & 31));
    }

    /// Copies as many rows as this matrix has. Throws if there are fewer.
    void CopyFrom(std::span<const uint32_t> rows) {
        if (rows.size() < _rows.size()) throw std::invalid_argument("There are too few rows to copy");
        std::ranges::copy(rows.first(_rows.size()), _rows.begin());
    }
    void CopyFrom(const BitMatrix& other) { CopyFrom(other.Raw()); }

    /// Changes the size. With `fill`, all bits in new rows and in columns from `previousWidth` on are set.
    void Resize(int length, int width, int previousWidth, bool fill) {
        const uint32_t kept = Columns(width), added = fill ? kept & ~Columns(previousWidth) : 0;
        _rows.resize(static_cast<size_t>(length), fill ? kept : 0);
        for (uint32_t& row : _rows) row = (row | added) & kept;
    }

private:
    static uint32_t Columns(int width) { return width >= 32 ? ~0u : (1u << width) - 1; }
    uint32_t& Row(int row) { return _rows.at(static_cast<size_t>(row)); }

    std::vector<uint32_t> _rows;
};

}  // namespace Core
