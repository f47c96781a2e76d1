#include "screens/settings/AppRatePopupContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/analytics/TrackingCommands.h"
#include "model/market/VipCommands.h"
#include "model/market/VipSupportWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "platform/virality/ViralityWrapper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/common/SupportManager.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(AppRatePopupContext, PopupContextRefreshableBase, "Assets.Mobile.ViewModel.Popups.AppRatePopupContext",
             FIELD(StarsContext), METHOD(OnRate), METHOD(OnRateWithoutReview), METHOD(OnClose))
VANTREL_TYPE(VipRatePopupContext, PopupContextRefreshableBase,
             "Assets.Mobile.ViewModel.Base.Popups.VipRatePopupContext", FIELD(StarsContext), FIELD(Comment),
             METHOD(OnRate), METHOD(OnClose))

void AppRatePopupContext::OnRate() { Rate(true); }
void AppRatePopupContext::OnRateWithoutReview() { Rate(false); }

/// Asks the player to rate the game in the store, too. If the player refuses, asks again later, but at most three
/// times.
static void OfferStore(int32_t rating) {
    constexpr bool IsGood = true;
    const auto agree = [rating] {
        AppModel::Analytics().LogRateResult(RateType::WentToStoreAfterGoodRate, rating, IsGood);
        SupportManager::DoNotShowRateAlertAgain();
        AppViewModelOf<ViralityWrapper>::Impl()->OpenRateMyApp(
            [](const String& url) { AppViewModel::AppView()->OpenUrl(url); });
    };
    const auto refuse = [rating] {
        AppModel::Analytics().LogRateResult(RateType::ExitAfterGoodRate, rating, IsGood);
        SupportManager::IncreaseNegativeResultsCounter();
    };
    vantrel::Ask(Localized("popups-appRatePopup-rateAppOnPlayStore"), agree, /*onNo=*/refuse, /*onClosed=*/refuse);
}

/// Asks if the player wants to write to the support. After the answer, the game never asks for a rating again.
static void OfferSupport(int32_t rating) {
    constexpr bool IsGood = false;
    const auto agree = [rating] {
        AppModel::Analytics().LogRateResult(RateType::WentToSupportAfterBadRate, rating, IsGood);
        SupportManager::DoNotShowRateAlertAgain();
        SupportUtility::OpenSupport(/*closeForms=*/true);
    };
    const auto refuse = [rating] {
        AppModel::Analytics().LogRateResult(RateType::ExitAfterBadRate, rating, IsGood);
        SupportManager::DoNotShowRateAlertAgain();
    };
    vantrel::Ask(Localized("popups-appRatePopup-leaveFeedbackViaHelpshift"), agree, /*onNo=*/refuse,
                 /*onClosed=*/refuse);
}

/// Reports the rating. After a good rating (at least `RateLevel` stars), asks the player to rate the game in the store,
/// too. After a bad one, offers to write to the support if `asksWhatIsWrong` is true.
void AppRatePopupContext::Rate(bool asksWhatIsWrong) {
    _isRated = true;
    ClosePopup();
    const auto rating = StarsContext->Rating.Value();
    AppModel::Analytics().LogEvent(vantrel::ToString(EventCategory::Rate), "Player rate application",
                                   "Application rate", rating);
    const auto rate = Features()->Rate;
    // If the settings in `rate` are disabled, every rating counts as good.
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
    using Vip = VipSupportWrapperReadOnly;
    New<VipSupportSetRatingCmd>(Vip::AgentId(), StarsContext->Rating, Comment.Value().Trim(), Vip::DialogId())
        ->Execute();
    ClosePopup();
}

void VipRatePopupContext::OnClosed() {
    if (!_isRated) New<VipSupportSetRatingCmd>(0, 0, "", 0)->Execute();
}

}
