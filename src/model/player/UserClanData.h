#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

VANTREL_ENUM(ClanMemberState, int32_t, Normal = 0, Invited = 1)

/// An ally, or another player whom this one invited to become one.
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

/// The player's personal circle of allies.
class UserClanData : public Object {
    VANTREL_OBJECT(UserClanData)
    List<Ref<ClanMember>> Members;
    List<Ref<ClanInvitation>> Invitations;  // from other players

    void Update(UserEditGuard& user, const Ref<UserClanData>& other);
};

}
