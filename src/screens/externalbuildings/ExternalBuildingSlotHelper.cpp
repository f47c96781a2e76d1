/*
 * Decides whether the player may place one more outpost, and handles the extra slots that come
 * from temporary effects. The cell checks build on each other: one tests a single map position,
 * another counts the positions around the base that pass, and the slot checks use that count.
 * Nothing is cached here, so each call reads the current player data, map and settings. The only
 * change to the player's state is the command that activates a chosen item.
 */
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"

#include <optional>

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/CityPositionExtensions.h"
#include "model/map/MapManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

/// Returns the player level that unlocks the next slot, or null if all slots are unlocked.
static std::optional<int32_t> GetNextSlotLevel(const ExternalBuildingsWrapper& buildings) {
    const auto& levels = Features()->ExternalSlots->SlotUnlockLevels;
    // The number of open slots is also the index of the next level, because the list starts at 0.
    // With levels {5, 10, 20} and one open slot, the result is 10; with three open slots there is
    // no next level.
    const int32_t open = buildings.GetBaseSlotsCount();
    return levels && open < levels.Count() ? std::optional(levels[open]) : std::nullopt;
}

// The map size and the missing area are optional, and a check is skipped while its value is
// absent. The position must then still pass both validators.
bool ExternalBuildingSlotHelper::IsFree(const UserReadGuard& user, MapPosStruct pos) {
    const auto& map = AppModel::Map();
    const auto size = map.GetMapSize(MapCacheTypeId::Map);
    if (size && !MapRectStruct(*size).Contains(pos)) return false;
    const auto unusableArea = map.GetMapMissingRect(MapCacheTypeId::Map);
    if (unusableArea && MapRectStruct(*unusableArea).Contains(pos)) return false;
    return MapHelper::ValidatePoint(pos) && MapManager::ValidateExternalSlot(user, pos);
}

// Both ends of the rectangle are included, so X 4 to 6 and Y 4 to 6 give nine candidates. Without
// a base position the count is 0.
static int32_t CountFreeCells(const UserReadGuard& user) {
    if (!user.MapPos()) return 0;
    const auto around = CityPositionExtensions::GetSectorRect(*user.MapPos());
    int32_t count = 0;
    for (int32_t x = around.X1; x <= around.X2; ++x)
        for (int32_t y = around.Y1; y <= around.Y2; ++y) count += ExternalBuildingSlotHelper::IsFree(user, {x, y});
    return count;
}

/// Calls `onValidated` if a slot for another outpost is free. Otherwise offers items that give the player one more
/// slot, and calls `onValidated` after the player has used an item. If no item can help, shows a message, for example
/// that there is no free cell around the player's base.
void ExternalBuildingSlotHelper::ValidateSlotsAndExecute(const Action<>& onValidated) {
    const auto user = AppModel::ReadUser();
    const auto& buildings = user.ExternalBuildings();
    const bool hasFreeSlot = buildings.GetOccupiedSlotsCount() < buildings.GetCurrentSlotsLimit();
    if (hasFreeSlot) return onValidated();
    // This comes before the offer, so that the player isn't offered an extra slot that has no cell
    // to go on.
    if (CountFreeCells(user) == 0)
        return AppViewModel::Dialogs()->OpenMessageBox(Localized("popups-alert-slotNotAllowed-description"));
    const auto nextLevel = GetNextSlotLevel(buildings);
    // Stays empty when the limit for slots from effects is reached, which leads to a message
    // instead of the offer.
    auto items = List<Ref<const BlackMarketItem>>::New();
    if (buildings.GetEffectAdditionalSlotsCount() < buildings.GetEffectAdditionalSlotsLimit())
        items = BuyAndUseItemParamsBuilder::FindItems(user, [&](const BlackMarketItem& item) {
            // An item without a required level counts as level 0, so it suits every player.
            return item.EffectData && item.EffectData->TypeId == EffectTypeId::AdditionalExternalSlots &&
                   user.Experience().Level() >= item.EffectData->RequiredMinUserLevel.value_or(0);
        });
    if (items.Count() == 0) {
        const bool hasSlots = buildings.GetCurrentSlotsLimit() > 0;
        const auto nextLevelMessage = hasSlots ? "forms-externalBuilding-lowLevelToAllocateNewSlotAlert"
                                               : "forms-externalBuilding-noSlotYetAlert";
        return AppViewModel::Dialogs()->OpenMessageBox(
            nextLevel ? Localized(nextLevelMessage, *nextLevel)
                      : Localized("forms-externalBuilding-allSlotsAreBusyAlert"));
    }
    const auto offer = New<BuyAndUseItemState>();
    offer->Header = Localized("popups-buyAndApply-additionalExternalSlot-title");
    offer->Description = nextLevel
                             ? Localized("popups-buyAndApply-additionalExternalSlot-description-or-upgrade", *nextLevel)
                             : Localized("popups-buyAndApply-additionalExternalSlot-description");
    offer->Items = items;
    // The callback is captured by value because it runs after this method has returned, and only
    // if the command succeeds.
    offer->Use = [onValidated](const Ref<const BlackMarketItem>& item) {
        New<ActivateEffectItemCmd>(item->Id, AppModel::UserId())
            ->BlockUi()
            ->IfOk([onValidated](const auto&) { onValidated(); })
            ->Execute();
    };
    AppViewModel::Popups()->Open(offer);
}

bool ExternalBuildingSlotHelper::AreTemporarySlotsAvailable(const UserReadGuard& user) {
    const auto item = StaticBlackMarketData::Find(BlackMarketItemId::EffectAdditionalExternalSlots1C30D);
    // Unlike in the item search above, a missing required level means "not available" here.
    const auto level = item && item->EffectData ? item->EffectData->RequiredMinUserLevel : std::nullopt;
    return Features()->BlackMarket->EffectAdditionalExternalSlotsEnabled && level &&
           user.Experience().Level() >= *level;
}

List<Ref<EffectItem>> ExternalBuildingSlotHelper::GetTemporarySlots(const UserReadGuard& user) {
    return user.Effect()
        .GetActiveEffectsAppliedToCurrentUser()
        .Where([](const auto& effect) { return effect->TypeId == EffectTypeId::AdditionalExternalSlots; })
        .OrderBy([](const auto& effect) { return effect->ActiveState->Until; });
}

// Exactly three days left gives false. A slot whose time has already run out gives true, because
// the difference is negative.
bool ExternalBuildingSlotHelper::IsAlmostOver(const UserReadGuard& user, DateTime until) {
    return until - user.Normalization().Time() < TimeSpan::FromDays(3);
}

// True once the time left is no longer than what the item adds: for an item of 30 days, 30 days
// left is enough, 31 is not. Both `ActiveState` and `item.EffectData` must be set, as neither is
// checked.
bool ExternalBuildingSlotHelper::CanBeExtended(const UserReadGuard& user, const EffectItem& slot,
                                               const BlackMarketItem& item) {
    return (slot.ActiveState->Until - user.Normalization().Time()).TotalSeconds() <= item.EffectData->TimeSeconds;
}

bool ExternalBuildingSlotHelper::HasCellForAnotherSlot(const UserReadGuard& user) {
    const auto& buildings = user.ExternalBuildings();
    // Needed although the count of free cells handles this case, because the other two numbers
    // alone could exceed the limit.
    if (!user.MapPos()) return false;
    const int32_t usableCells =
        buildings.GetItemAdditionalSlotsCount() + buildings.GetAllBuiltBuildings().Count() + CountFreeCells(user);
    return usableCells > buildings.GetCurrentSlotsLimit();
}

}
