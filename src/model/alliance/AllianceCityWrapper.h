#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/String.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"
#include "model/player/Buyable.h"
#include "net/QuietRequest.h"

namespace vantrel {

class AllianceCityData;
class AllianceCityFlag;
class AllianceCityFlagLocation;
class AllianceCityTechnologyWrapper;
class AllianceCityTournamentData;
class AllianceResources;
class AllianceResourcesHistory;
class AllianceUserTroopsStats;
class Location;
class LocationCityData;
class MapPos;
class Unit;
enum class CityPermissions : int32_t;

/// The city of the player's alliance. If there is no city or it isn't loaded yet, numbers are 0 and lists are empty.
class AllianceCityWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceCityWrapper() override;

    const UserEvent<> OnChanged{"AllianceCity.OnChanged"};
    /// Says whether the city can be upgraded. The `BuyingWrapper` keeps this object up to date.
    const Ref<AllianceObjBuyable> Buyable = New<AllianceObjBuyable>();

    bool HasAllianceCity() const { return CityData() != nullptr; }
    /// Returns the id of the alliance's city, even if the city isn't loaded yet.
    std::optional<int64_t> Id() const;
    String Name() const;
    Ref<vantrel::MapPos> MapPos() const;
    std::optional<DateTime> TimeCreated() const;
    std::optional<DateTime> LastDowngradeTime() const;
    std::optional<DateTime> LastTeleportationTime() const;
    int32_t Level() const;
    int32_t HighestLevel() const;
    /// Returns the part of the city's influence that depends only on its level. Technologies increase the influence
    /// further.
    int32_t GetCityInfluenceBonus() const;
    // IsUnderProtection() returns true if the city is new and can't be attacked yet. IsUnderDowngradeProtection()
    // returns true if the city was downgraded recently and can't be downgraded again yet.
    bool IsUnderProtection() const;
    bool IsUnderDowngradeProtection() const;
    /// Returns the index of the picture for the city's active skin, or null if the city has no skin.
    /// `AllianceCitySkin::ClientSkinTypeId()` explains these indexes.
    std::optional<int32_t> ActiveSkinId() const;

    bool IsAllianceCityUpgrading() const;
    std::optional<DateTime> UpgradeStartTime() const;
    std::optional<DateTime> UpgradeFinishTime() const;
    /// Returns the progress of the upgrade from 0 to 1.
    double Progress() const;
    /// Some upgrades of the city require that the alliance first downgrades cities of enemies. Returns how many such
    /// downgrades count for the next upgrade. The keys are the levels to which the enemy cities fell.
    Dictionary<int32_t, int32_t> EnemyDowngrades() const;
    Ref<AllianceResources> Resources() const;
    /// Returns the last changes of the alliance's cash and technology points, or null if there were none.
    Ref<AllianceResourcesHistory> ResourcesHistory() const;

    /// Returns the units in the city and on their way to it. Returns an empty list if there are none.
    List<Ref<Unit>> GetUnits() const;
    /// Returns the statistics of the members' troops in the city, by user id.
    const Dictionary<int64_t, Ref<AllianceUserTroopsStats>>& UserTroopsStats() const noexcept { return _troopsStats; }
    /// Returns the defensive power of a member's troops in the city. Returns 0 if the server doesn't send this data.
    /// Counts only the troops of one group, or all troops if `troopsGroupId` is empty.
    double GetDefencePower(int64_t userId, std::optional<int32_t> troopsGroupId = std::nullopt) const;

    /// In a tournament, alliances capture flags from each other's cities. Returns the flags that are in this city, and
    /// the places where the city's own flags are. Returns null if there is no such data. The data can belong to several
    /// tournaments, but the next three functions use only the flags of the active one.
    Ref<AllianceCityTournamentData> TournamentData() const;
    List<Ref<AllianceCityFlag>> TournamentFlags() const;
    List<Ref<AllianceCityFlagLocation>> TournamentFlagsLocations() const;
    bool IsAllianceFlagInCity() const;

    /// Returns true if the server currently allows these changes of the city, for example a new name. Doesn't check the
    /// player's own rights. HasCityPermissions() checks them.
    bool HasPermission(CityPermissions permissions) const;
    // HasCityPermissions() returns true if the player's rank may manage the city. HasCityPermissions(userId) ignores
    // the rank. It returns true if this member has a personal permission.
    bool HasCityPermissions() const;
    bool HasCityPermissions(int64_t userId) const;

    const AllianceCityTechnologyWrapper& Technology() const;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

    AllianceCityTechnologyWrapper& Technology() { return *_technology; }

    /// Loads the city from the server again. If a request is already running or has just failed, Refresh() loads the
    /// city later.
    void LoadCity();
    /// Stores the city after it was loaded.
    void UpdateCity(const Ref<Location>& city);
    /// Loads the city if it isn't loaded yet or has changed after it was loaded. Call this regularly.
    void Refresh() override;

    int64_t Revision() const;
    void SetRevision(int64_t revision);
    void SetName(const String& name);
    /// Allows or forbids a member to manage the city. Does nothing if there is no city.
    void SetCityPermission(int64_t userId, bool isPermitted);

    // The following functions apply updates from the server. Without a city, only Created() has an effect. It uses the
    // default name if `name` is null.
    void Created(int64_t cityId, const String& name, const Ref<vantrel::MapPos>& pos);
    void Teleported(const Ref<vantrel::MapPos>& pos, DateTime time);
    void UpgradeStarted(DateTime start, DateTime finish);
    void UpgradeFinished(int32_t level);
    /// Stores that an upgrade was cancelled. The city stays at `level`, and the alliance gets `resources` back.
    void UpgradeInterrupted(int32_t level, const AllianceResources& resources);
    void Downgraded(int32_t level, DateTime time, const AllianceResources& resources);
    void ResourcesChanged(const Ref<AllianceResources>& resources);
    void EnemyDowngraded(int32_t newLevel);

private:
    void SetUp() override;
    // CityData() returns the data of the city itself, such as its level. It returns null if there is no city or if it
    // isn't loaded yet. OwnData() returns what the alliance stores about its city, such as the cash for upgrades. It
    // returns null if the alliance isn't loaded yet.
    Ref<LocationCityData> CityData() const;
    Ref<AllianceCityData> OwnData() const;
    void Fetch();
    void CalculateTroopsStats();

    Ref<Location> _city;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> _troopsStats =
        Dictionary<int64_t, Ref<AllianceUserTroopsStats>>::New();
    Ref<AllianceCityTechnologyWrapper> _technology;

    /// `_changeCount` counts how often the city has changed. `_loadedChangeCount` says how many of these changes the
    /// client has loaded. If both differ, the city must be loaded again.
    std::atomic<int32_t> _changeCount = 0, _loadedChangeCount = 0;
    const Ref<QuietRequest> _load = New<QuietRequest>(TimeSpan(), TimeSpan(30 * TimeSpan::TicksPerSecond));
};

}
