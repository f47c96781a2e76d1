#include "model/player/ConstructionWrapper.h"

#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(ConstructionWrapper, ConstructionData)

bool ConstructionWrapper::CheckLocalStorage(const SceneObject& so) {
    const int32_t next = so.NextLevel();  // -1 at the highest level
    if (!so.IsBuilding() || next < 0) return false;
    const auto building = so.Type()->BuildingInfo;
    // Buildings in the city of the future have no storage of their own.
    if (!building || !building->IsResource() || building->IsFutureBuilding()) return false;
    const auto level = building->GetLevelInfo(next);
    return level && level->Resources && !level->Resources->IsEmpty();
}

}
