#pragma once

#include <optional>

#include "net/WrapperCmd.h"
#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

enum class DeviceOSId : int32_t;

/// Players send invitations and gifts to friends as requests on Facebook. The game adds a text to each request, which
/// the recipient's game reads. This class creates and parses this text. For example, a player with the account
/// id 123 in world 3 sends invitations with the text `i_3_123_invite`, and gifts with the text `resGift_um123_3`.
class FacebookRequestData {
public:
    static constexpr char GiftTag[] = "resGift";
    static constexpr char InviteTag[] = "invite";
    static constexpr char InvitePrefix[] = "i_";

    static String OfInvite(int64_t userId);
    static String OfGift(const String& socialId);

    /// Returns the game world (cluster) to which an invitation invites. This is the world in which the sender plays.
    /// Returns nothing if `data` doesn't belong to an invitation.
    static std::optional<int32_t> TryGetInviteClusterId(const String& data);
    /// Returns the game world (cluster) in which the sender of a gift plays, or nothing if `data` doesn't belong to a
    /// gift.
    static std::optional<int32_t> TryGetGiftsClusterId(const String& data);
    /// Returns the type of the device from which an invitation was sent. Invitations contain it only if players on
    /// Android, iOS and so on have separate servers. Otherwise returns nothing.
    static std::optional<DeviceOSId> TryGetInviterDeviceType(const String& data);
};

/// Facebook's response after the player has sent an invitation or a gift to friends.
class FacebookRequestResult : public Object {
    VANTREL_OBJECT(FacebookRequestResult)
    int64_t RequestId = 0;
    List<int64_t> Recipients;
    bool IsCancelled = false;

    /// Parses the response. Returns null if it is empty or contains an error. `action` names the request in the log.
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

/// Sends resources to friends. Facebook accepts at most 50 recipients in one request, so a longer list is split into
/// several requests. The result contains all friends who have received the gift. `IsCancelled` is true if the player
/// has cancelled all requests.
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

/// Reports which friend has invited the player to the game, first to the authentication service and then to the game
/// server. `fbInviterId` is the Facebook id of this friend.
class SetFacebookInviterCmd : public WrapperCmd<SetFacebookInviterCmd, Void, Void> {
public:
    SetFacebookInviterCmd(const String& fbInviterId, std::optional<DeviceOSId> deviceTypeId)
        : WrapperCmd("SetInviterCmd"), _fbInviterId(fbInviterId), _deviceTypeId(deviceTypeId) {}
    void Execute() override;

private:
    const String _fbInviterId;
    const std::optional<DeviceOSId> _deviceTypeId;
};

/// Deletes invitations and gifts on Facebook that the game has already processed. Thread-safe.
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
