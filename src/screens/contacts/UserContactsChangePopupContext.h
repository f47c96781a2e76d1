#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Makes a player, a tower or a city a contact, or changes one.
class UserContactsChangePopupContext : public PopupContextRefreshable<UserContactsChangeState> {
    VANTREL_OBJECT(UserContactsChangePopupContext)
public:
    Child<AvatarExtendedContext> AvatarContext;
    /// With that of his alliance.
    StringProperty Name;
    Child<DropDownContext> Groups;
    StringProperty Comment;
    IntProperty MaxCommentSize;
    /// How many contacts there are, of how many.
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
    /// Nobody is to be robbed of a location.
    UserContactGroupId FirstGroup() const;
    /// True when there is room for one more contact. The player is told what to do about it.
    static bool CheckRoom(const Action<>& save);
    /// What the player wanted to keep is kept once he has it.
    static void OfferMoreRoom(const Action<>& save);
};

}
