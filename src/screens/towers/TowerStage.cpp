#include "screens/towers/TowerStage.h"

#include "base/Number.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/player/Resources.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

int32_t TowerStage::RoundDown(double share) {
    constexpr double Tolerance = 0.001;
    return ToInt32(share + Tolerance);
}

/// Members pay for the next level in equal parts. Returns how many parts they have paid. At the highest level, there is
/// no price, and all parts count as paid.
static int32_t CountParts(const Ref<Resources>& given, const Ref<const Resources>& price, int32_t parts) {
    if (!price) return parts;
    return given ? TowerStage::RoundDown(given->Money / price->Money * parts) : 0;
}

/// Returns the level of a tower, with the price of the next level and the paid part of this price.
static TowerStage StageOfTower(const LocationTowerData& tower) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto& settings = *Features()->Towers;
    const int32_t parts = settings.UpdateSendingsCount;
    const bool isLast = tower.Level > configuration.UpgradePrice.Count();  // there is one price for each upgrade
    const Ref<const Resources> price = isLast ? nullptr : tower.GetResourcesUpgradePrice();
    const bool takesTime = !isLast && settings.DelayUpgradeEnabled;
    return {.Level = tower.Level,
            .MaxLevel = configuration.MaximumTowerLevel,
            .GivenParts = CountParts(tower.Resources, price, parts),
            .Parts = parts,
            .Price = price,
            .Time = TimeSpan::FromSeconds(takesTime ? configuration.UpgradeSeconds[tower.Level - 1] : 0)};
}

/// Returns the level of a fortification of the tower, with the price of the next level and the paid part of this price.
static TowerStage StageOfFortification(const LocationTowerData& tower, TowerFortificationTypeId fortification) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto typeId = static_cast<int32_t>(fortification);
    const int32_t parts = Features()->Towers->FortificationUpdateSendingsCount;
    const auto current = tower.GetFortification(fortification);  // null if it isn't built yet
    const int32_t level = current ? current->Level : 0;
    const auto next = configuration.GetFortificationLevelInfo(typeId, level + 1);
    const auto price = next ? next->Price : nullptr;
    return {.Level = level,
            .MaxLevel = configuration.FortificationLevelInfos[typeId].Count(),
            .GivenParts = CountParts(current ? current->Resources : nullptr, price, parts),
            .Parts = parts,
            .Price = price,
            .Time = TimeSpan::FromSeconds(next ? next->ConstructionSeconds : 0)};
}

TowerStage TowerStage::Of(const Location& tower, std::optional<TowerFortificationTypeId> fortification) {
    const auto& data = *tower.GameData->TowerData;
    return fortification ? StageOfFortification(data, *fortification) : StageOfTower(data);
}

int32_t TowerStage::GetDefenceBonus(TowerFortificationTypeId fortification, int32_t level) {
    const auto info =
        StaticData::Current()->TowerData->GetFortificationLevelInfo(static_cast<int32_t>(fortification), level);
    // The configuration contains a bonus for each group of troops. The bonus is 0 for the groups that this
    // fortification doesn't protect.
    if (info && info->DefenceTroopsBonusByGroupId)
        for (const auto& [group, bonus] : info->DefenceTroopsBonusByGroupId)
            if (bonus > 0) return bonus;
    return 0;
}

}
