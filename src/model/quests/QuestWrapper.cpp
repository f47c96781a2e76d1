#include "model/quests/QuestWrapper.h"

#include "core/AppModel.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/player/UserGameData.h"
#include "model/quests/Quest.h"
#include "model/quests/UserQuestData.h"
#include "net/game/ServerTimeManager.h"

namespace vantrel {

/// Achievements are known to quests by their type and this.
static constexpr int32_t AchievementIdOffset = 200000;

bool QuestWrapperReadOnly::HasCompletedAchievement(int32_t typeId) const {
    const auto& quests = GameData().QuestData;
    return quests && quests->FluentData && quests->FluentData->CompletedQuestIds &&
           quests->FluentData->CompletedQuestIds.Contains(typeId - AchievementIdOffset);
}

static Ref<UserQuestDataDaily> DailyOf(const UserGameData& data) {
    return data.QuestData ? data.QuestData->DailyData : nullptr;
}

bool QuestWrapperReadOnly::ShouldScheduleQuestNotification() const {
    const auto daily = DailyOf(GameData());
    return daily && daily->LastRefreshTime.Date() == AppModel::ServerTime().UtcNow().Date() &&
           daily->RefreshesNumber < StaticData::Current()->DailyQuestData->RefreshesNumberPerDay;
}

DateTime QuestWrapperReadOnly::GetTimeForQuestNotification() const {
    const auto daily = DailyOf(GameData());
    if (!daily) return {};
    return daily->LastRefreshTime.AddHours(StaticData::Current()->DailyQuestData->RefreshDelayHours);
}

void QuestWrapper::Update(const List<Ref<const Quest>>& quests) {
    if (!quests) return;
    for (const auto& quest : quests) _quests.Set(quest->Id, quest);
}

}
