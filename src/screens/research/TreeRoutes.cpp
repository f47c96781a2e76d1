#include "screens/research/TreeRoutes.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "model/config/TreeElement.h"

namespace vantrel {

static constinit Logger Log("TreeRoutes");

/// A move that would leave the grid is skipped.
void TreeRoutes::HighlightLine(int32_t row, int32_t column, const List<int32_t>& moves) {
    const auto steps = moves.Where([](int32_t move) { return Direction{move} != Direction::None; });
    const auto cell = [&]() -> Cell& { return _cells[static_cast<size_t>(row) * Columns + column]; };
    for (int32_t i = 0; i < steps.Count(); ++i) {
        switch (Direction{steps[i]}) {
        case Direction::Top:
            if (row == 0) continue;
            --row;
            cell().Bottom = true;
            break;
        case Direction::Left:
            cell().Left = true;
            if (column == 0) continue;
            --column;
            cell().Right = true;
            break;
        case Direction::Right:
            cell().Right = true;
            if (column == Columns - 1) continue;
            ++column;
            cell().Left = true;
            break;
        case Direction::Bottom: Log.Error("Bottom state is unavailable. Check code"); continue;
        default: throw ArgumentOutOfRangeException("moves");
        }
        cell().Square = true;  // the point where the lines of the cell meet
        // The lines of a cell meet near its bottom edge, and its technology is further up. So the last cell needs a
        // line that goes up to the required technology. Other cells need a line up if the next move is `Top`.
        const bool isLast = i + 1 == steps.Count();
        if (isLast || Direction{steps[i + 1]} == Direction::Top) cell().Top = true;
    }
}

}
