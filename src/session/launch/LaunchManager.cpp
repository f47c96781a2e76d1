#include "session/launch/LaunchManager.h"

#include "base/GetOrCreate.h"
#include "base/Register.h"
#include "base/text/Url.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/ModelManager.h"
#include "core/device/DeviceReceivers.h"
#include "core/settings/BuildSettings.h"
#include "json/JsonMain.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/settings/FeatureSettings.h"
#include "services/device/DeviceInfoProvider.h"
#include "session/launch/DeepLinkData.h"
#include "session/launch/ProfileLink.h"
#include "session/messenger/ViberConfig.h"
#include "session/messenger/ViberPlugin.h"

namespace vantrel {

VANTREL_MANAGER(Launch, LaunchManager, .OnInit = &LaunchManager::Initialize)

VANTREL_TYPE(LaunchData, Object,
    FIELD(ServerId, "s"),
    FIELD(Url, "u"),
    FIELD(OpenFromKey, "k"))

namespace {

constinit Logger Log("LaunchManager");

// The device sends the launch parameters to the receiver with this name, and calls OnLaunchParamsRecived(). The
// device's plugin contains both names, so don't change them.
constexpr char ReceiverName[] = "_AppView";

class LaunchParamsReceiver : public Object {
    VANTREL_OBJECT(LaunchParamsReceiver)
    void OnLaunchParamsRecived(const String& json) {
        Log.InfoFormat("OnLaunchParamsRecived: {0}", HideQueryValues(json));
        AppModel::Launch().ProcessLaunchParamsJson(json);
    }
};
VANTREL_TYPE(LaunchParamsReceiver, Object, METHOD(OnLaunchParamsRecived))

String GameScheme() { return Format("zq{0}", BuildSettingsConfig::ApplicationId()); }
String ViberScheme() { return Format("vb{0}", ViberConfig::Instance()->ViberAppId).ToLower(); }

}

void LaunchManager::Initialize() {
    AddGameReceiver(DeepLinkTarget::Profile, ProcessProfileLink);
    DeviceReceivers::Add(ReceiverName, New<LaunchParamsReceiver>());
    Guarded(Log, "Failed to ask for the launch parameters",
            [] { DeviceManager::SetLaunchParamsReceiver(ReceiverName, "OnLaunchParamsRecived"); });
}

bool LaunchManager::IsMultiserverEnabled() {
    const auto features = Features();
    return !features || !features->MultiserverDeeplinkDisabled;
}

String LaunchManager::InputUrl() const {
    if (!_rawData.IsNull()) return _rawData;
    String url;
    Guarded(Log, "Failed to get the address that the game was opened with",
            [&] { url = DeviceManager::DataProvider()->GetAndRemoveInputUrl(); });
    return GetScheme(url) == ViberScheme() ? String() : url;
}

void LaunchManager::ProcessLaunchParamsJson(const String& json) {
    if (!String::IsNullOrEmpty(json)) ProcessLaunchParams(JsonMain::FromJsonStr<LaunchData>(json));
}

/// Processes the parameters with which the game was opened. Opens the link if there is one. Otherwise, offers to enter
/// the game world `ServerId`. Without a game world, opens the support page if the player came for it. `ServerId` is
/// also stored for the next login, because a link may belong to this game world.
void LaunchManager::ProcessLaunchParams(const Ref<LaunchData>& data) {
    if (!data) return Log.Info("Could not parse launch params");
    const bool hasUrl = !String::IsNullOrEmpty(data->Url);
    // The game server can forbid that launch parameters change the game world. Then the game only processes links, so
    // the support page doesn't open either.
    if (!hasUrl && !IsMultiserverEnabled()) return;
    Log.InfoFormat("Process Launch State. Url = '{0}', ServerId = '{1}', OpenFromKey = '{2}'.",
                   HideQueryValues(data->Url), data->ServerId, data->OpenFromKey);
    _preferredServerId = data->ServerId;
    _rawData = nullptr;  // forgets the previous link; ProcessDeepLink() stores the new one
    if (hasUrl) {
        ProcessDeepLink(data->Url);
    } else if (data->ServerId) {
        // The handler of this event asks the player whether to enter the other world.
        if (!OnServerChanged.Handlers()->IsEmpty()) OnServerChanged.Dispatch(*data->ServerId);
    } else if (data->OpenFromKey == OpenFromSupport) {
        auto link = New<DeepLinkData>();
        link->Target = DeepLinkTarget::Form;
        link->FormTarget = static_cast<int32_t>(DeepLinkFormTarget::SupportForm);
        ProcessGameDeeplink(link);
    }
}

/// Processes a link of the game or of the messenger Viber. Ignores all other links. When a player logs in to Viber,
/// Viber opens the game with a link that contains the result of this login.
void LaunchManager::ProcessDeepLink(const String& url) {
    const auto scheme = GetScheme(url);
    const bool isOfViber = scheme == ViberScheme();
    _rawData = isOfViber ? String() : url;  // Viber's link contains a token, so don't keep it
    if (scheme.IsNull()) return Log.ErrorFormat("This is no address: '{0}'", HideQueryValues(url));
    if (!isOfViber && scheme != GameScheme())
        return Log.WarnFormat("Could not find relevant action for scheme: [{0}]", scheme);
    Log.InfoFormat("Deeplink was processed for scheme [{0}]", scheme);
    if (isOfViber)
        Service<ViberPlugin>()->OnLoginFinished(url);
    else
        ProcessGameDeeplink(url);
}

void LaunchManager::DropDeeplink() {
    _rawData = nullptr;
    OnDeeplinkDropped.Dispatch();
}

void LaunchManager::ProcessGameDeeplink(const String& url) {
    ProcessGameDeeplink(DeepLinkData::CreateFromUrlData(url));
}

void LaunchManager::ProcessGameDeeplink(const Ref<DeepLinkData>& data) {
    AppModel::Advertising().ReportCampaign(data->UtmSource, data->UtmCampaign, data->UtmMedium, data->UtmTerm,
                                           data->UtmContent);
    List<Receiver> receivers;
    if (!_receivers.TryGetValue(data->Target, receivers))
        return Log.WarnFormat("Could not find method for DeeplinkTarget = [{0}]", static_cast<int32_t>(data->Target));
    for (const auto& receiver : receivers.Clone()) receiver(data);
}

void LaunchManager::AddGameReceiver(DeepLinkTarget target, Receiver receiver) {
    GetOrCreate(_receivers, target).Add(std::move(receiver));
    Log.Info("Receiver was added");
}

}
