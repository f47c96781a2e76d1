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

VANTREL_TYPE(MessageListItem, SimpleContext, "Assets.Mobile.ViewModel.Mail.MessageListItem", FIELD(MessageTime),
             FIELD(MessageText), FIELD(MessageOwner), FIELD(IsAllainceMessage), FIELD(AllianceEmblem),
             METHOD(CopyToClipboard))
VANTREL_TYPE(MailDialogContext, FormContextBase, "Assets.Mobile.ViewModel.Mail.MailDialogContext",
    FIELD(DialogMessages), FIELD(TargetUser), FIELD(TextMessageToSend), FIELD(TargetUserIsVozivud), FIELD(ResetVLoc),
    FIELD(ShowInvite), FIELD(InviteToAlliance), FIELD(IsInBlackList), FIELD(CanRefuse), METHOD(SendMessegeToTargetUser),
    METHOD(AddTargetUserToBlackList), METHOD(RemoveTargetUserFromBlackList), METHOD(DeleteDialogWithTargetUser),
    METHOD(OnInviteUserClick))

/// Shows one letter of a conversation.
void MessageListItem::Set(const Ref<Message>& message) {
    const auto& body = *message->Body;
    MessageTime.Set(Localizer::GetLocalDateTimeString(body.Time, true, " "));
    MessageText.Set(MailHelper::GetMessageText(message));
    MessageOwner.Set(body.UserIdFrom == AppModel::UserId());
    const auto alliance = body.AllianceId ? AppModel::AllianceNotes()[*body.AllianceId] : nullptr;
    IsAllainceMessage.Set(alliance != nullptr);
    if (alliance) AllianceEmblem->Set(alliance->Logo, alliance->Id, alliance->Name);
}

void MessageListItem::CopyToClipboard() {
    ClipboardManager::CopyToClipboard(Format("{0}: {1}", MessageTime.Value(), MessageText.Value()),
                                      Localized("common-copiedToClipboard"));
}

void MailDialogContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-MailClient-mailDialogTitle");
}

/// Opens the conversation and requests its letters. A letter that the player has begun to write is still there.
void MailDialogContext::OnEnabled() {
    const auto userId = NotEmptyState()->UserId;
    TargetUser->Set(userId);
    TargetUserIsVozivud.Set(userId == 0);
    TextMessageToSend.Open(DraftPlace());
    ResetVLoc.Set();
    New<GetConversationCmd>(userId)->IfOk({this, &MailDialogContext::OnLettersFetched})->Execute();
}

void MailDialogContext::OnLettersFetched() {
    _areLettersFetched = true;
    MarkAsDirty();
}

void MailDialogContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesAdded);
    Subscriber.Enable(user.Messages().OnBlackListChanged);
    FollowNote(Subscriber, AppModel::UserNotes(), CurrentState->UserId);
}

/// Shows the letters, and marks them as read.
void MailDialogContext::Refresh(const UserReadGuard& user) {
    const auto userId = CurrentState->UserId;
    const auto note = AppModel::UserNotes()[userId];
    _lockInviteReason = AllianceHelper::CheckCanInviteToAlliance(user, userId, note ? note->Level : 0);
    InviteToAlliance.Set(_lockInviteReason == LockInviteReasons::None);
    ShowInvite.Set(!TargetUserIsVozivud && user.Alliance().HasAlliance() &&
                   !user.Alliance().Membership().HasMember(userId));
    const auto& refused = user.Messages().BlackList();
    IsInBlackList.Set(refused && refused.Contains(userId));
    CanRefuse.Set(!IsInBlackList && !TargetUserIsVozivud);
    if (!_areLettersFetched) return;
    const auto dialog = user.Messages().Repository().GetDialog(userId);
    DialogMessages->Set(dialog ? dialog->Messages() : List<Ref<Message>>());
    if (dialog && dialog->UnreadCount() > 0)
        AppViewModel::CallOnNextFrame(
            [userId] { AppModel::EditUserOrUseCurrent().Messages().MarkDialogAsRead(userId); }, "MailDialog");
}

/// Sends the letter that the player has written.
void MailDialogContext::SendMessegeToTargetUser() {
    TextMessageToSend.Set(TextMessageToSend.Value().Trim());
    if (TextMessageToSend.Value() == "") return;
    const auto letter = New<Message>();
    letter->Header = New<MessageHeader>();
    letter->Body = New<MessageBody>();
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        letter->Header->Id = user.Id();  // a temporary id until the server assigns one
        letter->Header->Revision = user.Revision();
        letter->Body->UserIdFrom = user.Id();
    }
    letter->Body->TypeId = MessageTypeId::UserMessage;
    letter->Body->Text = TextMessageToSend;
    letter->Body->Time = AppModel::ServerTime().UtcNow();
    letter->Body->UserIdTo = CurrentState->UserId;
    Do(New<MessageSendCmd>(letter)->IfOk([place = DraftPlace(), sent = TextMessageToSend.Value()] {
           DraftProperty::OnSent(place, sent);
       }),
       {this, &MailDialogContext::MarkAsDirty});
}

String MailDialogContext::TextOf(const char* key) const { return Localized(key, TargetUser->SectorName.Value()); }

void MailDialogContext::AddTargetUserToBlackList() {
    Ask(TextOf("forms-mailForm-puUserToBlackListPopupMessage"), New<MessageBlackListAddCmd>(CurrentState->UserId),
        [] { AppViewModel::Forms()->OpenPrevious(); });
}

void MailDialogContext::RemoveTargetUserFromBlackList() {
    Do(New<MessageBlackListRemoveCmd>(CurrentState->UserId), {this, &MailDialogContext::MarkAsDirty});
}

/// Deletes the conversation, after a question.
void MailDialogContext::DeleteDialogWithTargetUser() {
    const auto remove = [](int64_t userId, const String& draft) {
        Drafts::Keep(draft, "");
        AppModel::EditUserOrUseCurrent().Messages().RemoveDialog(userId);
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
