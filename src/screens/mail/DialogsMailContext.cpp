/*
 * Fills the mail tab that holds the conversations and the blocked players, and carries out what
 * the player does there. Opening the tab requests the conversations from the server, and a
 * successful answer marks the tab as dirty, as do later changes to messages or blocked players.
 * Refreshing then rebuilds both lists from the player's data and applies the edit mode to the new
 * rows. Deleting asks for confirmation first and then edits the local data, while unblocking sends
 * a command.
 */
#include "screens/mail/DialogsMailContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/input/TapGuard.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/GetMessagesCommands.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageSendCmd.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/UserContactData.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/forms/ContactStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(DialogsListItem, Context,
    FIELD(Message), FIELD(MessageDate), FIELD(IsOwnMessage), FIELD(UserNote), FIELD(HasUnreadMessages),
    FIELD(UnreadCount), FIELD(IsZazuza), FIELD(IsEditMode), METHOD(OpenDialogWithIndex), METHOD(RemoveDialog))
VANTREL_TYPE(BlackListItemContext, Context, FIELD(UserNote), METHOD(RemoveFromBlackList))
VANTREL_TYPE(DialogsMailContext, RefreshableContext,
    FIELD(Dialogs), FIELD(BlackList), FIELD(TabIndex), FIELD(MessagesEditMode), FIELD(CanEdit),
    METHOD(RemoveAllReports), METHOD(WriteMessage))

/// Shows a conversation (`dialog` in the code): the other player, the number of unread messages, and the newest message
/// with its time.
void DialogsListItem::Set(const Ref<MessageDialog>& dialog) {
    _userId = dialog->UserId;
    IsZazuza.Set(_userId == 0);
    UserNote->Set(_userId);
    UnreadCount.Set(dialog->UnreadCount());
    HasUnreadMessages.Set(UnreadCount != 0);
    const auto isAny = [](const auto&) { return true; };
    // The last message in the list counts as the newest. A conversation without messages gives
    // null here, which the lines below check before they read the body.
    const auto newest = dialog->Messages().LastOrDefault(isAny);
    Message.Set(MailHelper::GetMessageText(newest));
    IsOwnMessage.Set(newest && newest->Body->UserIdFrom == AppModel::UserId());
    MessageDate.Set(newest ? Localizer::GetLocalDateTimeString(newest->Body->Time, /*addSeconds=*/false, " ")
                           : String(""));
}

// Relies on IsZazuza, so Set() must have filled the row before.
void DialogsListItem::UpdateEditMode(bool isEditMode) {
    // The player can't delete the conversation with the game itself.
    IsEditMode.Set(isEditMode && !IsZazuza);
}

void DialogsListItem::OpenDialogWithIndex() { AppViewModel::Forms()->Open(New<MailDialogState>(_userId)); }

/// Deletes the conversation after the player has confirmed it.
void DialogsListItem::RemoveDialog() {
    const auto remove = [](int64_t userId) { AppModel::EditUser().Messages().RemoveDialog(userId); };
    // The id is passed along with the action, so the deletion itself reads nothing from this row.
    Ask(Warning(Localized("forms-mailForm-deleteDialogPopupMessage", UserNote->SectorName.Value())), remove, _userId);
}

void BlackListItemContext::Set(int64_t userId) {
    _userId = userId;
    UserNote->Set(userId);
}

// Doesn't take the row out of the list itself. The row goes when OnBlackListChanged leads to a
// refresh.
void BlackListItemContext::RemoveFromBlackList() {
    Do(New<MessageBlackListRemoveCmd>(_userId), &TapGuard::IgnoreRepeatedTap);
}

void DialogsMailContext::OnEnabled() {
    SetEditMode(false);
    New<GetConversationsCmd>()->IfOk({this, &DialogsMailContext::MarkAsDirty})->Execute();
}

void DialogsMailContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesChanged);
    Subscriber.Enable(user.Messages().OnBlackListChanged);
}

void DialogsMailContext::Refresh(const UserReadGuard& user) {
    BlackList->Set(user.Messages().BlackList());
    Dialogs->Set(MailHelper::GetDialogs(user));
    // The rows have just been filled again, so they need the current mode once more. This also
    // ends the edit mode if the last conversation has gone.
    SetEditMode(MessagesEditMode);
}

// CanEdit must be set first, because it limits the mode. With 3 conversations on tab 0, a request
// for edit mode is granted. On tab 1, or with no conversations, the mode stays off even if `isOn`
// is true.
void DialogsMailContext::SetEditMode(bool isOn) {
    CanEdit.Set(TabIndex == 0 && Dialogs->Count() > 0);
    MessagesEditMode.Set(isOn && CanEdit);
    for (int32_t i = 0; i < Dialogs->Count(); ++i) (*Dialogs)[i]->UpdateEditMode(MessagesEditMode);
}

void DialogsMailContext::RemoveAllReports() {
    const auto dialogs = MailHelper::GetDialogs(AppModel::ReadUser());
    const auto messages = dialogs.SelectMany([](const auto& dialog) { return dialog->Messages(); });
    // `self` keeps this object alive until the player has answered.
    vantrel::Ask(Warning(Localized("forms-MailClient-AreYouSureAboutRemoveAll")),
        [self = Ref(this), ids = messages.Select([](const auto& message) { return message->Header->Id; })] {
            self->SetEditMode(false);
            AppModel::EditUser().Messages().RemoveMessages(ids);
        });
}

void DialogsMailContext::WriteMessage() {
    const bool areOnMap = Features()->UserContact->Enabled;
    // The map check runs only if UserContact is enabled. If it then fails, no contact can be
    // chosen.
    if (!areOnMap || GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup())
        ChooseContact(UserContactGroupId::Interaction, /*isForHelp=*/false);
}

}
