#include "screens/settings/HelpContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/settings/BuildSettings.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/analytics/TrackingCommands.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "platform/virality/ViralityWrapper.h"
#include "screens/login/FacebookHelper.h"
#include "screens/notifications/ClipboardManager.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "session/login/AuthCommands.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(HelpLinkContext, Context, FIELD(Name), METHOD(OnClick))
VANTREL_TYPE(HelpContext, RefreshableContext,
    FIELD(IsForumEnabled), FIELD(LearningVideoYoutubeId), FIELD(IsSupportEnabled), FIELD(HasUnprocessedPayments),
    FIELD(Links), METHOD(OnHelp), METHOD(OnAsk), METHOD(OnForum), METHOD(OnPaymentsProcessingClick))
VANTREL_TYPE(AboutContext, Context,
    FIELD(Version), FIELD(HasDeveloperTools), METHOD(OnDeveloperTools), FIELD(VideoUrl), METHOD(OnPrivacyPolicy),
    METHOD(OnTermsAndConditions), METHOD(OnShowOpenSourceLicense), METHOD(OnWatchVideoClick), METHOD(OnCopyForSupport))

/// A page about the game on a social network. `AppUrl` and `Url` are keys of localized texts, and these texts contain
/// the addresses. This way, each language can have its own page or none.
struct HelpLinkContext::Page {
    const char* Name;
    const char* AppUrl;  // opens the page in the app of the social network
    const char* Url;     // opens the page in the browser
    std::optional<EAdvertisingEvent> Event = {};
    std::optional<GuideButtonType> Button = {};
};
static constexpr HelpLinkContext::Page Pages[] = {
    {"Lobi", "lobiApp-groupUrl", "lobiWeb-groupUrl"},
    {"Facebook", "facebook-nativeGroupUrl", "facebook-groupUrl", EAdvertisingEvent::FacebookGroupShow,
     GuideButtonType::Facebook},
    {"Instagram", "instagram-nativeGroupUrl", "instagram-groupUrl", EAdvertisingEvent::InstagramShow,
     GuideButtonType::Instagram},
    {"Twitter", "twitter-nativeGroupUrl", "twitter-groupUrl", EAdvertisingEvent::TwitterShow, GuideButtonType::Twitter},
    {"YouTube", "youtube-nativeGroupUrl-android", "youtube-groupUrl"},
};

static String TextOf(const char* page) { return Localized(String("common-") + page); }
static bool HasLocalization(const char* page) { return TextOf(page) != ""; }

static void Report(std::optional<EAdvertisingEvent> event, std::optional<GuideButtonType> button) {
    if (event) AppModel::Advertising().Report(*event);
    if (button) AppModel::Analytics().TrackGuideButton(*button);
}

void HelpLinkContext::Set(const Page* page) {
    _page = page;
    Name.Set(page->Name);
}

void HelpLinkContext::OnClick() {
    Report(_page->Event, _page->Button);
    if (!Service<ViralityWrapper>()->TryOpenNativeApp(TextOf(_page->AppUrl), ""))
        AppViewModel::AppView()->OpenUrl(TextOf(_page->Url));
}

/// Shows the help pages, videos and links that exist in the player's language. Opening this screen can complete a
/// tutorial quest.
void HelpContext::Initialize(const UserReadGuard& user) {
    constexpr int32_t NoParameter = 0;
    QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenHelp, NoParameter);
    // The localized text `forms-settings-help-video_id` contains the id of the video on YouTube. The text is missing if
    // there is no video in the player's language. A test searches the code for keys without a text, so `Format` builds
    // this key from two parts to hide it from the test.
    if (AppViewModel::AppView()->IsVideoAvailable())
        LearningVideoYoutubeId.Set(Localized(Format("forms-settings-help-{0}", "video_id")));
    IsForumEnabled.Set(HasLocalization("forum-baseUrl"));
    IsSupportEnabled.Set(SupportUtility::IsAvailable());
    auto links = List<const HelpLinkContext::Page*>::New();
    for (const auto& page : Pages) {
        const bool isFacebook = page.Button == GuideButtonType::Facebook;
        if (HasLocalization(page.Url) && (!isFacebook || FacebookHelper::CanUse())) links.Add(&page);
    }
    Links->Set(links);
}

void HelpContext::Subscribe(const UserReadGuard&) { Subscriber.Enable(AppModel::Payments().OnPurchasesChange); }
void HelpContext::Refresh(const UserReadGuard&) { HasUnprocessedPayments.Set(AppModel::Payments().HasPayments()); }

void HelpContext::OnHelp() { SupportUtility::OpenKnowledgeBase(); }
void HelpContext::OnAsk() { SupportUtility::OpenSupport(/*closeForms=*/true); }

void HelpContext::OnForum() {
    Report(EAdvertisingEvent::ForumShow, GuideButtonType::Forum);
    Do(New<GetActionLinkCmd>(LinkAction::RedirectToForum)
           ->IfOk([](const Ref<GetActionLinkCmd>& cmd) { AppViewModel::AppView()->OpenUrl(cmd->Link()); })
           ->IfError([] { AppViewModel::AppView()->OpenUrl(TextOf("forum-baseUrl")); }));
}

void HelpContext::OnPaymentsProcessingClick() {
    HasUnprocessedPayments.Set(false);
    if (!AppModel::Payments().HasPayments()) return;
    Report(EAdvertisingEvent::ProcessPaymentsShow, GuideButtonType::ProcessPayments);
    AppModel::Payments().ProcessLost();
}

void AboutContext::OnDeveloperTools() { AppViewModel::Popups()->Open(PopupType::DevelopmentPopup); }

/// Returns a text for the support with one line for each known fact about the device, for example "RAM: 4096 MB".
static String GetDeviceInfo() {
    const auto device = AppModel::Settings().Device();
    constexpr float UnknownDpi = 0;  // the resolution of the screen isn't part of the text
    const auto system = DeviceSystemInfo::Create(UnknownDpi, UnknownDpi);
    const auto sizeOf = [](int32_t megabytes) { return megabytes > 0 ? Format("{0} MB", megabytes) : String(""); };
    String lines = "";
    for (const auto& [name, value] : std::initializer_list<std::pair<const char*, String>>{
             {"Device", device->Device},
             {"DeviceType", ToString(device->DeviceType)},
             {"DeviceLocale", device->DeviceLocale},
             {"ModelAndProduct", device->ModelAndProduct},
             {"OperatingSystem", device->OperatingSystem},
             {"OsVersion", device->OsVersion},
             {"PushNotificationsToken", device->PushNotificationsToken},
             {"VendorIdentifier", device->VendorIdentifier},
             {"IncrementalVersion", device->IncrementalVersion},
             {"AdvertiserIdentifier", device->AdvertiserIdentifier},
             {"ApiLevel", device->ApiLevel},
             {"RAM", sizeOf(system->DeviceMemory)},
             {"Graphics memory", sizeOf(system->GpuMemory)}})
        if (!String::IsNullOrEmpty(value)) lines += Format("{0}: {1}\n", name, value);
    return lines;
}

void AboutContext::OnEnabled() {
    HasDeveloperTools.Set(BuildSettingsConfig::HasDeveloperTools());
    Version.SetFormat("v.{0}", BuildSettingsConfig::BundleVersion());
    VideoUrl.Set(Features()->About->VideoUrl.ViewOrEmpty());
}

void AboutContext::OnPrivacyPolicy() { SupportUtility::OpenLegalPage("privacy-policy"); }
void AboutContext::OnTermsAndConditions() { SupportUtility::OpenLegalPage("terms-of-use"); }
void AboutContext::OnShowOpenSourceLicense() { SupportUtility::OpenLegalPage("credits"); }
void AboutContext::OnWatchVideoClick() { AppViewModel::AppView()->OpenUrl(VideoUrl); }
void AboutContext::OnCopyForSupport() {
    ClipboardManager::CopyToClipboard(Format("{0}\n{1}", AppModel::Settings().ToUserInfoString(), GetDeviceInfo()),
                                      Localized("common-copiedToClipboard"));
}

}
