/*
 * Registers the data types of the alliance's city with the short keys of their fields, and changes
 * the alliance's resources together with their history. AddResources() first replaces the balance
 * and then hands a copy of the change to the history's Add(), which numbers, dates and stores it.
 * The entry that comes back is the stored object itself, so a reason that the caller logs on it
 * afterwards is part of the history too.
 */
#include "model/alliance/AllianceCityData.h"

#include "base/Register.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceResources.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(CityUpgradeItem, Object,
    FIELD(UserId, "u"),
    FIELD(ToLevel, "l"))

VANTREL_TYPE(CityDowngradeItem, Object,
    FIELD(FromLevel, "l"))

VANTREL_TYPE(CityCancelUpgradeItem, Object,
    FIELD(ToLevel, "l"))

VANTREL_TYPE(CityTechnologyUpgradeItem, Object,
    FIELD(TechnologyTypeId, "t"),
    FIELD(ToLevel, "l"))

VANTREL_TYPE(QuestBonusObtainItem, Object,
    FIELD(TournamentName, "n"))

VANTREL_TYPE(MissionBonusObtainItem, Object,
    FIELD(MissionStatsType, "n"))

VANTREL_TYPE(ResourcesBuyItem, Object,
    FIELD(UserId, "u"))

VANTREL_TYPE(AllianceResourcesHistoryItem, Object,
    FIELD(TransactionId, "i"),
    FIELD(Resources, "r"),
    FIELD(Time, "t"),
    FIELD(Cancelled, "s"),
    FIELD(CityUpgrade, "iu"),
    FIELD(CityDowngrade, "id"),
    FIELD(CityCancelUpgrade, "ic"),
    FIELD(CityTechnologyUpgrade, "it"),
    FIELD(QuestBonusObtain, "ib"),
    FIELD(MissionBonusObtain, "im"),
    FIELD(ResourcesBuy, "ir"))

VANTREL_TYPE(AllianceResourcesHistory, Object,
    FIELD(Items, "m"),
    FIELD(LastTransactionId, "l"),
    FIELD(PrototypeIds, "p"))

VANTREL_TYPE(AllianceCityData, Object,
    FIELD(AllianceCityId, "i"),
    FIELD(Permissions, "p"),
    FIELD(Resources, "s"),
    FIELD(ResourcesHistory, "t"),
    FIELD(PermittedUserIds, "u"),
    FIELD(EnemyDowngrades, "d"),
    FIELD(AllianceCityUpgrading, "g"))

void AllianceResourcesHistoryItem::LogCityCancelUpgrade(int32_t toLevel) {
    // The level that the cancelled upgrade would have reached. UpgradeInterrupted() passes the
    // remaining level plus 1, so a city that stays at level 4 logs 5.
    CityCancelUpgrade = New<CityCancelUpgradeItem>();
    CityCancelUpgrade->ToLevel = toLevel;
}

// `fromLevel` is the level before the downgrade, so a fall from 5 to 4 logs 5.
void AllianceResourcesHistoryItem::LogCityDowngrading(int32_t fromLevel) {
    CityDowngrade = New<CityDowngradeItem>();
    CityDowngrade->FromLevel = fromLevel;
}

Ref<AllianceResourcesHistoryItem> AllianceResourcesHistory::Add(Ref<AllianceResources> change) {
    const auto item = New<AllianceResourcesHistoryItem>();
    // The counter goes up before it is used, so a new history starts with 1. It doesn't depend on
    // the length of the list, so removing old entries never frees a number.
    item->TransactionId = ++LastTransactionId;
    item->Resources = std::move(change);
    item->Time = System::Clock().UtcNow();
    if (!Items) Items = List<Ref<AllianceResourcesHistoryItem>>::New();
    Items.Add(item);
    // New entries go to the end, so index 0 is the oldest. For example, adding entry 101 removes
    // entry 1.
    if (Items.Count() > HistoryItemsLimit) Items.RemoveAt(0);
    return item;
}

Ref<AllianceResourcesHistoryItem> AllianceCityData::AddResources(const AllianceResources& change) {
    if (change.IsEmpty()) return nullptr;
    // Don't change the old object, because screens may still use it. Store the sum in a new object.
    Resources = Resources ? *Resources + change : change.Clone();
    if (!ResourcesHistory) ResourcesHistory = New<AllianceResourcesHistory>();
    // The entry gets its own copy, so it shares no object with the balance or the caller.
    return ResourcesHistory->Add(change.Clone());
}

Ref<AllianceResourcesHistoryItem> AllianceCityData::SubtractResources(const AllianceResources& change) {
    // Spending is an addition with the opposite sign, so both directions share one path and the
    // history shows costs as negative amounts.
    return AddResources(*change.Sign(-1));
}

}
