#pragma once

#include <cstdint>

#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceMember;

class MembershipWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    /// Empty without an alliance.
    CachedList<AllianceMember, int64_t> Members() const;
    /// Who was invited only isn't one yet.
    bool IsActiveMember(int64_t userId) const;

    const UserEvent<> MembersChanged{"Membership.MembersChanged"};
    const UserEvent<> RequestsChanged{"Membership.RequestsChanged"};
    const UserEvent<> IvitationsChanged{"Membership.IvitationsChanged"};
};

class MembershipWrapper : public MembershipWrapperReadOnly {
public:
    using MembershipWrapperReadOnly::MembershipWrapperReadOnly;
};

}
