/*
 * Passes the game's Facebook calls on to the current IFacebookSdk and fills in default fields,
 * form data and request types. A new wrapper starts with a substitute that refuses calls, and
 * SetSdk() replaces it with the device's SDK. Account data, friends, permissions and the removal
 * of requests use Api(); gifts and invitations use AppRequest(). Separately, a table translates
 * the game's event and parameter values into Facebook's names.
 */
#include "platform/social/FacebookPluginWrapper.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(FacebookConfig, Object,
    FIELD(FacebookAppId),
    FIELD(FacebookSendGiftId),
    FIELD(OpenGraphUrl))

namespace {

// Allows the wrapper to be used before or without SetSdk(). Calls that ask for a result get an
// error through their callback, and the others do nothing.
class AbsentSdk : public Implements<Object, IFacebookSdk> {
public:
    String UserId() const override { return nullptr; }
    String Token() const override { return nullptr; }
    bool IsLoggedIn() const override { return false; }
    bool IsInitialized() const override { return false; }
    // The callback isn't invoked, so code that must also run without the SDK can't depend on it.
    void Init(const String&, const String&, Action<>) override {}
    void LogIn(const List<String>&, bool, FbLoginCallback callback) override {
        // Only Error is set. Cancelled stays false, so the caller can tell a refusal from a player
        // who cancelled.
        callback.SafeInvoke({.Error = Refusal});
    }
    void LogOut() override {}
    void ActivateApp() override {}
    void Api(const String&, FbHttpMethod, const Dictionary<String, String>&, FbGraphCallback callback) override {
        callback.SafeInvoke({.Error = Refusal});
    }
    void AppRequest(const FacebookAppRequest&, FbAppRequestCallback callback) override {
        callback.SafeInvoke({.Error = Refusal});
    }
    void LogAppEvent(const String&, std::optional<float>, const Dictionary<String, Value>&) override {}

private:
    static constexpr char Refusal[] = "The network is not available on this device";
};

/// Returns the parameters for a request to Facebook. The only parameter is `key`, with all values separated by commas.
/// Returns no parameter if there are no values.
Dictionary<String, String> Fields(const char* key, const List<String>& values) {
    auto data = Dictionary<String, String>::New();
    if (values && values.Count() > 0) data.Add(key, String::Join(",", values));
    return data;
}

List<String> OrDefault(const List<String>& fields, std::initializer_list<String> usual) {
    // The null check has to come before Count(). An empty list is treated like a missing one.
    return fields && fields.Count() > 0 ? fields : List<String>(usual);
}

}

FacebookPluginWrapper::FacebookPluginWrapper() : _sdk(New<AbsentSdk>()) {}

void FacebookPluginWrapper::Init(Action<> onInitComplete) {
    // The app id comes from the configuration, so the configuration must be available before this
    // call.
    Sdk().Init(FacebookConfig::Instance()->FacebookAppId, "en_US", std::move(onInitComplete));
}

void FacebookPluginWrapper::GetAccountInfo(FbGraphCallback callback, const List<String>& fields) {
    const auto asked = OrDefault(fields, {"id", "name", "email", "first_name", "last_name", "locale", "link",
                                          "timezone", "gender", "apprequests", "permissions", "picture.type(large)"});
    Sdk().Api("/me", FbHttpMethod::GET, Fields("fields", asked), std::move(callback));
}

void FacebookPluginWrapper::GetFriends(FbGraphCallback callback, const List<String>& fields) {
    // The limit is part of the query, while the fields travel as form data. Only one page of up to
    // 1000 friends is requested.
    Sdk().Api("/me/friends?limit=1000", FbHttpMethod::GET, Fields("fields", OrDefault(fields, {"id", "name"})),
              std::move(callback));
}

void FacebookPluginWrapper::GetPermissions(FbGraphCallback callback) {
    Sdk().Api("/me/permissions", FbHttpMethod::GET, nullptr, std::move(callback));
}

void FacebookPluginWrapper::CloseRequests(const List<String>& requestIds, FbGraphCallback callback) {
    // The ids are joined into one value, so a single DELETE covers them all. With an empty list
    // the call is still made, but without `ids`.
    Sdk().Api("/", FbHttpMethod::DELETE, Fields("ids", requestIds), std::move(callback));
}

void FacebookPluginWrapper::SendGift(const String& title, const String& message, const String& giftId,
                                     const List<String>& recipients, const String& data,
                                     FbAppRequestCallback callback) {
    // Matched by position, so the order must follow the members of FacebookAppRequest, where Data
    // comes before Recipients.
    Sdk().AppRequest({title, message, data, recipients, AppRequestActionType::SEND, giftId}, std::move(callback));
}

void FacebookPluginWrapper::SendInvite(const String& title, const String& message, const List<String>& recipients,
                                       const String& data, FbAppRequestCallback callback) {
    // ActionType isn't named and stays without a value, because an invitation neither sends an
    // object nor asks for one.
    Sdk().AppRequest({.Title = title, .Message = message, .Data = data, .Recipients = recipients},
                     std::move(callback));
}

String FacebookPluginWrapper::GetParameterName(EFacebookParameter parameter) {
    // Indexed by the numeric value of EFacebookParameter, so the order must match the enum. For
    // example, AchievedLevel is 3 and selects "fb_mobile_level_achieved". A new enum value needs
    // its name at the same position.
    static constexpr const char* Names[] = {
        "fb_content_id",          "fb_registration_method",       "fb_level",
        "fb_mobile_level_achieved", "fb_mobile_complete_registration", "fb_mobile_tutorial_completion",
        "fb_mobile_initiated_checkout", "fb_mobile_purchase"};
    // The cast to an unsigned type turns a negative value into a very large index, so the single
    // comparison below rejects values on both sides of the range.
    const auto index = static_cast<size_t>(parameter);
    return index < std::size(Names) ? Names[index] : "";
}

}
