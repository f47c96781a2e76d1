#include "model/economy/FutureCityWrapper.h"

#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/UserFutureCityData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

bool FutureCityWrapperReadOnly::FutureCityAvailable() const {
    const auto& data = GameData().FutureCityData;
    return data && data->FutureCityAvailable;
}

double FutureCityWrapperReadOnly::GetResurrectionPriceDiscountPercent(int32_t troopsTypeId) const {
    return Owner().Technologies->Get().Sum([&](const auto& technology) {
        const auto type = technology->Type();
        const auto level =
            type && type->TechnologyInfo ? type->TechnologyInfo->GetLevelInfo(technology->Level()) : nullptr;
        return level && level->ResurrectionPriceDiscountByTroopsTypeId
                   ? level->ResurrectionPriceDiscountByTroopsTypeId.GetValueOrDefault(troopsTypeId)
                   : 0.0;
    });
}

}
