/*
 * Turns the game's social requests into Graph API calls and app requests on an IFacebookSdk. The
 * constructor puts a refusing substitute in place of a missing SDK, so the other methods can use
 * Sdk() without a null check. Queries for data go through Api(), with lists joined into one form
 * field, while gifts and invitations go through AppRequest(). Answers and errors come back through
 * the caller's callback.
 */
#include "platform/social/FacebookPlugin.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(FacebookConfig, Object, "Orvandi.Plugins.Facebook.FacebookConfig",
    FIELD(FacebookAppId),
    FIELD(FacebookSendGiftId))

namespace {

// Stands in for the SDK. Calls that take a FacebookCallback answer with an error, so their callers
// aren't left waiting.
class AbsentSdk : public Implements<Object, IFacebookSdk> {
public:
    String UserId() const override { return nullptr; }
    String Token() const override { return nullptr; }
    bool IsLoggedIn() const override { return false; }
    bool IsInitialized() const override { return false; }
    // Doesn't invoke its callback, and IsInitialized() stays false afterwards.
    void Init(const String&, const String&, Action<>) override {}
    void LogIn(const List<String>&, bool, FacebookCallback callback) override { Refuse(callback); }
    void LogOut() override {}
    void ActivateApp() override {}
    void Api(const String&, GraphMethod, const Dictionary<String, String>&, FacebookCallback callback) override {
        Refuse(callback);
    }
    void AppRequest(const FacebookAppRequest&, FacebookCallback callback) override { Refuse(callback); }
    void LogAppEvent(const String&, std::optional<float>, const Dictionary<String, Value>&) override {}

private:
    static void Refuse(const FacebookCallback& callback) {
        // RawResult is null here, so a callback has to look at Error before it parses the result.
        callback.SafeInvoke({nullptr, "The network is not available on this device"});
    }
};

/// One form field with all values; none for no values.
Dictionary<String, String> Fields(const char* key, const List<String>& values) {
    auto data = Dictionary<String, String>::New();
    // For example, the key "fields" with "id" and "name" gives the single entry fields =
    // "id,name".
    if (values && values.Count() > 0) data.Add(key, String::Join(",", values));
    return data;
}

List<String> OrDefault(const List<String>& fields, std::initializer_list<String> usual) {
    // A null list and an empty one both select the usual fields.
    return fields && fields.Count() > 0 ? fields : List<String>(usual);
}

}

FacebookPlugin::FacebookPlugin(Ref<IFacebookSdk> sdk) : _sdk(std::move(sdk)) {
    // Keeps _sdk from being null, which Sdk() relies on when it dereferences it.
    if (!_sdk) _sdk = New<AbsentSdk>();
}

void FacebookPlugin::GetAccountInfo(FacebookCallback callback, const List<String>& customFields) {
    const auto fields = OrDefault(customFields, {"id", "name", "email", "first_name", "last_name", "locale", "link",
                                                 "timezone", "gender", "apprequests", "permissions",
                                                 "picture.type(large)"});
    Sdk().Api("/me", GraphMethod::Get, Fields("fields", fields), std::move(callback));
}

void FacebookPlugin::GetFriends(FacebookCallback callback, const List<String>& customFields) {
    // Asks for up to 1000 friends in a single request; further pages aren't requested here.
    Sdk().Api("/me/friends?limit=1000", GraphMethod::Get, Fields("fields", OrDefault(customFields, {"id", "name"})),
              std::move(callback));
}

void FacebookPlugin::GetPermissions(FacebookCallback callback) {
    Sdk().Api("/me/permissions", GraphMethod::Get, nullptr, std::move(callback));
}

void FacebookPlugin::CloseRequests(const List<String>& requestIds, FacebookCallback callback) {
    // One DELETE on the root removes all objects listed in `ids`, so several requests need only
    // one call.
    Sdk().Api("/", GraphMethod::Delete, Fields("ids", requestIds), std::move(callback));
}

void FacebookPlugin::SendGift(const String& title, const String& message, const String& openGraphObjectId,
                              const List<String>& recipients, const String& data, FacebookCallback callback) {
    // The values are matched by position: data comes before recipients, unlike in the parameter
    // list. Title, message and data are all strings, so the compiler wouldn't notice if they were
    // swapped.
    Sdk().AppRequest({title, message, data, recipients, "send", openGraphObjectId}, std::move(callback));
}

void FacebookPlugin::SendInvite(const String& title, const String& message, const List<String>& recipients,
                                const String& data, FacebookCallback callback) {
    // The two nulls are the action type and the object id, which makes this a plain request.
    Sdk().AppRequest({title, message, data, recipients, nullptr, nullptr}, std::move(callback));
}

}
