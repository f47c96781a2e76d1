/*
 * Reduces the data of an item to a percentage, a duration and an amount. The branches form one
 * chain, so only the first data found counts, and their order matters if an item has several. What
 * a branch doesn't set keeps its default: `Percent` stays empty and `Amount` stays 0.
 */
#include "screens/rewards/ItemPower.h"

#include "base/Number.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/Resources.h"

namespace vantrel {

/// Reads from an item how strong it is, how long it works and how much it contains.
ItemPower::ItemPower(const BlackMarketItem& item) {
    const auto setDuration = [this](double seconds) { Time = TimeSpan::FromSeconds(seconds); };
    if (const auto& effect = item.EffectData) {
        // The power of `AdditionalExternalSlots` is a number of slots, so it isn't shown as a percentage.
        if (effect->TypeId != EffectTypeId::AdditionalExternalSlots) Percent = effect->Power;
        // An effect with the power 150 makes an army look 1.5 times as large. Players see this as "+50%".
        if (Percent && effect->TypeId == EffectTypeId::UserFakeArmy) *Percent -= 100;
        // This also runs for `AdditionalExternalSlots`, which therefore has a duration but no
        // percentage.
        setDuration(effect->TimeSeconds);
    } else if (const auto& production = item.ResourcesBoostData) {
        Percent = production->Resources->GetAny();
        setDuration(production->DurationSeconds);
    } else if (const auto& upkeep = item.ResourceConsumptionData) {
        // The sign is reversed: a stored 25 becomes -25.
        Percent = -upkeep->Resources->Money;
        setDuration(upkeep->DurationSeconds);
    } else if (const auto& boost = item.BoostData) {
        // Sets either a duration or a percentage, not both. Without a positive time, the factor is
        // the share that remains: 0.75 gives (1 - 0.75) * 100 = 25. Rounding makes 0.9 give
        // exactly 10 and not a fraction close to it.
        if (boost->TimeSeconds > 0)
            setDuration(boost->TimeSeconds);
        else
            Percent = RoundHalfToEven((1 - boost->TimeFactor) * 100);
    } else if (const auto& tower = item.BoostTowerUpgradeData) {
        // `IsFactor` decides the unit of `BoostValue`. As a factor, 0.3 means 30 percent and isn't
        // subtracted from 1 as above. Otherwise the value is in seconds, so 300 means five
        // minutes.
        if (tower->IsFactor)
            Percent = RoundHalfToEven(tower->BoostValue * 100);
        else
            setDuration(tower->BoostValue);
    } else if (item.CoopAttackOffenceBonusData) {
        Percent = item.CoopAttackOffenceBonusData->Power;
    } else if (item.VipActivatorData) {
        setDuration(item.VipActivatorData->DurationSeconds);
    } else if (item.GeneralReviveBoostData) {
        setDuration(item.GeneralReviveBoostData->TimeSeconds);
    } else if (item.ConstructionWorkersData) {
        // `Duration` is assigned as it is, without the conversion from seconds.
        Time = item.ConstructionWorkersData->Duration;
    } else if (item.ResearcherData) {
        Time = item.ResearcherData->Duration;
    } else if (item.InventoryItemDestroyerData) {
        Time = item.InventoryItemDestroyerData->Duration;
    } else if (item.ResourcesData) {
        // From here on, the branches set only `Amount`.
        Amount = item.ResourcesData->Resources->GetAny();
    } else if (item.DustBonusData) {
        Amount = item.DustBonusData->Amount;
    } else if (item.ExternalBuildingPrizeData) {
        Amount = item.ExternalBuildingPrizeData->Screws;
    } else if (item.ConstructionPointsData) {
        Amount = item.ConstructionPointsData->ConstructionPoints;
    } else if (item.VipPointsData) {
        Amount = item.VipPointsData->Points;
    } else if (item.LevelUpPointsData) {
        Amount = item.LevelUpPointsData->LevelUpPoints;
    } else if (item.PackData) {
        Amount = item.PackData->ItemCount;
    }
}

}
