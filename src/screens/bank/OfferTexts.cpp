#include "screens/bank/OfferTexts.h"

#include <cmath>

#include "base/text/Culture.h"
#include "base/text/Parse.h"
#include "core/AppModel.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/UserPromotionOffer.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Returns a text that the offer server has sent, or "" if there is none.
static String GetPromotionText(std::optional<int32_t> id) {
    const auto text = id ? AppModel::Promotions().Content->GetLocalization(*id) : String();
    return text.IsNull() ? String("") : text;
}

String OfferTexts::GetTitle(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    const auto title = GetPromotionText(settings ? settings->TitleId : std::nullopt);
    if (title != "") return title;
    if (offer.PriceId) return Localized("specialOffer-PromotionTitleName");
    return Localized(offer.RetentionData ? "forms-bank-freeRetentionPack-formTitle" : "popups-promoGift-title");
}

String OfferTexts::GetDescription(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    return GetPromotionText(settings ? settings->CtaId : std::nullopt);
}

static String GetImageName(std::optional<int32_t> imageId) {
    const auto name = imageId ? AppModel::Promotions().Content->GetBundleName(*imageId) : String();
    return name.IsNull() ? String("") : name;
}

String OfferTexts::GetBanner(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    return settings ? GetImageName(settings->ImageId) : String("");
}

String OfferTexts::GetIcon(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    return settings ? GetImageName(settings->IconId) : String("");
}

std::optional<DateTime> OfferTexts::GetShownEnd(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    if (!settings || settings->IsHiddenDuration) return std::nullopt;
    const bool isForSale = offer.PriceId && offer.StateId != PromotionOfferStateId::Bought;
    const bool isForTopazes = offer.VirtualCurrencyType == VirtualCurrencyType::Topazes;
    return isForSale && !isForTopazes ? offer.ValidTillClient() : std::nullopt;
}

static String GetUsualPrice(const IapProduct& product) {
    return String::IsNullOrEmpty(product.Price) ? FormatHelper::PriceInUsd(product.Amount) : product.Price;
}

String OfferTexts::GetPrice(const Ref<IapProduct>& product) {
    if (!product) return "";
    return BillingHelper::IsStoreSimulated() ? Localized("forms-bank-noPrice") : GetUsualPrice(*product);
}

String OfferTexts::GetPriceNote(const Ref<IapProduct>& product) {
    return product && BillingHelper::IsStoreSimulated() ? Localized("forms-bank-usualPrice", GetUsualPrice(*product))
                                                  : String("");
}

/// Returns the price before the discount in the currency of the store. Calculates it from the current price and the
/// discount, which is rounded to a multiple of 5 percent. This only works if `Price` consists of a number and a
/// currency code of three letters, for example "4.99 EUR". Otherwise returns the old price in dollars.
static String GetPriceBeforeDiscount(const IapProduct& product) {
    static constexpr int32_t CurrencyLength = 3;
    const auto& culture = AppModel::GetCurrentCulture();
    const int32_t numberLength = product.Price.Size() - CurrencyLength;
    double price = 0;
    if (numberLength <= 0 || !TryParse(product.Price.Remove(numberLength).View(), price, culture))
        return FormatHelper::PriceInUsd(product.AmountOld);
    // `Amount` and `AmountOld` are the prices in dollars.
    const double percent = std::nearbyint((product.AmountOld - product.Amount) / product.AmountOld * 100);
    const double discount = std::nearbyint(percent / 5) * 5 / 100;
    if (discount >= 1) return FormatHelper::PriceInUsd(product.AmountOld);
    return Format(culture, "{0:N2} {1}", price / (1 - discount), product.Price.Substring(numberLength));
}

/// The price is in dollars if the store hasn't sent its prices.
String OfferTexts::GetOldPrice(const Ref<IapProduct>& product) {
    if (!product || product->AmountOld <= product->Amount || BillingHelper::IsStoreSimulated()) return "";
    if (String::IsNullOrEmpty(product->Price)) return FormatHelper::PriceInUsd(product->AmountOld);
    // The old price is known only in dollars. If the store sells another product for almost this price, use the price
    // of that product, because the store knows it in the player's currency. Otherwise calculate the old price.
    const auto productAtOldPrice = AppModel::Payments().Products().FirstOrDefault([&](const auto& each) {
        return !each->IsHidden && each->ProductId != product->ProductId &&
               std::abs(each->Amount - product->AmountOld) < 1;
    });
    return productAtOldPrice && !String::IsNullOrEmpty(productAtOldPrice->Price) ? productAtOldPrice->Price
                                                                                 : GetPriceBeforeDiscount(*product);
}

String OfferTexts::GetDiscount(const Ref<IapProduct>& product) {
    if (!product || product->DiscountPercent < 1 || BillingHelper::IsStoreSimulated()) return "";
    return Format(Localized("controls-discountSpecialOffer-sale"), product->DiscountPercent);
}

String OfferTexts::GetBlueLightPoints(const UserReadGuard& user, const Ref<IapProduct>& product) {
    if (!product || !user.Bluelight().GetActive()) return "";
    return Localized("controls-bluelight-coins", BluelightWrapper::GetPointByPrice(product->Amount));
}

}
