#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Ref.h"
#include "screens/quests/QuestItemHelper.h"

namespace vantrel {

class UserReadGuard;

/// Selects and sorts the quests for different screens.
class QuestsFilterHelper {
public:
    using States = List<Ref<QuestState>>;
    struct Group {
        QuestGroup Id;
        States Quests;
    };
    /// Returns the groups of quests in the order in which the quest screen shows them. Leaves out the recommended
    /// quest, which the screen shows separately.
    static List<Group> GetSortedQuestsList(const UserReadGuard& user, const Ref<QuestState>& recommended);
    /// Returns the quests whose rewards can be collected on the quest screen.
    static States GetCompletedQuests(const UserReadGuard& user);
    /// Returns true if a beginner hasn't collected the reward of a quest before `recommended`. The next quest only
    /// opens afterwards, and then it is recommended instead. So don't show `recommended` if this function returns true.
    static bool IsEarlierRewardWaiting(const UserReadGuard& user, const QuestState& recommended);
    /// Returns quests with a time limit that are about battles or mines. They are shown in the list of events.
    static States GetPersonalEventQuests(const UserReadGuard& user);
    static bool CheckIsTemporaryBattleQuests(const QuestState& state);
    /// Returns true if the tutorial (`Wizard` in the code) points at this quest. Usually, it points at the first quest
    /// of a group, for which `isFirst` is true. Some players test a version of the tutorial that points at certain
    /// prototype ids instead.
    static bool IsWizardTarget(int32_t prototypeId, bool isFirst);
};

}
