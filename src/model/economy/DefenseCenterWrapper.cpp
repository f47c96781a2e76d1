/*
 * Answers questions about the player's base defence and edits the learned defence technologies.
 * The read methods build on three helpers: GetLearnedTechnologies() replaces missing data by an
 * empty list, GetBuildings() collects the working buildings of one slot kind, and GetTypes() finds
 * the configured types for that kind. The turret and robot methods combine these to compare what
 * is built with what is possible. Changes to technologies go straight into the stored
 * DefenseCenterData and then queue OnChanged.
 */
#include "model/economy/DefenseCenterWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterData.h"
#include "model/economy/DefenseCenterTechTypeInfo.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(DefenseCenterWrapper, DefenseCenterData, "dc")

const Ref<DefenseCenterData>& DefenseCenterWrapper::DefenseCenterData() const {
    // The namespace is needed here, because inside the class the plain name refers to this method
    // and not to the type.
    return GameData().Get<vantrel::DefenseCenterData>();
}

List<Ref<SceneObject>> DefenseCenterWrapper::GetLearnedTechnologies() const {
    const auto& data = DefenseCenterData();
    return data && data->Technologies ? data->Technologies : List<Ref<SceneObject>>::New();
}

Ref<SceneObject> DefenseCenterWrapper::GetLearnedTechnology(int32_t techTypeId) const {
    return GetLearnedTechnologies().FirstOrDefault([&](const auto& each) { return each->TypeId == techTypeId; });
}

List<Ref<const SceneObjectType>> DefenseCenterWrapper::GetDefenseCenterTechTypes() {
    return StaticData::Current()->SceneObjectTypes.Where(&SceneObjectType::IsDefenseCenterTechnology);
}

/// An active effect can increase the points by some percent.
double DefenseCenterWrapper::GetDefenseCenterBonus() const {
    // While the feature is switched off, technologies that the player has already learned add
    // nothing.
    if (!Features()->DefenseCenter->Enabled) return 0;
    const double points = GetLearnedTechnologies().Sum([](const auto& technology) {
        const auto type = technology->Type();
        // DefenseCenterTechInfo is only read after the type check. A technology with an unknown
        // type or level adds 0 instead of failing.
        const auto levelInfo = type && type->IsDefenseCenterTechnology()
                                   ? type->DefenseCenterTechInfo->GetLevelInfo(technology->Level())
                                   : nullptr;
        return levelInfo ? levelInfo->SectorDefenceBonus.value_or(0) : 0;
    });
    // The effect applies to the sum, not to each technology. For example, bonuses of 200 and 300
    // with an effect of 10 give 500 * 1.1 = 550.
    return points * (1 + Owner().Effect().GetPowerEffect(EffectTypeId::SectorDefensePowerBonus) / 100);
}

// Negative points count as 0. The result is rounded to one decimal, and a tie goes to the even
// digit: 1225 points are 12.25 and become 12.2.
double DefenseCenterWrapper::ConvertDefenceBonusToPercentage(double points) {
    return RoundHalfToEven(std::max(points, 0.0) / 100, 1);
}

List<Ref<SceneObject>> DefenseCenterWrapper::GetBuildings(SlotKindId slotKind) const {
    auto buildings = List<Ref<SceneObject>>::New();
    // Empty slots yield null and are skipped. Buildings in construction stay in the list, so
    // callers that don't want them must filter by InProgress().
    for (const int32_t slotId : Owner().Sector().GetSlotIdsByKindId(slotKind))
        if (auto building = Owner().Sector().GetBuildingOnSlot(slotId); building && !building->BuildingInfo->Broken)
            buildings.Add(std::move(building));
    return buildings;
}

// Finds the configured building types for a slot kind, whether or not the player owns one.
// IsBuilding() must come first, because BuildingInfo is read right after it.
static List<Ref<const SceneObjectType>> GetTypes(SlotKindId slotKind) {
    return StaticData::Current()->SceneObjectTypes.Where(
        [&](const auto& type) { return type->IsBuilding() && type->BuildingInfo->SlotKind == slotKind; });
}

// Takes the first turret type as the model for all turrets, so its number of levels applies to
// each slot. For example, 3 empty slots and 5 finished turrets with 10 levels give (3 + 5) * 10 =
// 80.
int32_t DefenseCenterWrapper::GetPossibleTurretUpgradesCount() const {
    const auto type = GetTypes(SlotKindId::Turrets).FirstOrDefault();
    if (!type) return 0;
    const int32_t finishedTurrets =
        GetBuildings(SlotKindId::Turrets).Count([](const auto& turret) { return !turret->InProgress(); });
    return (Owner().Sector().GetEmptySlotsCountByKindId(SlotKindId::Turrets) + finishedTurrets) *
           type->BuildingInfo->LevelsCount();
}

int32_t DefenseCenterWrapper::GetCurrentUpgradedLevelsTurretsCount() const {
    return GetBuildings(SlotKindId::Turrets).Sum(&SceneObject::Level);
}

// Returns 0 if there is no working turret.
int32_t DefenseCenterWrapper::GetMaximumTurretLevel() const {
    const auto best = GetBuildings(SlotKindId::Turrets).FindMax(&SceneObject::Level);
    return best ? best->Level() : 0;
}

// A robot of the strongest type counts as the number of robot types, so 4 robots and 5 types give
// 20. Unlike for turrets, empty slots are not included.
int32_t DefenseCenterWrapper::GetPossibleRobotsUpgradesCount() const {
    return GetBuildings(SlotKindId::Robots).Count() * GetTypes(SlotKindId::Robots).Count();
}

/// Returns how far the player's robots are upgraded. The player upgrades a robot by replacing it with a stronger type.
/// So a robot of the weakest type counts as 1, a robot of the next type as 2, and so on. The result is the sum for all
/// robots.
int32_t DefenseCenterWrapper::GetCurrentUpgradedLevelsRobotsCount() const {
    // Reads the points of level 1, because robots get stronger by a change of type and not by
    // level. The result is empty if the type or its points are missing, which keeps it distinct
    // from a configured value of 0.
    const auto getDefence = [](const Ref<const SceneObjectType>& type) -> std::optional<double> {
        const auto level = type && type->IsBuilding() ? type->BuildingInfo->GetLevelInfo(1) : nullptr;
        return level && level->DefenceBonusPoints ? std::optional<double>(*level->DefenceBonusPoints) : std::nullopt;
    };
    // Collected once before the loop over the robots, since the types are the same for each of
    // them.
    const auto defenceByType = GetTypes(SlotKindId::Robots).Select(getDefence);
    return GetBuildings(SlotKindId::Robots).Sum([&](const auto& robot) {
        const auto robotDefence = getDefence(robot->Type());
        if (!robotDefence) return 0;
        // Count the types that are at most as strong as this robot. For example, the second weakest type counts as 2.
        // Types without configured defence points are ignored.
        return defenceByType.Count(
            [&](const auto& typeDefence) { return typeDefence && *typeDefence <= *robotDefence; });
    });
}

List<Ref<ExternalBuilding>> DefenseCenterWrapper::GetBuiltDefenceExternalBuildings() const {
    return Owner().ExternalBuildings().GetAllBuiltBuildings().Where([](const auto& building) {
        return building->TypeId == ExternalBuildingTypeId::TowerWeak ||
               building->TypeId == ExternalBuildingTypeId::TowerStrong;
    });
}

double DefenseCenterWrapper::GetRadarDef() const {
    const auto radar = Owner().Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar);
    const auto level = radar ? radar->GetBuildingLevelInfo() : nullptr;
    return level ? level->DefenceBonusPoints.value_or(0) : 0;
}

/// Adds a technology that the player didn't have before, and sets its level. Notifies the screens.
void DefenseCenterWrapper::AddTechnology(int32_t techTypeId, int32_t level) {
    // This must be a reference: the assignment below then stores the new object in the player's
    // game data instead of in a local variable.
    auto& data = GameData().Get<vantrel::DefenseCenterData>();
    if (!data) data = New<vantrel::DefenseCenterData>();
    if (!data->Technologies) data->Technologies = List<Ref<SceneObject>>::New();
    const auto technology = New<SceneObject>();
    // The counter is stored with the data and only goes up here, so removing a technology doesn't
    // free its id for the next one.
    technology->Id = data->NextId++;
    technology->TypeId = techTypeId;
    technology->DefenseCenterTechObjInfo = New<DefenseCenterTechObjInfo>();
    // SetTechnologyLevel() writes through ConstructionInfo without a check, so it has to exist
    // from the start.
    technology->ConstructionInfo = New<ConstructionObjInfo>();
    technology->ConstructionInfo->Level = level;
    // Existing entries aren't checked. A second entry of the same type would count twice in
    // GetDefenseCenterBonus(), while GetLearnedTechnology() would find only the first.
    data->Technologies.Add(technology);
    OnChanged.Enqueue();
}

void DefenseCenterWrapper::SetTechnologyLevel(int32_t techTypeId, int32_t level) {
    if (const auto technology = GetLearnedTechnology(techTypeId)) technology->ConstructionInfo->Level = level;
    OnChanged.Enqueue();
}

void DefenseCenterWrapper::RemoveTechnology(int32_t techTypeId) {
    // This relies on GetLearnedTechnologies() handing out the stored list. With a filtered copy,
    // the technology would stay in the player's data.
    GetLearnedTechnologies().Remove(GetLearnedTechnology(techTypeId));
    OnChanged.Enqueue();
}

}
