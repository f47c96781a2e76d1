#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanInvitation;
class ClanMember;
class UserClanData;

/// The player's clan, which is a personal list of allies. An ally can be a member of another alliance.
class ClanWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanData.OnChanged"};

    /// Returns the number of allies, including players who are only invited.
    int32_t MembersCount() const { return Members().Count(); }
    /// Returns the invitations that this player has received.
    List<Ref<ClanInvitation>> GetInvitations() const;
    /// Returns the ally or invited player with this id, or null if there is none.
    Ref<ClanMember> GetMember(int64_t userId) const;
    List<Ref<ClanMember>> GetAllies() const;
    List<Ref<ClanMember>> GetInvitedMembers() const;
    List<int64_t> GetAlliesIds() const;
    bool MemberIsAlly(int64_t userId) const;

    /// Adds a member, or replaces the member with this id.
    void AddMember(const Ref<ClanMember>& member);
    // RemoveMember() and RemoveInvitation() return the removed object, or null if it wasn't in the list.
    Ref<ClanMember> RemoveMember(int64_t memberId);
    Ref<ClanInvitation> RemoveInvitation(int64_t inviterUserId);
    void AddInvitation(const Ref<ClanInvitation>& invitation);

private:
    List<Ref<ClanMember>> Members() const;
    /// Returns the clan data. Creates it and its lists if they are missing.
    UserClanData& ClanData();
};

}
