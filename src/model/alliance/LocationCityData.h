#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class AllianceCityTechnologyLevelInfo;
class AllianceCityTechnologyType;
class AllianceObjBuyable;
class AllianceResources;
class ConstructionObjInfo;
class RequiredCityTechnology;

class AllianceCitySkin : public Object {
    VANTREL_OBJECT(AllianceCitySkin)
    int32_t SkinTypeId = 0;
    DateTime ActiveFrom;
    int64_t FromTournamentEventId = 0;
    std::optional<TimeSpan> Duration;

    /// Returns the index of the city's picture. For example, skin 2 has picture 200. The indexes 0 to 4 are for cities
    /// without a skin, and depend on the level of the city.
    int32_t ClientSkinTypeId() const noexcept { return SkinTypeId * 100; }
};

class CitySkinData : public Object {
    VANTREL_OBJECT(CitySkinData)
    Ref<AllianceCitySkin> ActiveSkin;
};

/// In a tournament, alliances capture flags from each other's cities. This is one of these flags.
class AllianceCityFlag : public Object {
    VANTREL_OBJECT(AllianceCityFlag)
    int64_t OwnerAllianceId = 0;
    int64_t OwnerCityId = 0;
    int32_t League = 0;
    int32_t TournamentId = 0;
    double Points = 0;
};

class AllianceCityFlagLocation : public Object {
    VANTREL_OBJECT(AllianceCityFlagLocation)
    int64_t TournamentId = 0;
    int64_t CurrentLocationAllianceId = 0;
    int64_t CurrentLocationCityId = 0;
};

class AllianceCityCooloffData : public Object {
    VANTREL_OBJECT(AllianceCityCooloffData)
    std::optional<DateTime> NextAttackAvailableTime;
    Dictionary<int64_t, DateTime> AllianceIdToAttackAvailableTime;
    List<int64_t> AllianceIdToCooloffExceptions;
};

class AllianceCityTournamentData : public Object {
    VANTREL_OBJECT(AllianceCityTournamentData)
    Ref<AllianceCityCooloffData> CooloffData;
    List<Ref<AllianceCityFlag>> TournamentFlags;  // the flags that are in this city
    List<Ref<AllianceCityFlagLocation>> TournamentFlagsLocations;
    Dictionary<int32_t, int32_t> TournamentIdToLeague;
};

class AllianceCityBattleFlagResult : public Object {
    VANTREL_OBJECT(AllianceCityBattleFlagResult)
    int64_t AttackerAllianceId = 0;
    int32_t TournamentId = 0;
    List<Ref<AllianceCityFlag>> FlagsSnatched;
};

class AllianceCityBattleInfo : public Object {
    VANTREL_OBJECT(AllianceCityBattleInfo)
    int64_t CityId = 0;
    bool Downgraded = false;
    int32_t NewLevel = 0;
};

class EffectiveTechnologyLevel : public Object {
    VANTREL_OBJECT(EffectiveTechnologyLevel)
    int32_t TypeId = 0;
    int32_t Level = 0;

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override { return Level ^ TypeId * 397; }
};

/// An entry in the history of a city's technologies. It contains the levels that the technologies had from `Date` until
/// the date of the next entry.
class EffectiveTechnologyLevelHistoryItem : public Object {
    VANTREL_OBJECT(EffectiveTechnologyLevelHistoryItem)
    DateTime Date;
    List<Ref<EffectiveTechnologyLevel>> Levels;

    // Return the bonus that all technologies together gave at these `Levels`, in percent: for the upkeep of troops, and
    // for the alliance's influence.
    double GetConsumptionBonus() const;
    double GetInfluenceBonusPercents() const;

private:
    double GetTechBonus(double AllianceCityTechnologyLevelInfo::*bonus) const;

    mutable std::optional<double> _consumptionBonus;
    mutable std::optional<double> _influenceBonus;
};

class AllianceCityTechnology : public Object {
    VANTREL_OBJECT(AllianceCityTechnology)
    int32_t TypeId = 0;
    Ref<vantrel::ConstructionObjInfo> ConstructionObjInfo;

    /// Returns the configuration of this technology. Returns null if it doesn't exist, or if alliance cities are
    /// disabled.
    Ref<const AllianceCityTechnologyType> Type() const;
    int32_t Level() const;
    int32_t NextLevel() const;  // -1 at the highest level
    bool InProgress() const;
    /// Returns which other technologies the next level requires, or null if it requires none.
    List<Ref<const RequiredCityTechnology>> RequiredObjects() const;
    /// Says if the technology can be researched. The `BuyingWrapper` keeps this object up to date.
    AllianceObjBuyable& Buyable() const;

private:
    mutable Ref<AllianceObjBuyable> _buyable;
    mutable Ref<const AllianceCityTechnologyType> _type;
};

class CityTechnologyData : public Object {
    VANTREL_OBJECT(CityTechnologyData)
    List<Ref<AllianceCityTechnology>> Technologies = List<Ref<AllianceCityTechnology>>::New();
    int32_t LastHistoryItemId = 0;
    List<Ref<EffectiveTechnologyLevelHistoryItem>> EffectiveTechnologyLevelsHistory;  // oldest first
    std::optional<DateTime> ScheduledShrinkDate;
    int32_t ScheduledShrinkCounter = 0;
};

/// The data of an alliance's city, as a part of its `Location`.
class LocationCityData : public Object {
    VANTREL_OBJECT(LocationCityData)
    int32_t Level = 0;
    int32_t HighestLevel = 0;
    std::optional<int64_t> AllianceId;
    DateTime TimeCreated;
    std::optional<DateTime> LastTeleportationTime;
    std::optional<DateTime> LastDowngradeTime;
    Dictionary<int32_t, Ref<AllianceResources>> UpgradeResources;  // by level
    std::optional<DateTime> UpgradeStartTime;
    std::optional<DateTime> UpgradeFinishTime;
    Ref<CityTechnologyData> TechnologyData;
    Ref<AllianceCityTournamentData> TournamentData;
    Ref<CitySkinData> SkinData;
};

}
