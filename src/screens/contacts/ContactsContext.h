#pragma once

#include "model/messages/KnownUsersData.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/ContactStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Somebody whom the player has dealt with, or marked.
class ContactItemContext : public SimpleContext {
    VANTREL_OBJECT(ContactItemContext)
public:
    Child<UserNoteContext> User;
    /// What the player has written of him; "" for nothing.
    StringProperty Comment;
    BoolProperty IsFriend;
    // How he is marked.
    BoolProperty IsFavoriteUser;
    IntProperty FavUserTypeId;
    /// The player looks for somebody whom his alliance is to attack.
    BoolProperty IsForHelp;

    struct Params {
        int64_t UserId;
        Ref<FavoriteUser> Mark;  // null if the player hasn't marked this contact
    };
    static int64_t KeyOf(const Params& contact) { return contact.UserId; }
    void Set(const UserReadGuard& user, const Params& contact);

    /// All that can be done with him.
    void OnActions();
    void OpenNotePopup() { User->OnNoteAddClick(); }
    void OpenDialogWithIndex();
    void OnRequestAttack();
};

/// Friends, mates and enemies, and whoever is marked.
class ContactsContext : public RefreshableContext {
    VANTREL_OBJECT(ContactsContext)
public:
    VANTREL_NESTED_ENUM(ContactsFilter, int32_t, All = 0, Friends = 1, Enemies = 2)

    Child<ContextList<ContactItemContext>> ContactsList;
    BoolProperty IsEmpty;
    Child<DropDownContext> DropDownMenu;
    /// Only those that are marked.
    BoolProperty FavoritesFilterOn;
    /// How many are marked, and can be.
    StringProperty FavoriteUsersCount;
    /// Of the name of a base.
    StringProperty SearchText{""};

    void OnCheckBoxClick();
    void SearchFriends() { MarkAsDirty(); }
    void SetForHelp() { _isForHelp = true; }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsWanted(const UserReadGuard& user, int64_t userId) const;

    bool _isForHelp = false;
};

/// The same as a screen of its own, for players without notes.
class MailFriendsContext : public FormContext<MailFriendsState> {
    VANTREL_OBJECT(MailFriendsContext)
    Child<ContactsContext> Contacts;

protected:
    void Initialize(const UserReadGuard& user) override;
};

}
