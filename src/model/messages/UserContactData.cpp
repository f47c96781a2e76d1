/*
 * Registers the types of the contact list and refreshes the player's copy when newer data arrives.
 * Keys are local to their type: "e" is the interaction type in a contact, but the extension cells
 * in UserContactData.
 */
#include "model/messages/UserContactData.h"

#include "base/Register.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserContactItem, Object,
    FIELD(UserId, "i"),
    FIELD(GroupId, "g"),
    FIELD(InteractionDate, "d"),
    FIELD(InteractionTypeId, "e"),
    FIELD(Resources, "r"),
    FIELD(ResourcesInteractionTypeId, "l"),
    FIELD(ResourcesTimeAddition, "s"),
    FIELD(Comment, "n"),
    FIELD(NextEditingHistoryIndex, "h"),
    FIELD(UserWon, "w"),
    FIELD(UserLosses, "z"),
    FIELD(OpponentUserLosses, "o"))

VANTREL_TYPE(UserContactInteractionData, Object,
    FIELD(UserId, "m"),
    FIELD(InteractionDate, "t"),
    FIELD(UserWon, "w"))

VANTREL_TYPE(UserContactData, Object,
    FIELD(ExtensionCells, "e"),
    FIELD(Contacts, "c"),
    FIELD(UserInteractions, "i"))

void UserContactData::Update(UserEditGuard& user, const Ref<UserContactData>& other) {
    // Copies into this object instead of replacing it, so existing references to it see the new
    // values.
    UpdatableUtils::CopyMembers(*this, *other);
    // Enqueued after the copy, so that receivers find the new contacts.
    user.Contacts().OnChanged.Enqueue();
}

}
