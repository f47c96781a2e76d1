#pragma once

#include <optional>

#include "base/TimeSpan.h"
#include "model/map/LocationNote.h"
#include "model/map/MapRect.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The mines, towers and alliance cities of which the client knows something.
class LocationNoteManager : public Implements<NoteManager<int64_t, LocationNote>, IMapObjectRepository<LocationNote>> {
public:
    using NoteManager::Update;

    bool TryGet(const MapId& id, Ref<const LocationNote>& note) const override;
    /// Without a note, one that says nothing but that it is some mine.
    Note GetMineById(int64_t id) const;
    Note GetByMapPos(MapPosStruct pos) const;
    /// By the segment of the game servers where they lie; unknown ones are sought on the first. Absent without ids.
    Dictionary<int32_t, List<int64_t>> GetLocationIdsBySegment(const List<int64_t>& ids) const;
    /// Leaves out the unknown ones. Absent without ids.
    List<Note> GetByIds(const List<int64_t>& ids) const;

    // What the map shows: neither removed cities nor exhausted mines.
    List<Note> GetByMapRect(const MapRect& rect) const;
    List<Note> GetTowersByMapRect(const MapRect& rect) const;
    List<Note> GetCitiesByMapRect(const MapRect& rect) const;
    /// Those found by the player's radar that he can take.
    List<Note> GetAvailableMines() const;

    /// When there is nothing more to get. Throws for what isn't a mine.
    static DateTime GetMineStopTime(const LocationNote& note);
    /// Below 0 after that. Absent for a dynamic mine while somebody has it.
    static std::optional<TimeSpan> GetLeftMineStopTime(const LocationNote& note);
    static double GetMineResourcePerHour(const LocationNote& note);
    static double GetMineRemainingResources(const LocationNote& note);

    // What isn't a city isn't under these.
    static bool IsAllianceCityUnderNoviceProtection(const Note& note);
    /// Whether one of them is.
    bool IsAllianceCitiesUnderNoviceProtection(const List<int64_t>& ids) const;
    static bool IsAllianceCityInDowngradeBlockingPeriod(const Note& note);

    // Each does nothing for a location without a note.
    /// To what a location that the player holds says.
    void Update(const Location& location);
    void UpdateAllianceOwner(const List<int64_t>& ids, std::optional<int64_t> allianceId);
    /// The server said that the location is closed for good.
    void FinalizeLocation(int64_t id);
    /// The server said that nobody has that dynamic mine any more.
    void RemoveDynamicMineOccupant(int64_t id, DateTime freeFrom);

    /// Whether a city could stand there, as far as other locations go.
    bool ValidateCityPos(int32_t x, int32_t y) const;
    /// The same on the second version of the map. Adds the cells of the new city that are taken.
    bool ValidateCityPosV2(MapPosStruct pos, List<MapPosStruct>& result) const;
    /// Adds the cells, of those around `pos` that a base would take there, that are taken.
    void ValidateSectorPosV2(MapPosStruct pos, List<MapPosStruct>& result) const;
    /// Whether the cell is free of locations.
    bool ValidatePosition(MapPosStruct pos) const;
};

}
