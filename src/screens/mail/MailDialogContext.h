#pragma once

#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/MailStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Message;
enum class LockInviteReasons : int32_t;

/// A message in a conversation.
class MessageListItem : public Context {
    VANTREL_OBJECT(MessageListItem)
    StringProperty MessageTime, MessageText;
    /// True if the player has written this message.
    BoolProperty MessageOwner;
    /// True if the message is about an alliance. The row then shows the emblem of this alliance.
    BoolProperty IsAllianceMessage;
    Child<AllianceEmblemContext> AllianceEmblem;

    void Set(const Ref<Message>& message);
    void CopyToClipboard();
};

/// The screen with the messages that two players have written to each other.
class MailDialogContext : public FormContext<MailDialogState> {
    VANTREL_OBJECT(MailDialogContext)
public:
    Child<ContextList<MessageListItem>> DialogMessages;
    Child<UserNoteContext> TargetUser;
    DraftProperty TextMessageToSend;
    /// True if the messages are from Vozivud, a character of the game. The player can't answer them.
    BoolProperty TargetUserIsVozivud;
    TriggerProperty ResetVLoc;
    /// `ShowInvite` is true if there is a button for inviting the other player to the alliance. `InviteToAlliance` is
    /// true if the invitation is possible now. If it isn't, a tap on the button shows the reason.
    BoolProperty ShowInvite, InviteToAlliance;
    BoolProperty IsInBlackList, CanRefuse;

    void SendMessageToTargetUser();
    void AddTargetUserToBlackList();
    void RemoveTargetUserFromBlackList();
    void DeleteDialogWithTargetUser();
    void OnInviteUserClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void OnMessagesFetched();
    void OnInvited();
    String DraftPlace() const { return Format("letter.{0}", CurrentState->UserId); }
    /// Returns a text that contains the other player's name.
    String TextOf(const char* key) const;

    bool _areMessagesFetched = false;
    LockInviteReasons _lockInviteReason{};
};

}
