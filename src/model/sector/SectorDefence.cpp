#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

/// Adds up a value of the player's buildings, for example their defence points. `getValue` reads the value from the
/// current level of a building. Broken buildings are left out. `layer` is the normal base, the future city or both. If
/// `slotKind` is set, only buildings in this kind of slot are included.
template <class Value>
static double SumDefence(const List<Ref<SceneObject>>& buildings, std::optional<SlotKindId> slotKind, SceneLayer layer,
                         Value getValue) {
    return buildings.Sum([&](const auto& building) {
        const auto type = building->Type();
        if (!type || !type->IsBuilding() || !building->IsBuilding() || building->BuildingInfo->Broken) return 0.0;
        if (layer != SceneLayer::All && building->GraphicsInfo->Layer != layer) return 0.0;
        if (slotKind && type->BuildingInfo->SlotKind != slotKind) return 0.0;
        const auto levelInfo = type->BuildingInfo->GetLevelInfo(building->Level());
        return levelInfo ? static_cast<double>(getValue(*levelInfo)) : 0.0;
    });
}

static double DefenceOf(std::optional<int32_t> troopsTypeId) {
    const auto type = troopsTypeId ? StaticData::GetObjectType(*troopsTypeId) : nullptr;
    return type ? TroopsWrapper::GetPureAverageDefenderPower(*type) : 0;
}

int32_t SectorWrapper::GetSectorDefence(std::optional<SlotKindId> slotKind, SceneLayer layer) const {
    double defence = SumDefence(Buildings(), slotKind, layer,
                                [](const BuildingLevelInfo& level) { return DefenceOf(level.TroopsTypeId); });
    if (!slotKind) defence += Owner().ExternalBuildings().GetPureTowerDefence();
    return ToInt32(RoundHalfToEven(defence * (1 + GetTotalDefenceBonus(/*isExternalBuilding=*/false) / 100)));
}

double SectorWrapper::GetTotalDefenceBonus(bool isExternalBuilding) const {
    return Owner().Effect().GetDefencePowerBonus() + Owner().Vip().GetDefenceBonus() +
           Owner().Wisdom().GetGeneralDefenceBonus() + Owner().Stats().GetAllianceAchievementDefenceBonus() +
           (isExternalBuilding ? 0 : Owner().Vip().GetDefenceBonusOnSector());
}

/// Adds the points that each building gives, and converts them to percent. Effects increase the points.
double SectorWrapper::GetTotalDefencePointBonus(std::optional<SlotKindId> slotKind, SceneLayer layer) const {
    const double effect = Owner().Effect().GetPowerEffect(EffectTypeId::SectorDefensePowerBonus);
    double points = SumDefence(Buildings(), slotKind, layer,
                               [](const BuildingLevelInfo& level) { return level.DefenceBonusPoints.value_or(0); });
    points *= 1 + (Owner().Effect().GetDragonSectorDefencePowerBonus() + effect) / 100;
    // The skin of the base and the defence centre also give points. These points belong to the whole normal base, so
    // they aren't part of the future city or of a single kind of slot.
    if (layer != SceneLayer::Future && !slotKind)
        points += GetCitySkinDefencePower() + Owner().DefenseCenter().GetDefenseCenterBonus();
    return points / 100;  // 100 points are one percent
}

/// Returns the total power of the traps in the player's base.
double SectorWrapper::GetTotalTrapsDefence() const {
    const auto& troops = Owner().Troops();
    if (!troops.GetTraps() || troops.GetTraps()->IsEmpty()) return 0;
    return troops.GetTraps()->CountByType.Sum([&](const auto& trap) {
        const auto type = StaticData::GetObjectType(trap.Key);
        return type ? troops.GetTrapPower(*type) * static_cast<double>(trap.Value) : 0;
    });
}

/// Effects can raise the points.
int32_t SectorWrapper::GetCitySkinDefencePower() const {
    const auto type = StaticData::GetSectorSkinType(GetSkinTypeId());
    if (!type) return 0;
    // The effects of the dragon and of temporary skins increase only the points of buildings, not those of the skin. So
    // ignore the effects from these two sources.
    constexpr auto IgnoredSources = EffectSource::Dragon | EffectSource::TemporarySector;
    const double bonus = Owner().Effect().GetPowerEffect(EffectTypeId::SectorDefensePowerBonus, IgnoredSources,
                                                        /*sourceItemId=*/std::nullopt, /*unlessThisSource=*/true);
    return ToInt32(type->DefenceBonusPoints.value_or(0) * (1 + bonus / 100));
}

}
