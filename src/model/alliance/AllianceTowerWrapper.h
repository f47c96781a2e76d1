#pragma once

#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTowerWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
};

class AllianceTowerWrapper : public AllianceTowerWrapperReadOnly {
public:
    using AllianceTowerWrapperReadOnly::AllianceTowerWrapperReadOnly;
};

}
