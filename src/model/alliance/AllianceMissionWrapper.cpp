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
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

void AllianceMissionWrapperReadOnly::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    if (const auto data = Data()) data->Cache();
}

Ref<AllianceMissionData> AllianceMissionWrapperReadOnly::Data() const {
    return Alliance() ? Alliance()->GameData->MissionData : nullptr;
}

bool AllianceMissionWrapperReadOnly::HasData() const { return Data() && !Data()->MissionsById.IsNullOrEmpty(); }

List<Ref<AllianceMission>> AllianceMissionWrapperReadOnly::GetAllianceMissions() const {
    return HasData() ? Data()->MissionsById.Select([](const auto& mission) { return mission.Value; })
                     : List<Ref<AllianceMission>>::New();
}

Ref<AllianceMission> AllianceMissionWrapperReadOnly::GetAllianceMission(int64_t id) const {
    return HasData() ? Data()->MissionsById.GetValueOrDefault(id) : nullptr;
}

Ref<AllianceMission> AllianceMissionWrapperReadOnly::GetLastAllianceMission() const {
    return HasData() ? GetAllianceMission(Data()->CurrentMisssionId - 1) : nullptr;
}

Ref<AllianceMission> AllianceMissionWrapperReadOnly::GetCurrentMission() const {
    auto last = GetLastAllianceMission();
    return last && last->MissionState == AllianceMissionState::InProgress ? last : nullptr;
}

bool AllianceMissionWrapperReadOnly::IsCurrent(const AllianceMission& mission) const {
    const auto current = GetCurrentMission();
    return current && current->Id == mission.Id;
}

Ref<AllianceMissionForUser> AllianceMissionWrapperReadOnly::GetUserAllianceMission(int64_t allianceId,
                                                                                   int64_t missionId) const {
    const auto& user = GameData().AllianceData;
    return OrEmpty(user ? user->AllianceMissions : nullptr).FirstOrDefault([&](const auto& mission) {
        return mission->AllianceId == allianceId && mission->MissionId == missionId;
    });
}

List<int32_t> AllianceMissionWrapperReadOnly::GetAllianceMissionSteps(const AllianceMission& mission) {
    const auto& groups = StaticData::Current()->AllianceData->MissionGroups;
    const auto group = groups ? groups.GetValueOrDefault(static_cast<int32_t>(mission.GroupId)) : nullptr;
    const auto steps = group ? group->MissionStepsByStatsType : nullptr;
    return steps ? steps.GetValueOrDefault(static_cast<int32_t>(mission.StatsType)) : nullptr;
}

double AllianceMissionWrapperReadOnly::GetDiffProgress(AllianceMissionStatsType type) const {
    const auto& user = GameData().AllianceData;
    if (!user) return 0;
    const auto counted = Alliance() ? Alliance()->GameData->AchievementData : nullptr;
    const auto diff = [&](auto own, auto byUser) {
        const auto& counts = counted ? (*counted).*byUser : nullptr;
        return static_cast<double>(own) -
               static_cast<double>(counts ? counts.GetValueOrDefault(User().Id) : 0);
    };
    using Counted = AllianceAchievementData;
    switch (type) {
        case AllianceMissionStatsType::TroopsTrained:
            return diff(user->TroopsTrainedPowerPoints, &Counted::TroopsTrainedByUser);
        case AllianceMissionStatsType::RaidLocationsCompleted:
            return diff(user->RaidLocationsCompleted, &Counted::RaidLocationsCompletedByUser);
        case AllianceMissionStatsType::ResourcesRobbed:
            return diff(user->ResourcesRobbed, &Counted::ResourcesRobbedByUser);
        case AllianceMissionStatsType::DailyQuestsCompleted:
            return diff(user->DailyQuestsCompleted, &Counted::DailyQuestsCompletedByUser);
        case AllianceMissionStatsType::TroopsKilled:
            return diff(user->OpponentLossesPowerPoints, &Counted::OpponentLossesPowerPointsByUser);
        default: return 0;
    }
}

double AllianceMissionWrapperReadOnly::GetAllProgress(const AllianceMission& mission) const {
    return mission.Value + (IsCurrent(mission) ? GetDiffProgress(mission.StatsType) : 0);
}

double AllianceMissionWrapperReadOnly::GetUserProgress(const AllianceMission& mission, int64_t userId) const {
    const double counted = mission.ValueByUser ? mission.ValueByUser.GetValueOrDefault(userId) : 0;
    return counted + (userId == User().Id && IsCurrent(mission) ? GetDiffProgress(mission.StatsType) : 0);
}

void AllianceMissionWrapper::ProcessBuyTroops(const SceneObjectType& type, int64_t count) {
    // This must also work while the alliance is being loaded.
    const bool isMember = Owner().Alliance().UserRankId().value_or(AllianceMemberRankId::Invited) <
                          AllianceMemberRankId::Invited;
    const auto level = isMember && type.IsTroop() ? type.TroopsInfo->GetLevelInfo(1) : nullptr;
    if (!level) return;
    const auto kind = type.TroopsInfo->KindId;
    const double points = kind == TroopsKindId::Attacking                                      ? level->AttackPoints
                          : kind == TroopsKindId::Defensive || kind == TroopsKindId::Recon ? level->DefensePoints
                                                                                             : 0;
    GameData().AllianceData->TroopsTrainedPowerPoints += points * static_cast<double>(count);
}

}
