#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanInvitation;
class ClanMember;
class UserClanData;

/// The player's personal circle of allies.
class ClanWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanData.OnChanged"};

    /// With those who are only invited.
    int32_t MembersCount() const { return Members().Count(); }
    /// From other players.
    List<Ref<ClanInvitation>> GetInvitations() const;
    /// Null when there is none.
    Ref<ClanMember> GetMember(int64_t userId) const;
    List<Ref<ClanMember>> GetAllies() const;
    List<Ref<ClanMember>> GetInvitedMembers() const;
    List<int64_t> GetAlliesIds() const;
    bool MemberIsAlly(int64_t userId) const;

private:
    List<Ref<ClanMember>> Members() const;
};

class ClanWrapper : public ClanWrapperReadOnly {
public:
    using ClanWrapperReadOnly::ClanWrapperReadOnly;

    /// In place of a member with the same id.
    void AddMember(const Ref<ClanMember>& member);
    // Give what was removed; null when there was nothing.
    Ref<ClanMember> RemoveMember(int64_t memberId);
    Ref<ClanInvitation> RemoveInvitation(int64_t inviterUserId);
    void AddInvitation(const Ref<ClanInvitation>& invitation);

private:
    /// With both lists.
    UserClanData& ClanData() const;
};

}
