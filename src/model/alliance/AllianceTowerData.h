#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceUserTroopsStats;
class UserEditGuard;

class AllianceTowerData : public Object {
    VANTREL_OBJECT(AllianceTowerData)
    List<int64_t> OccupiedTowerIds;
    /// The number and strength of the troops that each member has in each tower, by tower id and then by user id.
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUserTroopsStats;
    Dictionary<int64_t, int32_t> TowerLevels;
    List<int64_t> MembersPermittedToReturnTowerTroops;
    List<int64_t> MemberPermittedToReturnTroopsFromSlots;
    double OccupiedTerritory = 0;
    double OccupiedTerritoryPure = 0;
    double InfluencePoints = 0;

    void Update(UserEditGuard& user, const Ref<AllianceTowerData>& other);
};

}
