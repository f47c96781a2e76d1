#include "screens/externalbuildings/ExternalBuildingsHelper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

static constinit Logger Log("ExternalBuildingsHelper");

/// More than one state can match: for example, the construction of an outpost in storage is also paused. The first
/// match is returned.
ExternalBuildingsHelper::StatusData ExternalBuildingsHelper::GetStatus(const Ref<ExternalBuilding>& building) {
    using enum BuildingStatus;
    if (!building) return {None, false};
    // True while the outpost is being built, upgraded, repaired or deployed.
    const bool isTimed = building->ConstructionInfo->ConstructionFinishTime.has_value();
    if (building->ConstructionInfo->Level == 0 && isTimed) return {Building, true};
    if (building->ConstructionInfo->Level == 0 && !building->ConstructionLeftTime) return {None, false};
    if (!building->SlotId) return {InStorage, false};
    if (building->IsBroken) return {isTimed ? Repairing : Broken, isTimed};
    if (building->IsDeploying) return {Deploying, true};
    if (building->ConstructionLeftTime) return {Pending, false};  // the construction is paused
    return {isTimed ? Upgrading : Deployed, isTimed};
}

String ExternalBuildingsHelper::GetStatusText(BuildingStatus status) {
    if (status == BuildingStatus::None || status == BuildingStatus::Building) return "";
    return Localized(Format("forms-buildingShop-externalBuildings-item-buildingStatus-{0}", status));
}

Ref<ExternalBuilding> ExternalBuildingsHelper::FindBuilding(const UserReadGuard& user, ExternalBuildingTypeId type) {
    return user.ExternalBuildings().GetAllBuildings().FirstOrDefault(
        [type](const auto& building) { return building->TypeId == type; });
}

Ref<ExternalBuilding> ExternalBuildingsHelper::FindBuildingInProgress(const UserReadGuard& user) {
    return user.ExternalBuildings().GetAllBuildings().FirstOrDefault([](const auto& building) {
        return !building->IsBroken && !building->IsDeploying && building->ConstructionInfo->ConstructionFinishTime;
    });
}

void ExternalBuildingsHelper::Collect(ExternalBuildingTypeId type) {
    const auto user = AppModel::ReadUser();
    const auto building = FindBuilding(user, type);
    if (!building || !building->BonusConstructionInfo() || building->ProducedBonusesEmpty()) return;
    const Action<> collect = [id = building->Id] { New<CollectPrizesCmd>(id)->Execute(); };
    const bool isPlayerAsked =
        building->IsScrewsFactory() &&
        ResourcesCapacityHelper::CheckIfOutOfStockScrews(user, building->ScrewsFactory->ProducedScrews, collect);
    if (!isPlayerAsked) collect();
}

Ref<const BlackMarketItem> ExternalBuildingsHelper::GetUserPrizeItem(const ExternalBuilding& building) {
    const auto type = building.Type();
    const auto level =
        building.IsUserPrizeFactory() && type ? type->GetLevelInfo(building.ConstructionInfo->Level) : nullptr;
    const auto prize = level && level->PrizeBonus ? level->PrizeBonus->Prize : nullptr;
    if (!prize || prize->BlackMarketItems.IsNullOrEmpty()) return nullptr;
    return StaticData::Current()->BlackMarketData->GetType(prize->BlackMarketItems.Keys().First());
}

List<TroopInSectorItemParams> ExternalBuildingsHelper::GetTroopsInExternalBuilding(const UserReadGuard& user,
                                                                                   int32_t slotId, bool ownTroops) {
    using Params = TroopInSectorItemParams;
    auto rows = List<Params>::New();
    // `IsFirstInList` adds a heading above the row. Only the troops of other players have a heading.
    for (const auto& unit : user.ExternalBuildings().GetUnitsOnSlot(slotId).OrderBy(&Unit::UnitId)) {
        if ((unit->OwnerUserId == user.Id()) != ownTroops) continue;
        const auto troops = unit->TroopsPayload ? unit->TroopsPayload->Troops : nullptr;
        rows.Add({.TargetId = unit->TargetUserId,
                  .IsFirstInList = !ownTroops && rows.Count() == 0,
                  .TroopsParameters = Params::GeneralTroopsParameters{.Owner = ownTroops ? TroopsOwnerType::Own
                                                                                         : TroopsOwnerType::Foreign,
                                                                      .Troops = troops ? troops->CountByType : nullptr},
                  .CurrentUnit = unit,
                  .Filter = TroopsFilterCategories::AllyUnitInExternalBuilding,
                  .ItemUsageType = ownTroops ? Params::UsageType::GeneralInfo : Params::UsageType::UnitInfo});
    }
    return rows;
}

using LevelParams = ExternalBuildingsHelper::LevelParams;

static ExternalBuildingBonusType GetBonusType(const ExternalBuildingTroopsBonus& bonus) {
    using enum ExternalBuildingBonusType;
    if (bonus.DefenceBonus) return TroopsDefence;
    if (bonus.AttackBonus) return TroopsAttack;
    return bonus.SpeedBonus ? TroopsSpeed : Resource;
}

/// Fills `params` for an outpost that produces items: the item, and how long its production takes.
static void SetItem(const UserReadGuard& user, const ExternalBuildingPrizeBonus& bonus, LevelParams& params) {
    const auto trophies = TrophyDataFactory::Get(user, bonus.Prize, {.FormatForCount = "+{0}"});
    if (trophies.IsNullOrEmpty()) return Log.Error("No Prize in level info!");
    params.TrophyParams = trophies.First();
    params.SecondValue =
        FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(bonus.ConstructionMinutes), DateFormatModes::Short);
    params.BonusType = ExternalBuildingBonusType::Items;
}

/// Fills `params` for an outpost that produces screws: how many it produces per day, and how many it can store.
static void SetScrews(const ExternalBuildingPrizeBonus& bonus, LevelParams& params) {
    constexpr double DayMinutes = 24 * 60;
    const double screwsPerDay = DayMinutes / bonus.ConstructionMinutes * *bonus.Prize->ExternalBuildingScrews;
    params.Value = ToString(ToInt64(RoundHalfToEven(screwsPerDay)));
    params.SecondValue = ToString(*bonus.CountLimit);
    params.BonusType = ExternalBuildingBonusType::Screws;
}

/// Returns the type and the values of the bonus that an outpost gives at this level.
LevelParams ExternalBuildingsHelper::GetLevelParams(const UserReadGuard& user, const ExternalBuildingLevelInfo& info) {
    LevelParams params;
    if (info.TroopsBonus) params.BonusType = GetBonusType(*info.TroopsBonus);
    if (info.RobotInfo) {
        // A robot is an outpost that also defends the base. Add the player's bonus for all defenders, in percent.
        const double factor = 1 + user.Sector().GetTotalDefenceBonus(/*isExternalBuilding=*/true) / 100;
        params.Value = ToString(ToInt64(RoundHalfToEven(factor * info.RobotInfo->DefensiveBonus)));
        params.BonusType = ExternalBuildingBonusType::Robot;
    }
    if (const auto& bonus = info.PrizeBonus) {
        const bool producesScrews = bonus->Prize && bonus->Prize->ExternalBuildingScrews;
        if (!producesScrews) {
            SetItem(user, *bonus, params);
            return params;
        }
        if (!bonus->CountLimit) {
            Log.Error("Prize bonus has no capacity value.");
            return params;
        }
        SetScrews(*bonus, params);
    }
    if (info.Resources && !info.Resources->IsEmpty()) {
        params.ResourceType = info.Resources->GetResourceTypeId();
        params.Value = ToString(info.Resources->Capacity());
        params.BonusType = ExternalBuildingBonusType::Resource;
    }
    return params;
}

/// A player gets no reward for destroying the outpost of a much weaker player.
int32_t ExternalBuildingsHelper::GetMinAttackableUserLevel(int32_t curUserLevel) noexcept {
    constexpr int32_t LastLevelWithoutRule = 19, LargestDifference = 20;
    // The allowed difference between the levels grows with the attacker's level. For example, `{35, 10}` means: up to
    // level 35, the attacker gets a reward if the owner is at most 10 levels lower.
    static constexpr struct {
        int32_t LastLevel, Difference;
    } Steps[]{{35, 10}, {36, 11}, {37, 12}, {38, 13}, {39, 14}, {55, 15}, {56, 16}, {57, 17}, {58, 18}, {59, 19}};
    if (curUserLevel <= LastLevelWithoutRule) return 0;
    for (const auto& step : Steps)
        if (curUserLevel <= step.LastLevel) return curUserLevel - step.Difference;
    return curUserLevel - LargestDifference;
}

}
