#include "session/messenger/ViberPlugin.h"

#include "base/GetOrCreate.h"
#include "base/text/Url.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "session/messenger/ViberConfig.h"
#include "system/Device.h"

namespace vantrel {

namespace {

constinit Logger Log("ViberPlugin");

const AndroidCallsHelper& Helper() {
    static const auto& helper = *new AndroidCallsHelper("com.orvandi.viber.ViberPlugin");
    return helper;
}

/// Calls a method of the device's Viber plugin and returns its result. Returns false if the device has no such plugin.
bool Ask(const char* method) {
    try {
        return Helper().CallStaticMethod(method).To<bool>();
    } catch (const DeviceException&) {
        return false;
    }
}

}

bool ViberPlugin::IsInstalled() const { return Ask("IsAvailable"); }
bool ViberPlugin::IsResumedFromActivity() const { return Ask("IsResumedFromActivity"); }

void ViberPlugin::Login(ViberPermissions scope, LoginCallback callback) {
    if (!IsInstalled()) return;
    _loginCallback = std::move(callback);
    _connectCalled = true;
    Helper().CallStaticMethod("Connect", {Value::Of(ViberConfig::Instance()->ViberAppId),
                                          Value::Of(static_cast<int32_t>(scope))});
}

Dictionary<String, List<String>> ViberPlugin::ParseQueryString(const String& url) {
    auto parameters = Dictionary<String, List<String>>::New();
    for (const auto& [name, value] : ParseQuery(url)) GetOrCreate(parameters, name).Add(value);
    return parameters;
}

/// Passes the token from the link to the callback of the login, or null if there is none.
void ViberPlugin::OnLoginFinished(const String& url) {
    // Anybody can create such a link with their own token. So accept it only after the player has started a login.
    if (!_loginCallback) {
        if (!String::IsNullOrEmpty(url)) Log.Warn("A link of the messenger came that nobody asked for");
        return;
    }
    String token;
    if (!String::IsNullOrEmpty(url)) {
        const auto parameters = ParseQueryString(UnescapeUrl(url.View()));
        const auto authorized = parameters.GetValueOrDefault("authorized");
        // If the link has no parameter "authorized", it isn't an answer, so the login keeps waiting.
        if (!authorized || String::IsNullOrEmpty(authorized.First())) return;
        // A parameter can occur several times in a link, so it has a list of values.
        if (const auto tokens = parameters.GetValueOrDefault("token")) token = String::Join(",", tokens);
    }
    const auto callback = std::exchange(_loginCallback, nullptr);
    callback(token);
}

void ViberPlugin::OnResumed() {
    if (!std::exchange(_connectCalled, false)) return;
    // If the player has returned without Viber's help, the login in Viber was cancelled. Otherwise, Viber's link with
    // the result arrives soon, so keep waiting for it.
    if (!IsResumedFromActivity()) OnLoginFinished(nullptr);
}

}
