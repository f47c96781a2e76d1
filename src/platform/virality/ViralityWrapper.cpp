/*
 * Passes texts and links to static methods of a Java helper class, and opens the store page or the
 * browser. Requests go out through Call(). The result of a share comes back separately, through a
 * receiver that the constructor registers and that dispatches ShareLinkCompleted.
 */
#include "platform/virality/ViralityWrapper.h"

#include "base/Register.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "core/settings/BuildSettings.h"
#include "net/web/WebHelper.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "system/Device.h"

namespace vantrel {

namespace {

constinit Logger Log("ViralityWrapper");

constexpr char PluginName[] = "com.orvandi.virality.ViralityPluginHelper";

Value Call(const char* method, std::initializer_list<Value> arguments) {
    return AndroidCallsHelper(PluginName).CallStaticMethod(method, arguments);
}

class ViralityReceiver : public Object {
    VANTREL_OBJECT(ViralityReceiver)
    Action<const String&> Shared;
    void OnShareLink(const String& application) { Shared(application); }
};
VANTREL_TYPE(ViralityReceiver, Object, METHOD(OnShareLink))

}

ViralityWrapper::ViralityWrapper() {
    auto receiver = New<ViralityReceiver>();
    // Captures the event instead of `this`, so a late answer from the device doesn't reach into a
    // destroyed wrapper.
    receiver->Shared = [event = ShareLinkCompleted](const String& application) { event.Dispatch(application); };
    DeviceReceivers::Add("ViralityReceiver", receiver);
}

void ViralityWrapper::OpenNativeSmsClient(const String& message) {
    Log.Info("OpenNativeSmsClient call");
    Call("OpenSMSClient", {Value::Of(message)});
}

void ViralityWrapper::OpenNativeMailClient(const String& subject, const String& message) {
    Log.Info("OpenNativeMailClient call");
    Call("OpenMailClient", {Value::Of(subject), Value::Of(message)});
}

bool ViralityWrapper::CanShare() { return AndroidCallsHelper(PluginName).Exists(); }

void ViralityWrapper::ShareLink(const String& text, const String& link) {
    Log.Info("ShareLink call");
    Call("ShareLink", {Value::Of(text), Value::Of(link)});
}

void ViralityWrapper::OpenRateMyApp(const Action<const String&>& openUrl) {
    Log.Info("OpenRateMyApp call");
    const auto device = AppModel::Settings().Device();
    // If the device data are missing or name another system, `openUrl` gets the update address
    // from the build settings.
    const bool hasStore = device && device->DeviceType == DeviceOSId::Android;
    openUrl(hasStore ? "market://details?id=" + EscapeUrl(AppModel::Settings().AppBundleName.ViewOrEmpty())
                     : BuildSettingsConfig::UpdateUrl());
}

bool ViralityWrapper::TryOpenNativeApp(const String& url, const String& browserUrl) {
    // The order of the tests matters: CanShare() checks that the helper class exists before Call()
    // uses it. If a test fails or the application doesn't open, the browser is next, so an empty
    // `url` goes straight to `browserUrl`.
    if (!String::IsNullOrEmpty(url) && CanShare() && Call("TryOpenApp", {Value::Of(url)}).To<bool>()) return true;
    if (String::IsNullOrEmpty(browserUrl)) return false;
    WebHelper::OpenUrl(browserUrl);
    return true;
}

}
