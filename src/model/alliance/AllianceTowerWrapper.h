#pragma once

#include "base/Dictionary.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTowerData;
class AllianceUserTroopsStats;

class AllianceTowerWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    // Absent without an alliance or towers.

    List<int64_t> OccupiedTowerIds() const;
    /// Who may call troops back from the towers, and from their slots.
    List<int64_t> MembersPermittedToReturnTowerTroops() const;
    List<int64_t> MembersPermittedToReturnTowerTroopsFromSlots() const;

    bool IsNullData() const { return !Data(); }
    double OccupiedTeritoryPure() const;
    /// By tower, then by user. Never absent.
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUserTroopsStats() const;

protected:
    Ref<AllianceTowerData> Data() const;
};

class AllianceTowerWrapper : public AllianceTowerWrapperReadOnly {
public:
    using AllianceTowerWrapperReadOnly::AllianceTowerWrapperReadOnly;

    void SetMembersPermittedToReturnTowerTroops(const List<int64_t>& userIds);
    void SetMembersPermittedToReturnTowerTroopsFromSlots(const List<int64_t>& userIds);
    void SetTowerUserTroopsStats(const Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>& stats);

private:
    AllianceTowerData& MutableData() const;
};

}
