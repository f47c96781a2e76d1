#include "model/quests/CloseQuestCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/economy/ShopWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "net/ClientLogicException.h"
#include "system/PoolTimer.h"

namespace vantrel {

static constinit Logger Log("CloseQuestsCmd");

VANTREL_TYPE(QuestToClose, Object, nullptr,
    FIELD(QuestId, "i"),
    FIELD(SelectableBonusesIds, "b"))

VANTREL_TYPE(CloseQuestsInput, Object, nullptr,
    FIELD(Quests, "q"))

CloseQuestCmd::CloseQuestCmd(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds,
                             const Ref<const UserPrize>& award)
    : UserEditCmd("CloseQuest", New<QuestToClose>(state->QuestId, selectableBonusesIds)),
      _state(state),
      _award(award) {
    EventCategory = EventCategory::Quests;
    _eventValue = state->QuestId;
}

void CloseQuestCmd::Validate(const UserReadGuard& user, const Ref<QuestToClose>& input) {
    if (user.Quests().GetStateByQuestId(input->QuestId)) return;
    DisableErrorPopup();  // the player has tapped again before the first request was answered
    throw ClientLogicException("The quest is closed already");
}

void CloseQuestCmd::PreEdit(UserEditGuard& user, const Ref<QuestToClose>&) {
    _room = RewardRoom(user);
    // Check this now, because the answer may contain the next quest with the same state.
    _hasFailed = user.Quests().IsFailed(*_state);
}

void CloseQuestCmd::Edit(UserEditGuard&, const Ref<QuestToClose>&) {
    MainThread::DispatchOrEnqueue("CloseQuestCmd.Report", [id = _state->PrototypeId] {
        AppModel::Advertising().TryReportQuestData(id);
    });
}

/// Shows the reward of the quest. The refresh already contains the reward itself.
void CloseQuestCmd::EditOnFullUserRefresh(UserEditGuard& user, const Ref<QuestToClose>& input) {
    Edit(user, input);
    const auto quest = user.Quests().GetQuestById(input->QuestId);
    if (!quest) return;
    const bool hasAward = [&] {
        if (_award) return !_award->IsEmpty();
        if (quest->CategoryId != QuestCategoryId::Tournament)
            return !_hasFailed && (quest->Bonuses || quest->SelectableBonuses || _state->Bonuses);
        const auto tournament = QuestWrapper::GetCompletionByTournament(*_state);
        return !input->SelectableBonusesIds.IsNullOrEmpty() ||
               !RatingManager::GetTournamentRatingBonuses(quest, tournament).IsNullOrEmpty();
    }();
    if (hasAward)
        user.Notifications().Enqueue(
            New<QuestAwardReceivedNotification>(UserRef(user, _state), input->SelectableBonusesIds, _room, _award));
}

CloseQuestsCmd::CloseQuestsCmd() : UserEditCmd("CloseQuests", New<CloseQuestsInput>()) {
    EventCategory = EventCategory::Quests;
    // Rewards that were claimed while this command was in the queue don't depend on earlier commands. If one of those
    // fails, this command must still run.
    BaseUserEditCmd::NotCancel();
}

/// Claims the reward of one more quest. If another command is still running, the reward waits until it is this
/// command's turn.
void CloseQuestsCmd::AddState(UserEditGuard& user, const Ref<QuestState>& state,
                              const List<int32_t>& selectableBonusesIds) {
    const Claim claim{state, selectableBonusesIds};
    if (_hasTurn)
        Apply(user, claim);
    else
        _waiting.Add(claim);
}

void CloseQuestsCmd::Flush(UserEditGuard&) {
    if (!std::exchange(_isFlushed, true) && _hasTurn) Send();
}

void CloseQuestsCmd::Send() {
    if (Request()->Value->Quests.Count() > 0) return UserEditCmd::ExecuteImpl();
    const Ref held(this);
    AppModel::UserEditCmdQueue().ExecutePendingCommand(*this);
    static_cast<IUserEditCmdQueueable&>(*this).DropImpl();
}

void CloseQuestsCmd::ExecuteImpl() {
    _hasTurn = true;
    auto user = AppModel::EditUserOrUseCurrent();
    for (const auto& claim : std::exchange(_waiting, List<Claim>::New())) Apply(user, claim);
    if (_isFlushed) Send();
}

/// Gives the reward of a completed quest and removes the quest, before the request is sent.
void CloseQuestsCmd::Apply(UserEditGuard& user, const Claim& claim) {
    const auto& [state, ids] = claim;
    auto& quests = Request()->Value->Quests;
    if (quests.Any([&](const auto& each) { return each->QuestId == state->QuestId; }))
        return Log.WarnFormat("Quest already added [QuestId = {0}]", state->QuestId);
    // The quest's own screen may have claimed the reward in the meantime.
    if (user.Quests().GetStateByQuestId(state->QuestId) != state) return;
    quests.Add(New<QuestToClose>(state->QuestId, ids));

    const auto quest = user.Quests().GetQuestById(state->QuestId);
    Ref<RewardUndoState> rewardUndoState;
    if (quest && user.Quests().IsCompleted(*state)) {
        const RewardRoom room(user);
        rewardUndoState = user.Quests().AddReward(*quest, *state, ids);
        user.Notifications().Enqueue(New<QuestAwardReceivedNotification>(UserRef(user, state), ids, room));
    }
    if (quest) user.PeriodicQuests().AddClosedState(state, quest->CategoryId);
    user.Quests().RemoveState(*state);
    user.Quests().StatesChanged.Enqueue();
    OnUndo([=](UserEditGuard& user) {
        user.PeriodicQuests().RemoveClosedState(*state);
        user.Quests().AddState(state);
        if (rewardUndoState) user.Quests().RemoveReward(*rewardUndoState, *quest, *state, ids);
    });
}

CloseQuestContext::CloseQuestContext() {
    // Sends the collected rewards when another command waits, or when the session ends.
    _subscriber.Subscribe<GlobalEventUserEditStateChanged>(
        "CloseQuestContext", [this](const GlobalEventUserEditStateChanged& event) {
            if (event.State == UserEditState::Blocked) Flush();
        });
    _subscriber.Subscribe<GlobalEventSessionEnding>("CloseQuestContext",
                                                    [this](const GlobalEventSessionEnding&) { Flush(); });
}

CloseQuestContext::~CloseQuestContext() {
    // Send the command in any case, because all later commands of the player wait for it.
    Guarded(Log, "Failed to send what was claimed", [&] { Flush(); });
}

/// Claims the reward of a quest. The player often claims many rewards in a row. They are collected for some seconds and
/// sent in one request.
void CloseQuestContext::AddQuest(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds) {
    auto user = AppModel::EditUserOrUseCurrent();
    if (!_cmd) {
        _cmd = New<CloseQuestsCmd>();
        _cmd->Execute();
    }
    if (_timer) _timer->Dispose();
    _timer = New<PoolTimer>(Action<>(this, &CloseQuestContext::Flush), AutoFlushTimeoutMs);
    _cmd->AddState(user, state, selectableBonusesIds);
}

void CloseQuestContext::Flush() {
    if (!AppModel::IsActive()) return;
    auto user = AppModel::EditUserOrUseCurrent();
    if (const auto timer = std::exchange(_timer, nullptr)) timer->Dispose();
    if (const auto cmd = std::exchange(_cmd, nullptr)) cmd->Flush(user);
}

}
