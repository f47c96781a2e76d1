#include "model/map/TrackedMapManager.h"

#include "base/Register.h"
#include "core/ModelManager.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapManager.h"
#include "model/map/MapOutput.h"
#include "model/map/UnitNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_MANAGER(TrackedMap, TrackedMapManager, .OnStop = &TrackedMapManager::Clear)

VANTREL_TYPE(MapTrackingBlock, Object, nullptr,
    FIELD(Id, "i"),
    FIELD(MapHash, "m"),
    FIELD(UnitsHash, "u"))

VANTREL_TYPE(MapRefreshInput, Object, nullptr,
    FIELD(TrackedBlocks, "b"))

VANTREL_TYPE(MapRefreshOutput, Object, nullptr,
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

Ref<MapRefreshInput> TrackedMapManager::MakeInput(const List<int32_t>& ids) {
    const auto input = New<MapRefreshInput>();
    input->TrackedBlocks = ids.Select([&](int32_t id) {
        if (const auto known = _blocks.GetValueOrDefault(id)) return known;
        const auto block = New<MapTrackingBlock>();
        block->Id = id;
        return block;
    });
    return input;
}

bool TrackedMapManager::Process(const MapRefreshInput& asked, const MapRefreshOutput& output) {
    AppModel::UserNotes().Update(output.UserNotes);
    AppModel::LocationNotes().Update(output.LocationNotes);

    auto& units = AppModel::UnitNotes();
    const auto isNew = [&](const Ref<UnitNote>& note) {
        const auto known = units[note->Key()];
        return !known || !known->Equals(*note) || known->Arrival != note->Arrival;
    };
    bool hasChanged = !output.Blocks.IsNullOrEmpty() || !output.UserNotes.IsNullOrEmpty() ||
                      !output.LocationNotes.IsNullOrEmpty() || (output.UnitNotes && output.UnitNotes.Any(isNew));
    const auto present =
        output.UnitNotes ? output.UnitNotes.Select(&UnitNote::Key).ToHashSet() : HashSet<UnitNoteId>::New();
    // Units that the answer doesn't mention any more have arrived or were removed.
    for (const auto& note :
         units.GetByBlockIds(asked.TrackedBlocks.Select(&MapTrackingBlock::Id), MapManager::SectorBlockSize))
        if (!present.Contains(note->Key())) {
            units.Remove(note->Key());
            hasChanged = true;
        }
    units.Update(output.UnitNotes);

    const std::lock_guard lock(_lock);
    if (output.Blocks)
        for (const auto& block : output.Blocks) _blocks.Set(block->Id, block);
    return hasChanged;
}

Ref<MapRefreshInput> TrackedMapManager::AutorefreshStarting() {
    const std::lock_guard lock(_lock);
    return _trackedBlocks.Count() ? MakeInput(_trackedBlocks.ToList()) : nullptr;
}

void TrackedMapManager::AutorefreshSucceed(const Ref<MapRefreshInput>& asked, const Ref<MapRefreshOutput>& output) {
    if (!asked || !output) return;
    const bool hasChanged = Process(*asked, *output);
    const bool isDue = IsUpdateDue();
    const auto cmd = GetUnknownNotesCmd(*output);
    if (!cmd) {
        if (hasChanged || isDue) MapUpdated.Enqueue();
        return;
    }
    // Raise `MapUpdated` even if the names couldn't be loaded.
    cmd->IfError([](const auto&) { AppModel::TrackedMap().UpdateLater(); })
        ->IfOver([updated = MapUpdated] { updated.Enqueue(); })
        ->Execute();
}

void TrackedMapManager::UpdateLater() {
    const std::lock_guard lock(_lock);
    _nextUpdate = System::Clock().Elapsed() + TimeSpan::FromMinutes(1);
}

/// Returns true once after the time set by UpdateLater() has passed.
bool TrackedMapManager::IsUpdateDue() {
    const std::lock_guard lock(_lock);
    if (!_nextUpdate || System::Clock().Elapsed() < *_nextUpdate) return false;
    _nextUpdate.reset();
    return true;
}

template <class TOutput>
Ref<GetNotesCmd> TrackedMapManager::GetUnknownNotesCmd(const TOutput& output) {
    auto alliances = List<int64_t>::New(), users = List<int64_t>::New();
    const auto addAllianceOf = [&](const auto& note) {
        if (note && note->AllianceId) alliances.Add(*note->AllianceId);
    };
    if (output.UserNotes)
        for (const auto& note : output.UserNotes) {
            addAllianceOf(note);
            if (note->OccupantUserId) addAllianceOf(AppModel::UserNotes()[*note->OccupantUserId]);
        }
    if (output.LocationNotes)
        for (const auto& note : output.LocationNotes)
            if (note->OccupantAllianceId) alliances.Add(*note->OccupantAllianceId);
    if (output.UnitNotes)
        for (const auto& note : output.UnitNotes)
            for (const int64_t id : {note->OwnerUserId, note->TargetUserId})
                if (id > 0) users.Add(id);
    return GetNotesCmd::ForUnknown(users, alliances);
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
