#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceHelpWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceHelpWrapper.OnChanged"};
};

class AllianceHelpWrapper : public AllianceHelpWrapperReadOnly {
public:
    using AllianceHelpWrapperReadOnly::AllianceHelpWrapperReadOnly;
};

}
