#include "screens/towers/TowerUnitSlotItem.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TowerUnitSlotItem, Context,
    FIELD(Title), FIELD(UnitSlotsAmount), FIELD(Text), FIELD(WarningMessage), FIELD(Price), FIELD(CanSend),
    FIELD(Troops), METHOD(BuyUnitSlot), METHOD(OpenTroopsSendingFormForSlot))

using Usage = TowerUnitSlotItem::Usage;
using Slots = List<Ref<TowerUnitSlot>>;

static Ref<const Resources> PriceOf(const TowerUnitSlot& slot) {
    const auto info = StaticData::Current()->TowerData->GetUnitSlotById(slot.SlotId);
    return info ? info->Price : nullptr;
}
static bool IsForSale(const TowerUnitSlot& slot) { return !slot.Bought && PriceOf(slot); }

/// Returns what the player can see or do in a slot:
/// - If the slot is taken, the player sees the troops in it. Members with a low rank see only their own troops. For
///   them, a slot with other troops is a `NotFreeUnitSlot`.
/// - If the slot is free, the player can send troops. Members with a low rank can't do this, and neither can players
///   who already have troops in another slot.
/// - If nobody has bought the slot yet, the player can buy it.
static Usage GetState(const UserReadGuard& user, const TowerUnitSlot& slot, const Slots& all) {
    const bool isLowRank = user.Alliance().HasLowRank();
    if (slot.UserId) return isLowRank && *slot.UserId != user.Id() ? Usage::NotFreeUnitSlot : Usage::UnitInfo;
    if (slot.IsFree()) {
        const bool usesOtherSlot = all.Any([&](const auto& other) { return other->UserId == user.Id(); });
        return isLowRank || usesOtherSlot ? Usage::FreeUnitSlotUnavailable : Usage::FreeUnitSlotAvailable;
    }
    if (!IsForSale(slot)) return Usage::GeneralInfo;  // not bought, but not for sale either
    // Members must buy the cheapest slot first. The others stay locked until then.
    const bool hasCheaper = all.Any([price = PriceOf(slot)->GoldMoney](const auto& other) {
        return IsForSale(*other) && PriceOf(*other)->GoldMoney < price;
    });
    return hasCheaper ? Usage::PaidNotBoughtUnitSlotLocked : Usage::PaidNotBoughtUnitSlot;
}

/// In the first group, the player's own slot comes first, then those of other members, then the empty ones.
List<TowerUnitSlotItem::Params> TowerUnitSlotItem::GetRows(const UserReadGuard& user, const UserRef<Location>& tower,
                                                           const Action<>& loadLocations) {
    const auto& location = tower.Get(user);
    const auto all = location && location->GameData->TowerData ? location->GameData->TowerData->UnitSlots : nullptr;
    auto rows = List<Params>::New();
    if (all.IsNullOrEmpty()) return rows;
    const auto units = LocationsHelper::PrepareLocationUnitsForClient(user, location);
    const auto add = [&](const Slots& slots, const char* title, int32_t taken) {
        for (const auto& slot : slots)
            rows.Add({.Tower = tower,
                      .Slot = slot,
                      .Unit = slot->UserId ? units.FirstOrDefault(
                                                 [&](const auto& unit) { return unit->OwnerUserId == *slot->UserId; })
                                           : nullptr,
                      .State = GetState(user, *slot, all),
                      .Title = slot == slots[0] ? Localized(title) : String(""),
                      .Taken = taken,
                      .All = slots.Count(),
                      .LoadLocations = loadLocations});
    };
    const auto orderOf = [&](const auto& slot) {
        enum { Own, OfOthers, Empty };
        if (!slot->UserId) return Empty;
        return *slot->UserId == user.Id() ? Own : OfOthers;
    };
    const auto slotsWithoutPrice = all.Where([](const auto& slot) { return !PriceOf(*slot); }).OrderBy(orderOf);
    const auto slotsWithPrice = all.Where([](const auto& slot) { return PriceOf(*slot) != nullptr; });
    const int32_t usedCount =
        slotsWithoutPrice.Where([](const auto& slot) { return slot->UserId.has_value(); }).Count();
    add(slotsWithoutPrice, "forms-emitterInfo-unitstab-title-reinforcementFromPlayers", usedCount);
    const int32_t boughtCount = slotsWithPrice.Where([](const auto& slot) { return slot->Bought; }).Count();
    add(slotsWithPrice, "forms-emitterInfo-unitstab-title-additionalSlotsForReinforcement", boughtCount);
    return rows;
}

static const char* TextOf(const TowerUnitSlot& slot, Usage state) {
    if (state == Usage::NotFreeUnitSlot) return "forms-emitterInfo-unitstab-slotWithUnit-lowAllianceRank";
    return slot.IsFree() ? "forms-emitterInfo-unitstab-availableUnitSlot-info"
                         : "forms-emitterInfo-unitstab-paidUnitSlot-info";
}

/// Shows a slot with its troops. If the slot is empty, shows whether the player can send troops or buy the slot.
void TowerUnitSlotItem::Set(const UserReadGuard& user, const Params& params) {
    const auto& slot = *params.Slot;
    const auto price = PriceOf(slot);
    _tower = params.Tower;
    _slotId = slot.SlotId;
    Title.Set(params.Title);
    UnitSlotsAmount.Set(Format("{0}/{1}", params.Taken, params.All));
    Text.SetLocalizedValue(TextOf(slot, params.State));
    // Warn that the whole alliance can use a paid slot, and that the slot is lost together with the tower.
    if (price)
        WarningMessage.SetLocalizedValue("forms-emitterInfo-unitstab-paidUnitSlot-warrning");
    else
        WarningMessage.Set("");
    Price.Set(params.State == Usage::PaidNotBoughtUnitSlot ? static_cast<int32_t>(price->GoldMoney) : 0);
    CanSend.Set(params.State == Usage::FreeUnitSlotAvailable);
    auto defenders = List<TroopInSectorItemParams>::New();
    if (params.State == Usage::UnitInfo)
        defenders.Add({.TargetId = LocationNoteManager::TargetIdOf(params.Tower.Get(user)->Id),
                       .CurrentUnit = params.Unit,
                       .Filter = TroopsFilterCategories::AllyUnitInTower,
                       .ItemUsageType = params.State,
                       .UnitsSlot = params.Slot,
                       .LoadLocations = params.LoadLocations});
    Troops->Set(user, defenders);
}

/// Buys the slot after the player has confirmed the price.
void TowerUnitSlotItem::BuyUnitSlot() {
    const auto user = AppModel::ReadUser();
    const auto& tower = _tower.Get(user);
    const auto slot = tower ? tower->GameData->TowerData->GetUnitSlot(_slotId) : nullptr;
    if (!slot || !IsForSale(*slot) || IsBusy) return;
    MiniBankHelper::ValidatePurchase({.Price = Resources::FromGoldMoney(PriceOf(*slot)->GoldMoney),
                                      .OnOkCallback = DoLater(New<BuyTowerUnitSlotCmd>(*tower, _slotId)),
                                      .DescriptionText = Localized("popup-purchaseConformation-emitterUnitSlot"),
                                      .AlwaysAsks = true});
}

void TowerUnitSlotItem::OpenTroopsSendingFormForSlot() {
    if (!GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup() || !TroopsSendingHelper::IfUserOnMap()) return;
    const int64_t target = -_tower.Get(AppModel::ReadUser())->Id;
    TroopsSendingHelper::Open(New<TroopsSendingState>(
        TroopsFilterSettings::TowerSlot(AppModel::UserId(), target, _slotId, {}, TroopsOrderId::Reinforcement),
        TroopsFilterCategories::ThisUserAll));
}

}
