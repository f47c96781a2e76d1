#include "model/alliance/AllianceTypes.h"

#include "base/Register.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(AllianceExtension, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceExtension",
    FIELD(Id, "i"),
    FIELD(MembersLimit, "l"),
    FIELD(Price, "p"))

VANTREL_TYPE(AllianceHelpTypeSceneObjectInfo, Object,
    "Assets.Core.Model.Gameplay.Alliance.AllianceHelpTypeSceneObjectInfo",
    FIELD(ConstructionTimeReducePercentsPerStep, "p"),
    FIELD(MinContructionTimeReduceSeconds, "n"))

VANTREL_TYPE(AllianceHelpTypeDragonAbilityInfo, Object,
    "Assets.Core.Model.Gameplay.Alliance.AllianceHelpTypeDragonAbilityInfo",
    FIELD(ConstructionTimeReducePercentsPerStep, "p"),
    FIELD(MinContructionTimeReduceSeconds, "n"))

VANTREL_TYPE(AllianceHelpTypeAttackInfo, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceHelpTypeAttackInfo",
    FIELD(TargetObjectTypeId, "t"))

VANTREL_TYPE(AllianceHelpTypeInventoryInfo, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceHelpTypeInventoryInfo",
    FIELD(IsDesctruction, "d"))

VANTREL_TYPE(AllianceHelpRequestType, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceHelpRequestType",
    FIELD(TypeId, "t"),
    FIELD(DurationHours, "d"),
    FIELD(MaxSimultaneousRequestsCount, "s"),
    FIELD(SceneObjectInfo, "b"),
    FIELD(DragonAbilityInfo, "g"),
    FIELD(AttackInfo, "a"),
    FIELD(InventoryInfo, "v"))

VANTREL_TYPE(AllianceMissionGroupStaticData, Object,
    "Assets.Core.Model.Gameplay.Alliance.AllianceMissionGroupStaticData",
    FIELD(RequirementMembersCount, "r"),
    FIELD(MissionStepsByStatsType, "i"))

}
