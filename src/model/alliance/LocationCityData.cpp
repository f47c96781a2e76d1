/*
 * Registers the data types of an alliance's city with a short key for each field, and derives
 * technology levels, requirements and bonuses from that data and the static configuration. The
 * configuration describes levels in `LevelInfos`, where index 0 stands for level 1, so the methods
 * convert between levels and indexes. The bonus totals and the configuration of a technology are
 * kept in mutable members after their first use. So fill in `Levels` and `TypeId` before calling
 * the methods that depend on them.
 */
#include "model/alliance/LocationCityData.h"

#include "base/Register.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceResources.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

// Keys repeat between types: "a" is `ActiveFrom` here, but `ActiveSkin` in `CitySkinData`. A key
// doesn't always follow from the field's name either, as "e" for `Duration` shows.
VANTREL_TYPE(AllianceCitySkin, Object,
    FIELD(SkinTypeId, "t"),
    FIELD(ActiveFrom, "a"),
    FIELD(FromTournamentEventId, "f"),
    FIELD(Duration, "e"))

VANTREL_TYPE(CitySkinData, Object,
    FIELD(ActiveSkin, "a"))

VANTREL_TYPE(AllianceCityFlag, Object,
    FIELD(OwnerAllianceId, "o"),
    FIELD(OwnerCityId, "c"),
    FIELD(League, "l"),
    FIELD(TournamentId, "t"),
    FIELD(Points, "p"))

VANTREL_TYPE(AllianceCityFlagLocation, Object,
    FIELD(TournamentId, "t"),
    FIELD(CurrentLocationAllianceId, "a"),
    FIELD(CurrentLocationCityId, "c"))

VANTREL_TYPE(AllianceCityCooloffData, Object,
    FIELD(NextAttackAvailableTime, "l"),
    FIELD(AllianceIdToAttackAvailableTime, "a"),
    FIELD(AllianceIdToCooloffExceptions, "e"))

VANTREL_TYPE(AllianceCityTournamentData, Object,
    FIELD(CooloffData, "c"),
    FIELD(TournamentFlags, "f"),
    FIELD(TournamentFlagsLocations, "l"),
    FIELD(TournamentIdToLeague, "g"))

VANTREL_TYPE(AllianceCityBattleFlagResult, Object,
    FIELD(AttackerAllianceId, "a"),
    FIELD(TournamentId, "t"),
    FIELD(FlagsSnatched, "f"))

VANTREL_TYPE(AllianceCityBattleInfo, Object,
    FIELD(CityId, "i"),
    FIELD(Downgraded, "d"),
    FIELD(NewLevel, "l"))

VANTREL_TYPE(EffectiveTechnologyLevel, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(EffectiveTechnologyLevelHistoryItem, Object,
    FIELD(Date, "d"),
    FIELD(Levels, "l"))

VANTREL_TYPE(AllianceCityTechnology, Object,
    FIELD(TypeId, "i"),
    FIELD(ConstructionObjInfo, "c"))

VANTREL_TYPE(CityTechnologyData, Object,
    FIELD(Technologies, "t"),
    FIELD(LastHistoryItemId, "i"),
    FIELD(EffectiveTechnologyLevelsHistory, "h"),
    FIELD(ScheduledShrinkDate, "d"),
    FIELD(ScheduledShrinkCounter, "c"))

VANTREL_TYPE(LocationCityData, Object,
    FIELD(Level, "l"),
    FIELD(HighestLevel, "e"),
    FIELD(AllianceId, "a"),
    FIELD(TimeCreated, "c"),
    FIELD(LastTeleportationTime, "m"),
    FIELD(LastDowngradeTime, "d"),
    FIELD(UpgradeResources, "ue"),
    FIELD(UpgradeStartTime, "us"),
    FIELD(UpgradeFinishTime, "uf"),
    FIELD(TechnologyData, "td"),
    FIELD(TournamentData, "fd"),
    FIELD(SkinData, "sd"))

bool EffectiveTechnologyLevel::Equals(const Object& other) const {
    // The exact type must match before the cast below, because `other` can be any `Object`.
    if (&other.GetType() != &ThisType) return false;
    const auto& level = static_cast<const EffectiveTechnologyLevel&>(other);
    return TypeId == level.TypeId && Level == level.Level;
}

/// Each technology of a city gives bonuses that depend on its level. Adds up one kind of bonus for all technologies in
/// `Levels`, in percent. `bonus` is the member that contains this kind, for example `InfluenceBonus`.
double EffectiveTechnologyLevelHistoryItem::GetTechBonus(double AllianceCityTechnologyLevelInfo::*bonus) const {
    if (Levels.IsNullOrEmpty()) return 0;
    const auto configuration = StaticData::Current()->AllianceCityData;
    return Levels.Sum([&](const auto& each) {
        // Level 0 has no entry in the configuration, so such a technology skips the lookup and
        // adds 0.
        const auto type = each->Level >= 1 ? configuration->GetTechnologyType(each->TypeId) : nullptr;
        const int32_t levelIndex = each->Level - 1;
        const auto levelInfo = type && type->LevelInfos ? type->GetLevelInfo(levelIndex) : nullptr;
        // A technology or level that the configuration doesn't contain also adds 0. For example,
        // if one technology has level 3 and its entry at index 2 gives 5, and another has level 0,
        // the sum is 5 + 0 = 5.
        return levelInfo ? (*levelInfo).*bonus : 0;
    });
}

double EffectiveTechnologyLevelHistoryItem::GetConsumptionBonus() const {
    // The optional tells "not calculated yet" from a total of 0, so a total of 0 is cached too.
    // Nothing resets the value, so later changes to `Levels` don't affect it.
    if (!_consumptionBonus)
        _consumptionBonus = GetTechBonus(&AllianceCityTechnologyLevelInfo::TroopsResourcesConsumptionBonusPercent);
    return *_consumptionBonus;
}

double EffectiveTechnologyLevelHistoryItem::GetInfluenceBonusPercents() const {
    if (!_influenceBonus) _influenceBonus = GetTechBonus(&AllianceCityTechnologyLevelInfo::InfluenceBonus);
    return *_influenceBonus;
}

Ref<const AllianceCityTechnologyType> AllianceCityTechnology::Type() const {
    // This check comes before the cached value is used, so the result is null while the feature is
    // disabled, even if the type was found earlier.
    if (!Features()->AllianceCitiesEnabled) return nullptr;
    // If the lookup finds nothing, `_type` stays null and the next call searches again.
    if (!_type) _type = StaticData::Current()->AllianceCityData->GetTechnologyType(TypeId);
    return _type;
}

int32_t AllianceCityTechnology::Level() const { return ConstructionObjInfo ? ConstructionObjInfo->Level : 0; }

int32_t AllianceCityTechnology::NextLevel() const {
    const auto type = Type();
    // With 3 entries in `LevelInfos`, level 2 gives 3, and level 3 gives -1. The result is also -1
    // if `Type()` is null, so -1 doesn't prove that the highest level is reached.
    return type && type->LevelInfos && type->LevelInfos.Count() > Level() ? Level() + 1 : -1;
}

bool AllianceCityTechnology::InProgress() const { return ConstructionObjInfo && ConstructionObjInfo->IsInProgress(); }

AllianceObjBuyable& AllianceCityTechnology::Buyable() const {
    // The object is created on first use and then kept, so later calls return the same one.
    if (!_buyable) _buyable = New<AllianceObjBuyable>();
    return *_buyable;
}

List<Ref<const RequiredCityTechnology>> AllianceCityTechnology::RequiredObjects() const {
    // `NextLevel()` is negative if there is no type or no further entry, so this check also
    // protects the two calls after it. The index is `Level()` because indexes start at 0: at level
    // 2, index 2 describes level 3.
    return NextLevel() < 0 ? nullptr : Type()->GetLevelInfo(Level())->RequiredCityTechnologies;
}

}
