#pragma once

#include <optional>

#include "net/WrapperCmd.h"
#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

enum class DeviceOSId : int32_t;

/// The texts that the game attaches to its requests in the network, for the game of who gets them.
class FacebookRequestData {
public:
    static constexpr char GiftTag[] = "resGift";
    static constexpr char InviteTag[] = "invite";
    static constexpr char InvitePrefix[] = "i_";

    static String OfInvite(int64_t userId);
    static String OfGift(const String& socialId);

    // Absent when the text isn't of that kind.
    static std::optional<int32_t> TryGetInviteClusterId(const String& data);
    static std::optional<int32_t> TryGetGiftsClusterId(const String& data);
    /// Only known where the servers keep the platforms apart.
    static std::optional<DeviceOSId> TryGetInviterDeviceType(const String& data);
};

/// What became of requests to friends.
class FacebookRequestResult : public Object {
    VANTREL_OBJECT(FacebookRequestResult)
    int64_t RequestId = 0;
    List<int64_t> Recipients;
    bool IsCancelled = false;

    /// Absent for an empty answer or an error.
    static Ref<FacebookRequestResult> Of(const FbAppRequestResult& answer, const char* action);
};

/// Lets the player invite friends; he chooses them if none are given.
class SendFacebookInvitesCmd : public WrapperCmd<SendFacebookInvitesCmd, Void, Void> {
public:
    explicit SendFacebookInvitesCmd(const List<String>& fbRecipients = nullptr)
        : WrapperCmd("SendFacebookInvitesCmd"), _fbRecipients(fbRecipients) {}
    void Execute() override;

private:
    void OnAnswer(const FbAppRequestResult& answer);
    void FailWith(const String& message);

    const List<String> _fbRecipients;
};

/// Sends resources to friends, as many at once as the network takes. The result has all who got them; it is cancelled
/// when nobody did.
class SendFacebookResourcesGiftCmd : public WrapperCmd<SendFacebookResourcesGiftCmd, Void, FacebookRequestResult> {
public:
    explicit SendFacebookResourcesGiftCmd(const List<String>& fbRecipients)
        : WrapperCmd("SendFacebookResourcesGiftCmd"), _fbRecipients(fbRecipients) {}
    void Execute() override;

private:
    void SendNext();
    void OnAnswer(const Ref<FacebookRequestResult>& result);

    const List<String> _fbRecipients;
    int32_t _sentCount = 0;
};

/// Tells the servers who invited the player, by his id in the network.
class SetFacebookInviterCmd : public WrapperCmd<SetFacebookInviterCmd, Void, Void> {
public:
    SetFacebookInviterCmd(const String& fbInviterId, std::optional<DeviceOSId> deviceTypeId)
        : WrapperCmd("SetInviterCmd"), _fbInviterId(fbInviterId), _deviceTypeId(deviceTypeId) {}
    void Execute() override;

private:
    const String _fbInviterId;
    const std::optional<DeviceOSId> _deviceTypeId;
};

/// Deletes requests that are done with in the network. From any thread.
class CloseFacebookRequestsCmd : public WrapperCmd<CloseFacebookRequestsCmd, Void, Void> {
public:
    explicit CloseFacebookRequestsCmd(const List<String>& requestsToClose)
        : WrapperCmd("CloseFacebookRequestsCmd"), _requestsToClose(requestsToClose) {}
    void Execute() override;

private:
    void Close(const List<String>& ids);

    const List<String> _requestsToClose;
};

}
