#pragma once

#include <cstdint>
#include <optional>

#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceInvitation;
class AllianceMember;
class AllianceMembershipData;
class AllianceRequest;
class MobilizerHistory;
enum class Language : int32_t;

/// The members of the player's alliance, and who may become one. Plain values throw when no alliance is loaded.
class MembershipWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> MembersChanged{"Membership.MembersChanged"};
    const UserEvent<> RequestsChanged{"Membership.RequestsChanged"};
    const UserEvent<> IvitationsChanged{"Membership.IvitationsChanged"};

    int32_t MembersLimit() const;
    bool NewMembersEnabled() const;
    std::optional<int32_t> RequiredMemberLevel() const;
    int32_t MobilizersCount() const;
    int32_t MembersAddedByMobilizersCnt() const;
    vantrel::Language Language() const;
    /// Absent when nobody gave any.
    List<Ref<MobilizerHistory>> MobilizersHistory() const;

    // Empty without an alliance.

    CachedList<AllianceMember, int64_t> Members() const;
    /// From players who want to join.
    List<Ref<AllianceRequest>> Requests() const;
    /// To players who haven't answered yet.
    List<Ref<AllianceInvitation>> Invitations() const;
    List<int32_t> RanksAllowedToSeeTroopsStats() const;

    Ref<AllianceMember> GetMember(int64_t userId) const { return Members().Get(userId); }
    bool HasMember(int64_t userId) const { return static_cast<bool>(GetMember(userId)); }
    /// Who was invited only isn't one yet.
    bool IsActiveMember(int64_t userId) const;

protected:
    /// Null without an alliance.
    Ref<AllianceMembershipData> Data() const;
};

class MembershipWrapper : public MembershipWrapperReadOnly {
public:
    using MembershipWrapperReadOnly::MembershipWrapperReadOnly;

    // These raise the event of their list.

    /// In place of a member with the same id.
    void AddMember(const Ref<AllianceMember>& member);
    void RemoveMember(int64_t userId);
    void AddInvitation(const Ref<AllianceInvitation>& invitation);
    void RemoveInvitation(int64_t userId);
    void RemoveRequestReceived(int64_t userId);
    void RemoveAllRequestReceived();

    // And these none.

    /// What is known of players tells at once who has come into the alliance, and who has left it.
    void UpdateNotes() const;
    void SetNewMembersEnabled(bool enabled);
    void SetRequiredMemberLevel(int32_t level);
    void SetMembersLimit(int32_t limit);
    void SetLanguage(vantrel::Language language);
    void SetRanksAllowedToSeeTroopsStats(const List<int32_t>& rankIds);
};

}
