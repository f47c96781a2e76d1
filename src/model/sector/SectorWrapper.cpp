#include "model/sector/SectorWrapper.h"

#include <cmath>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"

namespace vantrel {

static Ref<Scene> SceneOf(const UserGameData& data) { return data.Sector ? data.Sector->SectorScene : nullptr; }

static bool IsAtLeast(const SceneObject& object, int32_t typeId, int32_t level) {
    return object.TypeId == typeId && (object.ConstructionInfo ? object.ConstructionInfo->Level : 0) >= level;
}

List<Ref<SceneObject>> SectorWrapperReadOnly::Buildings() const {
    const auto scene = SceneOf(GameData());
    return scene && scene->SceneObjects ? scene->SceneObjects : List<Ref<SceneObject>>::New();
}

List<Ref<SceneObject>> SectorWrapperReadOnly::GetActiveBuildings() const {
    return Buildings().Where([](const auto& object) {
        return object->ConstructionInfo && object->ConstructionInfo->Level > 0;
    });
}

Ref<SceneObject> SectorWrapperReadOnly::GetBuilding(int64_t id) const {
    return Buildings().FirstOrDefault([&](const auto& object) { return object->Id == id; });
}

Ref<SceneObject> SectorWrapperReadOnly::GetBuildingByType(int32_t typeId, int32_t minLevel) const {
    return Buildings().FirstOrDefault([&](const auto& object) { return IsAtLeast(*object, typeId, minLevel); });
}

List<Ref<SceneObject>> SectorWrapperReadOnly::GetBuildings(int32_t typeId, int32_t minLevel) const {
    return Buildings().Where([&](const auto& object) { return IsAtLeast(*object, typeId, minLevel); });
}

List<Ref<SceneObject>> SectorWrapperReadOnly::GetBuildingsListByType(int32_t typeId) const {
    const auto scene = SceneOf(GameData());
    return scene && scene->SceneObjects ? scene->SceneObjectsByTypeId().GetValueOrDefault(typeId) : nullptr;
}

bool SectorWrapperReadOnly::HasActiveBuilding(int32_t typeId, int32_t level, int32_t count) const {
    return GetBuildingsCount(typeId, level) >= count;
}

List<Ref<SceneObject>> SectorWrapperReadOnly::GetBuildingInConstructionProgress(bool exceptReparing) const {
    return Buildings().Where([&](const auto& object) {
        return object->ConstructionInfo && object->ConstructionInfo->IsInProgress() &&
               !(exceptReparing && object->BuildingInfo && object->BuildingInfo->Broken);
    });
}

List<Ref<SceneObject>> SectorWrapperReadOnly::GetBuildingsInProgress(bool exceptReparing) const {
    return GetBuildingInConstructionProgress(exceptReparing).Where([](const auto& object) {
        return WorkerWrapperReadOnly::IsBuildingNeedWorker(*object);
    });
}

Ref<const BuildingLevelInfo> SectorWrapperReadOnly::BunkerLevel() const {
    const auto bunker = GetBuildingByType(BuildingTypeId::BuildingIdBunker, 0);
    const auto type = bunker ? bunker->Type() : nullptr;
    if (!type || !type->BuildingInfo || !AppModel::Settings().Features()->Unit->BunkerEnabled) return nullptr;
    const auto level = type->BuildingInfo->GetLevelInfo(bunker->Level());
    return level && level->IsAllowHideTroops ? level : nullptr;
}

std::optional<int64_t> SectorWrapperReadOnly::GetBunkerMaxHidePower() const {
    const auto level = BunkerLevel();
    if (!level) return 0;
    if (!level->MaxHideTroopsPower) return std::nullopt;
    const double bonus = Owner().Effect->GetPowerEffect(EffectTypeId::BunkerTroopsCapacity) +
                         Owner().Wisdom->GetBonus(WisdomSkillBonusType::BunkerCapacity);
    return ToInt64(std::floor((1 + bonus / 100) * static_cast<double>(*level->MaxHideTroopsPower)));
}

int32_t SectorWrapperReadOnly::GetDustBonus() const {
    return GetActiveBuildings().Sum([](const auto& building) {
        const auto type = building->Type();
        const auto level = type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(building->Level()) : nullptr;
        return level ? level->DustBonus : 0;
    });
}

void SectorWrapper::AddTemporarySkin(const Ref<const TemporarySkin>& skin, int32_t count) {
    auto& skins = GameData().CitySkinsData;
    if (!skins) skins = UserCitySkinData::BuildNew();
    auto& temporary = skins->TemporarySectorSkinData;
    if (!temporary) temporary = New<TemporarySectorSkinData>();
    if (!temporary->SkinBoxes) temporary->SkinBoxes = Dictionary<int64_t, Ref<TemporarySkinBox>>::New();
    auto& box = temporary->SkinBoxes.GetOrAdd(skin->SkinTemplateId);
    if (!box) {
        box = New<TemporarySkinBox>();
        box->Skin = skin;
    }
    box->Count += count;
}

void SectorWrapper::RemoveTemporarySkin(int32_t skinTemplateId, int32_t count) {
    const auto& skins = GameData().CitySkinsData;
    const auto temporary = skins ? skins->TemporarySectorSkinData : nullptr;
    if (!temporary || !temporary->SkinBoxes) return;
    const auto box = temporary->SkinBoxes.GetValueOrDefault(skinTemplateId);
    if (box && (box->Count -= count) < 1) temporary->SkinBoxes.Remove(skinTemplateId);
}

void SectorWrapper::TryDeactivateTempSkin(DateTime time) {
    const auto& skins = GameData().CitySkinsData;
    const auto temporary = skins ? skins->TemporarySectorSkinData : nullptr;
    const auto skin = temporary ? temporary->CurrentActiveSkin : nullptr;
    if (!skin || !skin->SkinEffectInfo) return;
    if ((time - temporary->LastActivationTime).TotalSeconds() < skin->SkinEffectInfo->TimeSeconds) return;
    temporary->CurrentActiveSkin = nullptr;
    skins->CurrentSkinTypeId = temporary->PreviousActiveOrdinarySkinId;
}

}
