#include <gtest/gtest.h>

#include "screens/research/TreeRoutes.h"

namespace vantrel {
namespace {

/// Returns the highlighted lines in each cell of a row. "TB" is a line from top to bottom, and "·" an empty cell.
std::string Lit(const TreeRoutes& routes, int32_t row) {
    std::string text;
    for (int32_t column = 0; column < TreeRoutes::Columns; ++column) {
        const auto& cell = routes.At(row, column);
        std::string ends;
        for (const auto& [isLit, sign] :
             {std::pair(cell.Left, 'L'), {cell.Right, 'R'}, {cell.Top, 'T'}, {cell.Bottom, 'B'}})
            if (isLit) ends += sign;
        text += (column ? " " : "") + (ends.empty() ? "-" : ends);
    }
    return text;
}

TEST(TreeRoutesTest, AWayIsLitFromCellToCell) {
    constexpr int32_t None = 0, Top = 1, Left = 2, Right = 3;
    struct Case {
        int32_t row, column;
        List<int32_t> moves;
        const char *above, *here;
    };
    for (const auto& [row, column, moves, above, here] : std::initializer_list<Case>{
             {1, 0, {Top}, "TB - -", "- - -"},
             {1, 0, {Top, Right, None}, "RB LT -", "- - -"},
             {1, 1, {Left, Top}, "TB - -", "RT L -"},
             {1, 0, {Left, Top}, "TB - -", "L - -"},  // The line must not leave the tree.
             {0, 2, {Top}, "- - -", "- - -"}}) {
        TreeRoutes routes(2);
        routes.HighlightLine(row, column, moves);
        EXPECT_EQ(std::pair(Lit(routes, 0), Lit(routes, 1)), std::pair(std::string(above), std::string(here)));
    }
}

}
}
