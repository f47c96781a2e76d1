#include "model/map/TrackedMapManager.h"

#include "base/Register.h"
#include "core/ModelManager.h"
#include "model/army/UnitNoteManager.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapManager.h"
#include "model/map/MapOutput.h"
#include "model/map/UserNoteManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_MANAGER(TrackedMap, TrackedMapManager, .OnStop = &TrackedMapManager::Clear)

VANTREL_TYPE(MapTrackingBlock, Object,
    FIELD(Id, "i"),
    FIELD(MapHash, "m"),
    FIELD(UnitsHash, "u"))

VANTREL_TYPE(MapRefreshInput, Object,
    FIELD(TrackedBlocks, "b"))

VANTREL_TYPE(MapRefreshOutput, Object,
    FIELD(Blocks, "b"),
    FIELD(UserNotes, "n"),
    FIELD(LocationNotes, "l"),
    FIELD(UnitNotes, "u"))

Ref<MapRefreshInput> TrackedMapManager::BuildAndTrack(const MapRect& rect) {
    const auto ids = MapManager::GetBlocks(rect, MapManager::SectorBlockSize).Select([](const auto& block) {
        return MapPosBlockExtensions::GetBlockId(*block);
    });
    if (ids.Count() > Features()->TrackedMap->TrackedBlocksLimit) throw ArgumentException("rect too big");
    const std::lock_guard lock(_lock);
    if (ids.All([&](int32_t id) { return _trackedBlocks.Contains(id); })) return nullptr;
    _trackedBlocks = ids.ToHashSet();
    return MakeInput(ids);
}

void TrackedMapManager::Untrack(const MapRefreshInput& asked) {
    const std::lock_guard lock(_lock);
    const bool isTracked =
        asked.TrackedBlocks.Count() == _trackedBlocks.Count() &&
        asked.TrackedBlocks.All([&](const auto& block) { return _trackedBlocks.Contains(block->Id); });
    if (isTracked) _trackedBlocks.Clear();
}

/// Creates a request for these blocks of the map. For each block, the request contains the hashes of the data that the
/// client already has, so that the server only sends blocks that have changed. If the client has no data about a block,
/// the hashes are 0.
Ref<MapRefreshInput> TrackedMapManager::MakeInput(const List<int32_t>& ids) {
    const auto input = New<MapRefreshInput>();
    input->TrackedBlocks = ids.Select([&](int32_t id) {
        if (const auto knownBlock = _blocks.GetValueOrDefault(id)) return knownBlock;
        const auto block = New<MapTrackingBlock>();
        block->Id = id;
        return block;
    });
    return input;
}

/// Removes units from the cache that are no longer in these blocks of the map. `reported` contains the units that the
/// server still reports for these blocks, and can be null. Returns true if a unit was removed.
static bool RemoveMissingUnits(const List<Ref<MapTrackingBlock>>& blocks, const List<Ref<UnitNote>>& reported) {
    auto& units = AppModel::UnitNotes();
    const auto reportedKeys = reported ? reported.Select(&UnitNote::Key).ToHashSet() : HashSet<UnitNoteId>::New();
    bool isAnyRemoved = false;
    for (const auto& note : units.GetByBlockIds(blocks.Select(&MapTrackingBlock::Id), MapManager::SectorBlockSize))
        if (!reportedKeys.Contains(note->Key())) {
            units.Remove(note->Key());
            isAnyRemoved = true;
        }
    return isAnyRemoved;
}

/// Also stores the new hashes of the changed blocks (`output.Blocks`) for the next request.
bool TrackedMapManager::Process(const MapRefreshInput& request, const MapRefreshOutput& output) {
    AppModel::UserNotes().Update(output.UserNotes);
    AppModel::LocationNotes().Update(output.LocationNotes);

    auto& units = AppModel::UnitNotes();
    const auto isNewOrChanged = [&](const Ref<UnitNote>& note) {
        const auto knownNote = units[note->Key()];
        // Equals() ignores the time of arrival. Compare it here, because a boosted unit arrives earlier.
        return !knownNote || !knownNote->Equals(*note) || knownNote->Arrival != note->Arrival;
    };
    const bool hasNewData = !output.Blocks.IsNullOrEmpty() || !output.UserNotes.IsNullOrEmpty() ||
                            !output.LocationNotes.IsNullOrEmpty() ||
                            (output.UnitNotes && output.UnitNotes.Any(isNewOrChanged));
    const bool isAnyUnitRemoved = RemoveMissingUnits(request.TrackedBlocks, output.UnitNotes);
    units.Update(output.UnitNotes);

    const std::lock_guard lock(_lock);
    if (output.Blocks)
        for (const auto& block : output.Blocks) _blocks.Set(block->Id, block);
    return hasNewData || isAnyUnitRemoved;
}

Ref<MapRefreshInput> TrackedMapManager::AutorefreshStarting() {
    const std::lock_guard lock(_lock);
    return _trackedBlocks.Count() ? MakeInput(_trackedBlocks.ToList()) : nullptr;
}

/// The map also shows the names of players and alliances, so this function loads the names that aren't cached yet.
void TrackedMapManager::AutorefreshSucceeded(const Ref<MapRefreshInput>& request, const Ref<MapRefreshOutput>& output) {
    const bool isRetryDue = IsUpdateDue();  // true if the map or names couldn't be loaded a minute ago
    if (!request || !output) {  // no part of the map is tracked
        if (isRetryDue) MapUpdated.Enqueue();
        return;
    }
    const bool hasChanged = Process(*request, *output);
    const auto cmd = GetUnknownNotesCmd(*output);
    const bool areAllNamesCached = !cmd;
    if (areAllNamesCached) {
        if (hasChanged || isRetryDue) MapUpdated.Enqueue();
        return;
    }
    // IfOver() is always called at the end, so `MapUpdated` is raised even if the names couldn't be loaded.
    cmd->IfError([](const auto&) { AppModel::TrackedMap().UpdateLater(); })
        ->IfOver([updated = MapUpdated] { updated.Enqueue(); })
        ->Execute();
}

void TrackedMapManager::UpdateLater() {
    const std::lock_guard lock(_lock);
    _nextUpdate = System::Clock().Elapsed() + TimeSpan::FromMinutes(1);
}

/// Returns true if the time set by UpdateLater() has come. Then also forgets this time, so the next call returns false.
bool TrackedMapManager::IsUpdateDue() {
    const std::lock_guard lock(_lock);
    if (!_nextUpdate || System::Clock().Elapsed() < *_nextUpdate) return false;
    _nextUpdate.reset();
    return true;
}

template <class TOutput>
Ref<GetNotesCmd> TrackedMapManager::GetUnknownNotesCmd(const TOutput& output) {
    auto allianceIds = List<int64_t>::New(), userIds = List<int64_t>::New();
    const auto addAllianceOf = [&](const auto& note) {
        if (note && note->AllianceId) allianceIds.Add(*note->AllianceId);
    };
    if (output.UserNotes)
        for (const auto& note : output.UserNotes) {
            addAllianceOf(note);
            // If another player's troops occupy the base, the map also shows the alliance of that player. So request
            // its data too.
            if (note->OccupantUserId) addAllianceOf(AppModel::UserNotes()[*note->OccupantUserId]);
        }
    if (output.LocationNotes)
        for (const auto& note : output.LocationNotes)
            if (note->OccupantAllianceId) allianceIds.Add(*note->OccupantAllianceId);
    if (output.UnitNotes)
        for (const auto& note : output.UnitNotes)
            for (const int64_t id : {note->OwnerUserId, note->TargetUserId}) {
                const bool isPlayer = id > 0;  // the ids of locations are negative
                if (isPlayer) userIds.Add(id);
            }
    return GetNotesCmd::ForUnknown(userIds, allianceIds);
}
template Ref<GetNotesCmd> TrackedMapManager::GetUnknownNotesCmd(const MapOutput& output);
template Ref<GetNotesCmd> TrackedMapManager::GetUnknownNotesCmd(const MapRefreshOutput& output);

void TrackedMapManager::ClearTracked() {
    const std::lock_guard lock(_lock);
    _trackedBlocks.Clear();
}

void TrackedMapManager::Clear() {
    const std::lock_guard lock(_lock);
    _trackedBlocks.Clear();
    _blocks.Clear();
}

}
