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

/// The configuration for Facebook: data/Config/FacebookConfig.json.
class FacebookConfig : public ProjectConfigurationObject<FacebookConfig> {
    VANTREL_OBJECT(FacebookConfig)
    String FacebookAppId = "";
    String FacebookSendGiftId = "";
    /// The folder with the web pages that shared stories link to. It ends with a slash.
    String OpenGraphUrl = "";
};

VANTREL_ENUM(FbHttpMethod, int32_t, GET = 0, POST = 1, DELETE = 2)
VANTREL_ENUM(AppRequestActionType, int32_t, SEND = 0, ASKFOR = 1, TURN = 2)

/// The events that the game reports to Facebook, and the parameters of these events. Facebook has fixed names for them:
/// see FacebookPluginWrapper::GetParameterName().
VANTREL_ENUM(EFacebookParameter, int32_t,
    ContentId = 0, RegistrationMethod = 1, Level = 2, AchievedLevel = 3, CompletedRegistration = 4,
    CompletedTutorial = 5, InitiatedCheckout = 6, Purchased = 7)

struct FacebookPermissionStrings {
    static constexpr char Info[] = "public_profile";
    static constexpr char Friends[] = "user_friends";
    static constexpr char Publish[] = "publish_actions";
    static constexpr char Email[] = "email";
};

// The results of calls to Facebook. `Error` is null if there was no error.

struct FbLoginResult {
    String Error;
    bool Cancelled = false;
};

struct FbGraphResult {
    String RawResult;  // as JSON
    String Error;
    bool Cancelled = false;
    String Action;  // id of the shared story
};

struct FbAppRequestResult {
    String RequestId;
    List<String> To;
    String Error;
    String RawResult;
    bool Cancelled = false;
    Dictionary<String, String> ResultDictionary;  // the response, parsed by the Facebook SDK
};

using FbLoginCallback = Action<const FbLoginResult&>;
using FbGraphCallback = Action<const FbGraphResult&>;
using FbAppRequestCallback = Action<const FbAppRequestResult&>;

/// A request to friends, such as an invitation. If `Recipients` is empty, the player selects the recipients.
struct FacebookAppRequest {
    String Title;
    String Message;
    String Data;
    List<String> Recipients;
    /// Only for requests that send an object or ask for one. For example, a gift has the type `SEND`, and `ObjectId` is
    /// `FacebookConfig::FacebookSendGiftId`.
    std::optional<AppRequestActionType> ActionType;
    String ObjectId;
};

/// The functions of the Facebook SDK that the game uses. The device provides the SDK. Call these functions only on the
/// main thread, where the callbacks arrive too.
class IFacebookSdk : public Interface {
public:
    // UserId() and Token() are thread-safe. They return null if nobody is logged in.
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

/// All calls to Facebook go through this class: `Service<FacebookPluginWrapper>()`. Without the Facebook SDK,
/// nobody is logged in and all calls return an error.
class FacebookPluginWrapper : public Object {
public:
    FacebookPluginWrapper();

    IFacebookSdk& Sdk() const noexcept { return *_sdk.Get(); }
    /// Sets the device's Facebook SDK. Call this before the first use of Sdk().
    void SetSdk(Ref<IFacebookSdk> sdk) { _sdk = std::move(sdk); }

    void Init(Action<> onInitComplete);
    /// If `fields` is empty, requests all fields that the game uses.
    void GetAccountInfo(FbGraphCallback callback, const List<String>& fields = nullptr);
    void GetFriends(FbGraphCallback callback, const List<String>& fields = nullptr);
    void GetPermissions(FbGraphCallback callback);
    void CloseRequests(const List<String>& requestIds, FbGraphCallback callback);
    void SendGift(const String& title, const String& message, const String& giftId, const List<String>& recipients,
                  const String& data, FbAppRequestCallback callback);
    void SendInvite(const String& title, const String& message, const List<String>& recipients, const String& data,
                    FbAppRequestCallback callback);

    /// Returns Facebook's name for the event or parameter, or an empty text if it isn't known.
    static String GetParameterName(EFacebookParameter parameter);

private:
    Ref<IFacebookSdk> _sdk;
};

}
