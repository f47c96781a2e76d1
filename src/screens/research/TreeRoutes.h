#pragma once

#include <cstdint>
#include <vector>

#include "base/List.h"

namespace vantrel {

/// Which lines between the cells of a tree are lit: those from what the player could take next to what it requires and
/// he has.
class TreeRoutes {
public:
    static constexpr int32_t Columns = 3;

    struct Cell {
        // A lit line ends there.
        bool Left = false, Right = false, Top = false, Bottom = false;
        bool Square = false;
    };

    explicit TreeRoutes(int32_t rows) : _cells(static_cast<size_t>(rows) * Columns) {}

    const Cell& At(int32_t row, int32_t column) const { return _cells[static_cast<size_t>(row) * Columns + column]; }
    /// The way from a cell on, as `Direction` values; none of them leads down, or out of the tree.
    void Light(int32_t row, int32_t column, const List<int32_t>& moves);

private:
    std::vector<Cell> _cells;
};

}
