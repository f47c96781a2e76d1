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

/// The map's layers that are loaded block by block: bases and locations; towers and alliances' cities.
VANTREL_ENUM(MapCacheTypeId, int32_t, Map = 0, TowersMap = 1)

/// Cuts the map into square blocks, and knows which of them were loaded lately: what they hold is in the caches of
/// notes then. A block's place is a `MapPos` of block numbers, not of cells. Any thread may use it at any time.
class MapManager : public Object {
public:
    static constexpr int32_t SectorBlockSize = 20;
    static constexpr int32_t TowerBlockSize = 2000;
    static constexpr TimeSpan MapSizeUpdatePeriod{5 * TimeSpan::TicksPerMinute};

    /// Loads what stands in `rect`, by the way that the server supports. Still to be executed.
    static Ref<MapCmd> CreateMapCmd(const MapRect& rect);

    /// The blocks of `rect` that must be loaded, because they never were or too long ago.
    List<Ref<MapPos>> GetUnknownBlocks(const MapRect& rect, MapCacheTypeId type);
    /// They were loaded just now.
    void AddKnownBlocks(const List<Ref<MapPos>>& blocks, MapCacheTypeId type);
    /// What is known around that cell is wrong: its block must be loaded again.
    void RemoveAppropriateMapBlock(const MapPos& pos, MapCacheTypeId type);

    bool IsMapSizeUpdateRequired(MapCacheTypeId type) const;
    void SetMapInfo(const Ref<const MapRect>& size, const Ref<const MapRect>& missingRect, MapCacheTypeId type);
    /// The cells that there are. Absent until the server has told, as the next one.
    Ref<const MapRect> GetMapSize(MapCacheTypeId type) const;
    /// Where nothing may stand, and the map has a hole.
    Ref<const MapRect> GetMapMissingRect(MapCacheTypeId type) const;

    void Clear(MapCacheTypeId type);
    void Clear();

    /// The cells of raids and monsters, which only this player sees.
    static List<MapPosStruct> GetTargets(const UserReadGuard& user, const MapRectStruct& rect);
    /// Whether an external building may stand there.
    static bool ValidateExternalSlot(const UserReadGuard& user, MapPosStruct pos);
    /// Whether an alliance may found its city there.
    static bool ValidateCityPos(int32_t x, int32_t y);
    /// All such cells, column by column.
    static List<Ref<MapPos>> GetAllianceCityMap(const MapRect& rect);

    /// The block of a row or column.
    static int32_t ConvertPosToBlockPos(int32_t i, int32_t blockSize);
    static Ref<MapRect> ConvertRectToBlockRect(const MapRect& rect, int32_t blockSize);
    /// The block's cells.
    static Ref<MapRect> ConvertBlockToMapRect(const MapPos& block, int32_t blockSize);
    /// All that have a cell in common with `rect`, column by column.
    static List<Ref<MapPos>> GetBlocks(const MapRect& rect, int32_t blockSize);
    static bool IsInRect(const Ref<const MapPos>& pos, const MapRect& rect) noexcept {
        return pos && rect.IsInside(*pos);
    }

private:
    struct Cache {
        const int32_t BlockSize;
        mutable std::mutex Lock = {};
        Dictionary<MapPosStruct, DateTime> KnownBlocks = Dictionary<MapPosStruct, DateTime>::New();  // since when
        DateTime LastMapSizeRequestTime = {};
        Ref<const MapRect> MapSize = nullptr;
        Ref<const MapRect> MissingRect = nullptr;
    };
    const Cache& CacheOf(MapCacheTypeId type) const;
    Cache& CacheOf(MapCacheTypeId type) { return const_cast<Cache&>(std::as_const(*this).CacheOf(type)); }

    Cache _mapCache{SectorBlockSize};
    Cache _towersMapCache{TowerBlockSize};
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
