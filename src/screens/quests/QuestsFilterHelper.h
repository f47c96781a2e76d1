#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Ref.h"
#include "screens/quests/QuestItemHelper.h"

namespace vantrel {

class UserReadGuard;

/// Which quests the player finds where.
class QuestsFilterHelper {
public:
    using States = List<Ref<QuestState>>;
    struct Group {
        QuestGroup Id;
        States Quests;
    };
    /// All of the journal, in the order of its groups, without the one that is recommended above them.
    static List<Group> GetSortedQuestsList(const UserReadGuard& user, const Ref<QuestState>& recommended);
    /// Those whose rewards can be claimed there.
    static States GetCompletedQuests(const UserReadGuard& user);
    /// Fights for a while and mines, which stand among the events.
    static States GetPersonalEventQuests(const UserReadGuard& user);
    static bool CheckIsTemporaryBattleQuests(const QuestState& state);
    /// Whether the tutorial points at a quest with that prototype, the first of its group or not.
    static bool IsWizardTarget(int32_t prototypeId, bool isFirst);
};

}
