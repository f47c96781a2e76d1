/*
 * Declares plain data types for alliance extensions, help requests and group missions.
 * `AllianceHelpRequestType` ties the help types together: it holds the id and limits of one kind
 * of request, and refers to separate objects for the details of buildings, dragon abilities,
 * attacks and inventory items.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class TargetObjectTypeId : int32_t;

// No name has the value 0, so a `TypeId` that was never filled in matches none of these.
VANTREL_ENUM(AllianceHelpRequestTypeId, int32_t, Attack = -1, Buildings = 1, Reinforcement = 2, Resources = 3,
             AttackSector = 4, AttackTower = 5, AttackAllianceCity = 6, Technologies = 7, InventoryItemDismantling = 8,
             InventoryItemUpgrade = 9, ExternalBuildings = 10, DragonAbility = 11)

class AllianceExtension : public Object {
    VANTREL_OBJECT(AllianceExtension)
    int32_t Id = 0;
    int32_t MembersLimit = 0;
    Ref<const Resources> Price;
};

class AllianceHelpTypeSceneObjectInfo : public Object {
    VANTREL_OBJECT(AllianceHelpTypeSceneObjectInfo)
    double ConstructionTimeReducePercentsPerStep = 0;
    double MinConstructionTimeReduceSeconds = 0;
};

class AllianceHelpTypeDragonAbilityInfo : public Object {
    VANTREL_OBJECT(AllianceHelpTypeDragonAbilityInfo)
    double ConstructionTimeReducePercentsPerStep = 0;
    double MinConstructionTimeReduceSeconds = 0;
};

// The field has the same name as its type, so the type needs the `vantrel::` prefix.
class AllianceHelpTypeAttackInfo : public Object {
    VANTREL_OBJECT(AllianceHelpTypeAttackInfo)
    vantrel::TargetObjectTypeId TargetObjectTypeId{};
};

class AllianceHelpTypeInventoryInfo : public Object {
    VANTREL_OBJECT(AllianceHelpTypeInventoryInfo)
    bool IsDestruction = false;
};

class AllianceHelpRequestType : public Object {
    VANTREL_OBJECT(AllianceHelpRequestType)
    AllianceHelpRequestTypeId TypeId{};
    List<double> DurationHours;  // the durations from which the player can choose
    int32_t MaxSimultaneousRequestsCount = 0;
    // This reference and the next three are null until they are filled in, so check them before
    // use.
    Ref<const AllianceHelpTypeSceneObjectInfo> SceneObjectInfo;
    Ref<const AllianceHelpTypeDragonAbilityInfo> DragonAbilityInfo;
    Ref<const AllianceHelpTypeAttackInfo> AttackInfo;
    Ref<const AllianceHelpTypeInventoryInfo> InventoryInfo;
};

class AllianceMissionGroupStaticData : public Object {
    VANTREL_OBJECT(AllianceMissionGroupStaticData)
    int32_t RequirementMembersCount = 0;
    // Null, not empty, until it is filled in.
    Dictionary<int32_t, List<int32_t>> MissionStepsByStatsType;
};

}
