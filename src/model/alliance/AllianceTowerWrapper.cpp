#include "model/alliance/AllianceTowerWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTowerData.h"

namespace vantrel {

List<int64_t> AllianceTowerWrapperReadOnly::OccupiedTowerIds() const {
    return Alliance() && Alliance()->GameData->TowerData ? Alliance()->GameData->TowerData->OccupiedTowerIds : nullptr;
}

}
