/*
 * Fills the outposts shop: the counters for screws and slots, the ways to get more slots, and one
 * row per outpost type. `Refresh` sets the counters, lets `ShowSlots` work out the slot offers,
 * and then passes the sorted result of `GetItems` to the rows. Each entry holds a type and, if the
 * outpost is about to lose a temporary slot, the end of that slot. A row takes its level, status
 * text and lock from `Set`, so it relies on the shop to hand it new data when these change.
 */
#include "screens/externalbuildings/ExternalBuildingsShopContext.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemChecks.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingShopItemContext, RefreshableContext,
    FIELD(TypeId), FIELD(Name), FIELD(Description), FIELD(Level), FIELD(StatusText), FIELD(IsLocked),
    FIELD(LevelRequired), FIELD(Bonus), FIELD(Work), FIELD(AdditionalSlotTime), FIELD(IsSlotAlmostOver),
    METHOD(OnOpenCallback))
VANTREL_TYPE(ExternalBuildingsShopContext, RefreshableContext,
    FIELD(ExternalBuildings), FIELD(ScrewsCount), FIELD(SlotsCount), FIELD(SlotsCountMax),
    FIELD(ExternalBuildingsRequiredLevel), FIELD(SlotActivatorsAmount), FIELD(CanUseSlotActivator),
    FIELD(HasPackWithSlotActivator), FIELD(AdditionalSlotEnabled), FIELD(ShowAlarm), METHOD(OnUseSlotActivator),
    METHOD(OnGetSlotActivator), METHOD(OnGetAdditionalSlot))

/// Shows an outpost with its level and state. If the outpost isn't built yet, shows the bonus of its first level.
void ExternalBuildingShopItemContext::Set(const UserReadGuard& user, const Data& data) {
    _type = data.Type;
    _until = data.Until;
    // `Subscribe` decides by `_until` whether the row has to follow the time, so a new value needs
    // a new subscription.
    MarkAsDirtyAndResubscribe();
    const auto type = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(_type);
    const auto building = ExternalBuildingsHelper::FindBuilding(user, _type);
    // `Work` gets only the type. It finds the outpost itself and follows its changes.
    Work->Set(_type);
    // Show the time until the outpost loses its temporary slot.
    AdditionalSlotTime->Set(data.Until, DateFormatModes::Short, {.IgnoreWeeks = true});
    TypeId.Set(_type);
    Name.Set(LocalizedText::TextOf(type->Name));
    Description.Set(LocalizedText::TextOf(type->Description));
    Level.Set(building ? building->ConstructionInfo->Level : 0);
    // The text is also empty during the first construction, which `Work` shows instead.
    StatusText.Set(ExternalBuildingsHelper::GetStatusText(ExternalBuildingsHelper::GetStatus(building).Status));
    IsLocked.Set(user.Experience().Level() < type->UserLevelRequired);
    LevelRequired.Set(type->UserLevelRequired);
    // Uses the `Level` set above. Level 0 has no bonus to show, so 0 becomes 1.
    Bonus->Set(user, type->GetLevelInfo(std::max(Level.Value(), 1)));
}

void ExternalBuildingShopItemContext::Subscribe(const UserReadGuard& user) {
    // Only a row with a slot end changes as time passes.
    if (_until) Subscriber.EnableOnNormalized(user);
}

void ExternalBuildingShopItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    IsSlotAlmostOver.Set(_until && ExternalBuildingSlotHelper::IsAlmostOver(user, *_until));
}

void ExternalBuildingShopItemContext::OnOpenCallback() {
    AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(_type));
}

void ExternalBuildingsShopContext::Subscribe(const UserReadGuard& user) {
    // Together these events cover what the list and the slot offers depend on: the outposts, the
    // number of slot items, the effects behind temporary slots, and the level that unlocks types.
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Shows the player's screws and slots, and the list of outposts. The list is empty if the server doesn't support
/// outposts.
void ExternalBuildingsShopContext::Refresh(const UserReadGuard& user) {
    const auto& configuration = StaticData::Current()->ExternalSlotsData;
    // `GetItems` and the rows read `ExternalSlotsData` without checking it, so they must not be
    // reached if it is missing.
    if (!configuration || !Features()->ExternalSlots->BuildingsEnabled()) return ExternalBuildings->Clear();
    const auto& buildings = user.ExternalBuildings();
    ScrewsCount.SetFormat("{0}/{1}", ToInt64(buildings.GetScrews()), ToInt64(buildings.GetCommandCenterScrewsLimit()));
    SlotsCount.Set(buildings.GetOccupiedSlotsCount());
    SlotsCountMax.Set(buildings.GetCurrentSlotsLimit());
    const auto& levels = Features()->ExternalSlots->SlotUnlockLevels;
    const int32_t firstLevel = levels.IsNullOrEmpty() ? 0 : levels[0];
    // 0 means that the player has reached the level. If the first slot unlocks at level 6, a
    // player at level 4 gets 6 and a player at level 6 gets 0.
    ExternalBuildingsRequiredLevel.Set(user.Experience().Level() < firstLevel ? firstLevel : 0);
    // Must run before `GetItems`, whose sort order depends on `AdditionalSlotEnabled`.
    ShowSlots(user);
    ExternalBuildings->Set(user, GetItems(user));
}

static constexpr auto Activator = BlackMarketItemId::AdditionalExternalSlot;

/// Shows the ways to get more slots for outposts: items for permanent slots, packs that contain them, and temporary
/// slots. Also warns the player if a temporary slot ends soon.
void ExternalBuildingsShopContext::ShowSlots(const UserReadGuard& user) {
    SlotActivatorsAmount.Set(user.BlackMarket().GetItemsCount(static_cast<int32_t>(Activator)));
    const auto item = StaticBlackMarketData::Find(Activator);
    // Owning the item isn't enough: there must also be room for its effect.
    CanUseSlotActivator.Set(SlotActivatorsAmount > 0 && item && ItemChecks::HasRoom(user, *item));
    const bool isLimitReached =
        user.ExternalBuildings().GetItemAdditionalSlotsCount() >= Features()->ExternalSlots->AdditionalSlotsCountLimit;
    // A pack is only of use if the player has no such item left and may still gain slots from
    // items. Because of the check for 0, this and `CanUseSlotActivator` are never both true.
    HasPackWithSlotActivator.Set(SlotActivatorsAmount == 0 && !isLimitReached &&
                                 OfferPacksHelper::GetFilteredOfferWithBmi(user, {static_cast<int32_t>(Activator)}));
    AdditionalSlotEnabled.Set(ExternalBuildingSlotHelper::AreTemporarySlotsAvailable(user));
    // This is wider than the three days of `IsAlmostOver`, which marks single rows. If a slot ends
    // in five days, the shop shows the alarm but the row isn't marked yet.
    constexpr int32_t WarningDays = 6;
    const auto soon = user.Normalization().Time() + TimeSpan::FromDays(WarningDays);
    ShowAlarm.Set(AdditionalSlotEnabled && ExternalBuildingSlotHelper::GetTemporarySlots(user).Any(
                                               [&](const auto& effect) { return effect->ActiveState->Until < soon; }));
}

/// Returns the player's outposts, then the types that the player can build, and then the locked types. If the player
/// can have temporary slots, the outposts that will lose their slots first are at the top. Otherwise the broken
/// outposts are at the top, followed by those that are being placed or built.
List<ExternalBuildingShopItemContext::Data> ExternalBuildingsShopContext::GetItems(const UserReadGuard& user) const {
    using enum ExternalBuildingTypeId;
    using Data = ExternalBuildingShopItemContext::Data;
    const auto ownBuildings = user.ExternalBuildings().GetAllBuildings();
    // When the temporary slots end, the outposts with the lowest levels are the first to lose their slots. So sort the
    // outposts by level.
    const auto placedBuildings =
        ownBuildings.Where([](const auto& each) { return each->SlotId.has_value(); }).OrderBy([](const auto& each) {
            // The slot breaks ties between equal levels, so that the order is definite.
            return std::pair(each->ConstructionInfo->Level, each->SlotId);
        });
    const auto temporarySlots = ExternalBuildingSlotHelper::GetTemporarySlots(user);
    // The limit includes the temporary slots. With a limit of 5 and 2 temporary slots, 3 are
    // permanent. If 4 outposts are placed, 4 - 3 = 1 of them is endangered. If 3 or fewer are
    // placed, none is. The upper bound of the clamp keeps the index in `getSlotEnd` inside
    // `temporarySlots`.
    const int32_t permanentSlots = user.ExternalBuildings().GetCurrentSlotsLimit() - temporarySlots.Count();
    const int32_t endangeredCount =
        std::clamp(placedBuildings.Count() - permanentSlots, 0, temporarySlots.Count());
    // The number of temporary slots that can end before an outpost must be moved to storage.
    const int32_t unneededSlots = temporarySlots.Count() - endangeredCount;
    // Pairs the endangered outposts with the temporary slots that end last, since the earlier ones
    // can end without harm. In the example with 4 placed outposts, one slot is unneeded, so the
    // outpost with the lowest level gets the end of the second slot. With 5 placed, none is
    // unneeded, and the two lowest get the first and the second end. This relies on
    // `temporarySlots` being sorted by end.
    const auto getSlotEnd = [&](const Ref<ExternalBuilding>& building) -> std::optional<DateTime> {
        const int32_t place = building->SlotId ? placedBuildings.IndexOf(building) : -1;
        const bool isEndangered = place >= 0 && place < endangeredCount;
        return isEndangered ? std::optional(temporarySlots[unneededSlots + place]->ActiveState->Until) : std::nullopt;
    };
    auto items = ownBuildings
                     .OrderBy([this](const auto& building) {
                         // `false` sorts before `true`, so a condition is negated to bring its
                         // outposts to the top. Both returns must have the same tuple type, which
                         // is why the first one contains constants. Its level and slot repeat the
                         // order of `placedBuildings`, so the endangered outposts come first, in
                         // the order of their slot ends.
                         const auto& construction = *building->ConstructionInfo;
                         const bool isStored = !building->SlotId;
                         if (AdditionalSlotEnabled)
                             return std::tuple(isStored, false, false, false, false, construction.Level,
                                               building->SlotId.value_or(0));
                         const bool isBeingBuilt = construction.ConstructionStartTime.has_value();
                         // After the broken, deploying and developing outposts come the idle
                         // placed ones, then the stored ones. Among those being developed, stored
                         // ones come first. Within a group, higher levels come first: an idle
                         // placed outpost of level 4 still precedes a stored one of level 9,
                         // because the level is compared late.
                         return std::tuple(!building->IsBroken, !building->IsDeploying, !isBeingBuilt,
                                           isStored || isBeingBuilt, !isStored, -construction.Level,
                                           static_cast<int32_t>(building->TypeId));
                     })
                     .Select([&](const auto& building) {
                         return Data{building->TypeId, getSlotEnd(building)};
                     });
    auto others = List<Ref<const ExternalBuildingType>>::New();
    // A type that isn't in this list appears in the shop only if the player already owns such an
    // outpost.
    for (const auto id : {BoostProducer, MoneyMine, UraniumMine, TitaniteMine, ScrewsMine, TowerWeak, TowerStrong,
                          Stables, InfantryArmouredCampDefensive, InfantryArmouredCampOffensive, ArtilleryCampDefensive,
                          ArtilleryCampOffensive, AirCampDefensive, AirCampOffensive}) {
        const auto type = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(id);
        // Leaves out types that the configuration lacks, and owned types, which already have a row
        // above.
        if (type && !ownBuildings.Any([&](const auto& building) { return building->TypeId == id; })) others.Add(type);
    }
    const int32_t level = user.Experience().Level();
    items.AddRange(others.OrderBy([&](const auto& type) {
                             const bool isLocked = level < type->UserLevelRequired;
                             // The sign reverses the order for unlocked types, so the newest
                             // unlocked type comes first, while locked types start with the next
                             // one to unlock. At level 10, types that require 3, 8, 12 and 20 are
                             // listed as 8, 3, 12, 20.
                             return std::pair(isLocked, isLocked ? type->UserLevelRequired : -type->UserLevelRequired);
                         }).Select([](const auto& type) { return Data{type->TypeId, {}}; }));
    return items;
}

void ExternalBuildingsShopContext::OnUseSlotActivator() {
    // Uses one item, and only if the last refresh found that it can be used.
    if (CanUseSlotActivator) Do(New<ActivateBlackMarketItemCmd>(static_cast<int32_t>(Activator), 1));
}

void ExternalBuildingsShopContext::OnGetSlotActivator() {
    const auto user = AppModel::ReadUser();
    // Searches for the pack again, because the offer may have gone since the button was shown. In
    // that case nothing opens.
    const UserRef offer(user, OfferPacksHelper::GetFilteredOfferWithBmi(user, {static_cast<int32_t>(Activator)}));
    if (!offer.IsNull()) AppViewModel::Forms()->Open(New<BankState>(offer));
}

void ExternalBuildingsShopContext::OnGetAdditionalSlot() {
    // This is about temporary slots, so it looks for items by their effect and not by `Activator`,
    // which stands for a permanent slot.
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::AdditionalExternalSlots));
}

}
