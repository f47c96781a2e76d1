#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

VANTREL_ENUM(AllianceMissionState, int32_t, InProgress = 5, IntroShown = 6, Completing = 8, Completed = 9,
             OutroShown = 10)

VANTREL_ENUM(AllianceMissionStatsType, int32_t, TroopsTrained = 1, RaidLocationsCompleted = 2, ResourcesRobbed = 3,
             DailyQuestsCompleted = 4, TroopsKilled = 5, TowersCaptured = 6, FutureTroopsTrained = 7,
             FutureRaidLocationsCompleted = 8)

VANTREL_ENUM(AllianceMissionGroupId, int32_t, GroupA = 0, GroupB = 1, GroupC = 2, GroupD = 3)

class AllianceMission : public Object {
    VANTREL_OBJECT(AllianceMission)
    int64_t Id = 0;
    AllianceMissionState MissionState{};
    AllianceMissionStatsType StatsType{};
    AllianceMissionGroupId GroupId{};
    DateTime DateFrom;
    DateTime DateTo;
    Dictionary<int32_t, DateTime> StepsCompleteTimes;
    double Value = 0;
    Dictionary<int64_t, double> ValueByUser;
    int32_t LastCompletedStep = 0;
    List<int64_t> MembersNotNormalized;

    void Update(UserEditGuard& user, const Ref<AllianceMission>& other);
};

/// What the player has already seen of a mission: its last state, and the last completed step.
class AllianceMissionForUser : public Object {
    VANTREL_OBJECT(AllianceMissionForUser)
    int64_t AllianceId = 0;
    int64_t MissionId = 0;
    AllianceMissionState State{};
    int32_t LastCompletedStep = 0;
};

class AllianceMissionData : public Object {
    VANTREL_OBJECT(AllianceMissionData)
    int64_t CurrentMissionId = 1;  // the id of the next mission; that of the latest one is lower by 1
    List<Ref<AllianceMission>> Missions;  // as received from the server; Cache() moves them to `MissionsById`
    std::optional<DateTime> MissionNormalizationTime;
    Dictionary<int64_t, Ref<AllianceMission>> MissionsById;

    /// Stores the missions by id in `MissionsById`. Call this after the data was received.
    void Cache();
    void Update(UserEditGuard& user, const Ref<AllianceMissionData>& other);
};

}
