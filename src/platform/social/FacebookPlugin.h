#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "base/Value.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// What this build knows of the network: data/Config/FacebookConfig.json.
class FacebookConfig : public ProjectConfigurationObject<FacebookConfig> {
    VANTREL_OBJECT(FacebookConfig)
    String FacebookAppId = "";
    String FacebookSendGiftId = "";
};

VANTREL_ENUM(GraphMethod, int32_t, Get, Post, Delete)

/// What came of a call to the network: JSON text, or an error.
struct FacebookResult {
    String RawResult;
    String Error;
};
using FacebookCallback = Action<const FacebookResult&>;

struct FacebookAppRequest {
    String Title;
    String Message;
    String Data;
    List<String> Recipients;
    /// "send" or "askfor" an object of the network; absent for a plain request.
    String ActionType;
    String ObjectId;
};

/// The network's own library, as far as the game calls it. A device brings one with it.
class IFacebookSdk : public Interface {
public:
    virtual String UserId() const = 0;  // absent while nobody is logged in
    virtual String Token() const = 0;   // likewise
    virtual bool IsLoggedIn() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual void Init(const String& appId, const String& locale, Action<> onInitComplete) = 0;
    virtual void LogIn(const List<String>& permissions, bool publish, FacebookCallback callback) = 0;
    virtual void LogOut() = 0;
    virtual void ActivateApp() = 0;
    virtual void Api(const String& query, GraphMethod method, const Dictionary<String, String>& formData,
                     FacebookCallback callback) = 0;
    virtual void AppRequest(const FacebookAppRequest& request, FacebookCallback callback) = 0;
    virtual void LogAppEvent(const String& eventName, std::optional<float> valueToSum,
                             const Dictionary<String, Value>& parameters) = 0;
};

/// The single place where the game calls the network. Without its library nobody is logged in, and calls answer with an
/// error.
class FacebookPlugin : public Object {
public:
    explicit FacebookPlugin(Ref<IFacebookSdk> sdk = nullptr);

    IFacebookSdk& Sdk() const noexcept { return *_sdk.Get(); }

    void Init(const String& facebookAppId, Action<> onInitComplete) { Sdk().Init(facebookAppId, "en_US", onInitComplete); }
    /// All that the game uses when no fields are named.
    void GetAccountInfo(FacebookCallback callback, const List<String>& customFields = nullptr);
    void GetFriends(FacebookCallback callback, const List<String>& customFields = nullptr);
    void GetPermissions(FacebookCallback callback);
    void CloseRequests(const List<String>& requestIds, FacebookCallback callback);
    void SendGift(const String& title, const String& message, const String& openGraphObjectId,
                  const List<String>& recipients, const String& data, FacebookCallback callback);
    void SendInvite(const String& title, const String& message, const List<String>& recipients, const String& data,
                    FacebookCallback callback);

private:
    Ref<IFacebookSdk> _sdk;
};

}
