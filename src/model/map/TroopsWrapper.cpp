#include "model/map/TroopsWrapper.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactoryWrapper.h"

namespace vantrel {

void TroopsWrapperReadOnly::SetUp() { _factory = New<TroopsFactoryWrapper>(Owner()); }

TroopsFactoryWrapperReadOnly& TroopsWrapperReadOnly::Factory() const { return *_factory; }

Ref<Resources> TroopsWrapperReadOnly::CalculateTroopsConsumption(const Troops& troops,
                                                                 const Dictionary<int32_t, double>& bonuses) const {
    auto total = New<Resources>();
    if (!troops.CountByType) return total;
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) throw Exception(Format("Could not find troops type {0}", typeId));
        const auto level = type->TroopsInfo ? type->TroopsInfo->GetLevelInfo(1) : nullptr;
        if (!level || !level->Resources) continue;
        const auto consumption = Resources::Scale(*level->Resources, static_cast<double>(count));
        if (bonuses && bonuses.ContainsKey(typeId)) consumption->Scale(1 - bonuses[typeId] / 100);
        total->Add(*consumption);
    }
    return total;
}

}
