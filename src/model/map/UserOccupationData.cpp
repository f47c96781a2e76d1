/*
 * Describes the fields of the occupation types and applies newer versions of them by overwriting
 * the existing objects in place and then queuing an event.
 */
#include "model/map/UserOccupationData.h"

#include "base/Register.h"
#include "model/map/OccupationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserOccupationInfo, Object,
    FIELD(UserId, "i"),
    FIELD(OccupationStartTime, "o"),
    FIELD(CollectionFactor, "f"),
    FIELD(LastCollectionTime, "c"),
    FIELD(ResourceTypeId, "r"),
    FIELD(State, "s"),
    HIDDEN(CanBeCollected),
    HIDDEN(ResourcesCollected))

VANTREL_TYPE(UserOccupationData, Object,
    FIELD(UserOccupationInfos, "u"),
    FIELD(OwnOccupationInfo, "o"))

void UserOccupationInfo::Update(UserEditGuard& user, const Ref<UserOccupationInfo>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
    // Passes on this object, not `other`, because this is the one that stays in use.
    user.Occupation().OnUserOccupationStateChanged.Enqueue(this);
}

void UserOccupationData::Update(UserEditGuard& user, const Ref<UserOccupationData>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
    // Must follow the copy, so that the notes are loaded for the new occupations.
    user.Occupation().LoadNotes();
    user.Occupation().OnChanged.Enqueue();
}

}
