#pragma once

#include <cstdint>
#include <mutex>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "model/map/MapRect.h"

namespace vantrel {

class MapCmd;
class UserReadGuard;

/// The game has two maps. `Map` shows the bases of players and all kinds of locations. `TowersMap` is an overview that
/// only shows towers and alliance cities. The client loads and caches their data separately.
VANTREL_ENUM(MapCacheTypeId, int32_t, Map = 0, TowersMap = 1)

/// Divides the map into square blocks, and remembers when each block was loaded. The objects in the blocks are cached
/// elsewhere, for example in `UserNoteManager`. The position of a block counts blocks, not cells: if a block has 20 x
/// 20 cells, the block (1, 0) begins at the cell (20, 0). The class is thread-safe.
class MapManager : public Object {
public:
    static constexpr int32_t SectorBlockSize = 20;
    static constexpr int32_t TowerBlockSize = 2000;
    static constexpr TimeSpan MapSizeUpdatePeriod{5 * TimeSpan::TicksPerMinute};

    /// Creates the command that loads the objects in a rectangle. The caller must execute the command.
    static Ref<MapCmd> CreateMapCmd(const MapRect& rect);

    /// Returns the blocks of the rectangle that were never loaded or are outdated.
    List<Ref<MapPos>> GetUnknownBlocks(const MapRect& rect, MapCacheTypeId type);
    /// Marks the blocks as loaded now.
    void AddKnownBlocks(const List<Ref<MapPos>>& blocks, MapCacheTypeId type);
    /// Call this if the cached data about an object on this cell is wrong. The block that contains the cell will then
    /// be loaded again.
    void RemoveAppropriateMapBlock(const MapPos& pos, MapCacheTypeId type);

    bool IsMapSizeUpdateRequired(MapCacheTypeId type) const;
    void SetMapInfo(const Ref<const MapRect>& size, const Ref<const MapRect>& missingRect, MapCacheTypeId type);
    /// Returns the bounds of the map in cells, or null if the server hasn't sent them yet.
    Ref<const MapRect> GetMapSize(MapCacheTypeId type) const;
    /// Returns the hole in the map, a rectangle where nothing can be built. Returns null if the map has no hole, or if
    /// the server hasn't sent it yet.
    Ref<const MapRect> GetMapMissingRect(MapCacheTypeId type) const;

    void Clear(MapCacheTypeId type);
    void Clear();

    /// Returns the cells of the player's raid locations and monsters in the rectangle. Each player has their own, so
    /// other players don't see them.
    static List<MapPosStruct> GetTargets(const UserReadGuard& user, const MapRectStruct& rect);
    /// Returns true if the player can place an outpost on this cell.
    static bool ValidateExternalSlot(const UserReadGuard& user, MapPosStruct pos);
    /// Returns true if an alliance can found its city on this cell.
    static bool ValidateCityPos(int32_t x, int32_t y);
    /// Returns all cells of the rectangle where an alliance can found its city, column by column.
    static List<Ref<MapPos>> GetAllianceCityMap(const MapRect& rect);

    /// Converts the x or y coordinate of a cell to the coordinate of the block that contains the cell.
    static int32_t ConvertPosToBlockPos(int32_t i, int32_t blockSize);
    static Ref<MapRect> ConvertRectToBlockRect(const MapRect& rect, int32_t blockSize);
    /// Returns the cells of a block.
    static Ref<MapRect> ConvertBlockToMapRect(const MapPos& block, int32_t blockSize);
    /// Returns the blocks that overlap with the rectangle, column by column.
    static List<Ref<MapPos>> GetBlocks(const MapRect& rect, int32_t blockSize);
    static bool IsInRect(const Ref<const MapPos>& pos, const MapRect& rect) noexcept {
        return pos && rect.IsInside(*pos);
    }

private:
    struct Cache {
        const int32_t BlockSize;
        mutable std::mutex Lock = {};
        // The time when each block was loaded.
        Dictionary<MapPosStruct, DateTime> KnownBlocks = Dictionary<MapPosStruct, DateTime>::New();
        DateTime LastMapSizeRequestTime = {};
        Ref<const MapRect> MapSize = nullptr;
        Ref<const MapRect> MissingRect = nullptr;
    };
    const Cache& CacheOf(MapCacheTypeId type) const;
    Cache& CacheOf(MapCacheTypeId type) { return const_cast<Cache&>(std::as_const(*this).CacheOf(type)); }

    Cache _mapCache{SectorBlockSize};
    Cache _towersMapCache{TowerBlockSize};
};

/// Converts the position of a block to a single number, which the server uses as the block's id, and back.
class MapPosBlockExtensions {
public:
    /// Returns the id of the block at this position. Throws if a coordinate is above 32767, because the id contains
    /// each coordinate as a 16-bit number.
    static int32_t GetBlockId(int32_t x, int32_t y);
    static int32_t GetBlockId(const MapPos& block) { return GetBlockId(block.X, block.Y); }
    /// Returns the first cell of the block with this id, which is the cell with the lowest x and y in the block.
    static Ref<MapPos> FromBlockId(int32_t id, int32_t blockSize);
};

}
