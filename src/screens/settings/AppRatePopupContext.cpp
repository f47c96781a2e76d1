#include "screens/settings/AppRatePopupContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/analytics/TrackingCommands.h"
#include "model/market/VipCommands.h"
#include "model/market/VipSupportWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "platform/virality/ViralityWrapper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/common/SupportManager.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(AppRatePopupContext, PopupContextRefreshableBase,
             FIELD(StarsContext), METHOD(OnRate), METHOD(OnRateWithoutReview), METHOD(OnClose))
VANTREL_TYPE(VipRatePopupContext, PopupContextRefreshableBase,
    FIELD(StarsContext), FIELD(Comment), METHOD(OnRate), METHOD(OnClose))

void AppRatePopupContext::OnRate() { Rate(true); }
void AppRatePopupContext::OnRateWithoutReview() { Rate(false); }

/// Call this after a good rating. Asks the player to rate the game in the store, too. If the player refuses,
/// `SupportManager` counts this. It asks for a rating again after some days, but stops after three refusals.
static void OfferStore(int32_t rating) {
    const auto agree = [rating] {
        AppModel::Analytics().LogRateResult(RateType::WentToStoreAfterGoodRate, rating, /*isGood=*/true);
        SupportManager::DoNotShowRateAlertAgain();
        Service<ViralityWrapper>()->OpenRateMyApp([](const String& url) { AppViewModel::AppView()->OpenUrl(url); });
    };
    const auto refuse = [rating] {
        AppModel::Analytics().LogRateResult(RateType::ExitAfterGoodRate, rating, /*isGood=*/true);
        SupportManager::IncreaseNegativeResultsCounter();
    };
    vantrel::Ask(Localized("popups-appRatePopup-rateAppOnPlayStore"), agree, /*onNo=*/refuse, /*onClosed=*/refuse);
}

/// Call this after a bad rating. Asks if the player wants to tell the support what is wrong. After any answer, the game
/// never asks for a rating again.
static void OfferSupport(int32_t rating) {
    const auto agree = [rating] {
        AppModel::Analytics().LogRateResult(RateType::WentToSupportAfterBadRate, rating, /*isGood=*/false);
        SupportManager::DoNotShowRateAlertAgain();
        SupportUtility::OpenSupport(/*closeForms=*/true);
    };
    const auto refuse = [rating] {
        AppModel::Analytics().LogRateResult(RateType::ExitAfterBadRate, rating, /*isGood=*/false);
        SupportManager::DoNotShowRateAlertAgain();
    };
    vantrel::Ask(Localized("popups-appRatePopup-leaveFeedbackViaHelpshift"), agree, /*onNo=*/refuse,
                 /*onClosed=*/refuse);
}

/// Reports the stars that the player has given the game. After a good rating, asks the player to rate the game in the
/// store, too. After a bad rating, offers to write to the support if `asksWhatIsWrong` is true.
void AppRatePopupContext::Rate(bool asksWhatIsWrong) {
    _isRated = true;
    ClosePopup();
    const auto rating = StarsContext->Rating.Value();
    AppModel::Analytics().LogEvent(vantrel::ToString(EventCategory::Rate), "Player rate application",
                                   "Application rate", rating);
    const auto rate = Features()->Rate;
    // The server can send `RateLevel`, the lowest number of stars that counts as a good rating. If it hasn't sent one,
    // `Enabled` is false and every rating counts as good.
    const bool isGood = !rate->Enabled || rating >= rate->RateLevel;
    if (isGood)
        OfferStore(rating);
    else if (asksWhatIsWrong)
        OfferSupport(rating);
}

void AppRatePopupContext::OnClosed() {
    if (!_isRated) SupportManager::IncreaseNegativeResultsCounter();
}

void VipRatePopupContext::OnRate() {
    _isRated = true;
    using Vip = VipSupportWrapper;
    New<VipSupportSetRatingCmd>(Vip::AgentId(), StarsContext->Rating, Comment.Value().Trim(), Vip::DialogId())
        ->Execute();
    ClosePopup();
}

void VipRatePopupContext::OnClosed() {
    if (!_isRated) New<VipSupportSetRatingCmd>(0, 0, "", 0)->Execute();
}

}
