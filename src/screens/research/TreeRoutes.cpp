#include "screens/research/TreeRoutes.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "model/config/TreeElement.h"

namespace vantrel {

static constinit Logger Log("TreeRoutes");

/// Lights the line from a technology to one that it requires, cell by cell.
void TreeRoutes::Light(int32_t row, int32_t column, const List<int32_t>& moves) {
    const auto way = moves.Where([](int32_t move) { return Direction{move} != Direction::None; });
    const auto cell = [&]() -> Cell& { return _cells[static_cast<size_t>(row) * Columns + column]; };
    for (int32_t i = 0; i < way.Count(); ++i) {
        switch (Direction{way[i]}) {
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
        cell().Square = true;
        // The line ends at the element above or continues through it.
        if (i + 1 == way.Count() || Direction{way[i + 1]} == Direction::Top) cell().Top = true;
    }
}

}
