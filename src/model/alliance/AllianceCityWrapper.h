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
class AllianceCityTechnologyWrapperReadonly;
class AllianceCityTournamentData;
class AllianceResources;
class AllianceResourcesHistory;
class AllianceUserTroopsStats;
class Location;
class LocationCityData;
class MapPos;
class Unit;
enum class CityPermissions : int32_t;

/// The city of the player's alliance. Without one, or until it is loaded, everything is 0 or empty.
class AllianceCityWrapperReadonly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceCityWrapperReadonly() override;

    const UserEvent<> OnChanged{"AllianceCity.OnChanged"};
    /// Whether the next level can be bought. Kept up to date by the `BuyingWrapper`.
    const Ref<AllianceObjBuyable> Buyable = New<AllianceObjBuyable>();

    bool HasAllianceCity() const { return CityData() != nullptr; }
    /// Known even before the city is loaded.
    std::optional<int64_t> Id() const;
    String Name() const;
    Ref<vantrel::MapPos> MapPos() const;
    std::optional<DateTime> TimeCreated() const;
    std::optional<DateTime> LastDowngradeTime() const;
    std::optional<DateTime> LastTeleportationTime() const;
    int32_t Level() const;
    int32_t HighestLevel() const;
    /// That every city of its level gives.
    int32_t GetCityInfluenceBonus() const;
    /// Other alliances can't attack it yet; the next one: can't bring it down again.
    bool IsUnderProtection() const;
    bool IsUnderDowngradeProtection() const;
    /// The number that screens know the skin by that shows; absent for the usual look.
    std::optional<int32_t> ActiveSkinId() const;

    bool IsAllianceCityUpgrading() const;
    std::optional<DateTime> UpgradeStartTime() const;
    std::optional<DateTime> UpgradeFinishTime() const;
    /// How much of the upgrade is done, as a part of 1.
    double Progress() const;
    /// How many enemy cities the alliance brought down to each level.
    Dictionary<int32_t, int32_t> EnemyDowngrades() const;
    Ref<AllianceResources> Resources() const;
    /// Null without any changes.
    Ref<AllianceResourcesHistory> ResourcesHistory() const;

    /// There or on the way. Never absent.
    List<Ref<Unit>> GetUnits() const;
    /// What members have in the city, by their ids.
    const Dictionary<int64_t, Ref<AllianceUserTroopsStats>>& UserTroopsStats() const noexcept { return _troopsStats; }
    /// Of a member's troops, as the city's own statistics tell it. Not each server has these.
    double GetDefencePower(int64_t userId, std::optional<int32_t> troopsGroupId = std::nullopt) const;

    /// Absent without a tournament. The lists below have what belongs to the one that runs.
    Ref<AllianceCityTournamentData> TournamentData() const;
    List<Ref<AllianceCityFlag>> TournamentFlags() const;
    List<Ref<AllianceCityFlagLocation>> TournamentFlagsLocations() const;
    bool IsAllianceFlagInCity() const;

    /// Whether the alliance allows that for its city at all.
    bool HasPermission(CityPermissions permissions) const;
    /// Whether the player may decide for the city; the next one: whether a member was allowed that by name.
    bool HasCityPermissions() const;
    bool HasCityPermissions(int64_t userId) const;

    AllianceCityTechnologyWrapperReadonly& Technology() const;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

protected:
    void SetUp() override;
    /// Null without a city.
    Ref<LocationCityData> CityData() const;
    Ref<AllianceCityData> OwnData() const;

    Ref<Location> _city;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> _troopsStats =
        Dictionary<int64_t, Ref<AllianceUserTroopsStats>>::New();
    Ref<AllianceCityTechnologyWrapper> _technology;
};

class AllianceCityWrapper : public AllianceCityWrapperReadonly {
public:
    using AllianceCityWrapperReadonly::AllianceCityWrapperReadonly;

    AllianceCityTechnologyWrapper& Technology() const { return *_technology; }

    /// Fetches the city: now, or as soon as that can be.
    void LoadCity();
    /// Takes it once it was fetched.
    void UpdateCity(const Ref<Location>& city);
    /// Fetches the city when that is due.
    void Refresh() override;

    int64_t Revision() const;
    void SetRevision(int64_t revision);
    void SetName(const String& name);
    /// By name. Does nothing without a city.
    void SetCityPermission(int64_t userId, bool isPermitted);

    // What the server tells. Each but the first does nothing without a city.
    /// Without a name it has the usual one.
    void Created(int64_t cityId, const String& name, const Ref<vantrel::MapPos>& pos);
    void Teleported(const Ref<vantrel::MapPos>& pos, DateTime time);
    void UpgradeStarted(DateTime start, DateTime finish);
    void UpgradeFinished(int32_t level);
    /// The alliance gets its resources back.
    void UpgradeInterrupted(int32_t level, const AllianceResources& resources);
    void Downgraded(int32_t level, DateTime time, const AllianceResources& resources);
    void ResourcesChanged(const Ref<AllianceResources>& resources);
    void EnemyDowngraded(int32_t newLevel);

private:
    void Fetch();
    void CalculateTowerTroopsStats();

    /// Of the fetches: the last one asked for, and the last one that the server has answered.
    std::atomic<int32_t> _wanted = 0, _answered = 0;
    const Ref<QuietRequest> _load = New<QuietRequest>(TimeSpan(), TimeSpan(30 * TimeSpan::TicksPerSecond));
};

}
