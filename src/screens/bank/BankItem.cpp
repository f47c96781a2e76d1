#include "screens/bank/BankItem.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/payments/StartPayCmd.h"
#include "model/player/Deposit.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/bank/OfferTexts.h"
#include "screens/bank/StorePurchase.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(BankItem, RefreshableContext,
    FIELD(CurrencyType), FIELD(Tier), FIELD(Amount), FIELD(Price), FIELD(PriceNote), FIELD(CanBuy),
    FIELD(BlueLightPoints), FIELD(OfferValue), FIELD(OfferTitle), METHOD(OnClickBuy))

/// Topazes pay for items for generals, so only players with generals can buy them. The server can hide some packs of
/// gold from new players for some hours.
List<Ref<IapProduct>> BankItem::GetProducts(const UserReadGuard& user, VirtualCurrencyType currency) {
    const auto& features = *Features();
    const auto visibleProducts = AppModel::Payments().GetVisibleProducts(user);
    if (!visibleProducts) return List<Ref<IapProduct>>::New();
    if (currency == VirtualCurrencyType::Topazes) {
        // Generals are unlocked when the player has completed the quest to construct their building.
        const bool hasGenerals = features.Generals->Enabled &&
                                 user.Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId);
        return visibleProducts.Where(
            [&](const auto& product) { return hasGenerals && product->Topazes.value_or(0) > 0; });
    }
    const auto& display = *features.PromotionOffers->Display;
    const auto& hiddenForNewPlayers = display.DefaultPayments;
    const auto timeSinceRegistration = user.Normalization().Time() - user.Stats().RegistrationTime();
    const bool canHideProducts =
        display.FilterDefaultPaymentsEnabled && hiddenForNewPlayers && hiddenForNewPlayers->PriceIds;
    const bool hidesProducts =
        canHideProducts && timeSinceRegistration.TotalHours() < hiddenForNewPlayers->HideTimeoutHours;
    return visibleProducts.Where([&](const auto& product) {
        return product->GoldMoney > 0 && !(hidesProducts && hiddenForNewPlayers->PriceIds.Contains(product->Id));
    });
}

static String GetOfferValue(const IapProduct& product, bool isTopaz) {
    const int64_t bonus = isTopaz ? product.TopazesBonus.value_or(0) : product.GoldMoneyBonus;
    if (bonus > 0) return Localized("forms-bank-free", bonus);
    return !isTopaz && product.Economy > 0 ? Localized("forms-bank-economy", product.Economy) : String("");
}

void BankItem::Set(const UserReadGuard& user, const Ref<IapProduct>& product, VirtualCurrencyType currency) {
    _product = product;
    const bool isTopaz = currency == VirtualCurrencyType::Topazes;
    CurrencyType.Set(isTopaz);
    Tier.Set(product->PurchaseTier - 1);  // selects a picture, starting with 0
    Amount.Set(isTopaz ? product->Topazes.value_or(0) : product->GoldMoney);
    PriceNote.Set(OfferTexts::GetPriceNote(product));
    OfferValue.Set(GetOfferValue(*product, isTopaz));
    if (product->IsPopularOffer)
        OfferTitle.SetLocalizedValue("forms-bank-popular");
    else
        OfferTitle.Set(product->IsBestOffer ? Localized("forms-bank-bestOffer") : String(""));
    // The points that the purchase earns in the event "Blue Light".
    BlueLightPoints.Set(OfferTexts::GetBlueLightPoints(user, product));
    Refresh(user);
}

/// Returns how long the player must wait to buy the product again. Returns 0 if the player can buy it now. The local
/// server sells each product once a week, because nobody pays there. A payment doesn't name its product, so this
/// function recognises the product by its price and its currency.
static TimeSpan GetWaitingTime(const UserReadGuard& user, const IapProduct& product) {
    const auto& payments = user.Stats().Deposits();
    if (!payments || !BillingHelper::IsStoreSimulated()) return {};
    const auto now = user.Normalization().Time();
    const int32_t daysSinceMonday = (static_cast<int32_t>(now.DayOfWeek()) + 6) % 7;
    const auto monday = now.Date().AddDays(-daysSinceMonday);
    const bool isBought = payments.Any([&](const auto& payment) {
        const bool isForGold = payment->AddedGoldMoney > 0;
        return payment->Time >= monday && payment->Amount == product.Amount && isForGold == (product.GoldMoney > 0);
    });
    return isBought ? monday.AddDays(7) - now : TimeSpan();
}

void BankItem::Refresh(const UserReadGuard& user) {
    const auto waitingTime = GetWaitingTime(user, *_product);
    CanBuy.Set(waitingTime == TimeSpan());
    Price.Set(
        CanBuy ? OfferTexts::GetPrice(_product)
               : Localized("forms-bank-again", FormatHelper::GetDateTimeString(waitingTime, DateFormatModes::Short)));
}

void BankItem::OnClickBuy() {
    const auto currency = CurrencyType == 1 ? VirtualCurrencyType::Topazes : VirtualCurrencyType::GoldMoney;
    if (IsStoreBusy()) return;
    BuyInStore([&] {
        const auto purchase = New<StartPayCmd>(_product, StartPaymentInfo::FromCurrency(currency));
        // Without a real store, only the server can refuse the purchase. The error popup then shows its reason.
        if (BillingHelper::IsStoreSimulated()) return purchase;
        return purchase->DisableErrorPopup()->IfError(&TellPurchasesNotAllowed);
    });
}

}
