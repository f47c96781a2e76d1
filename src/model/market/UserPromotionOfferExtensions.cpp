#include "model/market/UserPromotionOfferExtensions.h"

#include "core/AppModel.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "net/game/ServerTimeManager.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

int32_t UserPromotionOfferExtensions::GetTabIndex(const UserPromotionOffer& offer) {
    if (const auto& settings = offer.InterfaceSettings(); settings && settings->Tab) return *settings->Tab;
    const auto& tabs = AppModel::Settings().Features()->PromotionOffers->Tab->DefaultTabIndexByPrmotionTypeId;
    return tabs ? tabs.GetValueOrDefault(static_cast<int32_t>(offer.TypeId), 1) : 1;
}

std::optional<DateTime> UserPromotionOfferExtensions::GetSpecialIndicatorValidTillTime(
    const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    if (!settings || !settings->HasSpecialIndicator || offer.StateId >= PromotionOfferStateId::ClickedBuy)
        return std::nullopt;
    const double hours = settings->SpecialIndicatorDuration.value_or(0);
    return hours > 0 ? offer.GivenTime.AddHours(hours) : DateTime::MaxValue();
}

bool UserPromotionOfferExtensions::ShowSpecialIndicator(const UserPromotionOffer& offer) {
    const auto end = GetSpecialIndicatorValidTillTime(offer);
    return end && *end > AppModel::ServerTime().UtcNow();
}

bool UserPromotionOfferExtensions::ShowCounterIndicator(const UserPromotionOffer& offer) {
    const auto& settings = offer.InterfaceSettings();
    return settings && settings->HasCounter && !settings->HasSpecialIndicator &&
           offer.StateId == PromotionOfferStateId::New;
}

}
