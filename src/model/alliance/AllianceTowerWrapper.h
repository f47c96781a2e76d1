#pragma once

#include "base/Dictionary.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceUserTroopsStats;

class AllianceTowerWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    /// Absent without an alliance.
    List<int64_t> OccupiedTowerIds() const;
};

class AllianceTowerWrapper : public AllianceTowerWrapperReadOnly {
public:
    using AllianceTowerWrapperReadOnly::AllianceTowerWrapperReadOnly;

    /// By tower, then by user. Without towers it does nothing.
    void SetTowerUserTroopsStats(const Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>& stats);
};

}
