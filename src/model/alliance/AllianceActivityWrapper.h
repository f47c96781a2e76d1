#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceActivityWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceActivityWrapper.OnChanged"};
};

class AllianceActivityWrapper : public AllianceActivityWrapperReadOnly {
public:
    using AllianceActivityWrapperReadOnly::AllianceActivityWrapperReadOnly;
};

}
