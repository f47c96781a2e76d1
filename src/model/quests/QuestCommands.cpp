#include "model/quests/QuestCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/GiftNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(TryCompleteQuestInput, Object,
    FIELD(Code, "c"),
    FIELD(Param, "p"))

VANTREL_TYPE(StartQuestInput, Object,
    FIELD(QuestId, "i"))

StartQuestCmd::StartQuestCmd(int32_t questId) : UserEditCmd("StartQuest", New<StartQuestInput>(questId)) {
    EventCategory = EventCategory::Quests;
}

void StartQuestCmd::Validate(const UserReadGuard& user, const Ref<StartQuestInput>& input) {
    if (user.Quests().GetStateByQuestId(input->QuestId)) return;
    // The quest was replaced by a new daily quest at the moment when the player tapped. Show no error, because the
    // screen already shows the new quests.
    DisableErrorPopup();
    throw ClientLogicException("The quest is no longer open");
}

ReadAchievementCmd::ReadAchievementCmd(AchievementTypeId typeId, int32_t level)
    : UserEditCmd("ReadAchievement", New<ReadAchievementDto>(typeId, level)) {}

void ReadAchievementCmd::PreEdit(UserEditGuard& user, const Ref<ReadAchievementDto>&) {
    _freeStorageBefore = RewardRoom(user);
}

void ReadAchievementCmd::Finish(UserEditGuard& user, const Ref<ReadAchievementDto>& input) {
    if (!_isRewarded) return;
    user.Stats().OnAchievementsChanged.Enqueue();
    user.Achievements().OnAchievementsChanged.Enqueue();
    user.Notifications().Enqueue(New<ViralityRewardReceivedNotification>(input->TypeId, _freeStorageBefore));
}

AddCompletedWizardCmd::AddCompletedWizardCmd(const List<int32_t>& wizards) : GameCmd("AddCompletedWizard", wizards) {
    EventCategory = EventCategory::Quests;
}

/// Marks the tutorials (wizards) as completed, without waiting for the server. Returns true if all of them were already
/// completed. The command then ends successfully without sending a request.
bool AddCompletedWizardCmd::OnStarting() {
    auto user = AppModel::EditUser();
    for (const int32_t id : Request()->Dto) {
        if (user.Quests().IsWizardCompleted(id)) continue;
        user.Quests().AddCompletedWizard(id);
        _addedWizards.Add(id);
    }
    return _addedWizards.IsNullOrEmpty();
}

void AddCompletedWizardCmd::OnError(const Ref<vantrel::FaultDto>& faultDto) {
    GameCmd::OnError(faultDto);
    auto user = WaitForUser();
    for (const int32_t id : _addedWizards) user.Quests().RemoveCompletedWizard(id);
}

}
