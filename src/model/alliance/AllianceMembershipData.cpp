#include "model/alliance/AllianceMembershipData.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/MapPos.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

VANTREL_TYPE(AllianceMemberState, Object,
    FIELD(Date, "d"),
    FIELD(StateId, "s"),
    FIELD(StateComment, "c"))

VANTREL_TYPE(AllianceMember, Object,
    FIELD(UserId, "u"),
    FIELD(RankId, "r"),
    FIELD(CanUseAntigen, "c"),
    FIELD(CanMakeDiplomaticDecision, "d"),
    FIELD(State, "s"),
    FIELD(LastVisitDate, "l"),
    FIELD(StatsTime, "w"),
    FIELD(JoinDate, "j"),
    FIELD(LastActivityDate, "v"),
    FIELD(MapPos, "m"),
    HIDDEN(UserTroopsStats),
    HIDDEN(UserTroopsStatsLastWeek))

VANTREL_TYPE(AllianceRequest, Object,
    FIELD(UserId, "i"),
    FIELD(Date, "d"))

VANTREL_TYPE(AllianceInvitation, Object,
    FIELD(UserId, "u"),
    FIELD(InviterUserId, "i"),
    FIELD(Date, "d"))

VANTREL_TYPE(MobilizerHistory, Object,
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(MobilizersCount, "c"))

VANTREL_TYPE(AllianceMembershipData, Object,
    FIELD(Members, "m"),
    FIELD(MembersLimit, "l"),
    FIELD(NewMembersEnabled, "n"),
    FIELD(RequiredMemberLevel, "r"),
    FIELD(MobilizersCount, "mc"),
    FIELD(MembersAddedByMobilizersCount, "mm"),
    FIELD(Language, "a"),
    FIELD(AllianceMembersLevel, "j"),
    FIELD(RequestsReceived, "c"),
    FIELD(InvitationsSent, "i"),
    FIELD(AllowedToSeeTroopsStats, "s"),
    FIELD(RemovedMembers, "d"),
    FIELD(LastTimeMembersUpdated, "u"),
    FIELD(MobilizersHistory, "mh"))

void AllianceMember::Update(UserEditGuard& user, const Ref<AllianceMember>& other) {
    // CopyMembers() replaces all fields by those of `other`. But the server sends the statistics separately, so they
    // are null in `other`. Restore the old statistics afterwards.
    const auto stats = UserTroopsStats;
    const auto lastWeekStats = UserTroopsStatsLastWeek;
    UpdatableUtils::CopyMembers(*this, *other);
    UserTroopsStats = stats;
    UserTroopsStatsLastWeek = lastWeekStats;
}

/// Takes over the members, requests and invitations of the alliance from a newer version that the server has sent.
void AllianceMembershipData::Update(UserEditGuard& user, const Ref<AllianceMembershipData>& other) {
    // UpdateAll() merges each member with its new data. This calls AllianceMember::Update(), which keeps the member's
    // statistics. CopyMembers() copies the other fields, but also replaces `Members`. So restore the merged list
    // afterwards.
    auto mergedMembers = Members;
    UpdatableUtils::UpdateAll(user, mergedMembers, other->Members);
    UpdatableUtils::CopyMembers(*this, *other);
    Members = mergedMembers;
    const auto& membership = user.Alliance().Membership();
    membership.MembersChanged.Enqueue();
    membership.RequestsChanged.Enqueue();
    membership.InvitationsChanged.Enqueue();
}

}
