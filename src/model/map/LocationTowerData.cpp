#include "model/map/LocationTowerData.h"

#include <algorithm>

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/player/Resources.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

VANTREL_TYPE(ResourceTransfer, Object,
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(Resources, "r"))

VANTREL_TYPE(AntigenMutation, Object,
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(AntigenSpent, "a"))

VANTREL_TYPE(AntigenTransfer, Object,
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(AntigenSent, "a"),
    FIELD(SourceTowerId, "s"),
    FIELD(TargetTowerId, "t"))

VANTREL_TYPE(TroopsTransfer, Object,
    FIELD(UserId, "i"),
    FIELD(TransferDate, "d"),
    FIELD(OrderId, "o"),
    FIELD(Troops, "t"))

VANTREL_TYPE(TowerUnitSlot, Object,
    FIELD(SlotId, "i"),
    FIELD(Bought, "b"),
    FIELD(UserId, "uid"))

VANTREL_TYPE(TowerFortification, Object,
    FIELD(TypeId, "t"),
    FIELD(Level, "l"),
    FIELD(StartUpgradeTime, "s"),
    FIELD(FinishUpgradeTime, "f"),
    FIELD(Resources, "r"),
    FIELD(ResourceTransferHistory, "h"))

VANTREL_TYPE(TowerFortificationData, Object,
    FIELD(Fortifications, "t"))

VANTREL_TYPE(LocationTowerData, Object,
    FIELD(Level, "l"),
    FIELD(BonusLevel, "x"),
    FIELD(Resources, "r"),
    FIELD(ResourceTransferHistory, "h"),
    FIELD(ConsumptionStartTime, "c"),
    FIELD(LastDowngradeTime, "d"),
    FIELD(LastTowerGuardAttackTime, "z"),
    FIELD(NextTowerGuardAttackTime, "y"),
    FIELD(NextTowerGuardAttackIsIntelligence, "i"),
    FIELD(GuardPowerLimit, "p"),
    FIELD(Antigen, "a"),
    FIELD(AntigenMutationHistory, "m"),
    FIELD(AntigenTransferHistory, "t"),
    FIELD(TroopsTransferHistory, "o"),
    FIELD(UnitSlots, "s"),
    FIELD(Number, "n"),
    FIELD(FortificationData, "f"),
    FIELD(UpgradeStartTime, "us"),
    FIELD(UpgradeFinishTime, "uf"))

static const StaticTowerData& Configuration() { return *StaticData::Current()->TowerData; }

/// Players pay together for the next level of a tower or fortification. `collected` contains what they have contributed
/// so far. Adds the resources that a player offers now, but not more than is still missing from the price. Returns the
/// resources that were added.
static Ref<Resources> AddUpToPrice(Ref<Resources>& collected, const Ref<const Resources>& price,
                                   const Resources& offered) {
    if (!collected) collected = New<Resources>();
    const bool isPriceCollected = collected->CanSubtract(price);
    if (isPriceCollected) return New<Resources>();
    // The excess is the amount of each resource above the price. It is 0 for resources that are still missing.
    const auto excess = Resources::Add(*collected, offered)->Withhold(*price);
    const auto accepted = Resources::Subtract(offered, *excess);
    collected->Add(*accepted);
    return accepted;
}

static bool IsPriceCollected(const Ref<Resources>& collected, const Ref<const Resources>& price) {
    return (collected ? *collected : *Resources::Empty()).CanSubtract(price);
}

static void AddToHistory(List<Ref<ResourceTransfer>>& history, const Ref<ResourceTransfer>& item) {
    constexpr int32_t MaxItems = LocationTowerData::ResourceTransferHistoryMaxCount;
    if (!history) history = List<Ref<ResourceTransfer>>::New();
    history.Insert(0, item);
    if (history.Count() > MaxItems) history.RemoveRange(MaxItems, history.Count() - MaxItems);
}

bool TowerFortification::IsMaxLevel() const { return !GetNextLevelInfo(); }

Ref<const TowerFortificationLevelInfo> TowerFortification::GetNextLevelInfo() const {
    return Configuration().GetFortificationLevelInfo(static_cast<int32_t>(TypeId), Level + 1);
}

bool TowerFortification::IsFullResourcesStorage() const {
    return IsPriceCollected(Resources, GetNextLevelInfo()->Price);
}

Ref<Resources> TowerFortification::AddResources(const vantrel::Resources& offered) {
    return AddUpToPrice(Resources, GetNextLevelInfo()->Price, offered);
}

void TowerFortification::AddResourcesHistory(const Ref<ResourceTransfer>& item) {
    AddToHistory(ResourceTransferHistory, item);
}

void TowerFortification::StartUpgrade(DateTime startTime) {
    StartUpgradeTime = startTime;
    FinishUpgradeTime = startTime.AddSeconds(GetNextLevelInfo()->ConstructionSeconds);
    Resources = New<vantrel::Resources>();
}

void TowerFortification::FinishUpgrade() {
    ++Level;
    StartUpgradeTime = FinishUpgradeTime = std::nullopt;
    Resources = New<vantrel::Resources>();
}

Ref<Resources> LocationTowerData::GetResourcesUpgradePrice() const {
    const auto& price = *Configuration().UpgradePrice[Level - 1];
    return vantrel::Resources::FromTUM(price.Titanite, price.Uranium, price.Money);
}

bool LocationTowerData::IsFullResourcesStorage() const {
    return IsPriceCollected(Resources, GetResourcesUpgradePrice());
}

Ref<Resources> LocationTowerData::AddResources(const vantrel::Resources& offered) {
    return AddUpToPrice(Resources, GetResourcesUpgradePrice(), offered);
}

void LocationTowerData::AddResourcesHistory(const Ref<ResourceTransfer>& item) {
    AddToHistory(ResourceTransferHistory, item);
}

void LocationTowerData::StartUpgrade(DateTime startTime) {
    UpgradeStartTime = startTime;
    UpgradeFinishTime = startTime.AddSeconds(Configuration().UpgradeSeconds[Level - 1]);
    Resources = New<vantrel::Resources>();
}

void LocationTowerData::FinishUpgrade() {
    ++Level;
    UpgradeStartTime = UpgradeFinishTime = std::nullopt;
    Resources = New<vantrel::Resources>();
    if (Features()->Towers->DefenderLimitEnabled) UpgradeUnitSlotsToCurrentLevel();
}

Ref<TowerUnitSlot> LocationTowerData::GetUnitSlot(int32_t id) const {
    return UnitSlots ? UnitSlots.FirstOrDefault([id](const auto& slot) { return slot->SlotId == id; }) : nullptr;
}

/// Creates the slots for troops of a tower level. At first, only slots that cost nothing are unlocked.
static List<Ref<TowerUnitSlot>> MakeUnitSlots(const List<Ref<const TowerUnitSlotInfo>>& slotInfos) {
    return slotInfos.Select([](const auto& info) {
        const auto slot = New<TowerUnitSlot>();
        slot->SlotId = info->Id;
        slot->Bought = info->IsPayFree();
        return slot;
    });
}

/// Returns how much gold players have paid for each of these slots. Leaves out slots that nobody has paid for.
static List<double> GetPaidPrices(const List<Ref<TowerUnitSlot>>& slots) {
    auto prices = List<double>::New();
    for (const auto& slot : slots) {
        const auto info = slot->Bought ? Configuration().GetUnitSlotById(slot->SlotId) : nullptr;
        if (info && info->IsPaid()) prices.Add(info->Price->GoldMoney);
    }
    return prices;
}

void LocationTowerData::UpgradeUnitSlotsToCurrentLevel() {
    const auto& levels = Configuration().TowerUnitSlotsByLevel;
    if (Level < 1 || !levels || Level > levels.Count()) return;
    const auto& slotInfos = levels[Level - 1];
    const auto oldSlots = UnitSlots ? UnitSlots : List<Ref<TowerUnitSlot>>::New();
    UnitSlots = MakeUnitSlots(slotInfos);
    // Move the troops to the new slots. The new slot may have a price that nobody has paid. It must be unlocked
    // (`Bought`) nevertheless, because it contains troops.
    for (int32_t i = 0; i < std::min(oldSlots.Count(), UnitSlots.Count()); ++i) {
        if (!oldSlots[i]->UserId) continue;
        UnitSlots[i]->UserId = oldSlots[i]->UserId;
        UnitSlots[i]->Bought = true;
    }
    // For each slot that players have bought, unlock a new slot with an equal price. If the new level has no such slot,
    // the payment is lost.
    auto paidPrices = GetPaidPrices(oldSlots);
    for (int32_t i = 0; i < slotInfos.Count(); ++i)
        if (slotInfos[i]->IsPaid() && paidPrices.Remove(slotInfos[i]->Price->GoldMoney)) UnitSlots[i]->Bought = true;
}

Ref<TowerFortification> LocationTowerData::GetFortification(TowerFortificationTypeId typeId) const {
    const auto all = FortificationData ? FortificationData->Fortifications : nullptr;
    return all ? all.FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; }) : nullptr;
}

/// Returns the tower's fortification of this type, and creates it if it doesn't exist. A tower can have one of each
/// type.
TowerFortification& LocationTowerData::GetOrAddFortification(TowerFortificationTypeId typeId) {
    if (const auto fortification = GetFortification(typeId)) return *fortification;
    if (!FortificationData) FortificationData = New<TowerFortificationData>();
    auto& fortifications = FortificationData->Fortifications;
    if (!fortifications) fortifications = List<Ref<TowerFortification>>::New();
    fortifications.Add(New<TowerFortification>());
    fortifications.Last()->TypeId = typeId;
    return *fortifications.Last();
}

}
