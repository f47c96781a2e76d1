// Bonuses that the player gets from the levels of the buildings.

#include <cmath>

#include "base/Number.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/LocationNote.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

/// Returns the configuration of the building's current level, or null if the building isn't finished yet.
static Ref<const BuildingLevelInfo> LevelOf(const SceneObject& building) {
    // Objects whose type has no `BuildingInfo` give null too, so callers need only one check.
    const auto type = building.Type();
    return type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(building.Level()) : nullptr;
}

// Calls `value` with the current level of each building and adds up the results. Buildings without
// level data count as zero. For example, two buildings that give 5 and 3 and one that is still
// under construction give 8.
template <class Value>
auto SectorWrapper::SumOfLevels(Value value) const {
    return Buildings().Sum([&](const auto& building) {
        const auto level = LevelOf(*building);
        // `decltype` doesn't evaluate its operand, so the null `level` isn't dereferenced here. It
        // yields a zero of the type that `value` returns.
        return level ? value(*level) : decltype(value(*level))();
    });
}

// Makes the function that `SumOfLevels` needs from a pointer to one of the bonus dictionaries. It
// captures by value, because it outlives the parameters of this call.
static auto BonusOf(Dictionary<int32_t, int32_t> BuildingLevelInfo::* bonuses, int32_t troopsTypeId) {
    return [=](const BuildingLevelInfo& level) {
        return level.*bonuses ? (level.*bonuses).GetValueOrDefault(troopsTypeId) : 0;
    };
}

double SectorWrapper::GetTroopsSpeedBonus(int32_t troopsTypeId) const {
    return SumOfLevels(BonusOf(&BuildingLevelInfo::TroopsMoveSpeedBonus, troopsTypeId));
}
double SectorWrapper::GetTroopsAttackBonus(int32_t troopsTypeId) const {
    return SumOfLevels(BonusOf(&BuildingLevelInfo::TroopsAttackBonus, troopsTypeId));
}
double SectorWrapper::GetTroopsDefenceBonus(int32_t troopsTypeId) const {
    return SumOfLevels(BonusOf(&BuildingLevelInfo::TroopsDefBonus, troopsTypeId));
}
// Unlike the bonuses above, this one doesn't depend on the type of troops.
int32_t SectorWrapper::GetTroopsAttackBonusGlobal() const {
    return SumOfLevels([](const BuildingLevelInfo& level) { return level.TroopsAttackBonusGlobal.value_or(0); });
}
int32_t SectorWrapper::GetTroopsDefenceBonusGlobal() const {
    return SumOfLevels([](const BuildingLevelInfo& level) { return level.TroopsDefenceBonusGlobal.value_or(0); });
}
double SectorWrapper::GetPaidResurrectionBonusPercents() const {
    return SumOfLevels([](const BuildingLevelInfo& level) { return level.PaidResurrectionBonusPercents; });
}
int32_t SectorWrapper::GetDustBonus() const {
    return SumOfLevels([](const BuildingLevelInfo& level) { return level.DustBonus; });
}

// Only dynamic mines with a known resource type get this bonus. The order of the checks matters,
// since `MineInfo` is read only after the note has proved to be a dynamic mine.
double SectorWrapper::GetBuildingsSpeedBonusPercents(const LocationNote& note) const {
    if (!note.IsDynamicMine() || !note.MineInfo->ResourceTypeId) return 0;
    return SumOfLevels([&](const BuildingLevelInfo& level) {
        const auto& bonus = level.DynamicResourceMiningSpeedBonusPercent;
        return bonus ? bonus->FromType(*note.MineInfo->ResourceTypeId) : 0;
    });
}

/// Returns the bunker, or null if the player has none or bunkers are disabled.
Ref<SceneObject> SectorWrapper::Bunker() const {
    return Features()->Unit->BunkerEnabled ? GetBuildingByType(BuildingTypeId::BuildingIdBunker) : nullptr;
}

// Returns null if there is no usable bunker, if it has no level data, or if its level doesn't
// allow hiding troops.
Ref<const BuildingLevelInfo> SectorWrapper::BunkerLevel() const {
    const auto bunker = Bunker();
    const auto level = bunker ? LevelOf(*bunker) : nullptr;
    return level && level->IsAllowHideTroops ? level : nullptr;
}

/// The building's level sets this limit. Effects and wisdom skills can raise it. Without a bunker, it is 0.
Limit SectorWrapper::GetBunkerMaxHidePower() const {
    const auto level = BunkerLevel();
    if (!level) return Limit(0);
    // An empty limit differs from `Limit(0)`: it means that any power fits, and
    // `TryEvictTroopsFromBunker` then evicts nobody.
    if (!level->MaxHideTroopsPower) return {};
    // Both bonuses are percentages and are added before they are applied. For example, 15 and 10
    // raise a limit of 1001 by 25% to 1251.25, which is rounded down to 1251.
    const double bonus = Owner().Effect().GetPowerEffect(EffectTypeId::BunkerTroopsCapacity) +
                         Owner().Wisdom().GetBonus(WisdomSkillBonusType::BunkerCapacity);
    return Limit(std::floor((1 + bonus / 100) * static_cast<double>(*level->MaxHideTroopsPower)));
}

// Compares levels only. It is false without a bunker or at the highest level.
bool SectorWrapper::ValidateBunkerUpgrade() const {
    const auto bunker = Bunker();
    return bunker && bunker->Level() < bunker->MaxLevel();
}

// Finds the first level at which this type of building can hide troops, whatever level the given
// building has. Types that aren't for sale give no result.
std::optional<int32_t> SectorWrapper::GetRequiredBunkerLevel(const SceneObject& building) {
    const auto type = building.Type();
    if (!type || !type->SaleableInfo || !type->BuildingInfo || !type->BuildingInfo->LevelInfos) return std::nullopt;
    const int32_t index = type->BuildingInfo->LevelInfos.FindIndex(
        [](const auto& each) { return each->IsAllowHideTroops; });
    // If the first two levels don't allow hiding but the next does, the index is 2 and the result
    // is 3.
    return index >= 0 ? std::optional(index + 1) : std::nullopt;  // the list begins with level 1
}

}
