#include "screens/bank/PurchasesProcessingContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserBluelightData.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/RetentionPackContexts.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/RewardStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(PurchasesProcessingContext, RefreshableContext)

/// Returns a handler for payments that opens a popup with this text. A payment can take minutes, so the popup must be
/// able to open over any screen.
static Action<const UserReadGuard&> MakeNotice(const char* key) {
    return [key](const UserReadGuard&) {
        const auto box = New<AlertPopupContextState>();
        box->Message = Localized(key);
        box->IsCancellable = true;
        PopupQueue::Instance().EnqueueOverForms({PopupType::AlertPopup, box}, PopupQueueLayerId::Alerts);
    };
}

/// Tells the player when a payment has started and when it is completed. Also takes the first reward of a new pack with
/// daily rewards, and asks the store whether an ended subscription was renewed.
void PurchasesProcessingContext::Initialize(const UserReadGuard& user) {
    auto& payments = AppModel::Payments();
    // First the store reports a successful payment. The purchase is completed when the game server has checked it.
    _purchases.Subscribe(payments.OnPurchasesSuccessful, MakeNotice("forms-bank-purchaseInProcess"));
    _purchases.Subscribe(payments.OnPurchasesValidated,
                         MakeNotice(BillingHelper::IsStoreSimulated() ? "bankForm-promotionPacks-onReceivedMessage"
                                                                      : "bankForm-promotionPacks-onBoughtMessage"));
    _purchases.Subscribe(payments.OnPurchasesValidated, &RetentionPacks::TakeFirst);
    _purchases.Subscribe(user.Subscriptions().OnStatusChanged, [](const UserReadGuard& user) {
        // The store may have renewed the subscription in the meantime, so ask the store.
        if (!user.Subscriptions().IsActive()) AppModel::Payments().UpdateSubscriptionStatus();
    });
}

void PurchasesProcessingContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Bluelight().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);  // chests are also items
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());
}

/// During the event "Blue Light", players earn chests by payments. Opens a popup with the next chest that the player
/// hasn't seen yet. Waits while another chest is open, and while the game still opens its first popups after the start.
void PurchasesProcessingContext::Refresh(const UserReadGuard& user) {
    const auto scene = MainSceneManager::Scene();
    const auto form = AppViewModel::Forms()->CurrentForm();
    // After opening a chest, the player can go from the popup to the list of items, to see the new ones. Don't cover
    // this list with the next popup.
    const bool showsItems = form && form->Type() == FormType::MyItemsForm;
    const bool isGameOpening = scene && scene->AutoFirstOpening->IsInProgress(user);
    if (_showsChest || showsItems || isGameOpening) return;
    auto chests = List<int32_t>::New();
    for (const auto& event : user.Bluelight().States())
        if (event->ObtainedBonusIds) chests.AddRange(event->ObtainedBonusIds);
    // The popup informs the server that the player has seen the chest, which removes the chest from the list. If the
    // list is still the same as at the last popup, this has failed. Then open no further popup, because the same chest
    // would appear again and again.
    const bool areSame = std::ranges::equal(_chests, chests);
    _chests = chests;
    if (areSame || chests.Count() == 0) return;
    _showsChest = true;
    PopupQueue::Instance().Enqueue(
        {PopupType::BlueLightPopup,
         New<BlueLightState>(chests[0], Action<>(this, &PurchasesProcessingContext::OnChestClosed))},
        PopupQueueLayerId::Popups);
}

void PurchasesProcessingContext::OnChestClosed() {
    _showsChest = false;
    MarkAsDirty();
}

}
