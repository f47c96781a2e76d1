#pragma once

#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A popup where the user marks another player as a favourite, chooses the reason and writes a comment. It is only used
/// on servers where the player can't sort contacts into groups.
class ContactsNoteContext : public PopupContext<ContactsNoteState> {
    VANTREL_OBJECT(ContactsNoteContext)
public:
    StringProperty Title, Comment{""};
    Child<UserNoteContext> Player;
    Child<DropDownContext> FavoriteUserTypesList;
    BoolProperty DeleteButtonVisibility;

    void OnSubmit();
    void OnDelete();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
