#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class CooperativeAttackWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"Cooperative.OnChanged"};
};

class CooperativeAttackWrapper : public CooperativeAttackWrapperReadOnly {
public:
    using CooperativeAttackWrapperReadOnly::CooperativeAttackWrapperReadOnly;
};

}
