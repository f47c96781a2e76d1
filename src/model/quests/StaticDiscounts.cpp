/*
 * Turns global events into discounts with a start and an end, and finds the one that applies now.
 * Set() builds a sorted list, and the lookups filter it by type and server time on each call, so a
 * discount begins and ends without another Set(). Where the configuration has a percentage of its
 * own, the getters fall back to it when no event is active.
 */
#include "model/quests/StaticDiscounts.h"

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/quests/GlobalEvent.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

// The event must have both a date filter and discount data, because they are read without a check.
// A missing date becomes the minimum or maximum, so the comparisons with the current time need no
// special case for open ends.
Discount::Discount(const Ref<const GlobalEvent>& event)
    : Value(event->GlobalEventStaticDiscountData->DiscountValue),
      StartTime(event->DateFilter->DateFrom.value_or(DateTime::MinValue())),
      ExpirationTime(event->DateFilter->DateTo.value_or(DateTime::MaxValue())),
      Event(event) {}

/// Replaces the discounts by those of the current and the announced events.
void StaticDiscounts::Set(const List<Ref<const GlobalEvent>>& activeEvents,
                          const List<Ref<const GlobalEvent>>& upcomingEvents) {
    auto discounts = List<Ref<const Discount>>::New();
    // Either list may be null and is then skipped. Upcoming events are included so that their
    // discounts begin on time by themselves.
    for (const auto& events : {activeEvents, upcomingEvents})
        if (events)
            for (const auto& event : events) discounts.Add(New<Discount>(event));
    _allDiscounts = discounts.OrderBy(&Discount::StartTime);
}

/// If several discounts are active, returns the one that has started first. `_allDiscounts` is sorted by the start, so
/// this is the first one that hasn't ended.
Ref<const Discount> StaticDiscounts::Get(StaticDiscountTypeId typeId) const {
    if (_allDiscounts.IsNullOrEmpty()) return nullptr;
    const DateTime now = AppModel::ServerTime().UtcNow();
    // Suppose one type has discounts from 10:00 to 12:00 and from 11:00 to 14:00. At 11:30 this
    // finds the first, and at 12:30 the second.
    const auto firstNotEnded = _allDiscounts.FirstOrDefault([&](const auto& discount) {
        const auto& types = discount->Event->GlobalEventStaticDiscountData->TypeIds;
        // One event can cover several types, and an event without a type list covers none. The end
        // time itself still counts as active.
        return discount->ExpirationTime >= now && types && types.Contains(static_cast<int32_t>(typeId));
    });
    // If this discount hasn't started yet, the later ones haven't started either.
    return firstNotEnded && firstNotEnded->StartTime <= now ? firstNotEnded : nullptr;
}

// Counts discounts of all types. Two overlapping ones of the same type count as 2, although Get()
// returns only one of them.
int32_t StaticDiscounts::CountRunning() const {
    return _allDiscounts.Count([now = AppModel::ServerTime().UtcNow()](const auto& each) {
        return each->StartTime <= now && now <= each->ExpirationTime;
    });
}

double StaticDiscounts::Get(StaticDiscountTypeId typeId, double defaultValue) const {
    // An active discount replaces the default even if it is lower: with 10 from an event and a
    // default of 20, the result is 10.
    const auto discount = Get(typeId);
    return discount ? discount->Value : defaultValue;
}

double StaticDiscounts::BlackMarket() const {
    return Get(StaticDiscountTypeId::BlackMarketTroops, StaticData::Current()->BlackMarketData->DiscountPercent);
}
double StaticDiscounts::Resurrection() const {
    return Get(StaticDiscountTypeId::Resurrection, StaticData::Current()->HospitalData->StaticDiscount);
}
// Falls back to the same configured value as Resurrection(). An active event for ordinary
// resurrection has no effect here.
double StaticDiscounts::MassacreTournamentResurrection() const {
    return Get(StaticDiscountTypeId::MassacreTournamentResurrection,
               StaticData::Current()->HospitalData->StaticDiscount);
}
double StaticDiscounts::FutureResurrection() const {
    return Get(StaticDiscountTypeId::FutureResurrection, Features()->FutureCity->FutureLossesResurrectionPercents);
}

/// One kind of discount is for decorations, and another one is for defensive buildings. If both fit the building and
/// are active, the one for decorations is used.
std::optional<double> StaticDiscounts::TryGetBuildingDiscount(const SceneObjectType& buildingType) const {
    // The getters return 0 if no event is active, so 0 means "try the next kind". If decorations
    // have 0 and defensive buildings 30, a building that fits both gets 30.
    if (const double discount = DecorativeBuildings(); discount > 0 && DiscountFitsForBuildingDecorative(buildingType))
        return discount;
    if (const double discount = DefensiveAndRobotBuildings();
        discount > 0 && DiscountFitsForBuildingDefensiveAndRobot(buildingType))
        return discount;
    return {};
}

bool StaticDiscounts::DiscountFitsForBuildingDecorative(const SceneObjectType& buildingType) {
    const auto& info = buildingType.BuildingInfo;
    // Robots are ruled out first, by kind and by id, so they don't fit even if IsDecor() is true
    // for them.
    return info && info->DefensiveKind != DefensiveKind::Robot &&
           buildingType.Id != BuildingTypeId::BuildingIdRepairingRobot &&
           (info->IsDecor() || info->DefensiveKind == DefensiveKind::Decor);
}

bool StaticDiscounts::DiscountFitsForBuildingDefensiveAndRobot(const SceneObjectType& buildingType) {
    const auto& info = buildingType.BuildingInfo;
    // The extractor rig is excluded by its id, whatever its building info says. A type without
    // building info never fits.
    return info && buildingType.Id != BuildingTypeId::BuildingIdExtractorRig &&
           (info->IsDefensive() || info->IsDefensiveDecor() || info->DefensiveKind == DefensiveKind::DefenceObjects);
}

}
