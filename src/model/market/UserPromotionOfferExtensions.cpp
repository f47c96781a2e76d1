/*
 * Derives how offers are placed, marked and ranked from their interface settings, the feature
 * settings, the server's time and the store's products. The functions keep no state and don't
 * change the offers. Ranking is a chain: GetTopPromotion() takes the first suitable entry of
 * GetOrdered(), which breaks ties with GetOfferTotalWorth(), which in turn adds up GetWorth() and
 * the product from GetProduct(). Interface settings can be null, so each function that reads them
 * has a fallback.
 */
#include "model/market/UserPromotionOfferExtensions.h"

#include <limits>
#include <tuple>

#include "core/AppModel.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

int32_t UserPromotionOfferExtensions::GetTabIndex(const UserPromotionOffer& offer) {
    if (const auto& settings = offer.InterfaceSettings(); settings && settings->Tab) return *settings->Tab;
    const auto& tabs = Features()->PromotionOffers->Tab->DefaultTabIndexByPromotionTypeId;
    // Falls back to tab 1, `SpecialOffers`, if the table or the entry for this type is missing.
    return tabs ? tabs.GetValueOrDefault(static_cast<int32_t>(offer.TypeId), 1) : 1;
}

/// An offer also loses its mark when the player starts to buy it.
std::optional<DateTime> UserPromotionOfferExtensions::GetSpecialIndicatorValidTillTime(
    const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    // This relies on the numeric order of the states: `New` (0) and `IsRead` (5) keep the mark,
    // while `ClickedBuy` (6), `Closed` (8) and `Bought` (9) lose it.
    if (!settings || !settings->HasSpecialIndicator || offer.StateId >= PromotionOfferStateId::ClickedBuy)
        return std::nullopt;
    const double hours = settings->SpecialIndicatorDuration.value_or(0);
    // A duration of 24 ends the mark one day after `GivenTime`. A missing or zero duration means
    // no time limit.
    return hours > 0 ? offer.GivenTime.AddHours(hours) : DateTime::MaxValue();
}

bool UserPromotionOfferExtensions::ShowSpecialIndicator(const UserPromotionOffer& offer) {
    const auto end = GetSpecialIndicatorValidTillTime(offer);
    return end && *end > AppModel::ServerTime().UtcNow();
}

bool UserPromotionOfferExtensions::ShowCounterIndicator(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    // The counter gives way to the special mark. This tests the setting and not the time, so the
    // counter stays hidden even after the mark has run out.
    return settings && settings->HasCounter && !settings->HasSpecialIndicator &&
           offer.StateId == PromotionOfferStateId::New;
}

bool UserPromotionOfferExtensions::IsTabAvailableInBank(const UserPromotionOffer& offer) {
    return GetTabIndex(offer) != static_cast<int32_t>(BankTabType::Topazes) ||
           AppModel::ReadUser().Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId);
}

/// Offers without an end come after those with one.
UserPromotionOfferExtensions::Offers UserPromotionOfferExtensions::GetOrdered(const Offers& offers) {
    return offers.OrderBy([](const auto& offer) {
        const auto& settings = offer->InterfaceSettings();
        // Without settings, an offer gets the default position of 10. If settings exist but their
        // position is empty, the offer sorts before all numbered ones, because an empty optional
        // compares as less than any value.
        const auto position = settings ? settings->Position : PromotionOfferInterfaceSettings().Position;
        const auto end = offer->ValidTillClient();
        // Whole seconds let nearly equal ends tie, so that worth decides: ends at 10.2 and 10.9
        // seconds both become 10.
        const int64_t endSeconds = end ? end->Ticks() / TimeSpan::TicksPerSecond : std::numeric_limits<int64_t>::max();
        // The sort is ascending, so the sign is flipped: -500 comes before -200.
        const double highestWorthFirst = -GetOfferTotalWorth(*offer);
        return std::tuple(position, endSeconds, highestWorthFirst);
    });
}

Ref<UserPromotionOffer> UserPromotionOfferExtensions::GetTopPromotion(const Offers& offers) {
    // Only bought offers are skipped here. Callers that don't want closed or expired ones must
    // filter them out first.
    return GetOrdered(offers).FirstOrDefault(
        [](const auto& offer) { return offer->StateId != PromotionOfferStateId::Bought; });
}

Ref<IapProduct> UserPromotionOfferExtensions::GetProduct(const UserPromotionOffer& offer) {
    const auto& products = AppModel::Payments().Products();
    if (!products || !offer.PriceId) return nullptr;
    return products.FirstOrDefault([&](const auto& each) { return each->Id == *offer.PriceId; });
}

double UserPromotionOfferExtensions::GetWorth(const Ref<UnitedPrize>& prize, bool inTopazes) {
    double worth = 0;
    if (!prize) return worth;
    for (const auto& part : {prize->PrimaryPrize, prize->SecondaryPrize})
        if (part && part->Resources) worth += inTopazes ? part->Resources->Topazes : part->Resources->GoldMoney;
    return worth;
}

/// The amount comes from the offer itself, its prizes and the store's product. In spite of their names,
/// `GoldMoneyPrice` and `TopazesPrice` are what the player gets.
double UserPromotionOfferExtensions::GetOfferTotalWorth(const UserPromotionOffer& offer) {
    const bool isGold = offer.VirtualCurrencyType == VirtualCurrencyType::GoldMoney;
    const bool inTopazes = !isGold;
    // For example, a topaz offer with `TopazesPrice` 100, a prize of 30 + 20 and a product of 200
    // + 20 bonus is worth 370.
    double worth =
        static_cast<double>(isGold ? offer.GoldMoneyPrice : offer.TopazesPrice) + GetWorth(offer.Prize, inTopazes);
    if (offer.Prizes) worth += offer.Prizes.Sum([&](const auto& prize) { return GetWorth(prize, inTopazes); });
    const auto product = GetProduct(offer);
    if (!product) return worth;
    if (isGold) return worth + static_cast<double>(product->GoldMoney + product->GoldMoneyBonus);
    return worth + static_cast<double>(product->Topazes.value_or(0) + product->TopazesBonus.value_or(0));
}

}
