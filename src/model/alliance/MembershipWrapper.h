#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class MembershipWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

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
