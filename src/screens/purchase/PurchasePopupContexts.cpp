#include "screens/purchase/PurchasePopupContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/GiftsWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"
#include "screens/bank/SubscriptionTabContext.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/profile/InventoryHelper.h"
#include "screens/purchase/DustUsage.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(PurchaseOfferContext, PopupContextBase, FIELD(Title), FIELD(Text), FIELD(Price), METHOD(OnBuy))
VANTREL_TYPE(InventoryActionConfirmationPopupContext, PopupContextRefreshableBase,
    FIELD(Title), FIELD(Name), FIELD(Picture), FIELD(ActionButtonText), FIELD(Rareness), FIELD(Bonuses),
    FIELD(NewBonuses), FIELD(UpgradeLevel), FIELD(ResultInfoText), FIELD(TimeInfoText), METHOD(OnAction))
VANTREL_TYPE(IncorrectUsageGiftCodePopupContext, PopupContextRefreshableBase, FIELD(TimeToNextTry))
VANTREL_TYPE(MissingScrewsPopupContext, PopupContextBase,
    FIELD(MissingScrewsCount), FIELD(HasScrewsKits), METHOD(OnFindScrews))
VANTREL_TYPE(InsuranceLimitPopupContext, PopupContextRefreshableBase,
    FIELD(IsUsedUp), FIELD(IsMaxSubscription), FIELD(InsuranceResetContext), METHOD(OnToSubscriptionsClicked))

void PurchaseOfferContext::Set() {
    Title.Set(CurrentState()->Title);
    Text.Set(CurrentState()->Text);
    Price->SetPrice(CurrentState()->Price);
}

void PurchaseOfferContext::OnBuy() {
    // The player has already seen the price on the button, so no confirmation is needed.
    ClosePopup();
    const auto state = CurrentState();
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnBuy();
}

/// Shows an item of the player's hero, and what happens to it: it is turned into dust (`IsDismantling`), or its level
/// rises. Also shows how long this takes.
void InventoryActionConfirmationPopupContext::Refresh(const UserReadGuard& user) {
    const auto item = user.Inventory().GetInventoryItem(CurrentState->ItemId);
    if (!item) return;
    const auto& type = *item->Type()->InventoryItemInfo;
    Name.Set(LocalizedText::TextOf(item->Type()->Name));
    Picture.Set(InventoryHelper::GetPictureName(*item));
    const List properties{InventoryHelper::GetRarenessText(type.Rareness),
                          InventoryHelper::GetTierTypeText(type.RequiredTier)};
    Rareness.Set(
        String::Join(", ", properties.Where([](const String& text) { return !String::IsNullOrEmpty(text); })));
    Bonuses.Set(InventoryHelper::GetBonusText(*item));
    if (CurrentState->IsDismantling)
        ShowDismantling(user, *item);
    else
        ShowUpgrade(user, *item);
}

/// Shows how much dust the player gets for the item, and how long this takes.
void InventoryActionConfirmationPopupContext::ShowDismantling(const UserReadGuard& user, SceneObject& item) {
    Title.SetLocalizedValue("forms-formHero_inventoryControlDescription_dustItTitle");
    ActionButtonText.SetLocalizedValue("forms-formHero_inventoryControlDescription_dustIt");
    ResultInfoText.SetLocalizedValue("forms-formHero_inventoryControlDescription_dustAfterSpraying",
                                     RoundDown(user.Inventory().GetDismantlingDustAmount(item)));
    ShowTime(InventoryHelper::GetDismantlingTime(user, item));
}

/// Shows the item's next level with its bonuses, how much dust the upgrade costs and how long it takes.
void InventoryActionConfirmationPopupContext::ShowUpgrade(const UserReadGuard& user, SceneObject& item) {
    Title.SetLocalizedValue("forms-formHero_inventoryControlDescription_upgradeItTitle");
    ActionButtonText.SetLocalizedValue("forms-formHero_inventoryControlDescription_upgrade");
    const auto price = user.Inventory().GetUpgradePrice(item);
    if (!price) return;  // the item already has its highest level
    const auto nextLevel = user.Inventory().GetPowerEffectNextLevel(item);
    UpgradeLevel.SetFormat("+{0}", *nextLevel);
    NewBonuses.Set(InventoryHelper::GetBonusText(item, nextLevel));
    ResultInfoText.SetLocalizedValue("forms-formHero_inventoryControlDescription-cost", *price);
    ShowTime(TimeSpan(user.ConstructionData()->GetConstructionTicks(item)));
}

void InventoryActionConfirmationPopupContext::ShowTime(TimeSpan time) {
    TimeInfoText.SetLocalizedValue("forms-formHero_inventoryControlDescription_timeToUpgrade",
                                   FormatHelper::GetDateTimeString(time, DateFormatModes::Full));
}

/// Starts the upgrade of the item, or starts turning it into dust.
void InventoryActionConfirmationPopupContext::OnAction() {
    ClosePopup();
    const auto id = CurrentState->ItemId;
    if (CurrentState->IsDismantling)
        New<DismantleInventoryItemCmd>(id)->Execute();
    else
        DustUsage::UpgradeItem(id);
    CurrentState->OnActionFinished.SafeInvoke();
}

void IncorrectUsageGiftCodePopupContext::Refresh(const UserReadGuard& user) {
    const auto end = user.Gifts().BlockedTo();
    const auto left = end ? *end - AppModel::ServerTime().UtcNow() : TimeSpan();
    if (left <= TimeSpan()) return CloseImmediately();
    TimeToNextTry.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::FourValues));
}

void MissingScrewsPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    MissingScrewsCount.Set(CurrentState()->MissingScrews);
    HasScrewsKits.Set(user.BlackMarket().GetItemsCount(
                          [](const auto& item) { return item.ExternalBuildingPrizeData != nullptr; }) > 0);
}

void MissingScrewsPopupContext::OnFindScrews() {
    ClosePopup();
    if (HasScrewsKits)
        return AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::ScrewKits));
    AppViewModel::Forms()->Open(
        New<ExternalBuildingFormState>(ExternalBuildingTypeId::ScrewsMine, ExternalBuildingTab::Production));
}

void InsuranceLimitPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Subscriptions().OnChanged);
}

/// A subscription pays for healing troops, up to a limit ("insurance"). Explains that the rest of the insurance isn't
/// enough for this healing, and shows when the limit is reset. Closes the popup when the insurance can pay again, or
/// when the subscription has ended.
void InsuranceLimitPopupContext::Refresh(const UserReadGuard& user) {
    const auto& subscriptions = user.Subscriptions();
    if (!subscriptions.IsActive() || subscriptions.HasEnoughInsurance(CurrentState->TotalPrice)) return ClosePopup();
    const auto subscription = subscriptions.Current();
    IsUsedUp.Set(subscription->InsuranceUsed >= subscription->InsuranceLimit);
    IsMaxSubscription.Set(subscriptions.IsMaxSubscription());
    InsuranceResetContext->Set(InsuranceBonusProgressContext::GetNext(*subscription), DateFormatModes::Short,
                               {.IgnoreWeeks = true});
}

/// Opens the bank with the next better subscription. A player without a subscription sees the cheapest one.
void InsuranceLimitPopupContext::OnToSubscriptionsClicked() {
    const auto current = AppModel::ReadUser().Subscriptions().Current();
    auto next = SubscriptionTypeId::Silver;
    if (current) {
        const int32_t better = static_cast<int32_t>(current->SubscriptionType) + 1;
        next = SubscriptionTypeId{std::min(better, static_cast<int32_t>(SubscriptionTypeId::Platinum))};
    }
    CloseImmediately();
    constexpr auto OpenedFrom = FormType::HospitalForm;
    AppViewModel::Forms()->Open(New<BankState>(OpenedFrom, next));
}

}
