#pragma once

#include <cstdint>

namespace vantrel {

/// A pattern of 30 x 30 cells that repeats over the whole map. It determines what can be built on a cell. The server
/// uses an identical pattern.
class MapBlock {
public:
    static constexpr int32_t Size = 30;
    /// The number of cells in the pattern that are for bases.
    static constexpr int32_t UserCount = 411;

    /// Returns true if nothing can be built on this cell of the pattern. Throws if the cell is outside of the pattern.
    static bool IsEmptyPos(int32_t x, int32_t y);
};

/// Determines what can be built on any cell of the map. Nothing can be built on empty cells. All other cells are either
/// for locations or for bases.
class MapBlockLocationUtils {
public:
    static bool IsEmptyPos(int32_t x, int32_t y);
    /// Returns true if the cell is for a location, such as a mine or a tower. These are all cells with an odd `x + y`,
    /// except for empty ones.
    static bool IsLocationPos(int32_t x, int32_t y) { return ((x + y) & 1) != 0 && !IsEmptyPos(x, y); }
    // The cells for locations are divided by column. Every third column is for global locations, which exist for all
    // players, for example the cities of alliances. The other columns are for raid locations, which exist only for one
    // player.
    static bool IsGlobalLocationPos(int32_t x, int32_t y) { return x % 3 == 0 && IsLocationPos(x, y); }
    static bool IsRaidLocationPos(int32_t x, int32_t y) { return x % 3 != 0 && IsLocationPos(x, y); }
};

}
