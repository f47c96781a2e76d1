#pragma once

#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTowerWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    /// Absent without an alliance.
    List<int64_t> OccupiedTowerIds() const;
};

class AllianceTowerWrapper : public AllianceTowerWrapperReadOnly {
public:
    using AllianceTowerWrapperReadOnly::AllianceTowerWrapperReadOnly;
};

}
