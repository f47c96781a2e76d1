#include "model/quests/AchievementsWrapper.h"

#include "model/commands/RequestField.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserStatsData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/quests/StatsTypeId.h"

namespace vantrel {

VANTREL_USER_PART(AchievementsWrapper)

List<Ref<Achievement>> AchievementsWrapper::GetAchievementsByType(AchievementTypeId typeId) const {
    const auto& achievements = GameData().StatsData->Achievements;
    if (!achievements) return List<Ref<Achievement>>::New();
    return achievements.Where([&](const auto& each) { return each->TypeId == typeId; });
}
List<Ref<Achievement>> AchievementsWrapper::GetAchievementsWithPrizes(AchievementTypeId typeId) const {
    return GetAchievementsByType(typeId).Where(&Achievement::IsPrizeAvailable);
}
int32_t AchievementsWrapper::GetAchievementLevel(AchievementTypeId typeId) const {
    const auto reached = GetAchievementsByType(typeId);
    return reached.IsNullOrEmpty() ? 0 : reached.Max(&Achievement::Level);
}

/// Returns the player's points for an achievement. Achievements count what the player has done since the start of the
/// game. Returns 0 for an unknown type.
double AchievementsWrapper::GetPoints(AchievementTypeId typeId) const {
    const auto& data = *GameData().StatsData;
    switch (typeId) {
    case AchievementTypeId::InvitationSent: return static_cast<double>(data.InvitationSent);
    case AchievementTypeId::FriendsRegistered: return static_cast<double>(data.RegisteredFriends);
    case AchievementTypeId::FriendsReached15: return static_cast<double>(data.FriendsReached15);
    default:
        // All other achievements count the statistic whose `StatsTypeId` has the same number as the
        // `AchievementTypeId`.
        return EnumTableOf<AchievementTypeId>().IsDefined(static_cast<int64_t>(typeId))
                   ? Owner().Stats().GetValue(static_cast<StatsTypeId>(typeId))
                   : 0;
    }
}

void AchievementsWrapper::MarkAchievementAsRead(Achievement& achievement) {
    achievement.IsRead = true;
    _readMarks.Add(New<ReadAchievementDto>(achievement.TypeId, achievement.Level));
    OnAchievementsChanged.Enqueue();
}

List<Ref<ReadAchievementDto>> AchievementsWrapper::PurgeReadAchievements() {
    return _readMarks.IsNullOrEmpty() ? nullptr : std::exchange(_readMarks, List<Ref<ReadAchievementDto>>::New());
}

/// Marks achievements as read if the player has already seen them. Call this after the server has sent a new state,
/// because the server may not know yet which achievements the player has seen.
void AchievementsWrapper::ApplyReadAchievements() {
    const auto& stats = GameData().StatsData;
    if (_readMarks.IsNullOrEmpty() || !stats || !stats->Achievements) return;
    for (const auto& readMark : _readMarks) {
        const auto achievement = stats->Achievements.FirstOrDefault(
            [&](const auto& each) { return each->TypeId == readMark->TypeId && each->Level == readMark->Level; });
        if (!achievement) continue;
        achievement->IsRead = true;
        OnAchievementsChanged.Enqueue();
    }
}

VANTREL_REQUEST_FIELD(ReadAchievementDtos,
    .Purge = [](UserEditGuard& user) { return user.Achievements().PurgeReadAchievements(); },
    .Undo = [](UserEditGuard& user, const List<Ref<ReadAchievementDto>>& marks) {
        user.Achievements().UndoPurgeReadAchievements(marks);
    },
    .Apply = [](UserEditGuard& user) { user.Achievements().ApplyReadAchievements(); })

}
