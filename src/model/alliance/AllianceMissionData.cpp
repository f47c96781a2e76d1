#include "model/alliance/AllianceMissionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceMission, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceMission",
    FIELD(Id, "i"),
    FIELD(MissionState, "a"),
    FIELD(StatsType, "s"),
    FIELD(GroupId, "g"),
    FIELD(DateFrom, "f"),
    FIELD(DateTo, "t"),
    FIELD(StepsCompleteTimes, "c"),
    FIELD(Value, "v"),
    FIELD(ValueByUser, "u"),
    FIELD(LastCompletedStep, "l"),
    FIELD(MembersNotNormalized, "n"))

VANTREL_TYPE(AllianceMissionForUser, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceMissionForUser",
    FIELD(AllianceId, "a"),
    FIELD(MissionId, "m"),
    FIELD(State, "s"),
    FIELD(LastCompletedStep, "l"))

VANTREL_TYPE(AllianceMissionData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceMissionData",
    FIELD(CurrentMisssionId, "c"),
    FIELD(Missions, "m"),
    FIELD(MissionNormalizationTime, "t"),
    HIDDEN(MissionsById))

}
