#pragma once

#include <optional>

#include "base/TimeSpan.h"
#include "model/map/LocationNote.h"
#include "model/map/MapRect.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The cache of the public data of mines, towers and alliance cities.
class LocationNoteManager : public Implements<NoteManager<int64_t, LocationNote>, IMapObjectRepository<LocationNote>> {
public:
    using NoteManager::Update;

    bool TryGet(const MapId& id, Ref<const LocationNote>& note) const override;
    /// Returns the public data of a location. If the location isn't cached, returns a mine of an unknown type instead
    /// of null.
    Note GetOrUnknown(int64_t id) const;
    Note GetByMapPos(MapPosStruct pos) const;
    /// Fields such as `Unit::TargetUserId` contain the id of a player or of a location. A location's id is stored there
    /// as a negative number, so that it can't be confused with a player's id. Returns this negative number.
    static constexpr int64_t TargetIdOf(int64_t locationId) noexcept { return -locationId; }
    /// Returns the location for a negative id from TargetIdOf(). Returns null if the id belongs to a player, or if the
    /// location isn't cached.
    Note GetByTargetId(int64_t targetId) const { return (*this)[-targetId]; }
    /// The game server consists of several segments, and each location is stored on one of them. Groups the ids by
    /// segment, so that each segment can get its own request. If a location isn't cached, its segment is unknown, and
    /// segment 0 is used. Returns null if there are no ids.
    Dictionary<int32_t, List<int64_t>> GetLocationIdsBySegment(const List<int64_t>& ids) const;
    /// Returns the public data of the given locations. Skips locations that aren't cached. Returns null if `ids` is
    /// null.
    List<Note> GetByIds(const List<int64_t>& ids) const;

    // Return the locations that the map shows in a rectangle, without removed cities. GetByMapRect() also leaves out
    // exhausted mines.
    List<Note> GetByMapRect(const MapRect& rect) const;
    List<Note> GetTowersByMapRect(const MapRect& rect) const;
    List<Note> GetCitiesByMapRect(const MapRect& rect) const;
    /// Returns the mines that the player's radar has found and that the player can occupy.
    List<Note> GetAvailableMines() const;

    /// Returns when a mine stops producing. A dynamic mine has no fixed lifetime, but disappears if nobody occupies it
    /// for some time. For a dynamic mine, returns when this happens, or `DateTime()` while it is occupied. Throws if
    /// the location isn't a mine.
    static DateTime GetMineStopTime(const LocationNote& note);
    /// Returns how much time is left until the mine stops producing, or until a dynamic mine disappears. The result is
    /// negative after that time. Returns null for a dynamic mine that is occupied.
    static std::optional<TimeSpan> GetLeftMineStopTime(const LocationNote& note);
    static double GetMineResourcePerHour(const LocationNote& note);
    static double GetMineRemainingResources(const LocationNote& note);

    /// Returns true while a new city is protected from attacks. Returns false for other locations.
    static bool IsAllianceCityUnderNoviceProtection(const Note& note);
    /// Returns true if at least one of the cities is still protected because it is new.
    bool IsAllianceCitiesUnderNoviceProtection(const List<int64_t>& ids) const;
    static bool IsAllianceCityInDowngradeBlockingPeriod(const Note& note);

    // The following functions change the cached public data of a location. They do nothing if it isn't cached.
    /// Updates the public data of a location from its full data.
    void Update(const Location& location);
    void UpdateAllianceOwner(const List<int64_t>& ids, std::optional<int64_t> allianceId);
    /// Marks a location as closed for good, for example the city of a deleted alliance. Nobody can occupy it any more.
    void FinalizeLocation(int64_t id);
    /// Stores that nobody has occupied a dynamic mine since `freeFrom`, after the server has reported this.
    void RemoveDynamicMineOccupant(int64_t id, DateTime freeFrom);

    /// Returns true if an alliance can found its city on this cell of the first version of the map. The cell must be
    /// free, and no other city may be too close to it.
    bool ValidateCityPos(int32_t x, int32_t y) const;
    /// Returns true if a new city at `pos` would be far enough from other cities. This is for the second version of the
    /// map. If another location stands on a cell of the new city, adds the cell to `occupiedCells`. The result doesn't
    /// depend on these locations, so the caller must check `occupiedCells` too.
    bool ValidateCityPosV2(MapPosStruct pos, List<MapPosStruct>& occupiedCells) const;
    /// Checks the cells that a base at `pos` would cover. If a location stands on a cell, adds the cell to
    /// `occupiedCells`.
    void ValidateSectorPosV2(MapPosStruct pos, List<MapPosStruct>& occupiedCells) const;
    /// Returns true if there is no location on this cell.
    bool ValidatePosition(MapPosStruct pos) const;

protected:
    void Complete(LocationNote& note) const override;
};

}
