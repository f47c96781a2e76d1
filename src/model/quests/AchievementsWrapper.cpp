#include "model/quests/AchievementsWrapper.h"

#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserStatsData.h"
#include "model/quests/Achievement.h"
#include "net/user/RequestField.h"

namespace vantrel {

void AchievementsWrapper::MarkAchievementAsRead(Achievement& achievement) {
    achievement.IsRead = true;
    const auto mark = New<ReadAchievementDto>();
    mark->TypeId = achievement.TypeId;
    mark->Level = achievement.Level;
    _read.Add(mark);
    OnAchievementsChanged.Enqueue();
}

List<Ref<ReadAchievementDto>> AchievementsWrapper::PurgeReadAchievements() {
    return _read.IsNullOrEmpty() ? nullptr : std::exchange(_read, List<Ref<ReadAchievementDto>>::New());
}

void AchievementsWrapper::ApplyReadAchievements() {
    const auto& stats = GameData().StatsData;
    if (_read.IsNullOrEmpty() || !stats || !stats->Achievements) return;
    for (const auto& mark : _read) {
        const auto achievement = stats->Achievements.FirstOrDefault(
            [&](const auto& each) { return each->TypeId == mark->TypeId && each->Level == mark->Level; });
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
