/*
 * Registers the clan types, and merges a refresh by copying the members and then raising the
 * event.
 */
#include "model/player/UserClanData.h"

#include "base/Register.h"
#include "model/player/ClanWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(ClanMember, Object,
    FIELD(UserId, "u"),
    FIELD(State, "s"),
    FIELD(ReceiveBattleReports, "b"))

VANTREL_TYPE(ClanInvitation, Object,
    FIELD(InviterUserId, "u"),
    FIELD(Time, "t"))

VANTREL_TYPE(UserClanData, Object,
    FIELD(Members, "m"),
    FIELD(Invitations, "i"))

void UserClanData::Update(UserEditGuard& user, const Ref<UserClanData>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
    // MergeUserRecord() raises no event when it merges through a record's own Update(), so do it
    // here.
    user.Clan().OnChanged.Enqueue();
}

}
