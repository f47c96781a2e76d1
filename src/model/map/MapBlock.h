#pragma once

#include <cstdint>

namespace vantrel {

/// The pattern of cells that tiles the whole map: what may stand on a cell follows from its place alone. The server
/// goes by the same one.
class MapBlock {
public:
    static constexpr int32_t Size = 30;
    /// Cells for bases.
    static constexpr int32_t UserCount = 411;

    /// Nothing may stand there. Throws outside of the pattern.
    static bool IsEmptyPos(int32_t x, int32_t y);
};

/// The same for any cell of the map. What is neither empty nor for a location is for a base.
class MapBlockLocationUtils {
public:
    static bool IsEmptyPos(int32_t x, int32_t y);
    /// For a mine, a tower, a city…
    static bool IsLocationPos(int32_t x, int32_t y) { return ((x + y) & 1) != 0 && !IsEmptyPos(x, y); }
    static bool IsGlobalLocationPos(int32_t x, int32_t y) { return x % 3 == 0 && IsLocationPos(x, y); }
    static bool IsRaidLocationPos(int32_t x, int32_t y) { return x % 3 != 0 && IsLocationPos(x, y); }
};

}
