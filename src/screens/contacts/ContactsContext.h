#pragma once

#include "model/messages/KnownUsersData.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/ContactStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for one of the player's contacts, for example a friend or an enemy.
class ContactItemContext : public Context {
    VANTREL_OBJECT(ContactItemContext)
public:
    Child<UserNoteContext> User;
    /// The player's own comment about this contact, or "".
    StringProperty Comment;
    BoolProperty IsFriend;
    // `IsFavoriteUser` is true if the player has marked this contact. `FavUserTypeId` is the type of the mark.
    BoolProperty IsFavoriteUser;
    IntProperty FavUserTypeId;
    /// True if the player has opened the list to choose a target for the alliance's attack. Each row then has a button
    /// for this.
    BoolProperty IsForHelp;

    struct Params {
        int64_t UserId;
        Ref<FavoriteUser> Mark;  // null if the player hasn't marked this contact
    };
    static int64_t KeyOf(const Params& contact) { return contact.UserId; }
    void Set(const UserReadGuard& user, const Params& contact);

    /// Opens a menu with actions for this contact.
    void OnActions();
    void OpenNotePopup();
    void OpenDialogWithIndex();
    void OnRequestAttack();
};

/// A tab with the player's friends and enemies, the players whom the user has helped, and the players whom the user has
/// marked as favourites.
class ContactsContext : public RefreshableContext {
    VANTREL_OBJECT(ContactsContext)
public:
    VANTREL_NESTED_ENUM(ContactsFilter, int32_t, All = 0, Friends = 1, Enemies = 2)

    Child<ContextList<ContactItemContext>> ContactsList;
    BoolProperty IsEmpty;
    /// The text for an empty list.
    StringProperty EmptyText;
    Child<DropDownContext> DropDownMenu;
    /// True to show only marked players.
    BoolProperty FavoritesFilterOn;
    /// The number of marked players and its limit.
    StringProperty FavoriteUsersCount;
    /// The text that the player has typed to search for a contact: a part of the name of the contact's base.
    StringProperty SearchText{""};

    void OnCheckBoxClick();
    void SearchFriends() { MarkAsDirty(); }
    void SetForHelp() { _isForHelp = true; }
    /// Lists the favourites before all other contacts, and not after them.
    void ShowFavoritesFirst() { _showsFavoritesFirst = true; }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool PassesFilters(const UserReadGuard& user, int64_t userId) const;

    bool _isForHelp = false;
    bool _showsFavoritesFirst = false;
};

/// Shows `ContactsContext` on a screen of its own. It is only used on servers where the player can't sort contacts into
/// groups. Other servers use the screen `PvpContactsContext`.
class MailFriendsContext : public FormContext<MailFriendsState> {
    VANTREL_OBJECT(MailFriendsContext)
    Child<ContactsContext> Contacts;

protected:
    void Initialize(const UserReadGuard& user) override;
};

}
