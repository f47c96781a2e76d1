#include "model/alliance/AllianceTacticsWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "net/game/ServerTimeManager.h"

namespace vantrel {

int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const {
    const auto tactics = Alliance() ? Alliance()->GameData->TacticsData : nullptr;
    const auto configuration = StaticData::Current()->AllianceData->TacticsData;
    if (!tactics || tactics->PrototypeIds.IsNullOrEmpty() || tactics->ActiveEffects.IsNullOrEmpty() || !configuration)
        return 0;
    const DateTime now = AppModel::ServerTime().UtcNow();
    return tactics->ActiveEffects.Sum([&](const auto& effect) {
        const auto type = configuration->EffectTypesById().GetValueOrDefault(effect->TypeId);
        if (!effect->IsActive(now) || !type || type->BonusType != bonusType) return 0;
        return type->ApplyingType == AllianceEffectApplyingType::Buff ? type->Value : -type->Value;
    });
}

}
