#pragma once

#include <cstdint>
#include <mutex>
#include <optional>

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/Object.h"
#include "base/TimeSpan.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class GetNotesCmd;
class LocationNote;
class MapRect;
class UnitNote;
class UserNote;

/// Hashes of the data that the client has for one block of the map, so that the server sends only changed blocks. A
/// hash is 0 if the client has no data.
class MapTrackingBlock : public Object {
    VANTREL_OBJECT(MapTrackingBlock)
    int32_t Id = 0;  // see `MapPosBlockExtensions::GetBlockId`
    int64_t MapHash = 0;
    int64_t UnitsHash = 0;
};

class MapRefreshInput : public Object {
    VANTREL_OBJECT(MapRefreshInput)
    List<Ref<MapTrackingBlock>> TrackedBlocks;
};

/// The changes in the requested blocks, and the new hashes of the blocks.
class MapRefreshOutput : public Object {
    VANTREL_OBJECT(MapRefreshOutput)
    List<Ref<MapTrackingBlock>> Blocks;
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<UnitNote>> UnitNotes;
};

/// Keeps the visible part of the map up to date, including the units on it. The server sends the changes with each
/// automatic refresh. The class is thread-safe.
class TrackedMapManager : public Object {
public:
    /// Raised after a refresh that changed something on the map.
    const EventNoExcept<> MapUpdated{"TrackedMapManager.MapUpdated"};

    /// Starts to track this part of the map, and stops tracking the previous part. The server then sends the changes in
    /// this part with each automatic refresh. Returns the request for the server, or null if the part is already
    /// tracked. Throws if the rectangle is larger than the server allows.
    Ref<MapRefreshInput> BuildAndTrack(const MapRect& rect);
    /// Stops tracking the blocks of a request from BuildAndTrack() that has failed, so that they are requested again.
    /// Does nothing if another part of the map is tracked meanwhile.
    void Untrack(const MapRefreshInput& asked);
    /// Stores the server's answer in the caches. Returns true if the answer contains changes.
    bool Process(const MapRefreshInput& asked, const MapRefreshOutput& output);

    /// Call this if the map or the names of players or alliances couldn't be loaded. Raises `MapUpdated` after a
    /// minute, so that the map requests them again.
    void UpdateLater();

    /// Returns the request that is sent with an automatic refresh, or null if no part of the map is tracked.
    Ref<MapRefreshInput> AutorefreshStarting();
    /// Stores the server's answer to a request from AutorefreshStarting(). Both are null if no part of the map was
    /// tracked. Raises `MapUpdated` if something has changed, or if the time set by UpdateLater() has come.
    void AutorefreshSucceeded(const Ref<MapRefreshInput>& asked, const Ref<MapRefreshOutput>& output);

    /// Creates a request for the public data of the players and alliances that the output mentions. Returns null if
    /// everything is already cached.
    template <class TOutput>
    static Ref<GetNotesCmd> GetUnknownNotesCmd(const TOutput& output);

    /// Call this when the map is closed. Stops tracking, but keeps the hashes of the blocks. So when the map opens
    /// again, the server only sends the blocks that have changed.
    void ClearTracked();
    void Clear();

private:
    Ref<MapRefreshInput> MakeInput(const List<int32_t>& ids);
    bool IsUpdateDue();

    std::mutex _lock;
    // The time from which the next refresh raises `MapUpdated` even without changes, see UpdateLater(). The time is
    // measured by `System::Clock().Elapsed()`. Null if UpdateLater() wasn't called.
    std::optional<TimeSpan> _nextUpdate;
    Dictionary<int32_t, Ref<MapTrackingBlock>> _blocks = Dictionary<int32_t, Ref<MapTrackingBlock>>::New();
    HashSet<int32_t> _trackedBlocks = HashSet<int32_t>::New();
};

}
