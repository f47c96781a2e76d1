#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceResources.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticTowerData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/SectorSkinType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

/// Raises `price` to 1 gold if it is lower, and returns it.
static Ref<Resources> AtLeastOneGold(const Ref<Resources>& price) {
    return price->ThresholdMin(*Resources::FromGoldMoney(1));
}

/// Returns the price for healing wounded troops. It is a certain percentage of the price for new troops. If `instant`
/// is true, this is the price in gold for getting the troops at once. Otherwise it is the price in resources, and the
/// player must wait.
Ref<Resources> ShopWrapper::GetHealingPrice(const Troops& troops, bool instant) const {
    const auto features = Features();
    auto totalPrice = New<Resources>();
    for (const auto& [typeId, troopsCount] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        const auto count = static_cast<double>(troopsCount);
        if (!instant) {
            totalPrice->Add(*GetPrice(*type, /*level=*/1, /*withDiscount=*/true)->Scale(count));
            continue;
        }
        const auto price =
            GetInstantPrice(*type, /*nextLevel=*/1)->Scale(features->Hospital->HealingInstantPricePercents / 100);
        // Depending on the server's settings, the price is rounded for each soldier, or once for all soldiers of a
        // type. Each of the following functions changes `price` itself.
        if (features->BlackMarket->CeilingPriceRoundingEnabled)
            AtLeastOneGold(price->RoundAll())->Scale(count);
        else
            AtLeastOneGold(price->Scale(count)->RoundAll());
        totalPrice->Add(*price);
    }
    return instant ? totalPrice : totalPrice->Scale(features->Hospital->HealingPricePercents / 100)->Ceiling();
}

bool ShopWrapper::ContainsResurrectionPrice(int32_t troopsTypeId) const {
    return _resurrectionPrices && _resurrectionPrices.ContainsKey(TroopsTypeIdExtensions::ToRegular(troopsTypeId));
}

Ref<Resources> ShopWrapper::GetPureResurrectionPrice(int32_t troopsTypeId) const {
    return Resources::FromGoldMoney(
        _resurrectionPrices ? _resurrectionPrices.GetValueOrDefault(TroopsTypeIdExtensions::ToRegular(troopsTypeId))
                            : 0);
}

double ShopWrapper::GetCeilingRoundedResurrectionPriceByTroops(int32_t troopsTypeId, int64_t count,
                                                               double priceFactor) const {
    return std::ceil(GetPureResurrectionPrice(troopsTypeId)->GoldMoney * priceFactor) * static_cast<double>(count);
}

namespace {

/// The discounts for bringing back fallen troops, in percent.
struct ResurrectionDiscounts {
    double ForRegularTroops;
    double ForFutureTroops;  // for troops of the city of the future
};

}

/// Returns the discounts for bringing back fallen troops. If the player uses the insurance of a subscription, only the
/// discount of the insurance applies. Otherwise, events can give a discount for regular troops, and another one for
/// troops of the future city. For losses in the tournament `Massacre`, a discount of this tournament replaces both.
static ResurrectionDiscounts GetResurrectionDiscounts(const StaticDiscounts& discounts, LossesType lossesType,
                                                      bool useInsurance) {
    if (useInsurance) {
        const double insurance = Features()->Hospital->InsuranceStaticDiscountPercent;
        return {.ForRegularTroops = insurance, .ForFutureTroops = insurance};
    }
    const double tournament = lossesType == LossesType::Massacre ? discounts.MassacreTournamentResurrection() : 0;
    if (tournament != 0) return {.ForRegularTroops = tournament, .ForFutureTroops = tournament};
    return {.ForRegularTroops = discounts.Resurrection(), .ForFutureTroops = discounts.FutureResurrection()};
}

/// Returns the price in gold for bringing back fallen troops. If `withDiscount` is true, subtracts the discount of the
/// current events, or of the player's insurance if `useInsurance` is true. Technologies can lower the price of certain
/// troops further, even if `withDiscount` is false.
Ref<Resources> ShopWrapper::GetResurrectionPrice(const Troops& troops, LossesType lossesType, bool useInsurance,
                                                 bool withDiscount) const {
    const auto discounts =
        GetResurrectionDiscounts(*Owner().GlobalEvents().StaticDiscounts, lossesType, useInsurance);
    // If there is a discount, the server's settings can require that the price of each soldier is rounded up. Otherwise
    // only the sum is rounded. `withDiscount` must not change the rounding, because the hospital shows the prices with
    // and without the discount side by side.
    const bool hasDiscount = discounts.ForRegularTroops > 0 || discounts.ForFutureTroops > 0;
    const bool isEachRounded = hasDiscount && Features()->BlackMarket->CeilingPriceRoundingEnabled;
    double gold = 0;
    for (const auto& [typeId, count] : troops.CountByType) {
        double priceFactor = 1;
        if (withDiscount)
            priceFactor -=
                (StaticData::IsFutureTroop(typeId) ? discounts.ForFutureTroops : discounts.ForRegularTroops) / 100;
        const double price =
            isEachRounded ? GetCeilingRoundedResurrectionPriceByTroops(typeId, count, priceFactor)
                          : GetPureResurrectionPrice(typeId)->GoldMoney * static_cast<double>(count) * priceFactor;
        gold += price * (1 - std::max(Owner().FutureCity().GetResurrectionPriceDiscount(typeId), 0.0));
    }
    return AtLeastOneGold(Resources::FromGoldMoney(gold)->RoundAll());
}

Ref<Resources> ShopWrapper::GetBlackMarketPrice(int32_t typeId, int32_t count) const {
    const auto type = StaticData::GetObjectType(typeId);
    if (!type) return nullptr;
    const auto& market = *StaticData::Current()->BlackMarketData;
    const auto& discounts = *Owner().GlobalEvents().StaticDiscounts;
    if (type->DrawingInfo) {
        if (const auto& price = type->DrawingInfo->PricePerPart) return price->Clone();
        return Resources::FromGoldMoney(
            market.PriceByTechnologyId ? market.PriceByTechnologyId.GetValueOrDefault(typeId) : 0);
    }
    if (type->IsBuilding()) {
        const auto discount = discounts.TryGetBuildingDiscount(*type);
        return Resources::FromGoldMoney(type->SaleableInfo->GetLevelInfo(1)->Price->GoldMoney *
                                        (100 - discount.value_or(0)) / 100)
            ->Ceiling();
    }
    if (!type->IsTroop()) return nullptr;
    const auto offer = market.AvailableTroopsTypes().SingleOrDefault(
        [&](const auto& each) { return each->TroopsTypeId == static_cast<TroopsTypeId>(typeId); });
    if (!offer) return nullptr;
    const auto price = Resources::Scale(*offer->Price, (100 - discounts.BlackMarket()) / 100);
    // The server chooses if each soldier costs at least 1 gold, or only all soldiers together.
    if (Features()->BlackMarket->TroopsScalePriceAfterThreshold) return AtLeastOneGold(price)->Scale(count)->RoundAll();
    return AtLeastOneGold(price->Scale(count))->RoundAll();
}

/// Returns the price of an item on the black market after the current discounts. There are different discounts for
/// boosts, for chests with gems, and for items that are needed to upgrade buildings. Returns null if the item isn't for
/// sale.
Ref<Resources> ShopWrapper::GetBlackMarketItemPrice(const Ref<const BlackMarketItem>& type) const {
    if (!type || !type->OriginalPrice()) return nullptr;
    const auto& discounts = *Owner().GlobalEvents().StaticDiscounts;
    auto price = type->OriginalPrice()->Clone();
    if (type->BoostData) price->Scale((100 - discounts.Boosters()) / 100);
    if (type->ChestData) price->Scale((100 - discounts.Gems()) / 100);
    if (type->ResourcesData && type->ResourcesData->Resources && type->ResourcesData->Resources->ConstructionItems > 0)
        price->Scale((100 - discounts.UpgradeItems()) / 100);
    return price->Round();
}

Ref<Resources> ShopWrapper::GetBlackMarketItemPrice(int32_t typeId) const {
    return GetBlackMarketItemPrice(StaticData::Current()->BlackMarketData->GetType(typeId));
}

Ref<Resources> ShopWrapper::GetSectorSkinPrice(const SectorSkinType& skinType) const {
    return Resources::Scale(*skinType.Price, (100 - Owner().GlobalEvents().StaticDiscounts->SectorSkins()) / 100)
        ->Ceiling();
}

bool ShopWrapper::IsExperienceForSale() const {
    const auto& market = *Features()->BlackMarket;
    const int32_t level = Owner().Experience().Level();
    return market.SaleableExperienceEnabled && market.SaleableExperienceMaxCount > 0 &&
           level < StaticData::Current()->UserLevelData->PointsForLevel.Count() &&
           (market.SaleableExperienceMaxLevel == 0 || level < market.SaleableExperienceMaxLevel);
}

/// If the player needs more than can be bought at once, this is the price of the largest amount for sale. The server's
/// settings call gold "crystals".
Ref<Resources> ShopWrapper::GetExperiencePrice() const {
    const auto& market = *Features()->BlackMarket;
    const int64_t points =
        std::min<int64_t>(Owner().Experience().GetNeededExperience(), market.SaleableExperienceMaxCount);
    const double gold = std::max(market.SaleableExperienceCrystalPrice * static_cast<double>(points),
                                 static_cast<double>(market.SaleableExperienceMinPrice));
    constexpr double RoundedUpTo = 10;  // the price is a multiple of this number
    return Resources::FromGoldMoney(std::ceil(gold / RoundedUpTo) * RoundedUpTo);
}

Ref<Resources> ShopWrapper::GetGeneralRevivePrice(int64_t generalId) const {
    const auto general = Owner().Generals().Get(generalId);
    if (!general || !general->IsDead()) throw ArgumentException("No appropriate generals found!");
    const auto rank = StaticData::Current()->GeneralsData->RankInfos[static_cast<int32_t>(general->Rank)];
    const double part = MinutesUntil(*general->DeadUntil) / rank->FreezingTime.TotalMinutes();
    return Resources::Scale(*rank->RevivePrice, part)->Round()->ThresholdMin(*Resources::FromTopazes(10));
}

// Prices in gold for getting the next level of a tower at once: for each minute of work, and for each unit of the
// missing resources.
static constexpr double MinutePrice = 5;
static constexpr double TowerResourcePrice = 0.0018000000000000002;  // about 0.0018

static double GetTotalAmount(const Ref<const Resources>& resources) { return resources ? resources->Capacity() : 0; }

static double GetMissingResourcesPrice(const Resources& price, const Ref<Resources>& given) {
    return std::max(price.Capacity() - GetTotalAmount(given), 0.0) * TowerResourcePrice;
}

/// The members collect resources for the upgrade, and the player pays for the resources that are still missing. The
/// server's settings decide if an upgrade also takes time. If so, the player pays for the time, too.
Ref<Resources> ShopWrapper::GetTowerBoostUpgradePrice(const Location& location) const {
    const auto tower = location.GameData ? location.GameData->TowerData : nullptr;
    if (!tower) throw ArgumentException("Not a tower");
    const auto& configuration = *StaticData::Current()->TowerData;
    // The lists of the configuration begin with the upgrade from level 1.
    const auto& price = *configuration.UpgradePrice[tower->Level - 1];
    double gold = 0;
    const bool takesTime = Features()->Towers->DelayUpgradeEnabled;
    if (!takesTime) {
        // Without any collected resources, the player pays `price.GoldMoney`. If the members have collected half of the
        // needed resources, the player pays half of this amount, but at least `LowestPrice`.
        constexpr double LowestPrice = 5000;
        const double neededResources = price.Capacity() - price.GoldMoney;  // everything except the gold
        const double paidPart = GetTotalAmount(tower->Resources) / neededResources;
        gold = std::max(price.GoldMoney - price.GoldMoney * paidPart, LowestPrice);
    } else if (tower->UpgradeFinishTime) {
        // The upgrade has started, so all resources are already paid.
        gold = std::max(MinutesUntil(*tower->UpgradeFinishTime) * MinutePrice, 0.0);
    } else {
        const int32_t wholeMinutes = configuration.UpgradeSeconds[tower->Level - 1] / 60;
        gold = wholeMinutes * MinutePrice + GetMissingResourcesPrice(price, tower->Resources);
    }
    return Resources::FromGoldMoney(gold)->RoundAll();
}

/// Returns the price in gold for getting the next level of a tower's fortification at once. If the upgrade has started,
/// the player pays for the remaining time. Otherwise the player pays for the whole time and for the missing resources.
Ref<Resources> ShopWrapper::GetTowerFortificationBoostPrice(const TowerFortification& fortification) const {
    double gold = 0;
    if (fortification.FinishUpgradeTime) {
        gold = std::max(MinutesUntil(*fortification.FinishUpgradeTime) * MinutePrice, 0.0);
    } else {
        const auto& levels =
            StaticData::Current()->TowerData->FortificationLevelInfos[static_cast<int32_t>(fortification.TypeId)];
        const auto& nextLevelInfo = *levels[fortification.Level];  // the list begins with level 1
        gold = nextLevelInfo.ConstructionSeconds / 60 * MinutePrice +
               GetMissingResourcesPrice(*nextLevelInfo.Price, fortification.Resources);
    }
    return Resources::FromGoldMoney(gold)->RoundAll();
}

Ref<AllianceResources> ShopWrapper::GetAllianceTechPrice(const Ref<const AllianceCityTechnologyType>& type,
                                                         int32_t level) {
    const auto info = type && level > 0 && level <= type->LevelInfos.Count() ? type->LevelInfos[level - 1] : nullptr;
    return info ? AllianceResources::FromTechPoints(info->AllianceTechPointsPrice) : nullptr;
}

Ref<AllianceResources> ShopWrapper::GetAllianceCityPrice(int32_t level) {
    const auto& levels = StaticData::Current()->AllianceCityData->CityLevelInfos;
    return level > 0 && level <= levels.Count() ? AllianceResources::FromCash(levels[level - 1]->UpgradePriceCash)
                                                : nullptr;
}

double ShopWrapper::MinutesUntil(DateTime time) const { return (time - GameData().NormalizationTime).TotalMinutes(); 
}

}
