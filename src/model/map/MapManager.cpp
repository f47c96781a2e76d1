/*
 * Keeps a separate cache for each map type, which records when blocks were loaded, together with
 * the map's bounds and hole. A loading command gets the blocks to request from GetUnknownBlocks(),
 * and passes them to AddKnownBlocks() once the answer is stored; until then they count as unknown.
 * Each cache has its own lock, which guards everything in it except the constant block size. The
 * static methods keep no state: they check cells and convert between cells, blocks and block ids.
 */
#include "model/map/MapManager.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "core/ModelManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapBlock.h"
#include "model/map/MapCommands.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_MANAGER(Map, MapManager, .OnStop = &MapManager::Clear)

Ref<MapCmd> MapManager::CreateMapCmd(const MapRect& rect) {
    // This command overrides Load() and asks TrackedMapManager what to request, instead of calling
    // GetUnknownBlocks().
    if (Features()->TrackedMap->Enabled) return New<GetMapBlocksCmd>(rect);
    return New<GetMapCmd>(rect);
}

const MapManager::Cache& MapManager::CacheOf(MapCacheTypeId type) const {
    switch (type) {
    case MapCacheTypeId::Map: return _mapCache;
    case MapCacheTypeId::TowersMap: return _towersMapCache;
    }
    throw ArgumentException("typeId");
}

/// A block contains public data of players, which the client reloads after a certain time. So a block becomes outdated
/// after the same time.
List<Ref<MapPos>> MapManager::GetUnknownBlocks(const MapRect& rect, MapCacheTypeId type) {
    const auto now = AppModel::ServerTime().UtcNow();
    const TimeSpan cacheLifetime(AppModel::ServerRequestResponse().KnownUserNotesRefreshTimeoutMs() *
                                 TimeSpan::TicksPerMillisecond);
    auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    // Outdated blocks are removed before the filter below runs, so they are returned like blocks
    // that were never loaded. A block whose age equals the lifetime exactly still counts as known.
    for (const auto& expiredBlock :
         cache.KnownBlocks.Where([&](const auto& known) { return now - known.Value > cacheLifetime; }))
        cache.KnownBlocks.Remove(expiredBlock.Key);
    return GetBlocks(rect, cache.BlockSize).Where([&](const auto& block) {
        return !cache.KnownBlocks.ContainsKey(*block);
    });
}

void MapManager::AddKnownBlocks(const List<Ref<MapPos>>& blocks, MapCacheTypeId type) {
    const auto now = AppModel::ServerTime().UtcNow();
    auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    for (const auto& block : blocks) cache.KnownBlocks.Set(*block, now);
}

void MapManager::RemoveAppropriateMapBlock(const MapPos& pos, MapCacheTypeId type) {
    auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    cache.KnownBlocks.Remove(
        {ConvertPosToBlockPos(pos.X, cache.BlockSize), ConvertPosToBlockPos(pos.Y, cache.BlockSize)});
}

bool MapManager::IsMapSizeUpdateRequired(MapCacheTypeId type) const {
    const auto now = AppModel::ServerTime().UtcNow();
    const auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    return cache.LastMapSizeRequestTime + MapSizeUpdatePeriod < now;
}

/// Stores the size of the map, and `missingRect`, a hole in the map where nothing can be built. Also stores the current
/// time, because the client requests both again if they are older than `MapSizeUpdatePeriod`.
void MapManager::SetMapInfo(const Ref<const MapRect>& size, const Ref<const MapRect>& missingRect,
                            MapCacheTypeId type) {
    const auto now = AppModel::ServerTime().UtcNow();
    auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    // The time is set even if `size` is null, so after an answer without data, the next request
    // still waits for `MapSizeUpdatePeriod`.
    cache.LastMapSizeRequestTime = now;
    cache.MapSize = size;
    cache.MissingRect = missingRect;
}

Ref<const MapRect> MapManager::GetMapSize(MapCacheTypeId type) const {
    const auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    // The caller can use the rectangle without the lock, because SetMapInfo() replaces the
    // reference and doesn't change the old object.
    return cache.MapSize;
}

Ref<const MapRect> MapManager::GetMapMissingRect(MapCacheTypeId type) const {
    const auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    return cache.MissingRect;
}

/// Removes all information about one kind of map data, so that it is loaded again.
void MapManager::Clear(MapCacheTypeId type) {
    auto& cache = CacheOf(type);
    const std::lock_guard lock(cache.Lock);
    cache.KnownBlocks.Clear();
    // The default time makes IsMapSizeUpdateRequired() return true, so the next command requests
    // the size again.
    cache.LastMapSizeRequestTime = {};
    cache.MapSize = nullptr;
    cache.MissingRect = nullptr;
}

void MapManager::Clear() {
    Clear(MapCacheTypeId::Map);
    Clear(MapCacheTypeId::TowersMap);
}

List<MapPosStruct> MapManager::GetTargets(const UserReadGuard& user, const MapRectStruct& rect) {
    auto positions = List<MapPosStruct>::New();
    if (const auto raids = user.Raids().FilterLocations(rect))
        for (const auto& raid : raids) positions.Add(*raid->MapPos);
    for (const auto& monster : user.Generals().Monsters().Get().ToList())
        if (monster->Position && rect.Contains(*monster->Position)) positions.Add(*monster->Position);
    return positions;
}

bool MapManager::ValidateExternalSlot(const UserReadGuard& user, MapPosStruct pos) {
    // GetTargets() covers the player's own raid locations and monsters. It builds a list, which &&
    // skips if an earlier check fails.
    return AppModel::UserNotes().ValidatePosition(pos) && AppModel::LocationNotes().ValidatePosition(pos) &&
           GetTargets(user, MapRectStruct(pos, 1)).Count() == 0;
}

bool MapManager::ValidateCityPos(int32_t x, int32_t y) {
    // The pattern only lets cells through that have an x divisible by 3 and an odd x + y, unless
    // they are empty. For example, (3, 4) passes, but (4, 5) and (3, 5) don't.
    return MapBlockLocationUtils::IsGlobalLocationPos(x, y) && AppModel::LocationNotes().ValidateCityPos(x, y);
}

List<Ref<MapPos>> MapManager::GetAllianceCityMap(const MapRect& rect) {
    auto freePositions = List<Ref<MapPos>>::New();
    for (int32_t x = rect.X1; x <= rect.X2; ++x)
        for (int32_t y = rect.Y1; y <= rect.Y2; ++y)
            if (ValidateCityPos(x, y)) freePositions.Add(New<MapPos>(x, y));
    return freePositions;
}

// Rounds down, not towards zero. With 20 cells per block, cell -1 is in block -1. Plain division
// would put it into block 0, together with cell 1.
int32_t MapManager::ConvertPosToBlockPos(int32_t i, int32_t blockSize) { return FloorDivide(i, blockSize); }

Ref<MapRect> MapManager::ConvertRectToBlockRect(const MapRect& rect, int32_t blockSize) {
    return New<MapRect>(ConvertPosToBlockPos(rect.X1, blockSize), ConvertPosToBlockPos(rect.Y1, blockSize),
                        ConvertPosToBlockPos(rect.X2, blockSize), ConvertPosToBlockPos(rect.Y2, blockSize));
}

Ref<MapRect> MapManager::ConvertBlockToMapRect(const MapPos& block, int32_t blockSize) {
    const int32_t x = blockSize * block.X, y = blockSize * block.Y;
    // Subtracts 1 because the corners are inclusive. With 20 cells per block, block (1, -1) covers
    // (20, -20) to (39, -1).
    return New<MapRect>(x, y, x + blockSize - 1, y + blockSize - 1);
}

List<Ref<MapPos>> MapManager::GetBlocks(const MapRect& rect, int32_t blockSize) {
    // Partly covered blocks are included. With 20 cells per block, the rectangle from (15, -5) to
    // (25, 5) gives four blocks, from (0, -1) to (1, 0).
    const auto blocks = ConvertRectToBlockRect(rect, blockSize);
    auto result = List<Ref<MapPos>>::New();
    for (int32_t x = blocks->X1; x <= blocks->X2; ++x)
        for (int32_t y = blocks->Y1; y <= blocks->Y2; ++y) result.Add(New<MapPos>(x, y));
    return result;
}

int32_t MapPosBlockExtensions::GetBlockId(int32_t x, int32_t y) {
    if (x > INT16_MAX || y > INT16_MAX) throw OverflowException("Arithmetic operation resulted in an overflow.");
    // x fills the upper 16 bits and y the lower ones. Without the mask, the sign bits of a
    // negative y would overwrite x. (1, -1) gives 65536 | 65535 = 131071.
    return x << 16 | (y & 0xFFFF);
}

Ref<MapPos> MapPosBlockExtensions::FromBlockId(int32_t id, int32_t blockSize) {
    // The cast restores the sign of y. With 20 cells per block, the id 131071 is block (1, -1)
    // again, which begins at (20, -20).
    return New<MapPos>(blockSize * (id >> 16), blockSize * static_cast<int16_t>(id));
}

}
