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

/// A letter of a conversation.
class MessageListItem : public SimpleContext {
    VANTREL_OBJECT(MessageListItem)
    StringProperty MessageTime, MessageText;
    /// The player has written it.
    BoolProperty MessageOwner;
    /// It names an alliance.
    BoolProperty IsAllainceMessage;
    Child<AllianceEmblemContext> AllianceEmblem;

    void Set(const Ref<Message>& message);
    void CopyToClipboard();
};

/// The letters between the player and another one.
class MailDialogContext : public FormContext<MailDialogState> {
    VANTREL_OBJECT(MailDialogContext)
public:
    Child<ContextList<MessageListItem>> DialogMessages;
    Child<UserNoteContext> TargetUser;
    DraftProperty TextMessageToSend;
    /// The game's own correspondent, to whom nobody writes.
    BoolProperty TargetUserIsVozivud;
    TriggerProperty ResetVLoc;
    /// A member of an alliance finds the way to invite others; where he can't, a tap tells why.
    BoolProperty ShowInvite, InviteToAlliance;
    BoolProperty IsInBlackList, CanRefuse;

    void SendMessegeToTargetUser();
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
    void OnLettersFetched();
    void OnInvited();
    String DraftPlace() const { return Format("letter.{0}", CurrentState->UserId); }
    /// With the other player's name.
    String TextOf(const char* key) const;

    bool _areLettersFetched = false;
    LockInviteReasons _lockInviteReason{};
};

}
