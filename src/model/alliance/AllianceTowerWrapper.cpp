#include "model/alliance/AllianceTowerWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceUserTroopsStats.h"

namespace vantrel {

List<int64_t> AllianceTowerWrapperReadOnly::OccupiedTowerIds() const {
    return Alliance() && Alliance()->GameData->TowerData ? Alliance()->GameData->TowerData->OccupiedTowerIds : nullptr;
}

void AllianceTowerWrapper::SetTowerUserTroopsStats(
    const Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>& stats) {
    if (const auto& towers = Alliance()->GameData->TowerData) towers->TowerUserTroopsStats = stats;
}

}
