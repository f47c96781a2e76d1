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

/// The members of the player's alliance, invitations and requests to join. Functions that return a single value throw
/// if the alliance isn't loaded.
class MembershipWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> MembersChanged{"Membership.MembersChanged"};
    const UserEvent<> RequestsChanged{"Membership.RequestsChanged"};
    const UserEvent<> InvitationsChanged{"Membership.InvitationsChanged"};

    int32_t MembersLimit() const;
    bool NewMembersEnabled() const;
    std::optional<int32_t> RequiredMemberLevel() const;
    int32_t MobilizersCount() const;
    int32_t MembersAddedByMobilizersCount() const;
    vantrel::Language Language() const;
    /// Players can get mobilizers as a reward and give them to the alliance, which raises its maximum number of
    /// members. Returns which members have done this, or null if nobody has.
    List<Ref<MobilizerHistory>> MobilizersHistory() const;

    // The following functions return an empty list if the player has no alliance.

    CachedList<AllianceMember, int64_t> Members() const;
    /// Returns the requests of players who want to join.
    List<Ref<AllianceRequest>> Requests() const;
    /// Returns the invitations that haven't been answered yet.
    List<Ref<AllianceInvitation>> Invitations() const;
    List<int32_t> RanksAllowedToSeeTroopsStats() const;

    Ref<AllianceMember> GetMember(int64_t userId) const { return Members().Get(userId); }
    bool HasMember(int64_t userId) const { return static_cast<bool>(GetMember(userId)); }
    /// Returns true if the user is a member of the alliance, and not only invited.
    bool IsActiveMember(int64_t userId) const;

    // The following functions raise the event of their list.

    /// Adds a member, or replaces the member with this id.
    void AddMember(const Ref<AllianceMember>& member);
    void RemoveMember(int64_t userId);
    void AddInvitation(const Ref<AllianceInvitation>& invitation);
    void RemoveInvitation(int64_t userId);
    void RemoveRequestReceived(int64_t userId);
    void RemoveAllRequestReceived();

    // The following functions don't raise events.

    /// Corrects the alliance and the rank in the cached public data of players who have joined or left the alliance, or
    /// who have a new rank.
    void UpdateNotes();
    void SetNewMembersEnabled(bool enabled);
    void SetRequiredMemberLevel(int32_t level);
    void SetMembersLimit(int32_t limit);
    void SetLanguage(vantrel::Language language);
    void SetRanksAllowedToSeeTroopsStats(const List<int32_t>& rankIds);

private:
    /// Returns the data about the alliance's members, or null if the player has no alliance.
    Ref<AllianceMembershipData> Data() const;
};

}
