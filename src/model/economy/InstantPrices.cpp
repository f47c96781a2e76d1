#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

/// The value of `troopsTypeId` for work that isn't the training of troops.
static constexpr int32_t NoTroopsType = -1;

static TimeSpan GetRemainingTime(DateTime finish) { return finish - AppModel::ServerTime().UtcNow(); }

/// Limits the price for finishing work at once to `BoostMaxLimit`.
static double ThresholdBoost(double price) {
    const int32_t limit = StaticData::Current()->BoostMaxLimit;
    return limit > 0 ? std::min(price, static_cast<double>(limit)) : price;
}

static Ref<Resources> PriceOfWait(DateTime finish, bool upperBoundOff) {
    return Resources::FromGoldMoney(ShopWrapper::CalcBoostPrice(GetRemainingTime(finish).TotalHours(), upperBoundOff));
}

static std::optional<BoostTypeId> GetBoostTypeId(const SceneObject& so) {
    if (so.IsBuilding()) return BoostTypeId::InstantBuilding;
    if (so.IsTechnology()) return BoostTypeId::InstantTechnology;
    if (so.IsInventoryItem()) return BoostTypeId::InstantInventoryItem;
    return so.IsTroops() ? std::optional(BoostTypeId::InstantTroopsOrder) : std::nullopt;
}

struct Point {
    double X, Y;
};

/// Returns the height at `x` of the line through both points.
static double CalcYByTwoPoints(double x, Point first, Point second) {
    return first.Y + (x - first.X) * (second.Y - first.Y) / (second.X - first.X);
}

/// Returns the height at `x` of the parabola through the three points.
static double CalcYByThreePoints(double x, Point first, Point second, Point third) {
    const auto [x1, y1] = first;
    const auto [x2, y2] = second;
    const auto [x3, y3] = third;
    // The parabola is a * x * x + b * x + c.
    const double a = ((x2 - x1) * (y3 - y1) - (y2 - y1) * (x3 - x1)) /
                     ((x2 - x1) * (x3 * x3 - x1 * x1) - (x2 * x2 - x1 * x1) * (x3 - x1));
    const double b = ((y2 - y1) - (x2 * x2 - x1 * x1) * a) / (x2 - x1);
    const double c = y1 - a * x1 * x1 - b * x1;
    return a * x * x + b * x + c;
}

/// The configuration contains the prices for a few durations. A price in between lies on a parabola through three
/// neighbouring prices. Between the last two prices, it lies on a straight line.
double ShopWrapper::CalcPricePerHour(double timeInHours) {
    const auto configuration = StaticData::Current();
    const auto hours = configuration->InstantObjectHours.Span();
    const auto prices = configuration->InstantObjectPricePerHour.Span();
    if (hours.empty() || prices.empty()) throw InvalidOperationException("There are no prices of time");
    if (timeInHours <= hours.front()) return prices.front();
    if (timeInHours >= hours.back()) return prices.back();
    const size_t nextIndex = static_cast<size_t>(std::ranges::lower_bound(hours, timeInHours) - hours.begin());
    if (nextIndex >= prices.size()) throw InvalidOperationException("There is no price for so many hours");
    const auto getPoint = [&](size_t index) { return Point{hours[index], prices[index]}; };
    const Point previous = getPoint(nextIndex - 1), next = getPoint(nextIndex);
    const bool isLastPoint = nextIndex == prices.size() - 1 || nextIndex == hours.size() - 1;
    return isLastPoint ? CalcYByTwoPoints(timeInHours, previous, next)
                       : CalcYByThreePoints(timeInHours, previous, next, getPoint(nextIndex + 1));
}

double ShopWrapper::NormalizePrice(double price, bool upperBoundOff) {
    const auto configuration = StaticData::Current();
    const double max = upperBoundOff ? std::numeric_limits<double>::max() : configuration->InstantObjectMaxPrice;
    if (price < configuration->InstantObjectMinPrice) return configuration->InstantObjectMinPrice;
    return price > max ? max : RoundUp(price / 5) * 5;
}

TimeSpan ShopWrapper::GetFreeBoostMinutes() const {
    // The screen shows whole seconds. Add almost a second, so that the work is already free when the remaining time on
    // the screen reaches `FreeBoostMinutes`.
    const auto usual = TimeSpan::FromMinutes(StaticData::Current()->FreeBoostMinutes) + TimeSpan::FromSeconds(0.9);
    return std::max(TimeSpan::FromMinutes(Owner().Vip().GetFreeBoostMinutesDelta()), usual);
}

/// Returns by how many percent the player's effects make the training of these troops faster. One effect applies to all
/// troops. The dragon also has effects for certain types of troops.
static double GetTrainingEffectBonus(const EffectWrapper& effects, int32_t troopsTypeId) {
    const auto dragon = StaticData::Current()->DragonAbilitiesData;
    // The dragon has different effects for different kinds of troops, for example for infantry. Find the effect for
    // these troops. `Key` is the effect, and `Value` lists the types of troops that it influences. `Value` is null if
    // there is no such effect.
    KeyValuePair<int32_t, List<int32_t>> dragonEffect;
    if (dragon && dragon->AffectedTroopsTypesByEffect)
        dragonEffect = dragon->AffectedTroopsTypesByEffect.SingleOrDefault(
            [&](const auto& effect) { return effect.Value.Contains(troopsTypeId); });
    const auto dragonEffectId = static_cast<EffectTypeId>(dragonEffect.Key);
    // Ignore the effect if it doesn't make the training faster.
    const bool isForTraining =
        dragonEffect.Value && EffectWrapper::TroopsTrainingBoostEffects().Contains(dragonEffectId);
    const double dragonBonus = isForTraining ? effects.GetPowerEffect(dragonEffectId) : 0;
    const double bonusForAllTroops = std::max(effects.GetPowerEffect(EffectTypeId::AllTroopsTrainingSpeed), 0.0);
    return dragonBonus + bonusForAllTroops;
}

TimeSpan ShopWrapper::RemoveAdditionalEffectBonusesIfNeeded(std::optional<BoostTypeId> typeId, TimeSpan duration,
                                                            int32_t troopsTypeId) const {
    const auto& effects = Owner().Effect();
    if (!typeId || !effects.HasData()) return duration;
    const auto& construction = *GameData().ConstructionData;
    double totalBonus = 0;   // the total bonus in percent
    double effectBonus = 0;  // the part of it that comes from effects
    switch (*typeId) {
    case BoostTypeId::InstantBuilding:
        effectBonus = effects.GetPowerEffect(EffectTypeId::ConstructionAcceleration);
        totalBonus = construction.BuildingAcceleration;
        break;
    case BoostTypeId::InstantTechnology:
        effectBonus = effects.GetPowerEffect(EffectTypeId::ResearchAcceleration);
        totalBonus = construction.ResearchAcceleration;
        break;
    case BoostTypeId::InstantDragonAbility:
        // Only effects make this research faster.
        totalBonus = effectBonus = effects.GetPowerEffect(EffectTypeId::DragonAbilitiesResearchAcceleration);
        break;
    case BoostTypeId::InstantTroopsOrder:
    case BoostTypeId::InstantTroopsQueue:
    case BoostTypeId::InstantTroopsQueueAvailable:
        if (troopsTypeId == NoTroopsType) break;
        effectBonus = GetTrainingEffectBonus(effects, troopsTypeId);
        if (construction.TroopsAcceleration)
            totalBonus = construction.TroopsAcceleration.GetValueOrDefault(troopsTypeId);
        break;
    default: break;
    }
    if (effectBonus <= 0) return duration;
    // Slower work takes longer in proportion: at half the speed, it takes twice the time.
    const double currentSpeed = totalBonus + 100, speedWithoutEffects = totalBonus - effectBonus + 100;  // in percent
    return TimeSpan(ToInt64(static_cast<double>(duration.Ticks()) * currentSpeed / speedWithoutEffects));
}

/// Troops have a fixed price, which is stored with level 1. For buildings and technologies, the price depends on the
/// construction time.
Ref<Resources> ShopWrapper::GetInstantPrice(const SceneObjectType& type, int32_t nextLevel) const {
    if (type.IsTroop()) {
        const auto levelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(1) : nullptr;
        return levelInfo && levelInfo->InstantPrice ? levelInfo->InstantPrice->Clone() : nullptr;
    }
    if (!type.IsBuilding() && !type.IsTechnology()) return nullptr;
    // The construction time depends on the number of buildings, because work on banks and warehouses takes longer if
    // the player has two of them. `ignoreFastTime` only matters for troops.
    const int32_t buildingsCount = type.IsBuilding() ? Owner().Sector().GetBuildingsCount(type.Id, /*minLevel=*/0) : 0;
    const TimeSpan time(GameData().ConstructionData->GetConstructionTicks(type, nextLevel - 1, buildingsCount,
                                                                          /*ignoreFastTime=*/true));
    const auto boostTypeId = type.IsBuilding() ? BoostTypeId::InstantBuilding : BoostTypeId::InstantTechnology;
    return GetInstantPrice(type, nextLevel, RemoveAdditionalEffectBonusesIfNeeded(boostTypeId, time, NoTroopsType));
}

/// Returns the price in gold for the resources that a level costs. The names of the configuration call gold "crystals".
static double GetGoldForResources(const Resources& resources) {
    const auto configuration = StaticData::Current();
    double gold = (resources.Titanite + resources.Uranium + resources.Money) * configuration->CrystalsPerResourceUnit *
                  configuration->ConstructionFactor;
    if (resources.ConstructionItems > 0)
        gold += resources.ConstructionItems * configuration->CrystalsPerConstructionItem;
    return gold;
}

/// Returns the price in gold for getting a level of a building or technology at once. The player pays for the saved
/// time and for the resources that the level costs. Returns null if the level has no price.
Ref<Resources> ShopWrapper::GetInstantPrice(const SceneObjectType& type, int32_t nextLevel,
                                            TimeSpan constructionTime) const {
    if (!type.IsBuilding() && !type.IsTechnology()) return nullptr;
    if (constructionTime == TimeSpan()) return New<Resources>();  // a level that takes no time is free
    const auto levelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(nextLevel) : nullptr;
    const auto configuration = StaticData::Current();
    if (!levelInfo || !levelInfo->Price || configuration->InstantObjectHours.IsNullOrEmpty()) return nullptr;
    // The price for the saved time has an upper limit. Only levels that the configuration marks as additional have no
    // limit.
    const bool isPriceUnlimited = levelInfo->IsAdditionalLevel;
    // The player pays nothing for the last minutes of a construction.
    double timePrice = CalcBoostPrice((constructionTime - GetFreeBoostMinutes()).TotalHours(), isPriceUnlimited);
    if (!isPriceUnlimited) timePrice = std::min(timePrice, static_cast<double>(configuration->BoostMaxLimit));
    const double gold =
        (timePrice * configuration->BoostFactor + GetGoldForResources(*levelInfo->Price)) * configuration->TotalFactor;
    auto result = Resources::FromGoldMoney(gold);
    // Gold doesn't replace black crystals, so the player pays them too.
    if (Features()->Shop->BlackCrystalsInInstantPriceEnabled) result->BlackCrystals = levelInfo->Price->BlackCrystals;
    return result->Ceiling();
}

/// Returns the price in gold for troops that the player gets without training. A discount of the black market lowers
/// this price too. The price is at least 1. Returns null if these troops can't be bought.
Ref<Resources> ShopWrapper::GetInstantTroopsPrice(const SceneObjectType& troopsType, int64_t count) const {
    auto price = troopsType.IsTroop() ? GetInstantPrice(troopsType, /*nextLevel=*/1) : nullptr;
    if (!price) return nullptr;
    price->Scale(static_cast<double>(count))
        ->Scale((100 - Owner().GlobalEvents().StaticDiscounts->BlackMarket()) / 100);
    // Some technologies make troops more expensive.
    if (const double percent = GameData().ConstructionData->GetPriceIncreasedPercent(troopsType.Id); percent > 0)
        price->Scale((100 + percent) / 100);
    return price->ThresholdMin(*Resources::FromGoldMoney(1))->RoundAll();
}

/// Returns the price in gold for getting a level of a dragon's ability at once. The gold replaces the dragon points
/// that the level costs, and the time of the research. Returns null if the level can't be bought at once.
Ref<AbilityImprovementPrice> ShopWrapper::GetInstantAbilityPrice(const AbilityType& type, int32_t level) const {
    const auto& dragon = *Features()->Dragon;
    const auto levelInfo = dragon.InstantImprovementEnabled ? type.GetLevelInfo(level) : nullptr;
    if (!levelInfo || !levelInfo->ImprovementPrice) return nullptr;
    const auto& price = *levelInfo->ImprovementPrice;
    // Usually, the last minutes of work are free, and VIP players get more free minutes. But if the configuration gives
    // other players none, VIP players also pay for the whole research.
    const bool areLastMinutesFree = StaticData::Current()->FreeBoostMinutes > 0;
    const auto gold = GetInstantBoostPrice(TimeSpan::FromSeconds(levelInfo->ImprovementSeconds), areLastMinutesFree);
    if (price.Resources) gold->GoldMoney += price.Resources->GoldMoney;
    gold->GoldMoney += price.DragonPoints * dragon.DragonPointInstantImprovementPriceFactor;
    const auto result = New<AbilityImprovementPrice>();
    result->Resources = gold->RoundAll();
    return result;
}

Ref<Resources> ShopWrapper::GetInstantBoostPrice(TimeSpan timeToFinish, bool freeBoostEnabled) const {
    if (freeBoostEnabled) {
        const TimeSpan free = GetFreeBoostMinutes();
        if (timeToFinish <= free) return New<Resources>();
        timeToFinish -= free;
    }
    return Resources::FromGoldMoney(
        ThresholdBoost(CalcBoostPrice(timeToFinish.TotalHours(), /*upperBoundOff=*/false)));
}

/// Returns the price in gold for finishing work now that would end at `finishTime`. The last minutes are free if
/// `freeBoostEnabled` is true. If `removeAdditionalEffectBonuses` is true, effects that make the work faster don't
/// lower the price.
Ref<Resources> ShopWrapper::GetInstantBoostPrice(BoostTypeId typeId, DateTime finishTime,
                                                 bool removeAdditionalEffectBonuses, bool freeBoostEnabled) const {
    TimeSpan remainingTime = GetRemainingTime(finishTime);
    // The last minutes are free. Check this first, because the time without effects can be longer than the real
    // remaining time.
    if (freeBoostEnabled && remainingTime <= GetFreeBoostMinutes()) return New<Resources>();
    if (removeAdditionalEffectBonuses)
        remainingTime = RemoveAdditionalEffectBonusesIfNeeded(typeId, remainingTime, NoTroopsType);
    return GetInstantBoostPrice(remainingTime, freeBoostEnabled);
}

Ref<Resources> ShopWrapper::GetInstantObjectPrice(BoostTypeId typeId, std::optional<int64_t> objectId) const {
    if (!objectId) return nullptr;
    const auto& data = GameData();
    const auto byType = [&](const auto& each) { return each->TypeId == *objectId; };
    const auto byId = [&](const auto& each) { return each->Id == *objectId; };
    switch (typeId) {
    case BoostTypeId::InstantBuilding: return GetInstantObjectBoostPrice(Owner().Sector().GetBuilding(*objectId));
    case BoostTypeId::InstantTechnology:
        return GetInstantObjectBoostPrice(Owner().Technologies().Get().FirstOrDefault(byType));
    case BoostTypeId::InstantItemDismantling:
    case BoostTypeId::InstantInventoryItem:
        return GetInstantObjectBoostPrice(Owner().Inventory().Items().FirstOrDefault(byId));
    case BoostTypeId::InstantTroopsOrder:
        return GetInstantTroopsOrderPrice(Owner().Troops().Factory().GetOrder(*objectId));
    case BoostTypeId::InstantTroopsQueue:
    case BoostTypeId::InstantTroopsQueueAvailable:
        return GetInstantTroopsQueuePrice(Owner().Troops().Factory().GetOrders(ToInt32(*objectId)));
    case BoostTypeId::DailyQuest: {
        const auto state = Owner().Quests().GetStateByQuestId(ToInt32(*objectId));
        return state ? GetInstantDailyQuestPrice(*state) : nullptr;
    }
    case BoostTypeId::InstantHospital: {
        const auto healing = Owner().Hospital().GetHealing(*objectId);
        return healing ? GetInstantHealingBoostPrice(*healing) : nullptr;
    }
    case BoostTypeId::InstantSkill: {
        const auto skill = Owner().Skills().Get(ToInt32(*objectId));
        return skill ? GetInstantSkillBoostPrice(*skill) : nullptr;
    }
    case BoostTypeId::InstantDragonAbility: {
        const auto ability = Owner().Dragon().GetAbility(ToInt32(*objectId));
        return ability ? GetInstantDragonAbilityBoostPrice(*ability) : nullptr;
    }
    case BoostTypeId::InstantExternalBuilding:
    case BoostTypeId::InstantExternalBuildingForScrews: {
        const auto building = Owner().ExternalBuildings().GetAllBuildings().FirstOrDefault(byId);
        return building ? GetInstantExternalBuildingBoostPrice(*building) : nullptr;
    }
    case BoostTypeId::InstantTroopsTierUpgrade: {
        const auto& all = data.TroopsData ? data.TroopsData->TiersLevelInfo : nullptr;
        const auto tier = all ? all.GetValueOrDefault(ToInt32(*objectId)) : nullptr;
        return tier ? GetInstantTroopsTierPrice(*tier) : nullptr;
    }
    default: return nullptr;
    }
}

/// Returns how long the current work on an object still takes. If there is no work, returns how long the next level
/// takes. `useAcceleration` says if the player's bonuses shorten this time. Returns null if there is no next level.
static std::optional<TimeSpan> GetWorkTime(const Ref<ConstructionData>& construction, SceneObject& object,
                                           const Ref<const SaleableLevelInfo>& nextLevelInfo, bool useAcceleration) {
    if (const auto finish = ConstructionObjInfo::FinishTimeOf(object)) return GetRemainingTime(*finish);
    if (!nextLevelInfo) return std::nullopt;
    if (!useAcceleration) return TimeSpan(nextLevelInfo->ConstructionSeconds * TimeSpan::TicksPerSecond);
    // Work on a second bank or warehouse takes longer, but the price doesn't include the additional time.
    return TimeSpan(construction->GetConstructionTicks(object, /*buildingsCount=*/0));
}

/// Temporary effects never lower a price.
Ref<Resources> ShopWrapper::GetInstantObjectBoostPrice(const Ref<SceneObject>& sceneObject,
                                                       bool useAcceleration) const {
    if (!sceneObject) return nullptr;
    auto& object = *sceneObject;
    const auto nextLevelInfo = object.SaleableInfo();
    const auto workTime = GetWorkTime(GameData().ConstructionData, object, nextLevelInfo, useAcceleration);
    if (!workTime) return nullptr;
    TimeSpan remainingTime = *workTime;
    const TimeSpan freeTime = GetFreeBoostMinutes();
    if (remainingTime <= freeTime) return New<Resources>();
    // Temporary effects make the work shorter, but must not lower the price. So use the time without them. Repairs
    // always take the same time, so there is nothing to remove.
    const bool isRepair = object.IsBuilding() && object.BuildingInfo->Broken;
    if (!isRepair)
        remainingTime = RemoveAdditionalEffectBonusesIfNeeded(GetBoostTypeId(object), remainingTime, NoTroopsType);
    // The price for the saved time has an upper limit. Only levels that the configuration marks as additional have no
    // limit.
    const bool isPriceUnlimited = nextLevelInfo && nextLevelInfo->IsAdditionalLevel;
    const double price = CalcBoostPrice((remainingTime - freeTime).TotalHours(), isPriceUnlimited);
    return Resources::FromGoldMoney(isPriceUnlimited ? price : ThresholdBoost(price));
}

/// Returns the price in gold for finishing a training order at once. The player pays for the remaining training time.
/// Some types of troops have a special price per hour.
double ShopWrapper::GetTrainingPrice(TroopsOrder& order) const {
    using enum TroopsTypeId;
    static constexpr std::array EarlyIncubatorUnits = {
        EarlyIncubatorUnit1, EarlyIncubatorUnit1Gold, EarlyIncubatorUnit2, EarlyIncubatorUnit2Gold,
        EarlyIncubatorUnit3, EarlyIncubatorUnit3Gold, EarlyIncubatorUnit4, EarlyIncubatorUnit4Gold};
    constexpr double EarlyIncubatorUnitsGoldPrice = 22;  // per hour

    const TimeSpan unitTime(GameData().ConstructionData->GetConstructionTicks(order));
    // Temporary effects make the training faster, but not cheaper. So use the time that a unit needs without them.
    const double unitHours =
        RemoveAdditionalEffectBonusesIfNeeded(BoostTypeId::InstantTroopsOrder, unitTime, order.TypeId).TotalHours();
    // The units are trained one after the other. Add the times of all units that aren't ready, and subtract the time
    // that the current unit has already been in training. If the order still waits in the queue, `start` is null.
    const auto& start = order.ConstructionInfo->ConstructionStartTime;
    const int64_t untrainedCount = start ? order.PendingCount : order.TotalCount;
    const double hoursSinceStart = start ? (AppModel::ServerTime().UtcNow() - *start).TotalHours() : 0;
    const double hours = unitHours * static_cast<double>(untrainedCount) - hoursSinceStart;
    const bool hasSpecialPrice = std::ranges::count(EarlyIncubatorUnits, static_cast<TroopsTypeId>(order.TypeId)) > 0;
    return hours *
           (hasSpecialPrice ? EarlyIncubatorUnitsGoldPrice : StaticData::Current()->InstantTroopsOrderPricePerHour);
}

Ref<Resources> ShopWrapper::GetInstantTroopsOrderPrice(const Ref<TroopsOrder>& order) const {
    return order ? GetInstantTroopsQueuePrice({order}) : nullptr;
}

Ref<Resources> ShopWrapper::GetInstantTroopsQueuePrice(const List<Ref<TroopsOrder>>& orders) const {
    if (orders.IsNullOrEmpty()) return nullptr;
    const double gold = orders.Sum([this](const auto& order) { return GetTrainingPrice(*order); });
    return Resources::FromGoldMoney(
               std::max(gold, static_cast<double>(StaticData::Current()->InstantTroopsOrderMinPrice)))
        ->Round();
}

Ref<Resources> ShopWrapper::GetInstantDailyQuestPrice(const QuestState& state) const {
    return state.TimeDeadline ? PriceOfWait(*state.TimeDeadline, /*upperBoundOff=*/false) : nullptr;
}

Ref<Resources> ShopWrapper::GetInstantSkillBoostPrice(const Skill& skill) const {
    const auto finish = ConstructionObjInfo::FinishTimeOf(skill);
    if (!finish) return nullptr;
    return Resources::FromGoldMoney(ThresholdBoost(PriceOfWait(*finish, /*upperBoundOff=*/false)->GoldMoney));
}

Ref<Resources> ShopWrapper::GetInstantDragonAbilityBoostPrice(const Ability& ability) const {
    const auto finish = ConstructionObjInfo::FinishTimeOf(ability);
    if (!finish) return nullptr;
    return GetInstantBoostPrice(BoostTypeId::InstantDragonAbility, *finish, /*removeAdditionalEffectBonuses=*/true,
                                /*freeBoostEnabled=*/true);
}

Ref<Resources> ShopWrapper::GetInstantHealingBoostPrice(const TroopsHealing& healing) const {
    const auto finish = ConstructionObjInfo::FinishTimeOf(healing);
    if (!finish) return nullptr;
    const double gold = GetRemainingTime(*finish).TotalHours() * StaticData::Current()->InstantTroopsOrderPricePerHour;
    return Resources::FromGoldMoney(std::max(gold, 1.0))->RoundAll();
}

Ref<Resources> ShopWrapper::GetInstantExternalBuildingBoostPrice(const ExternalBuilding& building) const {
    const auto finish = ConstructionObjInfo::FinishTimeOf(building);
    if (!finish) return nullptr;
    // The last minutes of a construction are free, but not those of a repair.
    const bool freeBoostEnabled = !building.IsBroken;
    return GetInstantBoostPrice(BoostTypeId::InstantExternalBuilding, *finish, /*removeAdditionalEffectBonuses=*/true,
                                freeBoostEnabled);
}

double ShopWrapper::GetInstantExternalBuildingBoostScrewsPrice(DateTime finishTime) const {
    const auto& buildings = Features()->ExternalSlots->BuildingsSettings;
    return std::ceil(buildings->UpgradeBoostScrewsPricePerMinute * MinutesUntil(finishTime));
}

Ref<Resources> ShopWrapper::GetInstantTroopsTierPrice(const TroopsTierObjLevelInfo& tierObjLevelInfo) const {
    const auto finish = ConstructionObjInfo::FinishTimeOf(tierObjLevelInfo);
    return finish ? GetInstantBoostPrice(GetRemainingTime(*finish), /*freeBoostEnabled=*/false) : nullptr;
}

Ref<Resources> ShopWrapper::GetInstantUnitReturnPrice(const Unit& unit) const {
    if (!unit.StateMovingBack) return nullptr;
    const DateTime arrival = unit.StateMovingBack->ArrivalTime;
    if (!Features()->Unit->InstantUnitReturnPricePerHourEnabled) return PriceOfWait(arrival, /*upperBoundOff=*/true);
    return Resources::Scale(*StaticData::Current()->InstantUnitReturnPricePerHour,
                            std::ceil(GetRemainingTime(arrival).TotalHours()));
}

Ref<Resources> ShopWrapper::GetInstantAllianceTechPrice(const AllianceCityTechnology& technology) const {
    const auto& construction = technology.ConstructionObjInfo;
    return construction && construction->ConstructionFinishTime
               ? PriceOfWait(*construction->ConstructionFinishTime, /*upperBoundOff=*/true)
               : nullptr;
}

Ref<Resources> ShopWrapper::GetInstantAllianceCityPrice(DateTime upgradeFinishTime) const {
    return PriceOfWait(upgradeFinishTime, /*upperBoundOff=*/true);
}

}
