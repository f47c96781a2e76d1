/*
 * Decides whether the player can invite somebody to the alliance, and counts the join requests
 * that the player may see. The invitation check returns the first reason that applies, and a
 * separate function turns this reason into a text. No state is kept between calls, so a result is
 * only as fresh as the `UserReadGuard` passed in.
 */
#include "screens/alliance/AllianceHelper.h"

#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/text/Localized.h"

namespace vantrel {

// Both the invitation check and the number of join requests depend on this rule, so a change here
// affects both.
static bool IsLeaderOrDeputy(const UserReadGuard& user) {
    const auto rank = user.Alliance().UserRankId();
    return rank == AllianceMemberRankId::Leader || rank == AllianceMemberRankId::Deputy;
}

/// Returns the reason why the player can't invite another player to the alliance, or `None` if the invitation is
/// possible.
LockInviteReasons AllianceHelper::CheckCanInviteToAlliance(const UserReadGuard& user, int64_t targetId,
                                                           int32_t targetLevel) {
    using enum LockInviteReasons;
    constexpr int32_t DefaultRequiredLevel = 5;
    if (!user.Alliance().HasAlliance()) return NotInAlliance;
    if (targetId == 0) return UserIsZazuza;  // the demo player, who can't join an alliance
    const auto& members = user.Alliance().Membership();
    // Comes before the rank check, so even a player who can't invite learns that the target
    // already has an invitation.
    if (members.Invitations().Any([&](const auto& invitation) { return invitation->UserId == targetId; }))
        return UserHasInvitation;
    if (!IsLeaderOrDeputy(user)) return CantInvite;
    if (members.HasMember(targetId)) return CantInvite;
    // The default applies only if the alliance has set no level. With a required level of 8, level
    // 7 is refused and level 8 passes.
    if (targetLevel < members.RequiredMemberLevel().value_or(DefaultRequiredLevel)) return UserLevelNotValid;
    return IsFull(user) ? AllianceIsFull : None;
}

bool AllianceHelper::IsFull(const UserReadGuard& user) {
    const auto& members = user.Alliance().Membership();
    // With a limit of 50, 49 ranked members and 3 trainees still leave one place.
    return members.Members().Count([](const auto& member) { return member->RankId < AllianceMemberRankId::Trainee; }) >=
           members.MembersLimit();
}

int32_t AllianceHelper::GetJoinRequestsCount(const UserReadGuard& user) {
    return IsLeaderOrDeputy(user) ? user.Alliance().Membership().Requests().Count() : 0;
}

String AllianceHelper::LockInviteDescription(LockInviteReasons reason) {
    switch (reason) {
    case LockInviteReasons::UserHasInvitation: return Localized("popups-inviteUser-hasInvite");
    case LockInviteReasons::UserLevelNotValid: return Localized("popups-inviteUser-lowLevel");
    case LockInviteReasons::NotInAlliance: return Localized("popups-inviteUser-userWithoutAlliance");
    case LockInviteReasons::CantInvite: return Localized("popups-inviteUser-cantInvite");
    case LockInviteReasons::AllianceIsFull: return Localized("popups-inviteUser-allianceFull");
    // `None` and `UserIsZazuza` end here.
    default: return "";
    }
}

}
