#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTacticsWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceTacticsWrapper.OnChanged"};
};

class AllianceTacticsWrapper : public AllianceTacticsWrapperReadOnly {
public:
    using AllianceTacticsWrapperReadOnly::AllianceTacticsWrapperReadOnly;
};

}
