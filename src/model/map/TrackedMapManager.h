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

/// What the client has of a block, by the server's hashes; 0: nothing.
class MapTrackingBlock : public Object {
    VANTREL_OBJECT(MapTrackingBlock)
    int32_t Id = 0;  // see `MapPosBlockExtensions`
    int64_t MapHash = 0;
    int64_t UnitsHash = 0;
};

class MapRefreshInput : public Object {
    VANTREL_OBJECT(MapRefreshInput)
    List<Ref<MapTrackingBlock>> TrackedBlocks;
};

/// What has changed in these blocks, and their new hashes.
class MapRefreshOutput : public Object {
    VANTREL_OBJECT(MapRefreshOutput)
    List<Ref<MapTrackingBlock>> Blocks;
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<UnitNote>> UnitNotes;
};

/// Keeps the part of the map that the player looks at up to date, with the marches there: the server tells with each
/// automatic refresh what has changed. Any thread may use it.
class TrackedMapManager : public Object {
public:
    /// After a refresh that brought something.
    const EventNoExcept<> MapUpdated{"TrackedMapManager.MapUpdated"};

    /// From now on that part is tracked, in place of the one before. Gives what to ask the server for; absent when the
    /// part was tracked already. Throws if it is larger than the server allows.
    Ref<MapRefreshInput> BuildAndTrack(const MapRect& rect);
    /// They couldn't be asked for: the next look at them tries again, unless another part is tracked by now.
    void Untrack(const MapRefreshInput& asked);
    /// Takes the answer about some blocks into the caches. Tells whether it has brought anything new.
    bool Process(const MapRefreshInput& asked, const MapRefreshOutput& output);

    /// Raises `MapUpdated` a minute later even if nothing changes. The map then asks again for names that it couldn't
    /// load.
    void UpdateLater();

    /// Absent when nothing is tracked.
    Ref<MapRefreshInput> AutorefreshStarting();
    /// Both may be absent.
    void AutorefreshSucceed(const Ref<MapRefreshInput>& asked, const Ref<MapRefreshOutput>& output);

    /// For all whom a `MapOutput` or `MapRefreshOutput` names and of whom there is no note. Absent when there are none.
    template <class TOutput>
    static Ref<GetNotesCmd> GetUnknownNotesCmd(const TOutput& output);

    /// Nobody looks at the map any more. What is known of the blocks stays.
    void ClearTracked();
    void Clear();

private:
    Ref<MapRefreshInput> MakeInput(const List<int32_t>& ids);
    bool IsUpdateDue();

    std::mutex _lock;
    std::optional<TimeSpan> _nextUpdate;  // by the clock's elapsed time
    Dictionary<int32_t, Ref<MapTrackingBlock>> _blocks = Dictionary<int32_t, Ref<MapTrackingBlock>>::New();
    HashSet<int32_t> _trackedBlocks = HashSet<int32_t>::New();
};

}
