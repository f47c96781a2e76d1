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

int32_t TowerStage::WholeOf(double share) {
    constexpr double Tolerance = 0.001;
    return ToInt32(share + Tolerance);
}

/// Members pay the price in equal parts. Returns how many parts are paid. At the highest level there is no price, and
/// all parts count as paid.
static int32_t CountParts(const Ref<Resources>& given, const Ref<const Resources>& price, int32_t parts) {
    if (!price) return parts;
    return given ? TowerStage::WholeOf(given->Money / price->Money * parts) : 0;
}

/// Returns the level of a tower or of one of its fortifications, with the price of the next level and the paid part of
/// this price.
TowerStage TowerStage::Of(const Location& tower, std::optional<TowerFortificationTypeId> fortification) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto& settings = *Features()->Towers;
    const auto& data = *tower.GameData->TowerData;
    // Without a fortification, the tower itself is meant.
    if (!fortification) {
        const int32_t parts = settings.UpdateSendingsCount;
        const bool isLast = data.Level > configuration.UpgradePrice.Count();
        const Ref<const Resources> price = isLast ? nullptr : data.GetResourcesUpgradePrice();
        return {data.Level,
                configuration.MaximumTowerLevel,
                CountParts(data.Resources, price, parts),
                parts,
                price,
                TimeSpan::FromSeconds(
                    isLast || !settings.DelayUpgradeEnabled ? 0 : configuration.UpgradeSeconds[data.Level - 1])};
    }
    const auto typeId = static_cast<int32_t>(*fortification);
    const int32_t parts = settings.FortificationUpdateSendingsCount;
    const auto current = data.GetFortification(*fortification);
    const int32_t level = current ? current->Level : 0;
    const auto next = configuration.GetFortificationLevelInfo(typeId, level + 1);
    const auto price = next ? next->Price : nullptr;
    return {level,
            configuration.FortificationLevelInfos[typeId].Count(),
            CountParts(current ? current->Resources : nullptr, price, parts),
            parts,
            price,
            TimeSpan::FromSeconds(next ? next->ConstructionSeconds : 0)};
}

/// Returns the bonus in percent that a fortification gives to the troops that it protects.
int32_t TowerStage::GetDefenceBonus(TowerFortificationTypeId fortification, int32_t level) {
    const auto info =
        StaticData::Current()->TowerData->GetFortificationLevelInfo(static_cast<int32_t>(fortification), level);
    // A fortification protects only one kind of troops. The others have no bonus.
    if (info && info->DefenceTroopsBonusByGroupId)
        for (const auto& [group, bonus] : info->DefenceTroopsBonusByGroupId)
            if (bonus > 0) return bonus;
    return 0;
}

}
