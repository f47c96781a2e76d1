#include "model/quests/QuestWrapper.h"

#include "model/player/UserGameData.h"
#include "model/quests/Quest.h"
#include "model/quests/UserQuestData.h"

namespace vantrel {

/// Achievements are known to quests by their type and this.
static constexpr int32_t AchievementIdOffset = 200000;

bool QuestWrapperReadOnly::HasCompletedAchievement(int32_t typeId) const {
    const auto& quests = GameData().QuestData;
    return quests && quests->FluentData && quests->FluentData->CompletedQuestIds &&
           quests->FluentData->CompletedQuestIds.Contains(typeId - AchievementIdOffset);
}

void QuestWrapper::Update(const List<Ref<const Quest>>& quests) {
    if (!quests) return;
    for (const auto& quest : quests) _quests.Set(quest->Id, quest);
}

}
