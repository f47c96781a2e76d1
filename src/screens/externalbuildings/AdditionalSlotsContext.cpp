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
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AdditionalSlotsContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Vantrel.Popups.AdditionalSlotApplyingPopupContext",
    FIELD(ActiveItems), FIELD(IsFirstActive), FIELD(ActivationText), METHOD(OnOkCallback))

static constexpr auto Opener = BlackMarketItemId::EffectAdditionalExternalSlots1C30D;

static void OpenPopup(bool isFirstOpen) {
    AppViewModel::Popups()->Open(PopupType::AdditionalSlotsApplyingPopup, New<AdditionalSlotsState>(isFirstOpen));
}

static bool HasLevel(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto level = item.EffectData->RequiredMinUserLevel;
    if (!level || user.Experience().Level() >= *level) return true;
    ShowMessage("popups-alert-requiredMinUserLevel-description", *level);
    return false;
}

/// Activates an item that gives a slot for a limited time. If `prolonged` is set, extends the time of this effect
/// instead.
static void Activate(int32_t itemId, std::optional<int64_t> prolonged, Action<> onDone = nullptr) {
    New<ActivateEffectItemCmd>(itemId, AppModel::UserId(), prolonged)->BlockUi()->IfOk(onDone)->Execute();
}

void AdditionalSlotsContext::Use(const Ref<const BlackMarketItem>& item) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (!HasLevel(user, *item)) return;
    if (ExternalBuildingSlotHelper::GetLentSlots(user).Count() > 0) return OpenPopup(false);
    Activate(item->Id, std::nullopt, [] { OpenPopup(true); });
}

void AdditionalSlotsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

void AdditionalSlotsContext::Refresh(const UserReadGuard& user) {
    auto opener = MarketOffers::GetItem(user, Opener);
    if (!opener || (opener->Amount == 0 && !CurrentState->IsFirstOpen)) return ClosePopup();
    const auto item = StaticData::Current()->BlackMarketData->GetType(Opener);
    // Sort by the effect's id, so that a slot stays in its row after its time was extended.
    const auto slots = ExternalBuildingSlotHelper::GetLentSlots(user).OrderBy(
        [](const auto& slot) { return slot->ActiveState->Id; });
    const auto prolonged =
        slots.Count([&](const auto& slot) { return ExternalBuildingSlotHelper::IsProlonged(user, *slot, *item); });
    const bool canHaveMore = slots.Count() < ExternalBuildingsWrapperReadOnly::GetEffectAdditionalSlotsLimit();
    auto offers = List<MarketOffer>::New();
    for (const auto& slot : slots) {
        MarketOffer offer{.Icon = opener->Icon,
                          .Name = Localized("popups-applyingSlotOpener-slot", offers.Count() + 1),
                          .Until = slot->ActiveState->Until};
        if (opener->Amount > 0 && !ExternalBuildingSlotHelper::IsProlonged(user, *slot, *item)) {
            offer.Use = [id = item->Id, slotId = slot->ActiveState->Id](int32_t) { Activate(id, slotId); };
            offer.UseText = Localized("popups-applyingSlotOpener-prolong");
        }
        offers.Add(std::move(offer));
    }
    if (canHaveMore && opener->Amount > 0) {
        opener->Price = nullptr;
        opener->Buy = opener->BuyAndUse = nullptr;
        opener->Use = [id = item->Id](int32_t) {
            ExternalBuildingSlotHelper::HasRoomForAnother(AppModel::ReadUserOrUseCurrent())
                ? Activate(id, std::nullopt)
                : ShowMessage("popups-alert-slotNotAllowed-description");
        };
        offers.Add(*opener);
    }
    ActiveItems->Set(user, offers);
    IsFirstActive.Set(CurrentState->IsFirstOpen);
    const bool canProlong = prolonged < slots.Count();
    ActivationText.SetLocalizedValue(canHaveMore && canProlong ? "popups-applyingSlotOpener-description"
                                     : canHaveMore             ? "popups-applyingSlotOpener-description-openOnly"
                                     : canProlong              ? "popups-applyingSlotOpener-description-extendOnly"
                                                               : "popups-alert-allSlotsExtended-description");
}

void AdditionalSlotsContext::OnOkCallback() {
    ClosePopup();
    AppViewModel::Forms()->Open(
        FormType::BuildingShopForm,
        FormNavigation::OpenTab(static_cast<int32_t>(BuildingShopContext::Tab::OutsideBuildings)));
}

}
