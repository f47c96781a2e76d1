#include "model/economy/ShopWrapper.h"

#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UndoStep.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(ShopWrapper)

/// The reduced price in gold for the player's first gun turret.
static constexpr double FirstGunTurretPrice = 5;

/// A second warehouse or bank is more expensive than the first one. Returns true if the player pays this higher price.
/// With two such buildings, the player pays it for the upgrades of both. With one building, the player pays the normal
/// price to upgrade it. But if it already has the highest level, the price must be for a second building.
static bool IsPriceForSecondBuilding(const List<Ref<SceneObject>>& ownedBuildings) {
    if (ownedBuildings.Count() != 1) return ownedBuildings.Count() >= 2;
    const auto& onlyBuilding = ownedBuildings.First();
    return onlyBuilding->Level() == onlyBuilding->MaxLevel();
}

Ref<Resources> ShopWrapper::GetPrice(const SceneObjectType& type, int32_t level, bool withDiscount,
                                     const SceneObject* cancelled) const {
    const auto configuration = StaticData::Current();
    const auto& construction = *GameData().ConstructionData;
    const auto getOwnedBuildings = [&] {
        return Owner().Sector().GetBuildings(type.Id, /*minLevel=*/0).Where([&](const auto& each) {
            return !cancelled || each->Level() > 0 ||
                   each->ConstructionInfo->ConstructionStartTime < cancelled->ConstructionInfo->ConstructionStartTime;
        });
    };
    if (withDiscount && type.IsBuilding()) {
        if (type.Id == configuration->DiscountRobotId && construction.BuildRobotWithDiscount)
            return configuration->DiscountRobotPrice->Clone();
        if (type.Id == BuildingTypeId::BuildingIdGunTurrets && getOwnedBuildings().IsNullOrEmpty())
            return Resources::FromGoldMoney(FirstGunTurretPrice);
    }
    const auto levelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(level) : nullptr;
    if (!levelInfo || !levelInfo->Price) return nullptr;
    auto price = levelInfo->Price->Clone();
    if (type.Id == BuildingTypeId::BuildingIdWarehouse || type.Id == BuildingTypeId::BuildingIdBank) {
        if (IsPriceForSecondBuilding(getOwnedBuildings()))
            price->Scale(configuration->BankAndWarehousePriceAndTimeFactor);
    } else if (type.IsTroop()) {
        // Some technologies make troops more expensive.
        if (const double percent = construction.GetPriceIncreasedPercent(type.Id); percent > 0)
            price->Scale((percent + 100) / 100);
    }
    return price;
}

/// The player gets back a fixed part of the price. Discounts from events are ignored, so the amount is the same with
/// and without them. But the player gets back less for the first gun turret, because it is cheaper. The first robot is
/// cheaper too, but its purchase uses up the discount, so the player gets back a part of the normal price.
Ref<Resources> ShopWrapper::GetCompensation(const SceneObject& object) const {
    constexpr double ReturnedPart = 0.8;
    const auto price = GetPrice(*object.Type(), object.Level() + 1, /*withDiscount=*/true, &object);
    return price ? price->Scale(ReturnedPart)->RoundAll() : New<Resources>();
}

Ref<Resources> ShopWrapper::GetPriceWithDiscount(const SceneObjectType& type, int32_t level) const {
    auto price = GetPrice(type, level, /*withDiscount=*/true);
    if (!price || !type.IsBuilding()) return price;
    if (const auto discount = Owner().GlobalEvents().StaticDiscounts->TryGetBuildingDiscount(type))
        price->ScaleToPercent(100 - *discount);
    return price->RoundAll();
}

int32_t ShopWrapper::GetConstructionBlockPrice(const SceneObjectType& type, int32_t level) {
    const auto info = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(level) : nullptr;
    return info ? info->ConstructionBlockPrice : 0;
}

/// Returns true if the player has what a building or technology requires. This can be a number of items, an
/// achievement, a building, a technology or a complete drawing. Returns true for all other requirements, because the
/// client doesn't check them.
bool ShopWrapper::HasRequiredObject(const RequiredObject& requiredObject) const {
    switch (requiredObject.RequiredType) {
    case RequiredType::BlackMarketPackItem:
        return Owner().BlackMarket().HasPackItems(requiredObject.TypeId, requiredObject.Count);
    case RequiredType::Achievement: return Owner().Quests().HasCompletedAchievement(requiredObject.TypeId);
    case RequiredType::SceneObject:
        return Owner().Sector().HasActiveBuilding(requiredObject.TypeId, requiredObject.Level, requiredObject.Count) ||
               Owner().Technologies().HasActiveTechnology(requiredObject.TypeId, requiredObject.Level) ||
               Owner().Drawings().HasCompleteDrawing(requiredObject.TypeId);
    default: return true;
    }
}

Dictionary<int32_t, int32_t> ShopWrapper::GetBlackMarketPacksPrice(const SceneObjectType& type, int32_t level) {
    const auto levelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(level) : nullptr;
    if (!levelInfo || !levelInfo->RequiredObjects) return nullptr;
    Dictionary<int32_t, int32_t> countByType;
    for (const auto& required : levelInfo->RequiredObjects) {
        if (required->RequiredType != RequiredType::BlackMarketPackItem) continue;
        if (!countByType) countByType = Dictionary<int32_t, int32_t>::New();
        countByType.GetOrAdd(required->TypeId) += required->Count;
    }
    return countByType;
}

Ref<const SceneObjectType> ShopWrapper::GetRequiredDrawingType(const SceneObjectType& type) const {
    if (!type.SaleableInfo) return nullptr;
    const auto ownedBuildings =
        type.IsBuilding() ? Owner().Sector().GetBuildings(type.Id, /*minLevel=*/0) : List<Ref<SceneObject>>::New();
    // `highestLevel` is always 0 for technologies, because only their first level needs a drawing.
    const int32_t highestLevel = ownedBuildings.IsNullOrEmpty() ? 0 : ownedBuildings.Max(&SceneObject::Level);
    const auto nextLevelInfo = type.SaleableInfo->GetLevelInfo(highestLevel + 1);
    // The requirements are stored either in the levels or in the type.
    const auto& required = nextLevelInfo && nextLevelInfo->RequiredObjects ? nextLevelInfo->RequiredObjects
                                                                           : type.SaleableInfo->RequiredObjects;
    if (!required) return nullptr;
    for (const auto& object : required) {
        const auto requiredType = StaticData::GetObjectType(object->TypeId);
        if (requiredType && requiredType->DrawingInfo) return requiredType;
    }
    return nullptr;
}

int32_t ShopWrapper::LimitWithBonuses(const SceneObjectType& type) const {
    const int32_t limit = type.SaleableInfo->Limit;
    if (!Features()->AdditionalBuildingsLevelsVol2Enabled || limit == SaleableTypeInfo::NoLimit) return limit;
    return limit + Owner().Sector().GetActiveBuildings().Sum([&](const auto& building) {
        const auto level = building->GetBuildingLevelInfo();
        return level && level->BuildingsLimitBonus ? level->BuildingsLimitBonus.GetValueOrDefault(type.Id) : 0;
    });
}

static bool HasJustStarted(const ConstructionObjInfo& construction) {
    return AppModel::ServerTime().UtcNow() - *construction.ConstructionStartTime < ShopWrapper::CancellationPeriod;
}

bool ShopWrapper::CanStillCancel(const SceneObject& obj) {
    return (obj.IsBuilding() || obj.IsTechnology()) && obj.InProgress() && HasJustStarted(*obj.ConstructionInfo);
}

bool ShopWrapper::CanStillCancel(const Ability& obj) {
    return obj.IsInProgress() && HasJustStarted(*obj.ConstructionInfo);
}

/// Adds the skill points, level-up points and dragon resources of a reward, or subtracts them if `sign` is -1.
static void ChangePoints(const UserGameData& data, SkillWrapper& skills, const UserPrize& prize, int32_t sign) {
    if (prize.SkillPoints > 0) skills.Edit().SkillPoints += sign * prize.SkillPoints;
    if (auto& points = data.Account->LevelUpPoints) *points += sign * prize.LevelUpPoints;
    const auto& dragon = data.DragonData;
    if (!dragon || !Features()->Dragon->Enabled) return;
    dragon->DragonPoints += sign * prize.DragonPoints.value_or(0);
    if (!prize.DragonResources) return;
    if (!dragon->Resources) dragon->Resources = New<DragonResources>();
    dragon->Resources->Change(*prize.DragonResources, sign);
}

Ref<RewardUndoState> ShopWrapper::GivePrize(const UserPrize& prize) {
    const auto undoState = New<RewardUndoState>();
    if (prize.Resources) Owner().Resources().Add(*prize.Resources);
    if (prize.DrawingParts)
        for (const auto& part : prize.DrawingParts) Owner().Drawings().AddDrawingPart(*part);
    if (prize.Troops && !prize.Troops->IsEmpty())
        undoState->Troops = Owner().Troops().AddTroops(*prize.Troops, Features()->HideTroopsToBunker);
    if (prize.Experience > 0) {
        undoState->LevelUpState = Owner().Experience().AddPoints(prize.Experience, /*addToTournament=*/true);
        undoState->UndoSteps.Add(Owner().Wisdom().AddPoints(prize.Experience));
    }
    if (prize.VipPoints > 0) undoState->VipState = Owner().Vip().AddPoints(prize.VipPoints);
    if (prize.BlackMarketItems)
        for (const auto& [typeId, count] : prize.BlackMarketItems)
            undoState->UndoSteps.AddRange(Owner().BlackMarket().ApplyItems(typeId, count));
    if (prize.ExternalBuildingScrews)
        undoState->AddedExternalBuildingScrews =
            Owner().ExternalBuildings().AddScrews(*prize.ExternalBuildingScrews, /*tryCompletePeriodicQuests=*/true);
    if (prize.TemporarySkins)
        for (const auto& skin : prize.TemporarySkins) Owner().Sector().AddTemporarySkin(skin, /*count=*/1);
    ChangePoints(GameData(), Owner().Skills(), prize, /*sign=*/1);
    Owner().Normalization().SetBuyingChanged();  // some levels need upgrade kits or parts of drawings
    return undoState;
}

/// Takes back a reward that GivePrize() has given, because the server has refused the player's action. `rewardState` is
/// the result of GivePrize().
void ShopWrapper::UndoGivePrize(const RewardUndoState& rewardState, const UserPrize& prize) {
    ChangePoints(GameData(), Owner().Skills(), prize, /*sign=*/-1);
    if (prize.TemporarySkins)
        for (const auto& skin : prize.TemporarySkins)
            Owner().Sector().RemoveTemporarySkin(skin->SkinTemplateId, /*count=*/1);
    Owner().ExternalBuildings().SubtractScrews(rewardState.AddedExternalBuildingScrews);
    UndoAll(rewardState.UndoSteps, *UserEditGuard::Current());
    if (rewardState.VipState) Owner().Vip().UndoAddPoints(*rewardState.VipState, prize.VipPoints);
    if (const auto& levelUpState = rewardState.LevelUpState; levelUpState && prize.Experience > 0)
        Owner().Experience().RemovePoints(*levelUpState, /*addToTournament=*/true);
    if (rewardState.Troops) Owner().Troops().RemoveTroops(*rewardState.Troops);
    if (prize.DrawingParts)
        for (const auto& part : prize.DrawingParts) Owner().Drawings().RemoveDrawingPart(*part);
    if (prize.Resources) Owner().Resources().Subtract(*prize.Resources);
    Owner().Normalization().SetBuyingChanged();
}

}
