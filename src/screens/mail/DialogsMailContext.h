#pragma once

#include "screens/controls/UserNoteContext.h"
#include "screens/mail/ReportTabs.h"

namespace vantrel {

class MessageDialog;

/// The letters between the player and another one, in a list.
class DialogsListItem : public SimpleContext {
    VANTREL_OBJECT(DialogsListItem)
public:
    /// The last one.
    StringProperty Message;
    StringProperty MessageDate;
    Child<UserNoteContext> UserNote;
    BoolProperty HasUnreadMessages;
    IntProperty UnreadCount;
    /// It can be deleted now.
    BoolProperty IsEditMode;

    void Set(const Ref<MessageDialog>& dialog);
    void UpdateEditMode(bool isEditMode);
    void OpenDialogWithIndex();
    void RemoveDialog();

private:
    int64_t _userId = 0;
};

/// A player whose letters are refused.
class BlackListItemContext : public SimpleContext {
    VANTREL_OBJECT(BlackListItemContext)
public:
    Child<UserNoteContext> UserNote;

    void Set(int64_t userId);
    void RemoveFromBlackList();

private:
    int64_t _userId = 0;
};

/// The player's conversations, and whose letters he refuses.
class DialogsMailContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(DialogsMailContext)
public:
    Child<ContextList<DialogsListItem>> Dialogs;
    Child<ContextList<BlackListItemContext>> BlackList;
    /// 0: the conversations, 1: the black list.
    IntProperty TabIndex;
    BoolProperty MessagesEditMode;
    /// There are letters to delete, and they are shown.
    BoolProperty CanEdit;

    DialogsMailContext() { TabIndex.OnChange.Subscribe(_onTab); }
    void ReadAll() override {}
    bool CanReadAll() const override { return false; }
    void UpdateEditMode() override { SetEditMode(!MessagesEditMode); }
    /// After a question.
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
