#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "model/map/MapRect.h"

namespace vantrel {

/// The map's layers that are loaded block by block.
VANTREL_ENUM(MapCacheTypeId, int32_t, Map = 0, TowersMap = 1)

/// Cuts the map into square blocks. A block's place is a `MapPos` of block numbers, not of cells.
class MapManager : public Object {
public:
    static constexpr int32_t SectorBlockSize = 20;
    static constexpr int32_t TowerBlockSize = 2000;

    /// The block of a row or column.
    static int32_t ConvertPosToBlockPos(int32_t i, int32_t blockSize);
    static Ref<MapRect> ConvertRectToBlockRect(const MapRect& rect, int32_t blockSize);
    /// The block's cells.
    static Ref<MapRect> ConvertBlockToMapRect(const MapPos& block, int32_t blockSize);
    /// All that have a cell in common with `rect`, column by column.
    static List<Ref<MapPos>> GetBlocks(const MapRect& rect, int32_t blockSize);
    static bool IsInRect(const Ref<const MapPos>& pos, const MapRect& rect) noexcept { return pos && rect.IsInside(*pos); }
};

/// A block's place in one number, as the server names it.
class MapPosBlockExtensions {
public:
    /// Throws beyond block 32767.
    static int32_t GetBlockId(int32_t x, int32_t y);
    static int32_t GetBlockId(const MapPos& block) { return GetBlockId(block.X, block.Y); }
    /// The block's first cell.
    static Ref<MapPos> FromBlockId(int32_t id, int32_t blockSize);
};

}
