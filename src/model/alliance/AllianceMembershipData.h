/*
 * Holds the alliance's members, join requests and invitations as the server sends them.
 * `AllianceMembershipData` is the root object. Its Update() takes over a newer version: it merges
 * the members one by one through AllianceMember::Update() and replaces the other fields. A member
 * therefore keeps the troop statistics that arrived separately.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/CachedList.h"

namespace vantrel {

class AllianceUserTroopsStats;
class MapPos;
class UserEditGuard;
// The declaration names the underlying type, so `RankId` can be stored by value here without
// including the enum's header.
enum class AllianceMemberRankId : int32_t;
enum class Language : int32_t;

VANTREL_ENUM(AllianceMemberStateId, int32_t, None = 0, Attack = 1, Defence = 2, Resource = 3, Scientific = 4,
             GlobalAttack = 10, GlobalDefence = 11)

class AllianceMemberState : public Object {
    VANTREL_OBJECT(AllianceMemberState)
    DateTime Date;
    // The initial value is 0, which is `None`.
    AllianceMemberStateId StateId{};
    String StateComment;
};

class AllianceMember : public Object {
    VANTREL_OBJECT(AllianceMember)
    int64_t UserId = 0;
    // The initial value 0 is no declared rank. In a comparison it would count as higher than
    // `Leader` (10), so the rank must be set before it is compared.
    AllianceMemberRankId RankId{};
    bool CanUseAntigen = false;
    bool CanMakeDiplomaticDecision = false;
    Ref<AllianceMemberState> State;
    std::optional<DateTime> LastVisitDate;
    std::optional<DateTime> StatsTime;
    std::optional<DateTime> JoinDate;
    std::optional<DateTime> LastActivityDate;
    // The type is qualified because the field has the same name.
    Ref<vantrel::MapPos> MapPos;
    // Statistics about the member's troops. The server sends them separately from the members, in responses to commands
    // about the alliance.
    Ref<AllianceUserTroopsStats> UserTroopsStats;
    Ref<AllianceUserTroopsStats> UserTroopsStatsLastWeek;

    int64_t Key() const noexcept { return UserId; }
    // Overwrites all fields except the two statistics, also with null values from `other`. `other`
    // itself must not be null.
    void Update(UserEditGuard& user, const Ref<AllianceMember>& other);
};

/// A request to join the alliance, as its members see it. The player who wants to join sees a `UserAllianceRequest`.
class AllianceRequest : public Object {
    VANTREL_OBJECT(AllianceRequest)
    int64_t UserId = 0;
    DateTime Date;
};

class AllianceInvitation : public Object {
    VANTREL_OBJECT(AllianceInvitation)
    int64_t UserId = 0;
    int64_t InviterUserId = 0;
    DateTime Date;
};

class MobilizerHistory : public Object {
    VANTREL_OBJECT(MobilizerHistory)
    int64_t UserId = 0;
    DateTime Date;
    int32_t MobilizersCount = 0;
};

class AllianceMembershipData : public Object {
    VANTREL_OBJECT(AllianceMembershipData)
    CachedList<AllianceMember, int64_t> Members;
    int32_t MembersLimit = 0;
    bool NewMembersEnabled = false;
    std::optional<int32_t> RequiredMemberLevel;
    int32_t MobilizersCount = 0;
    int32_t MembersAddedByMobilizersCount = 0;
    vantrel::Language Language{};
    int32_t AllianceMembersLevel = 0;
    // Null if there are no requests. Read such lists through OrEmpty(), and change them through
    // AddTo() and RemoveFrom().
    List<Ref<AllianceRequest>> RequestsReceived;
    List<Ref<AllianceInvitation>> InvitationsSent;
    List<int32_t> AllowedToSeeTroopsStats;  // ids of ranks
    Dictionary<int64_t, DateTime> RemovedMembers;
    std::optional<DateTime> LastTimeMembersUpdated;
    List<Ref<MobilizerHistory>> MobilizersHistory;

    // Enqueues the change events for members, requests and invitations each time, even if the new
    // data is the same.
    void Update(UserEditGuard& user, const Ref<AllianceMembershipData>& other);
};

}
