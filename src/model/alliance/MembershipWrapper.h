#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class MembershipWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> MembersChanged{"Membership.MembersChanged"};
    const UserEvent<> RequestsChanged{"Membership.RequestsChanged"};
    const UserEvent<> IvitationsChanged{"Membership.IvitationsChanged"};
};

class MembershipWrapper : public MembershipWrapperReadOnly {
public:
    using MembershipWrapperReadOnly::MembershipWrapperReadOnly;
};

}
