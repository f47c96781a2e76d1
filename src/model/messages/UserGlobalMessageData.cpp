/*
 * Binds the record of known and unread news to one-letter keys and updates it by a plain member
 * copy, without merging the unread ids.
 */
#include "model/messages/UserGlobalMessageData.h"

#include "base/Register.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

VANTREL_TYPE(UserGlobalMessageData, Object,
    FIELD(LastKnownMessageId, "l"),
    FIELD(LastKnownStaticMessageId, "s"),
    FIELD(UnreadMessageIds, "u"))

void UserGlobalMessageData::Update(UserEditGuard&, const Ref<UserGlobalMessageData>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
}

}
