#pragma once

#include <cstdint>
#include <vector>

#include "base/List.h"

namespace vantrel {

/// Determines which lines between the cells of a tree are highlighted. Each line connects a technology with one of its
/// requirements.
class TreeRoutes {
public:
    static constexpr int32_t Columns = 3;

    struct Cell {
        // True if a highlighted line touches this side of the cell. `Square` is the point where the lines meet.
        bool Left = false, Right = false, Top = false, Bottom = false;
        bool Square = false;
    };

    explicit TreeRoutes(int32_t rows) : _cells(static_cast<size_t>(rows) * Columns) {}

    const Cell& At(int32_t row, int32_t column) const { return _cells[static_cast<size_t>(row) * Columns + column]; }
    /// Highlights a line that starts at this cell. `moves` lists the steps from cell to cell, as values of `Direction`.
    /// A line leads to a required technology, which is never further down. So `Direction::Bottom` isn't allowed.
    void HighlightLine(int32_t row, int32_t column, const List<int32_t>& moves);

private:
    std::vector<Cell> _cells;
};

}
