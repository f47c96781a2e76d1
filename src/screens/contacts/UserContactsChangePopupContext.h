#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A popup that adds a player, a tower or a city to the contacts, or changes an existing contact.
class UserContactsChangePopupContext : public PopupContextRefreshable<UserContactsChangeState> {
    VANTREL_OBJECT(UserContactsChangePopupContext)
public:
    Child<AvatarExtendedContext> AvatarContext;
    /// The name of the contact and of its alliance.
    StringProperty Name;
    Child<DropDownContext> Groups;
    StringProperty Comment;
    IntProperty MaxCommentSize;
    /// How many contacts the player has and can have, for example "3/10".
    StringProperty AvailableNotes;
    BoolProperty IsAlreadyInContacts;

    void SaveClick();
    void RemoveClick();

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowName(const String& name, std::optional<int64_t> allianceId);
    /// Returns the first group in the list of groups. This is `Robbery` for a player, and `Attack` for a tower or a
    /// city, because locations can't be robbed.
    UserContactGroupId FirstGroup() const;
    /// The player's list of contacts has a limited number of cells, one for each contact. Returns true if a cell is
    /// free. Otherwise offers to buy more cells, and calls `save` after the purchase. If the player already has the
    /// maximum number of cells, asks the player to delete a contact instead.
    static bool CheckRoom(const Action<>& save);
    /// Offers to buy cells for more contacts. Calls `save` after the purchase.
    static void OfferMoreRoom(const Action<>& save);
};

}
