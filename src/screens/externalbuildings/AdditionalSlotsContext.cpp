#include "screens/externalbuildings/AdditionalSlotsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/controls/ShowMessage.h"
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"
#include "screens/market/MarketOffers.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AdditionalSlotsContext, PopupContextRefreshableBase,
    FIELD(ActiveItems), FIELD(IsFirstActive), FIELD(ActivationText), METHOD(OnOkCallback))

static constexpr auto SlotItemId = BlackMarketItemId::EffectAdditionalExternalSlots1C30D;

static void OpenPopup(bool isFirstOpen) { AppViewModel::Popups()->Open(New<AdditionalSlotsState>(isFirstOpen)); }

/// Returns true if the player's level is high enough for the item. Otherwise shows the required level.
static bool CheckLevel(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto level = item.EffectData->RequiredMinUserLevel;
    if (!level || user.Experience().Level() >= *level) return true;
    ShowMessage("popups-alert-requiredMinUserLevel-description", *level);
    return false;
}

/// Uses an item that gives the player one more slot for an outpost for a limited time. Such a slot is an effect. If
/// `prolongedEffectId` is the id of an existing slot's effect, the item extends the time of this slot instead.
static void Activate(int32_t itemId, std::optional<int64_t> prolongedEffectId, Action<> onDone = nullptr) {
    New<ActivateEffectItemCmd>(itemId, AppModel::UserId(), prolongedEffectId)->BlockUi()->IfOk(onDone)->Execute();
}

void AdditionalSlotsContext::Use(const Ref<const BlackMarketItem>& item) {
    const auto user = AppModel::ReadUser();
    if (!CheckLevel(user, *item)) return;
    if (ExternalBuildingSlotHelper::GetTemporarySlots(user).Count() > 0) return OpenPopup(/*isFirstOpen=*/false);
    Activate(item->Id, std::nullopt, [] { OpenPopup(/*isFirstOpen=*/true); });
}

void AdditionalSlotsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.EnableOnNormalized(user);
}

void AdditionalSlotsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (MarketOfferContext::ShowTimesLeft(user, *ActiveItems)) MarkAsDirty();
}

/// Lists the player's temporary slots for outposts, each with a button to extend its time. If the player can have more
/// slots, the last row has a button that uses an item to add one.
void AdditionalSlotsContext::Refresh(const UserReadGuard& user) {
    auto itemOffer = MarketOffers::GetItem(user, SlotItemId);
    if (!itemOffer || (itemOffer->Amount == 0 && !CurrentState->IsFirstOpen)) return ClosePopup();
    const auto item = StaticData::Current()->BlackMarketData->GetType(SlotItemId);
    // Each temporary slot is an effect. Sort the slots by the effect's id instead of its end. Otherwise a slot would
    // move to another row after the player has extended its time.
    const auto slots = ExternalBuildingSlotHelper::GetTemporarySlots(user).OrderBy(
        [](const auto& slot) { return slot->ActiveState->Id; });
    const bool canProlong =
        slots.Any([&](const auto& slot) { return ExternalBuildingSlotHelper::CanBeExtended(user, *slot, *item); });
    const bool canHaveMore = slots.Count() < ExternalBuildingsWrapper::GetEffectAdditionalSlotsLimit();
    auto offers = List<MarketOffer>::New();
    for (const auto& slot : slots) {
        MarketOffer offer{.Icon = itemOffer->Icon,
                          .Name = Localized("popups-applyingSlotOpener-slot", offers.Count() + 1),
                          .Until = slot->ActiveState->Until};
        if (itemOffer->Amount > 0 && ExternalBuildingSlotHelper::CanBeExtended(user, *slot, *item)) {
            offer.Use = [id = item->Id, slotId = slot->ActiveState->Id](int32_t) { Activate(id, slotId); };
            offer.UseText = Localized("popups-applyingSlotOpener-prolong");
        }
        offers.Add(std::move(offer));
    }
    if (canHaveMore && itemOffer->Amount > 0) {
        itemOffer->Price = nullptr;
        itemOffer->Buy = itemOffer->BuyAndUse = nullptr;
        itemOffer->Use = [id = item->Id](int32_t) {
            if (ExternalBuildingSlotHelper::HasCellForAnotherSlot(AppModel::ReadUser()))
                Activate(id, std::nullopt);
            else
                ShowMessage("popups-alert-slotNotAllowed-description");
        };
        offers.Add(*itemOffer);
    }
    ActiveItems->Set(user, offers);
    IsFirstActive.Set(CurrentState->IsFirstOpen);
    if (canHaveMore)
        ActivationText.SetLocalizedValue(canProlong ? "popups-applyingSlotOpener-description"
                                                    : "popups-applyingSlotOpener-description-openOnly");
    else
        ActivationText.SetLocalizedValue(canProlong ? "popups-applyingSlotOpener-description-extendOnly"
                                                    : "popups-alert-allSlotsExtended-description");
}

void AdditionalSlotsContext::OnOkCallback() {
    ClosePopup();
    const auto form = AppViewModel::Forms()->CurrentForm();
    const bool isListOpen = form && form->Type() == FormType::BuildingShopForm;
    if (!isListOpen) BuildingShopContext::OpenOutposts();
}

}
