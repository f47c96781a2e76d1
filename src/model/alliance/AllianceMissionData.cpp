/*
 * Maps the mission classes to the field names used in the server's data, and merges newer data
 * into the missions that the client already has. Received missions arrive as a list, which Cache()
 * turns into a dictionary by id. Update() works only with the dictionaries, so Cache() must have
 * run on the new data before.
 */
#include "model/alliance/AllianceMissionData.h"

#include "base/Register.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(AllianceMission, Object,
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

VANTREL_TYPE(AllianceMissionForUser, Object,
    FIELD(AllianceId, "a"),
    FIELD(MissionId, "m"),
    FIELD(State, "s"),
    FIELD(LastCompletedStep, "l"))

VANTREL_TYPE(AllianceMissionData, Object,
    FIELD(CurrentMissionId, "c"),
    FIELD(Missions, "m"),
    FIELD(MissionNormalizationTime, "t"),
    HIDDEN(MissionsById))

void AllianceMission::Update(UserEditGuard& user, const Ref<AllianceMission>& other) {
    // Compare before CopyMembers() overwrites the old state. A change from `InProgress` to
    // `Completed`, for example, enqueues the event, but a mere change of `Value` doesn't.
    const bool isInNewState = MissionState != other->MissionState;
    UpdatableUtils::CopyMembers(*this, *other);
    // Listeners get this same object, which already contains the new values.
    if (isInNewState) user.Alliance().Missions().OnMissionChanged.Enqueue(Ref(this));
}

void AllianceMissionData::Update(UserEditGuard& user, const Ref<AllianceMissionData>& other) {
    CurrentMissionId = other->CurrentMissionId;
    MissionNormalizationTime = other->MissionNormalizationTime;
    UpdatableUtils::UpdateAll(user, MissionsById, other->MissionsById, [](UserEditGuard& user, const auto&...) {
        user.Notifications().Enqueue(New<AllianceMissionStartedNotification>());
    });
}

void AllianceMissionData::Cache() {
    // Without a new list, the existing dictionary stays as it is.
    if (!Missions) return;
    MissionsById = Missions.ToDictionary(&AllianceMission::Id);
    // Dropping the list makes a repeated call harmless. Otherwise it would rebuild the dictionary
    // from the old list and lose later additions.
    Missions = nullptr;
}

}
