#include "model/map/MapBlock.h"

#include <cstdlib>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"

namespace vantrel {

namespace {

/// The map repeats a pattern of 30 x 30 cells. `At[x][y]` is true if this cell of the pattern always stays empty.
/// `UserCount` is the number of cells in the pattern where players' bases can stand.
struct EmptyCells {
    bool At[MapBlock::Size][MapBlock::Size] = {};
    int32_t UserCount = 0;

    constexpr EmptyCells() {
        // The pattern has six empty squares of 3 x 3 cells. These are the x and y of the first cell of each square.
        constexpr int32_t BackgroundSquares[][2] = {{5, 19}, {8, 4}, {12, 12}, {17, 25}, {21, 15}, {23, 7}};
        for (const auto& [left, top] : BackgroundSquares)
            for (int32_t x = left; x < left + 3; ++x)
                for (int32_t y = top; y < top + 3; ++y) At[x][y] = true;
        // The pattern repeats, so the corners of four patterns meet. Nothing can be built within 2 cells of such a
        // point.
        for (int32_t x = 0; x < MapBlock::Size; ++x)
            for (int32_t y = 0; y < MapBlock::Size; ++y) {
                if (DistanceToEdge(x) + DistanceToEdge(y) <= 2) At[x][y] = true;
                const bool isUserCell = (x + y) % 2 == 0;  // the other cells are for locations
                if (isUserCell && !At[x][y]) ++UserCount;
            }
    }

private:
    static constexpr int32_t DistanceToEdge(int32_t i) { return i < MapBlock::Size - i ? i : MapBlock::Size - i; }
};

constexpr EmptyCells Cells;
static_assert(Cells.UserCount == MapBlock::UserCount);

}

bool MapBlock::IsEmptyPos(int32_t x, int32_t y) {
    if (x < 0 || x >= Size || y < 0 || y >= Size) throw ArgumentOutOfRangeException(Format("{0}:{1}", x, y));
    return Cells.At[x][y];
}

bool MapBlockLocationUtils::IsEmptyPos(int32_t x, int32_t y) {
    return Cells.At[FloorModulo(x, MapBlock::Size)][FloorModulo(y, MapBlock::Size)];
}

}
