#pragma once

#include "base/List.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class FreeGift;
class FreeGiftsInfo;
class UserAccount;

/// A request in the social network that contains a gift for the player.
class ClientGiftRequest : public Object {
    VANTREL_OBJECT(ClientGiftRequest)
    String From;  // the sender's id in the social network
    String RequestId;
    String CreatedTime;   // in the format of the social network
    String FromSocialId;  // the sender's id in the game
};

class InitializeGiftsInput : public Object {
    VANTREL_OBJECT(InitializeGiftsInput)
    List<Ref<ClientGiftRequest>> GiftRequests;
};

class InitializeGiftsOutput : public Object {
    VANTREL_OBJECT(InitializeGiftsOutput)
    Ref<FreeGiftsInfo> GiftInfo;
};

/// Sends the gift requests from the social network to the server, which turns them into gifts.
class InitializeGiftsCmd : public UserEditCmd<InitializeGiftsCmd, InitializeGiftsInput, InitializeGiftsOutput> {
public:
    explicit InitializeGiftsCmd(const List<Ref<ClientGiftRequest>>& giftRequests);

protected:
    void Edit(UserEditGuard& user, const Ref<InitializeGiftsInput>& input,
              const Ref<InitializeGiftsOutput>& output) override;
};

class AcceptFreeGiftsInput : public Object {
    VANTREL_OBJECT(AcceptFreeGiftsInput)
    List<String> RequestIds;
    String UserAccessToken;
};

class AcceptFreeGiftsOutput : public Object {
    VANTREL_OBJECT(AcceptFreeGiftsOutput)
    List<String> RemovedRequestIds;
    Ref<UserAccount> Account;
    bool RemoveOnClient = false;
};

/// Accepts gifts, up to the limit for today. The gifts are identified by their requests in the social network.
class AcceptFreeGiftsCmd : public UserEditCmd<AcceptFreeGiftsCmd, AcceptFreeGiftsInput, AcceptFreeGiftsOutput> {
public:
    /// `userAccessToken` is the token of the player's session in the social network.
    AcceptFreeGiftsCmd(const List<String>& requestIds, const String& userAccessToken);

    /// Each gift is a request in the social network, which must be deleted when the gift is accepted. Returns the
    /// requests that the caller must delete, or null if the server deletes them itself.
    List<String> RequestsToClose() const;

protected:
    void Validate(const UserReadGuard& user, const Ref<AcceptFreeGiftsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input,
              const Ref<AcceptFreeGiftsOutput>& output) override;

private:
    void Accept(UserEditGuard& user, const Ref<FreeGift>& gift);
};

class SendFreeGiftsInput : public Object {
    VANTREL_OBJECT(SendFreeGiftsInput)
    List<String> Receivers;
    bool SendBack = false;
    String BaseRequestId;
};

/// Tells the server which friends get a gift from the player. The gifts are sent through the social network. The server
/// returns the friends that have received their gift.
class SendFreeGiftsCmd : public UserEditCmd<SendFreeGiftsCmd, SendFreeGiftsInput, List<String>> {
public:
    SendFreeGiftsCmd(const List<String>& receivers, bool sendBack, const String& baseRequestId);

    /// Shows a notification to the player when the gifts have been sent.
    Ref<SendFreeGiftsCmd> SendNotification() { return _sendNotification = true, This(); }

protected:
    void PreEdit(UserEditGuard& user, const Ref<SendFreeGiftsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SendFreeGiftsInput>& input, const List<String>& reached) override;

private:
    List<String> _newReceivers = List<String>::New();  // players who hadn't received a gift today before
    bool _sendNotification = false;
};

}
