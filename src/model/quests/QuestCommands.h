#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/player/RewardRoom.h"
#include "model/quests/Achievement.h"
#include "services/game/GameCmd.h"

namespace vantrel {

enum class QuestCompletionByClientCode : int32_t;

class TryCompleteQuestInput : public Object {
    VANTREL_OBJECT(TryCompleteQuestInput)
    QuestCompletionByClientCode Code{};
    int64_t Param = 0;

    TryCompleteQuestInput() = default;
    TryCompleteQuestInput(QuestCompletionByClientCode code, int64_t param) noexcept : Code(code), Param(param) {}
};

/// Asks the server to check whether quests are completed. Send this after the player has done something that a quest
/// requires. The answer is true if a quest was completed. The quest's new state comes with the next refresh.
class TryCompleteQuestCmd : public UserEditCmd<TryCompleteQuestCmd, TryCompleteQuestInput, bool> {
public:
    TryCompleteQuestCmd(QuestCompletionByClientCode code, int64_t param = 0)
        : UserEditCmd("TryCompleteQuest", New<TryCompleteQuestInput>(code, param)) {}

    bool IsFor(QuestCompletionByClientCode code, int64_t param) const {
        const auto& input = Request()->Value;
        return input->Code == code && input->Param == param;
    }
};

class StartQuestInput : public Object {
    VANTREL_OBJECT(StartQuestInput)
    int32_t QuestId = 0;

    StartQuestInput() = default;
    explicit StartQuestInput(int32_t questId) noexcept : QuestId(questId) {}
};
/// Starts a quest that doesn't start by itself, such as a daily quest. A daily quest is then completed after a fixed
/// time, and the device notifies the player.
class StartQuestCmd : public UserEditCmd<StartQuestCmd, StartQuestInput, Void> {
public:
    explicit StartQuestCmd(int32_t questId);

protected:
    void Validate(const UserReadGuard& user, const Ref<StartQuestInput>& input) override;
};

/// Reports that the player has finished some tutorials, which are called wizards in the code. Sends nothing if all of
/// them were already completed.
class AddCompletedWizardCmd : public GameCmd<AddCompletedWizardCmd, List<int32_t>, Void> {
public:
    explicit AddCompletedWizardCmd(const List<int32_t>& wizards);

protected:
    bool OnStarting() override;
    void OnError(const Ref<vantrel::FaultDto>& faultDto) override;

private:
    List<int32_t> _addedWizards = List<int32_t>::New();
};

/// Claims a reward for inviting friends. Inviting friends is an achievement with several levels, and each level has a
/// reward. The server gives the reward when the client reports that the player has "read" this level.
class ReadAchievementCmd : public UserEditCmd<ReadAchievementCmd, ReadAchievementDto, Void> {
public:
    ReadAchievementCmd(AchievementTypeId typeId, int32_t level);

protected:
    void PreEdit(UserEditGuard& user, const Ref<ReadAchievementDto>& input) override;
    void Edit(UserEditGuard&, const Ref<ReadAchievementDto>&) override { _isRewarded = false; }
    void Finish(UserEditGuard& user, const Ref<ReadAchievementDto>& input) override;

private:
    bool _isRewarded = true;        // false if the server hasn't sent the complete state, which contains the reward
    RewardRoom _freeStorageBefore;  // free space in the stores before the reward
};

class RefreshDailyQuestsCmd : public UserEditCmd<RefreshDailyQuestsCmd, Void, Void> {
public:
    RefreshDailyQuestsCmd() : UserEditCmd("RefreshDailyQuests") {}
};

/// Asks the server to replace daily, weekly and monthly quests that have ended.
class RefreshPeriodicQuestsCmd : public UserEditCmd<RefreshPeriodicQuestsCmd, Void, Void> {
public:
    RefreshPeriodicQuestsCmd() : UserEditCmd("PeriodicQuestManager.Refresh") {}
};

}
