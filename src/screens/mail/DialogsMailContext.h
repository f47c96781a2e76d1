#pragma once

#include "screens/controls/UserNoteContext.h"
#include "screens/mail/ReportTabs.h"

namespace vantrel {

class MessageDialog;

/// A row for the conversation with another player.
class DialogsListItem : public Context {
    VANTREL_OBJECT(DialogsListItem)
public:
    /// The text of the newest message.
    StringProperty Message;
    StringProperty MessageDate;
    /// True if the player has written the newest message.
    BoolProperty IsOwnMessage;
    Child<UserNoteContext> UserNote;
    BoolProperty HasUnreadMessages;
    IntProperty UnreadCount;
    /// True if the other player is the game itself, whose letters have the player id 0.
    BoolProperty IsZazuza;
    /// True while the row has a button that deletes the conversation.
    BoolProperty IsEditMode;

    void Set(const Ref<MessageDialog>& dialog);
    void UpdateEditMode(bool isEditMode);
    void OpenDialogWithIndex();
    void RemoveDialog();

private:
    int64_t _userId = 0;
};

/// A row for a player whose messages are blocked.
class BlackListItemContext : public Context {
    VANTREL_OBJECT(BlackListItemContext)
public:
    Child<UserNoteContext> UserNote;

    void Set(int64_t userId);
    void RemoveFromBlackList();

private:
    int64_t _userId = 0;
};

/// The tab with the player's conversations and the list of blocked players.
class DialogsMailContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(DialogsMailContext)
public:
    Child<ContextList<DialogsListItem>> Dialogs;
    Child<ContextList<BlackListItemContext>> BlackList;
    /// 0: conversations, 1: blocked players.
    IntProperty TabIndex;
    BoolProperty MessagesEditMode;
    /// True if the visible list contains messages that can be deleted.
    BoolProperty CanEdit;

    DialogsMailContext() { TabIndex.OnChange.Subscribe(_onTab); }
    void ReadAll() override {}
    bool CanReadAll() const override { return false; }
    void UpdateEditMode() override { SetEditMode(!MessagesEditMode); }
    /// Deletes the messages of all conversations after the player has confirmed it.
    void RemoveAllReports();
    void WriteMessage();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void SetEditMode(bool isOn);
    void OnTab() { SetEditMode(false); }
    const Action<> _onTab{this, &DialogsMailContext::OnTab};
};

}
