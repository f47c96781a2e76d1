/*
 * Finds the alliance's missions and calculates their progress. Initialize() prepares the
 * dictionary of missions, which the lookups then read after checking HasData(). The progress of
 * the current mission is the value stored by the server plus what the player has achieved since
 * then. GetDiffProgress() calculates this second part from the player's own counters, one of which
 * ProcessBuyTroops() increases.
 */
#include "model/alliance/AllianceMissionWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceAchievementData.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

// The base class must get the alliance first, because Data() reads it through Alliance().
void AllianceMissionWrapper::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    if (const auto data = Data()) data->Cache();
}

// Null if there is no alliance or if the alliance has no mission data.
Ref<AllianceMissionData> AllianceMissionWrapper::Data() const {
    return Alliance() ? Alliance()->GameData->MissionData : nullptr;
}

// If this is true, callers can use Data() and `MissionsById` without further null checks.
bool AllianceMissionWrapper::HasData() const { return Data() && !Data()->MissionsById.IsNullOrEmpty(); }

// Returns an empty list rather than null if there are no missions.
List<Ref<AllianceMission>> AllianceMissionWrapper::GetAllianceMissions() const {
    return HasData() ? Data()->MissionsById.Select([](const auto& mission) { return mission.Value; })
                     : List<Ref<AllianceMission>>::New();
}

Ref<AllianceMission> AllianceMissionWrapper::GetAllianceMission(int64_t id) const {
    return HasData() ? Data()->MissionsById.GetValueOrDefault(id) : nullptr;
}

// `CurrentMissionId` is the id of the next mission. If it is 8, this looks up mission 7.
Ref<AllianceMission> AllianceMissionWrapper::GetLastAllianceMission() const {
    return HasData() ? GetAllianceMission(Data()->CurrentMissionId - 1) : nullptr;
}

// The latest mission counts as current only while it is `InProgress`. In any other state, such as
// `Completed`, the result is null.
Ref<AllianceMission> AllianceMissionWrapper::GetCurrentMission() const {
    auto last = GetLastAllianceMission();
    return last && last->MissionState == AllianceMissionState::InProgress ? last : nullptr;
}

// Compares the ids rather than the objects, so a separate copy of the mission is recognized too.
bool AllianceMissionWrapper::IsCurrent(const AllianceMission& mission) const {
    const auto current = GetCurrentMission();
    return current && current->Id == mission.Id;
}

// Both ids must match. The result is the stored object itself, so
// SetUserAllianceMissionStateCmd::OnOk() changes the player's data through it. Null if there is no
// such entry.
Ref<AllianceMissionForUser> AllianceMissionWrapper::GetUserAllianceMission(int64_t allianceId,
                                                                           int64_t missionId) const {
    const auto& playerData = GameData().AllianceData;
    return OrEmpty(playerData ? playerData->AllianceMissions : nullptr).FirstOrDefault([&](const auto& mission) {
        return mission->AllianceId == allianceId && mission->MissionId == missionId;
    });
}

// Looks up the steps first by group, then by type of statistics. For `GroupB` and `TroopsKilled`,
// these are the keys 1 and 5. Returns null, not an empty list, if either is missing.
List<int32_t> AllianceMissionWrapper::GetAllianceMissionSteps(const AllianceMission& mission) {
    const auto& groups = StaticData::Current()->AllianceData->MissionGroups;
    const auto group = groups ? groups.GetValueOrDefault(static_cast<int32_t>(mission.GroupId)) : nullptr;
    const auto steps = group ? group->MissionStepsByStatsType : nullptr;
    return steps ? steps.GetValueOrDefault(static_cast<int32_t>(mission.StatsType)) : nullptr;
}

/// For example, the player's own data counts new troops as soon as the player orders them. The alliance's data contains
/// the count that the server has sent last. The result is the difference between the two counts.
double AllianceMissionWrapper::GetDiffProgress(AllianceMissionStatsType type) const {
    const auto& playerData = GameData().AllianceData;
    if (!playerData) return 0;
    const auto allianceData = Alliance() ? Alliance()->GameData->AchievementData : nullptr;
    // `newCount` is from the player's own data. `countsByUser` points to the field of `AllianceAchievementData` with
    // the corresponding older count of each player.
    const auto getDifference = [&](auto newCount, auto countsByUser) {
        // A missing count is taken as 0, so the player's whole new count becomes the difference.
        // With a new count of 1500 and an old one of 1200, the result is 300.
        const auto& oldCounts = allianceData ? (*allianceData).*countsByUser : nullptr;
        const auto oldCount = oldCounts ? oldCounts.GetValueOrDefault(User().Id) : 0;
        return static_cast<double>(newCount) - static_cast<double>(oldCount);
    };
    using AllianceCounts = AllianceAchievementData;
    switch (type) {
    case AllianceMissionStatsType::TroopsTrained:
        return getDifference(playerData->TroopsTrainedPowerPoints, &AllianceCounts::TroopsTrainedByUser);
    case AllianceMissionStatsType::RaidLocationsCompleted:
        return getDifference(playerData->RaidLocationsCompleted, &AllianceCounts::RaidLocationsCompletedByUser);
    case AllianceMissionStatsType::ResourcesRobbed:
        return getDifference(playerData->ResourcesRobbed, &AllianceCounts::ResourcesRobbedByUser);
    case AllianceMissionStatsType::DailyQuestsCompleted:
        return getDifference(playerData->DailyQuestsCompleted, &AllianceCounts::DailyQuestsCompletedByUser);
    case AllianceMissionStatsType::TroopsKilled:
        return getDifference(playerData->OpponentLossesPowerPoints,
                             &AllianceCounts::OpponentLossesPowerPointsByUser);
    // For types without a case, such as `FutureTroopsTrained`, nothing is added, and the progress
    // stays at the stored value.
    default: return 0;
    }
}

// Only the current mission gets the difference. Otherwise the player's newest achievements would
// also raise the result of finished missions. A stored value of 5000 and a difference of 300 give
// 5300.
double AllianceMissionWrapper::GetAllProgress(const AllianceMission& mission) const {
    return mission.Value + (IsCurrent(mission) ? GetDiffProgress(mission.StatsType) : 0);
}

// The difference is known only for the signed-in player, so the other members get just their
// stored value.
double AllianceMissionWrapper::GetUserProgress(const AllianceMission& mission, int64_t userId) const {
    const double storedProgress = mission.ValueByUser ? mission.ValueByUser.GetValueOrDefault(userId) : 0;
    return storedProgress + (userId == User().Id && IsCurrent(mission) ? GetDiffProgress(mission.StatsType) : 0);
}

/// Counts the troops that the player has ordered. Missions of the type `TroopsTrained` need this number. Stronger
/// troops count more: attackers by their attack points, and other troops by their defense points.
void AllianceMissionWrapper::ProcessBuyTroops(const SceneObjectType& type, int64_t count) {
    // Players who are only invited get no points. Use the rank for this check, because the list of members may not be
    // loaded yet.
    const bool isMember = Owner().Alliance().UserRankId().value_or(AllianceMemberRankId::Invited) <
                          AllianceMemberRankId::Invited;
    // The order matters: `TroopsInfo` is read only after IsTroop() has confirmed that the type is
    // a troop.
    const auto stats = isMember && type.IsTroop() ? type.TroopsInfo->Stats() : nullptr;
    if (!stats) return;
    double pointsPerUnit = 0;
    // Any other kind of troops keeps 0 points per unit and so leaves the counter unchanged.
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: pointsPerUnit = stats->AttackPoints; break;
    case TroopsKindId::Defensive:
    case TroopsKindId::Recon: pointsPerUnit = stats->DefencePoints; break;
    default: break;
    }
    // For example, 20 attackers with 15 attack points each add 300. GetDiffProgress() includes
    // them from its next call on, before the server has sent a new count.
    GameData().AllianceData->TroopsTrainedPowerPoints += pointsPerUnit * static_cast<double>(count);
}

}
