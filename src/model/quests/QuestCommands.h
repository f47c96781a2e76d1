#pragma once

#include <cstdint>

#include "net/user/UserEditCmd.h"

namespace vantrel {

enum class QuestCompletionByClientCode : int32_t;

class TryCompleteQuestInput : public Object {
    VANTREL_OBJECT(TryCompleteQuestInput)
    QuestCompletionByClientCode Code{};
    int64_t Param = 0;

    TryCompleteQuestInput() = default;
    TryCompleteQuestInput(QuestCompletionByClientCode code, int64_t param) noexcept : Code(code), Param(param) {}
};

/// Asks the server to look whether quests are completed, after the player did what one waits for. The answer tells
/// whether there was one; what becomes of it comes with a refresh.
class TryCompleteQuestCmd : public UserEditCmd<TryCompleteQuestCmd, TryCompleteQuestInput, bool> {
public:
    TryCompleteQuestCmd(QuestCompletionByClientCode code, int64_t param)
        : UserEditCmd("TryCompleteQuest", New<TryCompleteQuestInput>(code, param)) {}
};

/// Asks for new quests of the day.
class RefreshDailyQuestsCmd : public UserEditCmd<RefreshDailyQuestsCmd, Void, Void> {
public:
    RefreshDailyQuestsCmd() : UserEditCmd("RefreshDailyQuests") {}
};

/// Has the server renew the packs of the day, the week and the month that are over.
class RefreshPeriodicQuestsCmd : public UserEditCmd<RefreshPeriodicQuestsCmd, Void, Void> {
public:
    RefreshPeriodicQuestsCmd() : UserEditCmd("PeriodicQuestManager.Refresh") {}
};

}
