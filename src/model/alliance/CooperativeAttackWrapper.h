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

    /// The player may start one more. `update` sets when the next one comes back.
    void IncAttackCounter(bool update);
};

}
