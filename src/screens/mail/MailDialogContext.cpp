#include "screens/mail/MailDialogContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/GetMessagesCommands.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageSendCmd.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/UserEditGuard.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/mail/MailHelper.h"
#include "screens/notifications/ClipboardManager.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(MessageListItem, Context,
    FIELD(MessageTime), FIELD(MessageText), FIELD(MessageOwner), FIELD(IsAllianceMessage), FIELD(AllianceEmblem),
    METHOD(CopyToClipboard))
VANTREL_TYPE(MailDialogContext, FormContextBase,
    FIELD(DialogMessages), FIELD(TargetUser), FIELD(TextMessageToSend), FIELD(TargetUserIsVozivud), FIELD(ResetVLoc),
    FIELD(ShowInvite), FIELD(InviteToAlliance), FIELD(IsInBlackList), FIELD(CanRefuse), METHOD(SendMessageToTargetUser),
    METHOD(AddTargetUserToBlackList), METHOD(RemoveTargetUserFromBlackList), METHOD(DeleteDialogWithTargetUser),
    METHOD(OnInviteUserClick))

/// Shows one message of a conversation, with its time. If the message is about an alliance, shows the alliance's
/// emblem.
void MessageListItem::Set(const Ref<Message>& message) {
    const auto& body = *message->Body;
    MessageTime.Set(Localizer::GetLocalDateTimeString(body.Time, /*addSeconds=*/true, " "));
    MessageText.Set(MailHelper::GetMessageText(message));
    MessageOwner.Set(body.UserIdFrom == AppModel::UserId());
    const auto alliance = body.AllianceId ? AppModel::AllianceNotes()[*body.AllianceId] : nullptr;
    IsAllianceMessage.Set(alliance != nullptr);
    if (alliance) AllianceEmblem->Set(alliance->Logo, alliance->Id, alliance->Name);
}

void MessageListItem::CopyToClipboard() {
    ClipboardManager::CopyToClipboard(Format("{0}: {1}", MessageTime.Value(), MessageText.Value()),
                                      Localized("common-copiedToClipboard"));
}

void MailDialogContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-MailClient-mailDialogTitle");
}

/// Shows the other player and requests the messages from the server. Restores the message that the player has begun to
/// write and not yet sent.
void MailDialogContext::OnEnabled() {
    const auto userId = NotEmptyState()->UserId;
    const bool isVozivud = userId == 0;  // a character of the game, who also writes messages
    TargetUser->Set(userId);
    TargetUserIsVozivud.Set(isVozivud);
    TextMessageToSend.Open(DraftPlace());
    ResetVLoc.Set();  // scrolls the list of messages back to its start
    New<GetConversationCmd>(userId)->IfOk({this, &MailDialogContext::OnMessagesFetched})->Execute();
}

void MailDialogContext::OnMessagesFetched() {
    _areMessagesFetched = true;
    MarkAsDirty();
}

void MailDialogContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesAdded);
    Subscriber.Enable(user.Messages().OnBlackListChanged);
    FollowNote(Subscriber, AppModel::UserNotes(), CurrentState->UserId);
}

/// Shows the buttons for inviting and blocking the other player. Shows the messages and marks them as read as soon as
/// the server has sent them.
void MailDialogContext::Refresh(const UserReadGuard& user) {
    const auto userId = CurrentState->UserId;
    const auto note = AppModel::UserNotes()[userId];
    _lockInviteReason = AllianceHelper::CheckCanInviteToAlliance(user, userId, note ? note->Level : 0);
    InviteToAlliance.Set(_lockInviteReason == LockInviteReasons::None);
    ShowInvite.Set(!TargetUserIsVozivud && user.Alliance().HasAlliance() &&
                   !user.Alliance().Membership().HasMember(userId));
    const auto& blockedUsers = user.Messages().BlackList();
    IsInBlackList.Set(blockedUsers && blockedUsers.Contains(userId));
    CanRefuse.Set(!IsInBlackList && !TargetUserIsVozivud);  // shows the button for blocking the other player
    if (!_areMessagesFetched) return;

    const auto dialog = user.Messages().Repository().GetDialog(userId);
    const auto messages = dialog ? dialog->Messages() : List<Ref<Message>>::New();
    DialogMessages->Set(messages);
    for (const auto& message : messages)
        if (message->Body->UserIdFrom == user.Id())
            TextMessageToSend.OnListed(message->Body->Text, message->Body->Time);
    if (dialog && dialog->UnreadCount() > 0) AppModel::EditUser().Messages().MarkDialogAsRead(userId);
}

/// Sends the message that the player has written, unless it is empty. The message stays saved as a draft until the
/// server has accepted it.
void MailDialogContext::SendMessageToTargetUser() {
    TextMessageToSend.Set(TextMessageToSend.Value().Trim());
    if (TextMessageToSend.Value() == "") return;
    const auto message = New<Message>();
    message->Header = New<MessageHeader>();
    message->Body = New<MessageBody>();
    const auto user = AppModel::ReadUser();
    message->Header->Id = user.Id();  // a temporary id; the server assigns the real one
    message->Header->Revision = user.Revision();
    message->Body->UserIdFrom = user.Id();
    message->Body->TypeId = MessageTypeId::UserMessage;
    message->Body->Text = TextMessageToSend;
    message->Body->Time = AppModel::ServerTime().UtcNow();
    message->Body->UserIdTo = CurrentState->UserId;
    TextMessageToSend.OnSending();
    const auto deleteDraft = [place = DraftPlace(), sent = TextMessageToSend.Value()] {
        DraftProperty::OnSent(place, sent);
    };
    Do(New<MessageSendCmd>(message)->IfOk(deleteDraft), {this, &MailDialogContext::MarkAsDirty});
}

String MailDialogContext::TextOf(const char* key) const { return Localized(key, TargetUser->SectorName.Value()); }

void MailDialogContext::AddTargetUserToBlackList() {
    Ask(TextOf("forms-mailForm-puUserToBlackListPopupMessage"), New<MessageBlackListAddCmd>(CurrentState->UserId),
        [] { AppViewModel::Forms()->OpenPrevious(); });
}

void MailDialogContext::RemoveTargetUserFromBlackList() {
    Do(New<MessageBlackListRemoveCmd>(CurrentState->UserId), {this, &MailDialogContext::MarkAsDirty});
}

/// Deletes the conversation and the draft of an unsent message after the player has confirmed it. Then returns to the
/// previous screen.
void MailDialogContext::DeleteDialogWithTargetUser() {
    const auto remove = [](int64_t userId, const String& draftPlace) {
        Drafts::Keep(draftPlace, "");
        AppModel::EditUser().Messages().RemoveDialog(userId);
        AppViewModel::Forms()->OpenPrevious();
    };
    Ask(Warning(TextOf("forms-mailForm-deleteDialogPopupMessage")), remove, CurrentState->UserId, DraftPlace());
}

void MailDialogContext::OnInvited() {
    _lockInviteReason = LockInviteReasons::UserHasInvitation;
    InviteToAlliance.Set(false);
}

void MailDialogContext::OnInviteUserClick() {
    if (_lockInviteReason == LockInviteReasons::None)
        Do(New<AllianceInviteUserCmd>(CurrentState->UserId), {this, &MailDialogContext::OnInvited});
    else
        AppViewModel::Dialogs()->OpenMessageBox(AllianceHelper::LockInviteDescription(_lockInviteReason));
}

}
