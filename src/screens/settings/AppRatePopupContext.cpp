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

/// Reports the rating. After a good rating (at least `RateLevel` stars), asks the player to rate the game in the store,
/// too. After a bad one, offers to write to the support if `asksWhatIsWrong` is true.
void AppRatePopupContext::Rate(bool asksWhatIsWrong) {
    _isRated = true;
    ClosePopup();
    const auto rating = StarsContext->Rating.Value();
    AppModel::Analytics().LogEvent(vantrel::ToString(EventCategory::Rate), "Player rate application",
                                   "Application rate", rating);
    const auto rate = Features()->Rate;
    const bool isGood = !rate->Enabled || rating >= rate->RateLevel;
    if (!isGood && !asksWhatIsWrong) return;
    const auto onAnswer = [=](bool hasAgreed) {
        using enum RateType;
        const auto goodResult = hasAgreed ? WentToStoreAfterGoodRate : ExitAfterGoodRate;
        const auto badResult = hasAgreed ? WentToSupportAfterBadRate : ExitAfterBadRate;
        AppModel::Analytics().LogRateResult(isGood ? goodResult : badResult, rating, isGood);
        // If the player has given a good rating but doesn't want to go to the store, ask again later, but at most three
        // times. In all other cases, don't ask again.
        if (isGood && !hasAgreed) return SupportManager::IncreaseNegativeResultsCounter();
        SupportManager::DoNotShowRateAlertAgain();
        if (isGood)
            AppViewModelOf<ViralityWrapper>::Impl()->OpenRateMyApp(
                [](const String& url) { AppViewModel::AppView()->OpenUrl(url); });
        else if (hasAgreed)
            SupportUtility::OpenSupport(/*closeForms=*/true);
    };
    const auto agree = [onAnswer] { onAnswer(true); };
    const auto refuse = [onAnswer] { onAnswer(false); };
    vantrel::Ask(
        Localized(isGood ? "popups-appRatePopup-rateAppOnPlayStore" : "popups-appRatePopup-leaveFeedbackViaHelpshift"),
        agree, refuse, refuse);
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
