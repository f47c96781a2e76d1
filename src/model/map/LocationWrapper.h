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

class LocationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> RadarLocationLoaded{"LocationWrapper.RadarLocationLoaded"};
    const UserEvent<> LocationsChanged{"LocationWrapper.LocationsChanged"};

    /// Those held by the player or his alliance, as far as they were loaded.
    List<Ref<Location>> CachedLocations = List<Ref<Location>>::New();

    // What the player's radar has found, and with which level, from where and when.
    int32_t CachedRadarLevel = 0;
    Ref<MapPos> CachedRadarBase;
    List<int64_t> CachedRadarLocationsIds;
    DateTime RadarLocationsLastUpdate;

    /// How long the radar's answer is good for.
    static constexpr TimeSpan UpdateTimeOut{5 * TimeSpan::TicksPerMinute};

    /// Null when it isn't loaded.
    Ref<Location> operator[](int64_t id) const;
    /// Leaves out what isn't loaded. An absent list gives an empty one.
    List<Ref<Location>> GetByIds(const List<int64_t>& ids) const;
    /// The owner's unit that stands there; null when there is none. A location's id is negated, as `Unit` has it.
    static Ref<Unit> FindInSectorUnit(const Location& location, int64_t ownerId, int64_t targetId);

    // Towers, in `TowerQueries.cpp`. What isn't one throws.

    /// Null for one that neither the player nor his alliance holds, and for other places.
    Ref<LocationTowerData> FindTower(int64_t id) const;
    /// For troops of that type, in percent. Nothing without a tower.
    static double GetTowerDefenceBonus(const Ref<Location>& tower, const SceneObjectType& troopType);
    bool IsTowerInProgress(const Location& tower) const;
    // Of an upgrade that has been started.
    /// Above 1 when it should be over.
    double GetTowerUpgradeProgress(const Location& tower) const;
    TimeSpan GetTowerUpgradeLeftTime(const Location& tower) const;

    /// Null when it was never begun.
    static Ref<TowerFortification> GetFortification(const Location& tower, TowerFortificationTypeId typeId);
    bool IsForticationInProgress(const TowerFortification& fortification) const;
    bool IsForticationInProgress(const Location& tower, TowerFortificationTypeId typeId) const;
    bool IsAnyFortificationInProgress(const Location& tower) const;
    /// 0 again when it should be over.
    double GetFortificationUpgradeProgress(const TowerFortification& fortification) const;
    /// Below 0 then.
    TimeSpan GetFortificationUpgradeLeftTime(const TowerFortification& fortification) const;
    /// How many of the contributions that a level takes were made.
    static int32_t GetFortificationResourcesSendings(const Location& tower, TowerFortificationTypeId typeId);
    /// Whether its next level may be built.
    static bool IsImplementedRequiredConditions(const Location& tower, TowerFortificationTypeId typeId);

    /// The part of the antigen that gets lost on the way.
    static double GetAntigenTransferPenaltyRate(double distance, int32_t sourceLevel, int32_t destLevel);
    static double GetAntigenTransferPenalty(double antigen, double distance, int32_t sourceLevel, int32_t destLevel);

    // Mines that live for a fixed time, in `MineQueries.cpp`. `LocationNoteManager` answers for those of others.

    static DateTime GetMineStopTime(const Location& mine);
    static double GetMineResourcePerHour(const Location& mine);
    static double GetMineRemainingResources(const Location& mine);
    /// Up to when it has produced.
    static DateTime GetMineCurrentCollectionTime(const Location& mine);
    /// Of the occupation before the first one.
    static DateTime GetMineLastCollectionTime(const Location& mine);
    static double GetMineHoursAfterLastCollection(const Location& mine);
    /// What waits to be collected.
    static double GetMineResourceCollected(const Location& mine);
    static double GetMineResourceBufferFilledPercent(const Location& mine);
    /// How long it gathers at most.
    static double GetMineCollectionPeriodHours(const Location& mine);
    static DateTime GetMineNextMaxCollectionTime(const Location& mine);
    /// From when on the player may collect.
    static DateTime GetMineNextCollectionTime(const Location& mine);
    // Below 0 when it is past.
    static TimeSpan GetLeftMineStopTime(const Location& mine);
    static TimeSpan GetMineLeftMaxCollectionTime(const Location& mine);
    static TimeSpan GetMineLeftNextCollectionTime(const Location& mine);
    /// It is worth a visit.
    static bool CheckLastMaxCollectionTime(const Location& mine) { return GetMineHoursAfterLastCollection(mine) >= 12; }

    // Dynamic mines, whose stock the occupants carry off.

    /// Whether it is one, and still open.
    static bool CheckDynamicMine(const Location& location);
    bool CheckDynamicMine(int64_t locationId) const;
    static bool CheckDynamicMine(const LocationNote& note);
    /// An hour; 0 for anything else.
    static double GetDynamicMineSpped(const Location& mine);
    /// The occupant's; null without one.
    Ref<Unit> GetOccupiedDynamicMineUnit(const Location& mine) const;
    /// What the unit can carry of what is left.
    static double GetDynamicMineMaxCollectedCapacity(const Location& mine, const Ref<Unit>& occupantUnit);
    double GetDynamicMineMaxCollectedCapacity(const Location& mine) const;
    double GetDynamicMineCollectedResources(const Location& mine) const;
    /// When the occupants will have all that they can carry; absent without any. Then also gives how much that will be,
    /// and whether nothing is left.
    std::optional<DateTime> GetDynamicMineCollectionStopTime(const Location& mine, Ref<Resources>& collectedResources,
                                                             bool& exhausted) const;

private:
    DateTime Now() const;
};

class LocationWrapper : public LocationWrapperReadOnly {
public:
    using LocationWrapperReadOnly::LocationWrapperReadOnly;

    /// Takes locations that were loaded, as far as the player or his alliance holds them.
    void UpdateLocations(const List<Ref<Location>>& locations);
    void UpdateRadarLocations(int32_t radarLevel, const MapNotes& found);
    /// Forgets what neither holds any more.
    void RemoveUnusedLocations();
    void UpdateOnFullUserRefresh() override { RemoveUnusedLocations(); }
};

}
