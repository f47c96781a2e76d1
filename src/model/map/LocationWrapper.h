#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/map/MapPos.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Location;
class LocationNote;
class LocationTowerData;
class MapNotes;
class Resources;
class SceneObjectType;
class TowerFortification;
class Unit;
enum class TowerFortificationTypeId : int32_t;

class LocationWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> RadarLocationLoaded{"LocationWrapper.RadarLocationLoaded"};
    const UserEvent<> LocationsChanged{"LocationWrapper.LocationsChanged"};

    /// The full data of the locations that the player's troops occupy, and of the towers of the player's alliance.
    List<Ref<Location>> CachedLocations = List<Ref<Location>>::New();

    // The last result of the player's radar. The radar finds other locations when its level or the position of the base
    // changes, so the level and the position of the last search are stored too.
    int32_t CachedRadarLevel = 0;
    Ref<MapPos> CachedRadarBase;
    List<int64_t> CachedRadarLocationsIds;
    DateTime RadarLocationsLastUpdate;

    /// The time for which the result of the radar is valid.
    static constexpr TimeSpan UpdateTimeOut{5 * TimeSpan::TicksPerMinute};

    /// Returns the location with this id, or null if it isn't loaded.
    Ref<Location> operator[](int64_t id) const;
    /// Returns the loaded locations with the given ids. Returns an empty list if `ids` is null.
    List<Ref<Location>> GetByIds(const List<int64_t>& ids) const;
    /// Returns the player's unit that is stationed at the location, or null if there is none. `ownerId` is the id of
    /// the player. `targetId` is the negative id of the location, see LocationNoteManager::TargetIdOf().
    static Ref<Unit> FindInSectorUnit(const Location& location, int64_t ownerId, int64_t targetId);

    // Functions for towers, in `TowerQueries.cpp`. They throw if the location isn't a tower.

    /// Returns the data of a tower. Returns null if the location isn't a tower, or if neither the player nor the
    /// alliance holds it.
    Ref<LocationTowerData> FindTower(int64_t id) const;
    /// Returns by how many percent the tower improves the defence of this type of troops. Returns 0 if `tower` is null
    /// or isn't a tower.
    static double GetTowerDefenceBonus(const Ref<Location>& tower, const SceneObjectType& troopType);
    bool IsTowerInProgress(const Location& tower) const;
    // The next two functions throw if the tower isn't being upgraded.
    /// Returns the progress of the upgrade from 0 to 1. The progress is above 1 if the time is over but the server
    /// hasn't finished the upgrade yet.
    double GetTowerUpgradeProgress(const Location& tower) const;
    TimeSpan GetTowerUpgradeLeftTime(const Location& tower) const;

    /// Returns the tower's fortification of this type, or null if the tower doesn't have it yet.
    static Ref<TowerFortification> GetFortification(const Location& tower, TowerFortificationTypeId typeId);
    bool IsFortificationInProgress(const TowerFortification& fortification) const;
    bool IsFortificationInProgress(const Location& tower, TowerFortificationTypeId typeId) const;
    bool IsAnyFortificationInProgress(const Location& tower) const;
    /// Returns the progress of the fortification's upgrade from 0 to 1. After the finish time, returns 0 until the
    /// server has finished the upgrade. GetTowerUpgradeProgress() returns more than 1 in this case.
    double GetFortificationUpgradeProgress(const TowerFortification& fortification) const;
    /// Returns the remaining time of the upgrade. It is negative if the upgrade should already be finished.
    TimeSpan GetFortificationUpgradeLeftTime(const TowerFortification& fortification) const;
    /// The price of a fortification's next level is divided into equal parts, and each contribution of a player pays
    /// one part. Returns how many parts are already paid.
    static int32_t GetFortificationResourcesSendings(const Location& tower, TowerFortificationTypeId typeId);
    /// Returns true if the tower fulfils the conditions for the next level of this fortification.
    static bool AreConditionsMet(const Location& tower, TowerFortificationTypeId typeId);

    /// Returns which part of the antigen is lost during a transfer between towers. 0.1 means 10 percent.
    static double GetAntigenTransferPenaltyRate(double distance, int32_t sourceLevel, int32_t destLevel);
    static double GetAntigenTransferPenalty(double antigen, double distance, int32_t sourceLevel, int32_t destLevel);

    // Functions for mines with a fixed lifetime, in `MineQueries.cpp`. They are for mines that the player holds.
    // `LocationNoteManager` has similar functions for other mines.

    static DateTime GetMineStopTime(const Location& mine);
    static double GetMineResourcePerHour(const Location& mine);
    static double GetMineRemainingResources(const Location& mine);
    /// Returns the time up to which the mine has produced resources. This is the current time, but not later than the
    /// end of the mine's lifetime.
    static DateTime GetMineCurrentCollectionTime(const Location& mine);
    /// Returns the time of the last collection, or the start of the occupation if the player hasn't collected yet.
    static DateTime GetMineLastCollectionTime(const Location& mine);
    static double GetMineHoursAfterLastCollection(const Location& mine);
    /// Returns the amount of resources that the player can collect now.
    static double GetMineResourceCollected(const Location& mine);
    static double GetMineResourceBufferFilledPercent(const Location& mine);
    /// Returns how many hours the mine can produce until its storage is full.
    static double GetMineCollectionPeriodHours(const Location& mine);
    static DateTime GetMineNextMaxCollectionTime(const Location& mine);
    /// Returns when the player can collect the mine's resources again.
    static DateTime GetMineNextCollectionTime(const Location& mine);
    // The next functions return the remaining time until the mine closes, is full, or can be emptied again. The time is
    // negative if this has already happened.
    static TimeSpan GetLeftMineStopTime(const Location& mine);
    static TimeSpan GetMineLeftMaxCollectionTime(const Location& mine);
    static TimeSpan GetMineLeftNextCollectionTime(const Location& mine);
    /// Returns true if the mine has produced for at least 12 hours since the last collection. The mine's storage is
    /// usually full by then, so screens stop updating the amounts.
    static bool CheckLastMaxCollectionTime(const Location& mine) { return GetMineHoursAfterLastCollection(mine) >= 12; }

    // Functions for dynamic mines.

    /// Returns true if the location is a dynamic mine that the server hasn't closed. In a dynamic mine, the troops that
    /// occupy the mine collect its resources and carry them home.
    static bool CheckDynamicMine(const Location& location);
    bool CheckDynamicMine(int64_t locationId) const;
    static bool CheckDynamicMine(const LocationNote& note);
    /// Returns how much the troops in a dynamic mine collect per hour. Returns 0 if the mine is closed or isn't
    /// dynamic.
    static double GetDynamicMineSpeed(const Location& mine);
    /// Returns the unit that occupies the mine, or null if there is none. Also returns null if the unit belongs to a
    /// stranger, because the client only knows the units that concern the player.
    Ref<Unit> GetOccupiedDynamicMineUnit(const Location& mine) const;
    /// Returns how much of the resources in the mine the unit can carry.
    static double GetDynamicMineMaxCollectedCapacity(const Location& mine, const Ref<Unit>& occupantUnit);
    double GetDynamicMineMaxCollectedCapacity(const Location& mine) const;
    double GetDynamicMineCollectedResources(const Location& mine) const;
    /// Returns when the troops will have collected all that they can carry, or null if nobody occupies the mine. Sets
    /// `collectedResources` to the amount that they will have then, and `exhausted` to true if nothing remains in the
    /// mine. Without troops, sets `exhausted` to true if the mine is empty now.
    std::optional<DateTime> GetDynamicMineCollectionStopTime(const Location& mine, Ref<Resources>& collectedResources,
                                                             bool& exhausted) const;
    std::optional<DateTime> GetDynamicMineCollectionStopTime(const Location& mine) const;

    // Functions that change the player's state.

    /// Stores the full data of loaded locations, and then calls RemoveUnusedLocations().
    void UpdateLocations(const List<Ref<Location>>& locations);
    void UpdateRadarLocations(int32_t radarLevel, const MapNotes& found);
    /// Removes the full data of all locations, except for those that the player's troops occupy and the towers of the
    /// player's alliance.
    void RemoveUnusedLocations();
    void UpdateOnFullUserRefresh() override { RemoveUnusedLocations(); }

private:
    DateTime Now() const;
};

}
