#pragma once

#include "base/Dictionary.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTowerData;
class AllianceUserTroopsStats;

class AllianceTowerWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    // The following lists are null if the player has no alliance, or if the alliance has no towers.

    List<int64_t> OccupiedTowerIds() const;
    // Each member's troops fill one slot of a tower. Return the ids of the members who can send the troops of others
    // home: either all troops in a tower, or the troops in a single slot.
    List<int64_t> MembersPermittedToReturnTowerTroops() const;
    List<int64_t> MembersPermittedToReturnTowerTroopsFromSlots() const;

    bool IsNullData() const { return !Data(); }
    double OccupiedTerritoryPure() const;
    /// Returns the number and strength of the troops that each member has in each tower, by tower id and then by user
    /// id. Returns an empty dictionary if there are none.
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUserTroopsStats() const;

    void SetMembersPermittedToReturnTowerTroops(const List<int64_t>& userIds);
    void SetMembersPermittedToReturnTowerTroopsFromSlots(const List<int64_t>& userIds);
    void SetTowerUserTroopsStats(const Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>& stats);

private:
    Ref<AllianceTowerData> Data() const;
    AllianceTowerData& MutableData();
};

}
