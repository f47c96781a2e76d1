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

void AppRatePopupContext::Rate(bool asksWhatIsWrong) {
    _isRated = true;
    ClosePopup();
    const auto rating = StarsContext->Rating.Value();
    AppModel::Analytics().LogEvent(vantrel::ToString(EventCategory::Rate), "Player rate application",
                                   "Application rate", rating);
    const auto rate = Features()->Rate;
    const bool isGood = !rate->Enabled || rating >= rate->RateLevel;
    if (!isGood && !asksWhatIsWrong) return;
    const auto answer = [=](bool goes) {
        using enum RateType;
        AppModel::Analytics().LogRateResult(isGood ? goes ? WentToStoreAfterGoodRate : ExitAfterGoodRate
                                            : goes ? WentToSupportAfterBadRate
                                                   : ExitAfterBadRate,
                                            rating, isGood);
        if (isGood && !goes) return SupportManager::IncreaseNegativeResultsCounter();
        SupportManager::DoNotShowRateAlertAgain();
        if (isGood)
            AppViewModelOf<ViralityWrapper>::Impl()->OpenRateMyApp(
                [](const String& url) { AppViewModel::AppView()->OpenUrl(url); });
        else if (goes)
            SupportUtility::OpenSupport(true);
    };
    const auto refuse = [answer] { answer(false); };
    vantrel::Ask(
        Localized(isGood ? "popups-appRatePopup-rateAppOnPlayStore" : "popups-appRatePopup-leaveFeedbackViaHelpshift"),
        [answer] { answer(true); }, refuse, refuse);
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
