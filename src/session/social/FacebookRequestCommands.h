#pragma once

#include <optional>

#include "net/WrapperCmd.h"
#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

enum class DeviceOSId : int32_t;

/// Creates and parses the data that the game adds to its requests on Facebook. The recipient's game reads it.
class FacebookRequestData {
public:
    static constexpr char GiftTag[] = "resGift";
    static constexpr char InviteTag[] = "invite";
    static constexpr char InvitePrefix[] = "i_";

    static String OfInvite(int64_t userId);
    static String OfGift(const String& socialId);

    /// Returns the sender's game world (cluster), or nothing if `data` doesn't belong to an invitation.
    static std::optional<int32_t> TryGetInviteClusterId(const String& data);
    /// Returns the sender's game world (cluster), or nothing if `data` doesn't belong to a gift.
    static std::optional<int32_t> TryGetGiftsClusterId(const String& data);
    /// Returns the type of the inviter's device. It is known only if players of different platforms have separate
    /// servers.
    static std::optional<DeviceOSId> TryGetInviterDeviceType(const String& data);
};

/// The result of a request to friends.
class FacebookRequestResult : public Object {
    VANTREL_OBJECT(FacebookRequestResult)
    int64_t RequestId = 0;
    List<int64_t> Recipients;
    bool IsCancelled = false;

    /// Parses Facebook's response to a request. Returns null if the response is empty or contains an error.
    static Ref<FacebookRequestResult> Of(const FbAppRequestResult& answer, const char* action);
};

/// Invites friends. If no recipients are given, the player selects them.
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

/// Sends resources to friends. Splits the list if Facebook doesn't accept so many recipients in one request. The
/// result contains all friends who have received the gift. It is marked as cancelled if there are none.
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

/// Reports to the servers who has invited the player. The inviter is identified by the Facebook id.
class SetFacebookInviterCmd : public WrapperCmd<SetFacebookInviterCmd, Void, Void> {
public:
    SetFacebookInviterCmd(const String& fbInviterId, std::optional<DeviceOSId> deviceTypeId)
        : WrapperCmd("SetInviterCmd"), _fbInviterId(fbInviterId), _deviceTypeId(deviceTypeId) {}
    void Execute() override;

private:
    const String _fbInviterId;
    const std::optional<DeviceOSId> _deviceTypeId;
};

/// Deletes processed requests on Facebook. Thread-safe.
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
