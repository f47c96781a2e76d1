/*
 * Registers the fields of the alliance's extension, help request and mission types, each under a
 * short key. A key has a meaning only within its own type: "p" is the price of an extension, but a
 * percentage in the construction help types.
 */
#include "model/alliance/AllianceTypes.h"

#include "base/Register.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/player/Resources.h"

namespace vantrel {

// A field that is added to one of these classes in the header also needs a `FIELD` entry here to
// be registered.
VANTREL_TYPE(AllianceExtension, Object,
    FIELD(Id, "i"),
    FIELD(MembersLimit, "l"),
    FIELD(Price, "p"))

VANTREL_TYPE(AllianceHelpTypeSceneObjectInfo, Object,
    FIELD(ConstructionTimeReducePercentsPerStep, "p"),
    FIELD(MinConstructionTimeReduceSeconds, "n"))

VANTREL_TYPE(AllianceHelpTypeDragonAbilityInfo, Object,
    FIELD(ConstructionTimeReducePercentsPerStep, "p"),
    FIELD(MinConstructionTimeReduceSeconds, "n"))

VANTREL_TYPE(AllianceHelpTypeAttackInfo, Object,
    FIELD(TargetObjectTypeId, "t"))

VANTREL_TYPE(AllianceHelpTypeInventoryInfo, Object,
    FIELD(IsDestruction, "d"))

VANTREL_TYPE(AllianceHelpRequestType, Object,
    FIELD(TypeId, "t"),
    FIELD(DurationHours, "d"),
    FIELD(MaxSimultaneousRequestsCount, "s"),
    FIELD(SceneObjectInfo, "b"),
    FIELD(DragonAbilityInfo, "g"),
    FIELD(AttackInfo, "a"),
    FIELD(InventoryInfo, "v"))

VANTREL_TYPE(AllianceMissionGroupStaticData, Object,
    FIELD(RequirementMembersCount, "r"),
    FIELD(MissionStepsByStatsType, "i"))

}
