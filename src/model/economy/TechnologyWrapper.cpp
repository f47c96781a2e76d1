#include "model/economy/TechnologyWrapper.h"

#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/config/StaticResurrectionData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyCenter.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"

namespace vantrel {

List<Ref<SceneObject>> TechnologyWrapperReadOnly::Get() const {
    const auto& center = GameData().TechnologyCenter;
    return center && center->ReasearchedTechnologies ? center->ReasearchedTechnologies : List<Ref<SceneObject>>::New();
}

bool TechnologyWrapperReadOnly::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Get().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    return technology && technology->Level() >= level;
}

List<Ref<SceneObject>> TechnologyWrapperReadOnly::TechnologiesInProgress() const {
    return Get().Where([](const auto& technology) {
        return technology->ConstructionInfo && technology->ConstructionInfo->IsInProgress();
    });
}

List<DateTime> TechnologyWrapperReadOnly::GetTechnologyFinishTimes() const {
    return TechnologiesInProgress().Select(
        [](const auto& technology) { return *technology->ConstructionInfo->ConstructionFinishTime; });
}

Ref<MovingUnitCount> TechnologyWrapperReadOnly::GetMovingUnitCountLimit() const {
    auto limit = New<MovingUnitCount>();
    if (const auto monsters = StaticData::Current()->MonsterData)
        limit->MonsterAttacksCount = monsters->UnitsMovingOnMonsterLimit;
    for (const auto& technology : Get()) {
        const auto type = technology->Type();
        const auto level = type && type->TechnologyInfo ? type->TechnologyInfo->GetLevelInfo(technology->Level()) : nullptr;
        if (level && level->UnitCountLimitBonus) limit->Add(*level->UnitCountLimitBonus);
    }
    return limit;
}

TimeSpan TechnologyWrapperReadOnly::GetHospitalHealingQueueLimit() const {
    const auto typeId = static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue);
    const auto technology = Get().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    const auto type = technology ? technology->Type() : nullptr;
    const auto level = type && type->TechnologyInfo ? type->TechnologyInfo->GetLevelInfo(technology->Level()) : nullptr;
    return TimeSpan::FromHours(level ? level->HospitalHealingQueueHours
                                     : StaticData::Current()->ResurrectionData->HospitalHealingQueueHours);
}

bool TechnologyWrapperReadOnly::TechnologyRequiresDrawings(const SceneObjectType& type) {
    if (!type.IsTechnology() || !type.SaleableInfo || !type.SaleableInfo->RequiredObjects) return false;
    return type.SaleableInfo->RequiredObjects.Any([](const auto& required) {
        const auto requiredType = StaticData::GetObjectType(required->TypeId);
        return requiredType && requiredType->DrawingInfo;
    });
}

void TechnologyWrapper::Add(const Ref<SceneObject>& technology) {
    auto& center = GameData().TechnologyCenter;
    if (!center) center = New<TechnologyCenter>();
    if (!center->ReasearchedTechnologies) center->ReasearchedTechnologies = List<Ref<SceneObject>>::New();
    center->ReasearchedTechnologies.Add(technology);
    OnChanged.Enqueue(technology);
}

void TechnologyWrapper::Remove(const Ref<SceneObject>& technology) {
    Get().RemoveAll([&](const auto& each) { return each->TypeId == technology->TypeId; });
    OnChanged.Enqueue(technology);
}

void TechnologyWrapper::TrySetMiningBonus() {
    const auto typeId = StaticData::Current()->TechIdMiningBoostActivation;
    if (typeId && HasActiveTechnology(*typeId, 1)) GameData().ConstructionData->FreeTechnologiesResearched = true;
}

double TechnologyWrapperReadOnly::GetDustBonusCoeff(InventoryItemTier tier) const {
    return 1 + Get().Sum([&](const auto& technology) {
        const auto type = technology->Type();
        const auto level =
            type && type->TechnologyInfo ? type->TechnologyInfo->GetLevelInfo(technology->Level()) : nullptr;
        return level && level->InventoryDustBonus
                   ? level->InventoryDustBonus.GetValueOrDefault(static_cast<int32_t>(tier)) / 100
                   : 0.0;
    });
}

}
