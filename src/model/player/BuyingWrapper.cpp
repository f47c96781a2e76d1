#include "model/player/BuyingWrapper.h"

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/player/SceneObject.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

bool BuyingWrapper::IsInstantUpgradeAvailable(const SceneObject& object) {
    if (!object.IsBuilding() && !object.IsTechnology()) return false;
    if (object.TypeId == BuildingTypeId::BuildingIdExtractorRig &&
        !AppModel::Settings().Features()->AllowExtractorRigBoost)
        return false;
    const auto next = object.SaleableInfo();
    return next && next->ConstructionSeconds != 0;
}

}
