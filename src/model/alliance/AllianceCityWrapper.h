#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/String.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"
#include "model/player/Buyable.h"

namespace vantrel {

class AllianceCityData;
class AllianceCityTechnologyWrapper;
class AllianceCityTechnologyWrapperReadonly;
class AllianceCityTournamentData;
class AllianceResources;
class Location;
class LocationCityData;
class MapPos;
class Unit;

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
    std::optional<DateTime> TimeCreated() const;
    int32_t Level() const;
    int32_t HighestLevel() const;
    bool IsAllianceCityUpgrading() const;
    /// How many enemy cities the alliance brought down to each level.
    Dictionary<int32_t, int32_t> EnemyDowngrades() const;
    Ref<AllianceResources> Resources() const;
    /// There or on the way; absent until the city is loaded.
    List<Ref<Unit>> GetUnits() const;
    /// Absent without a tournament.
    Ref<AllianceCityTournamentData> TournamentData() const;
    /// Whether the player may decide for the city.
    bool HasCityPermissions() const;

    AllianceCityTechnologyWrapperReadonly& Technology() const;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

protected:
    void SetUp() override;
    /// Null without a city.
    Ref<LocationCityData> CityData() const;
    Ref<AllianceCityData> OwnData() const;

    Ref<Location> _city;
    Ref<AllianceCityTechnologyWrapper> _technology;
};

class AllianceCityWrapper : public AllianceCityWrapperReadonly {
public:
    using AllianceCityWrapperReadonly::AllianceCityWrapperReadonly;

    AllianceCityTechnologyWrapper& Technology() const { return *_technology; }

    /// Fetches the city, unless that is going on already.
    void LoadCity();
    /// Takes it once it was fetched.
    void UpdateCity(const Ref<Location>& city);
    /// Sees to it that the city gets loaded.
    void Refresh() override;

    int64_t Revision() const;
    void SetRevision(int64_t revision);

    // What the server tells. Each but the first does nothing without a city.
    /// Without a name it has the usual one.
    void Created(int64_t cityId, const String& name, const Ref<MapPos>& pos);
    void Teleported(const Ref<MapPos>& pos, DateTime time);
    void UpgradeStarted(DateTime start, DateTime finish);
    void UpgradeFinished(int32_t level);
    /// The alliance gets its resources back.
    void UpgradeInterrupted(int32_t level, const AllianceResources& resources);
    void Downgraded(int32_t level, DateTime time, const AllianceResources& resources);
    void ResourcesChanged(const Ref<AllianceResources>& resources);
    void EnemyDowngraded(int32_t newLevel);

private:
    static constexpr TimeSpan LoadInterval{30 * TimeSpan::TicksPerSecond};

    std::optional<TimeSpan> _loadTime;  // by the system's clock
    std::atomic<bool> _isLoading = false;
};

}
