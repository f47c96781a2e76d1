#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

VANTREL_ENUM(ClanMemberState, int32_t, Normal = 0, Invited = 1)

/// An ally of the player, or a user that the player has invited to become an ally.
class ClanMember : public Object {
    VANTREL_OBJECT(ClanMember)
    int64_t UserId = 0;
    ClanMemberState State{};
    bool ReceiveBattleReports = false;
};

class ClanInvitation : public Object {
    VANTREL_OBJECT(ClanInvitation)
    int64_t InviterUserId = 0;
    DateTime Time;
};

/// The allies of the player, and invitations to become allies.
class UserClanData : public Object {
    VANTREL_OBJECT(UserClanData)
    List<Ref<ClanMember>> Members;
    List<Ref<ClanInvitation>> Invitations;  // received from other players

    void Update(UserEditGuard& user, const Ref<UserClanData>& other);
};

}
