#pragma once

#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AlliancePermissionWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
};

class AlliancePermissionWrapper : public AlliancePermissionWrapperReadOnly {
public:
    using AlliancePermissionWrapperReadOnly::AlliancePermissionWrapperReadOnly;
};

}
