#include "model/map/IgnoreBonusTroopsService.h"

#include "model/config/SceneObjectType.h"
#include "model/sector/TroopsTypeId.h"

namespace vantrel {

bool MobileIgnoreBonusTroopsService::IsIgnored(const SceneObjectType& type) const {
    switch (static_cast<TroopsTypeId>(type.Id)) {
        case TroopsTypeId::StrategyUnit1:
        case TroopsTypeId::UniversalMissile:
        case TroopsTypeId::UniversalMissileStrong:
        case TroopsTypeId::UniversalHiddenMissile:
        case TroopsTypeId::UniversalHiddenMissileStrong: return true;
        default: return false;
    }
}

}
