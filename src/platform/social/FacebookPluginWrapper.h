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
    /// Where the pages are that shared stories point to; ends with a slash.
    String OpenGraphUrl = "";
};

VANTREL_ENUM(FbHttpMethod, int32_t, GET = 0, POST = 1, DELETE = 2)
VANTREL_ENUM(AppRequestActionType, int32_t, SEND = 0, ASKFOR = 1, TURN = 2)

/// What the network calls the game's events and their parameters.
VANTREL_ENUM(EFacebookParameter, int32_t,
    ContentId = 0, RegistrationMethod = 1, Level = 2, AchievedLevel = 3, CompletedRegistration = 4,
    CompletedTutorial = 5, InitiatedCheckout = 6, Purchased = 7)

struct FacebookPermissionStrings {
    static constexpr char Info[] = "public_profile";
    static constexpr char Friends[] = "user_friends";
    static constexpr char Publish[] = "publish_actions";
    static constexpr char Email[] = "email";
};

// What comes of calls to the network. An error is absent when there was none.

struct FbLoginResult {
    String Error;
    bool Cancelled = false;
};

struct FbGraphResult {
    String RawResult;  // JSON
    String Error;
    bool Cancelled = false;
    String Action;  // names the story that was shared
};

struct FbAppRequestResult {
    String RequestId;
    List<String> To;
    String Error;
    String RawResult;
    bool Cancelled = false;
    Dictionary<String, String> ResultDictionary;  // the answer as the network's library read it
};

using FbLoginCallback = Action<const FbLoginResult&>;
using FbGraphCallback = Action<const FbGraphResult&>;
using FbAppRequestCallback = Action<const FbAppRequestResult&>;

/// The player is asked to whom it goes when there are no recipients.
struct FacebookAppRequest {
    String Title;
    String Message;
    String Data;
    List<String> Recipients;
    /// For a request that goes with an object of the network.
    std::optional<AppRequestActionType> ActionType;
    String ObjectId;
};

/// The network's own library, as far as the game calls it. A device brings one with it. For the main thread, where it
/// also calls back.
class IFacebookSdk : public Interface {
public:
    // From any thread; absent while nobody is logged in.
    virtual String UserId() const = 0;
    virtual String Token() const = 0;

    virtual bool IsLoggedIn() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual void Init(const String& appId, const String& locale, Action<> onInitComplete) = 0;
    virtual void LogIn(const List<String>& permissions, bool publish, FbLoginCallback callback) = 0;
    virtual void LogOut() = 0;
    virtual void ActivateApp() = 0;
    virtual void Api(const String& query, FbHttpMethod method, const Dictionary<String, String>& formData,
                     FbGraphCallback callback) = 0;
    virtual void AppRequest(const FacebookAppRequest& request, FbAppRequestCallback callback) = 0;
    virtual void LogAppEvent(const String& eventName, std::optional<float> valueToSum,
                             const Dictionary<String, Value>& parameters) = 0;
};

/// The single place where the game calls the network: `AppModelOf<FacebookPluginWrapper>::Impl()`. Without its library
/// nobody is logged in, and calls answer with an error.
class FacebookPluginWrapper : public Object {
public:
    FacebookPluginWrapper();

    IFacebookSdk& Sdk() const noexcept { return *_sdk.Get(); }
    /// What the device has, before the model starts.
    void SetSdk(Ref<IFacebookSdk> sdk) { _sdk = std::move(sdk); }

    void Init(Action<> onInitComplete);
    /// All that the game uses when no fields are named.
    void GetAccountInfo(FbGraphCallback callback, const List<String>& fields = nullptr);
    void GetFriends(FbGraphCallback callback, const List<String>& fields = nullptr);
    void GetPermissions(FbGraphCallback callback);
    void CloseRequests(const List<String>& requestIds, FbGraphCallback callback);
    void SendGift(const String& title, const String& message, const String& giftId, const List<String>& recipients,
                  const String& data, FbAppRequestCallback callback);
    void SendInvite(const String& title, const String& message, const List<String>& recipients, const String& data,
                    FbAppRequestCallback callback);

    /// "" for an unknown one.
    static String GetParameterName(EFacebookParameter parameter);

private:
    Ref<IFacebookSdk> _sdk;
};

}
