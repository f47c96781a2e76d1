#include "model/economy/ShopWrapper.h"

#include <algorithm>
#include <limits>

#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "net/user/RequestResponseManager.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

/// Of the first gun turret, in gold.
static constexpr double FirstGunTurretPrice = 5;

Ref<Resources> ShopWrapperReadOnly::GetPrice(const SceneObjectType& sot, int32_t level, bool withDiscount) const {
    const auto configuration = StaticData::Current();
    const auto& construction = *GameData().ConstructionData;
    const auto& sector = *Owner().Sector;
    if (withDiscount && sot.IsBuilding()) {
        if (sot.Id == configuration->DiscountRobotId && construction.BuildRobotWithDiscount)
            return configuration->DiscountRobotPrice->Clone();
        if (sot.Id == BuildingTypeId::BuildingIdGunTurrets && sector.GetBuildingsListByType(sot.Id).IsNullOrEmpty())
            return Resources::FromGoldMoney(FirstGunTurretPrice);
    }
    const auto info = sot.SaleableInfo ? sot.SaleableInfo->GetLevelInfo(level) : nullptr;
    if (!info || !info->Price) return nullptr;
    auto price = info->Price->Clone();
    if (sot.Id == BuildingTypeId::BuildingIdWarehouse || sot.Id == BuildingTypeId::BuildingIdBank) {
        const auto own = sector.GetBuildings(sot.Id, 0);
        if (own.Count() >= 2 || (own.Count() == 1 && own.First()->Level() == own.First()->MaxLevel()))
            price->Scale(configuration->BankAndWarehousePriceAndTimeCoef);
    } else if (sot.IsTroop()) {
        if (const double percent = construction.GetPriceIncreasedPercent(sot.Id); percent > 0)
            price->Scale((percent + 100) / 100);
    }
    return price;
}

Ref<Resources> ShopWrapperReadOnly::GetPriceWithDiscount(const SceneObjectType& sot, int32_t level,
                                                         bool withDiscount) const {
    auto price = GetPrice(sot, level, withDiscount);
    if (!price || !sot.IsBuilding()) return price;
    if (const auto discount = Owner().GlobalEvents->StaticDiscounts->TryGetBuildingDiscount(sot))
        price->ScaleToPercent(100 - *discount);
    return price->RoundAll();
}

int32_t ShopWrapperReadOnly::GetConstructionBlockPrice(const SceneObjectType& sot, int32_t level) {
    const auto info = sot.SaleableInfo ? sot.SaleableInfo->GetLevelInfo(level) : nullptr;
    return info ? info->ConstructionBlockPrice : 0;
}

bool ShopWrapperReadOnly::HasRequiredObject(const RequiredObject& ro) const {
    switch (ro.RequiredType) {
        case RequiredType::BlackMarketPackItem: return Owner().BlackMarket->HasPackItems(ro.TypeId, ro.Count);
        case RequiredType::Achievement: return Owner().Quests->HasCompletedAchievement(ro.TypeId);
        case RequiredType::SceneObject:
            return Owner().Sector->HasActiveBuilding(ro.TypeId, ro.Level, ro.Count) ||
                   Owner().Technologies->HasActiveTechnology(ro.TypeId, ro.Level) ||
                   Owner().Drawings->HasCompleteDrawing(ro.TypeId);
        default: return true;
    }
}

double ShopWrapperReadOnly::CalcPricePerHourSquare(double timeInHours) {
    const auto configuration = StaticData::Current();
    const auto hours = configuration->InstantObjectHours.Span();
    const auto prices = configuration->InstantObjectPricePerHour.Span();
    if (timeInHours <= hours.front()) return prices.front();
    if (timeInHours >= hours.back()) return prices.back();
    const size_t k = static_cast<size_t>(std::ranges::lower_bound(hours, timeInHours) - hours.begin());
    if (k >= prices.size()) throw InvalidOperationException("There is no price for so many hours");
    const double x1 = hours[k - 1], y1 = prices[k - 1], x2 = hours[k], y2 = prices[k];
    if (k == prices.size() - 1) return y1 + (timeInHours - x1) * (y2 - y1) / (x2 - x1);
    const double x3 = hours[k + 1], y3 = prices[k + 1];
    const double a = ((x2 - x1) * (y3 - y1) - (y2 - y1) * (x3 - x1)) /
                     ((x2 - x1) * (x3 * x3 - x1 * x1) - (x2 * x2 - x1 * x1) * (x3 - x1));
    const double b = ((y2 - y1) - (x2 * x2 - x1 * x1) * a) / (x2 - x1);
    return a * timeInHours * timeInHours + b * timeInHours + (y1 - a * x1 * x1 - b * x1);
}

double ShopWrapperReadOnly::NormalizePrice(double price, bool upperBoundOff) {
    const auto configuration = StaticData::Current();
    const double max = upperBoundOff ? std::numeric_limits<double>::max() : configuration->InstantObjectMaxPrice;
    if (price < configuration->InstantObjectMinPrice) return configuration->InstantObjectMinPrice;
    return price > max ? max : RoundUp(price / 5) * 5;
}

TimeSpan ShopWrapperReadOnly::GetFreeBoostMinutes() const {
    // A little more, so that a wait shown as that many minutes is free.
    const auto usual = TimeSpan::FromMinutes(StaticData::Current()->FreeBoostMinutes) + TimeSpan::FromSeconds(0.9);
    return std::max(TimeSpan::FromMinutes(Owner().Vip->GetFreeBoostMinutesDelta()), usual);
}

TimeSpan ShopWrapperReadOnly::RemoveAdditionalEffectBonusesIfNeeded(std::optional<BoostTypeId> typeId,
                                                                    TimeSpan duration, int32_t troopsTypeId) const {
    const auto& effects = *Owner().Effect;
    if (!typeId || !effects.HasData()) return duration;
    const auto& construction = *GameData().ConstructionData;
    double all = 0;     // in percent, of which
    double effect = 0;  // by effects
    switch (*typeId) {
        case BoostTypeId::InstantBuilding:
            effect = effects.GetPowerEffect(EffectTypeId::ConstructionAcceleration);
            all = construction.BuildingAcceleration;
            break;
        case BoostTypeId::InstantTechnology:
            effect = effects.GetPowerEffect(EffectTypeId::ResearchAcceleration);
            all = construction.ResearchAcceleration;
            break;
        case BoostTypeId::InstantDragonAbility:
            all = effect = effects.GetPowerEffect(EffectTypeId::DragonAbilitiesResearchAcceleration);
            break;
        case BoostTypeId::InstantTroopsOrder:
        case BoostTypeId::InstantTroopsQueue:
        case BoostTypeId::InstantTroopsQueueAvailable: {
            if (troopsTypeId == -1) break;
            const auto dragon = StaticData::Current()->DragonAbilitiesData;
            const auto affecting = dragon && dragon->AffectedTroopsTypesByEffect
                                       ? dragon->AffectedTroopsTypesByEffect.SingleOrDefault([&](const auto& affected) {
                                             return affected.Value.Contains(troopsTypeId);
                                         })
                                       : KeyValuePair<int32_t, List<int32_t>>();
            const auto effectTypeId = static_cast<EffectTypeId>(affecting.Key);
            if (affecting.Value && EffectWrapperReadonly::TroopsTrainingBoostEffects().Contains(effectTypeId))
                effect = effects.GetPowerEffect(effectTypeId);
            effect += std::max(effects.GetPowerEffect(EffectTypeId::AllTroopsTrainingSpeed), 0.0);
            all = construction.TroopsAcceleration[troopsTypeId];
            break;
        }
        default: break;
    }
    if (effect <= 0) return duration;
    return TimeSpan(ToInt64(static_cast<double>(duration.Ticks()) * (all + 100) / (all - effect + 100)));
}

Ref<Resources> ShopWrapperReadOnly::GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel) const {
    if (sot.IsTroop()) {
        const auto level = sot.SaleableInfo ? sot.SaleableInfo->GetLevelInfo(1) : nullptr;
        return level && level->InstantPrice ? level->InstantPrice->Clone() : nullptr;
    }
    if (!sot.IsBuilding() && !sot.IsTechnology()) return nullptr;
    const int32_t count = sot.IsBuilding() ? Owner().Sector->GetBuildingsCount(sot.Id, 0) : 0;
    const TimeSpan time(GameData().ConstructionData->GetConstructionTicks(sot, nextLevel - 1, count, true));
    const auto boostTypeId = sot.IsBuilding() ? BoostTypeId::InstantBuilding : BoostTypeId::InstantTechnology;
    return GetInstantPrice(sot, nextLevel, RemoveAdditionalEffectBonusesIfNeeded(boostTypeId, time, -1));
}

Ref<Resources> ShopWrapperReadOnly::GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel,
                                                    TimeSpan constructionTime) const {
    if (!sot.IsBuilding() && !sot.IsTechnology()) return nullptr;
    if (constructionTime == TimeSpan()) return New<Resources>();
    const auto level = sot.SaleableInfo ? sot.SaleableInfo->GetLevelInfo(nextLevel) : nullptr;
    const auto configuration = StaticData::Current();
    if (!level || !level->Price || configuration->InstantObjectHours.IsNullOrEmpty()) return nullptr;
    double time = CalcBoostPrice((constructionTime - GetFreeBoostMinutes()).TotalHours(), level->IsAdditionalLevel);
    if (!level->IsAdditionalLevel) time = std::min(time, static_cast<double>(configuration->BoostMaxLimit));
    const auto& price = *level->Price;
    double resources = (price.Titanite + price.Uranium + price.Money) * configuration->CrystalsPerResourceUnit *
                       configuration->ConstrCoef;
    if (price.ConstructionItems > 0) resources += price.ConstructionItems * configuration->CrystalsPerConstructionItem;
    auto result = Resources::FromGoldMoney((time * configuration->BoostCoef + resources) * configuration->TotalCoef);
    if (AppModel::Settings().Features()->Shop->BlackCrystalsInInstantPriceEnabled)
        result->BlackCrystals = price.BlackCrystals;
    return result;
}

Ref<Resources> ShopWrapperReadOnly::GetBlackMarketItemPrice(const Ref<const BlackMarketItem>& type) const {
    if (!type || !type->OriginalPrice()) return nullptr;
    const auto& discounts = *Owner().GlobalEvents->StaticDiscounts;
    auto price = type->OriginalPrice()->Clone();
    if (type->BoostData) price->Scale((100 - discounts.Boosters()) / 100);
    if (type->ChestData) price->Scale((100 - discounts.Gems()) / 100);
    if (type->ResourcesData && type->ResourcesData->Resources && type->ResourcesData->Resources->ConstructionItems > 0)
        price->Scale((100 - discounts.UpgradeItems()) / 100);
    return price->Round();
}

Ref<Resources> ShopWrapperReadOnly::GetBlackMarketItemPrice(int32_t typeId) const {
    return GetBlackMarketItemPrice(StaticData::Current()->BlackMarketData->GetType(typeId));
}

/// What is added and taken back as it is.
static void ChangePoints(const UserGameData& data, const UserPrize& prize, int32_t sign) {
    if (data.SkillData) data.SkillData->SkillPoints += sign * prize.SkillPoints;
    if (auto& points = data.Account->LevelUpPoints) *points += sign * prize.LevelUpPoints;
    const auto& dragon = data.DragonData;
    if (!dragon || !AppModel::Settings().Features()->Dragon->Enabled) return;
    dragon->DragonPoints += sign * prize.DragonPoints.value_or(0);
    if (!prize.DragonResources) return;
    if (!dragon->Resources) dragon->Resources = New<DragonResources>();
    dragon->Resources->Change(*prize.DragonResources, sign);
}

Ref<RewardUndoState> ShopWrapper::GivePrize(const UserPrize& prize) {
    const auto undoState = New<RewardUndoState>();
    if (prize.Resources) Owner().Resources->Add(*prize.Resources);
    if (prize.DrawingParts)
        for (const auto& part : prize.DrawingParts) Owner().Drawings->AddDrawingPart(*part);
    if (prize.Troops && !prize.Troops->IsEmpty())
        undoState->Troops =
            Owner().Troops->AddTroops(*prize.Troops, AppModel::Settings().Features()->HideTroopsToBunker);
    if (prize.Experience > 0) {
        undoState->LevelUpState = Owner().Experience->AddPoints(prize.Experience, true);
        Owner().Wisdom->AddPoints(prize.Experience);
    }
    if (prize.VipPoints > 0) undoState->VipState = Owner().Vip->AddPoints(prize.VipPoints);
    if (prize.BlackMarketItems)
        for (const auto& [typeId, count] : prize.BlackMarketItems) {
            const auto& market = StaticData::Current()->BlackMarketData;
            const auto item = market ? market->GetType(typeId) : nullptr;
            if (!item) AppModel::ServerRequestResponse().SetFullRefresh();  // the server knows it
            for (int32_t i = 0; item && i < count; ++i)
                undoState->AppliedItemStates.Add(Owner().BlackMarket->ApplyItem(item));
        }
    if (prize.ExternalBuildingScrews)
        undoState->AddedExternalBuidlingScrews =
            Owner().ExternalBuildings->AddScrews(*prize.ExternalBuildingScrews, true);
    if (prize.TemporarySkins)
        for (const auto& skin : prize.TemporarySkins) Owner().Sector->AddTemporarySkin(skin, 1);
    ChangePoints(GameData(), prize, 1);
    return undoState;
}

void ShopWrapper::UndoGivePrize(const RewardUndoState& rewardState, const UserPrize& prize) {
    if (prize.Resources) Owner().Resources->Substract(*prize.Resources);
    if (prize.DrawingParts)
        for (const auto& part : prize.DrawingParts) Owner().Drawings->RemoveDrawingPart(*part);
    if (rewardState.Troops) Owner().Troops->RemoveTroops(*rewardState.Troops);
    if (prize.Experience > 0) {
        Owner().Experience->RemovePoints(rewardState.LevelUpState, prize.Experience, true);
        Owner().Wisdom->RemovePoints(prize.Experience);
    }
    if (rewardState.VipState) Owner().Vip->UndoAddPoints(*rewardState.VipState, prize.VipPoints);
    for (const auto& item : rewardState.AppliedItemStates) Owner().BlackMarket->UndoApplyItem(*item);
    Owner().ExternalBuildings->SubstractScrews(rewardState.AddedExternalBuidlingScrews);
    if (prize.TemporarySkins)
        for (const auto& skin : prize.TemporarySkins) Owner().Sector->RemoveTemporarySkin(skin->SkinTemplateId, 1);
    ChangePoints(GameData(), prize, -1);
}

}
