#pragma once

#include "base/List.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class FreeGift;
class FreeGiftsInfo;
class UserAccount;

/// A request of the social network that carries a gift to the player.
class ClientGiftRequest : public Object {
    VANTREL_OBJECT(ClientGiftRequest)
    String From;  // the sender in the network
    String RequestId;
    String CreatedTime;   // as the network writes it
    String FromSocialId;  // the sender in the game
};

class InitializeGiftsInput : public Object {
    VANTREL_OBJECT(InitializeGiftsInput)
    List<Ref<ClientGiftRequest>> GiftRequests;
};

class InitializeGiftsOutput : public Object {
    VANTREL_OBJECT(InitializeGiftsOutput)
    Ref<FreeGiftsInfo> GiftInfo;
};

/// Has the server make gifts of the requests that wait for the player in the social network.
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

/// Takes gifts by the network's requests that carried them, as many as the player may have today.
class AcceptFreeGiftsCmd : public UserEditCmd<AcceptFreeGiftsCmd, AcceptFreeGiftsInput, AcceptFreeGiftsOutput> {
public:
    /// The token is that of the player's session in the social network.
    AcceptFreeGiftsCmd(const List<String>& requestIds, const String& userAccessToken);

    /// When the gifts are accepted: the requests that the caller is to close in the network. Absent when the server has
    /// done it.
    List<String> RequestsToClose() const;

protected:
    void Validate(const UserReadGuard& user, const Ref<AcceptFreeGiftsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input,
              const Ref<AcceptFreeGiftsOutput>& output) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input,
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

/// Tells the server to whom the player has sent gifts through the social network. It answers who got them.
class SendFreeGiftsCmd : public UserEditCmd<SendFreeGiftsCmd, SendFreeGiftsInput, List<String>> {
public:
    SendFreeGiftsCmd(const List<String>& receivers, bool sendBack, const String& baseRequestId);

    /// The player is told when it is done.
    Ref<SendFreeGiftsCmd> SendNotification() { return _sendNotification = true, This(); }

protected:
    void PreEdit(UserEditGuard& user, const Ref<SendFreeGiftsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SendFreeGiftsInput>& input, const List<String>& reached) override;

private:
    List<String> _added = List<String>::New();  // who had no gift today before
    bool _sendNotification = false;
};

}
