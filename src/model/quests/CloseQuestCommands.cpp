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
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "net/ClientLogicException.h"
#include "system/PoolTimer.h"

namespace vantrel {

static constinit Logger Log("CloseQuestsCmd");

VANTREL_TYPE(QuestToClose, Object,
    FIELD(QuestId, "i"),
    FIELD(SelectableBonusesIds, "b"))

VANTREL_TYPE(CloseQuestsInput, Object,
    FIELD(Quests, "q"))

CloseQuestCmd::CloseQuestCmd(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds,
                             const Ref<const UserPrize>& award)
    : UserEditCmd("CloseQuest", New<QuestToClose>(state->QuestId, selectableBonusesIds)),
      _state(state),
      _awardToShow(award) {
    EventCategory = EventCategory::Quests;
    _eventValue = state->QuestId;
}

void CloseQuestCmd::Validate(const UserReadGuard& user, const Ref<QuestToClose>& input) {
    if (user.Quests().GetStateByQuestId(input->QuestId)) return;
    DisableErrorPopup();  // the player has tapped again before the first request was answered
    throw ClientLogicException("The quest is closed already");
}

void CloseQuestCmd::PreEdit(UserEditGuard& user, const Ref<QuestToClose>&) {
    _freeStorageBefore = RewardRoom(user);
    // A failed quest gives no reward. Check this now, because the server's answer can start the quest again. Then
    // `_state` describes the new attempt.
    _hasFailed = user.Quests().IsFailed(*_state);
}

/// Returns true if the closed quest gives the player a reward. There are three kinds of rewards: `quest.Bonuses` are
/// the same for all players, `_state->Bonuses` are only for this player, and `selectedIds` are those that the player
/// has chosen. A quest that has failed gives nothing.
bool CloseQuestCmd::HasAward(const Quest& quest, const List<int32_t>& selectedIds) const {
    if (_awardToShow) return !_awardToShow->IsEmpty();  // the screen has already computed the reward
    if (!selectedIds.IsNullOrEmpty()) return true;
    if (quest.CategoryId != QuestCategoryId::Tournament)
        return !_hasFailed && (quest.Bonuses || quest.SelectableBonuses || _state->Bonuses);
    // Tournaments also have a prize for the player's place. Players with a bad place may get nothing.
    const auto tournament = _state->Find(&QuestCompletion::Tournament);
    return !RatingManager::GetTournamentRatingBonuses(Ref(&quest), tournament).IsNullOrEmpty();
}

/// Reports the closed quest to the advertising service, and shows the player the reward.
void CloseQuestCmd::Finish(UserEditGuard& user, const Ref<QuestToClose>& input) {
    MainThread::DispatchOrEnqueue("CloseQuestCmd.Report",
                                  [id = _state->PrototypeId] { AppModel::Advertising().TryReportQuestData(id); });
    const auto quest = user.Quests().GetQuestById(input->QuestId);
    if (_isRewarded && quest && HasAward(*quest, input->SelectableBonusesIds))
        user.Notifications().Enqueue(New<QuestAwardReceivedNotification>(
            UserRef(user, _state), input->SelectableBonusesIds, _freeStorageBefore, _awardToShow));
}

CloseQuestsCmd::CloseQuestsCmd() : UserEditCmd("CloseQuests", New<CloseQuestsInput>()) {
    EventCategory = EventCategory::Quests;
    // If a command fails, the queue cancels the commands behind it, because they may depend on it. Claimed rewards
    // don't depend on other commands, so don't cancel this one.
    BaseUserEditCmd::NotCancel();
}

/// Claims the reward of a quest. The player gets the reward at once if this command is the first in the queue.
/// Otherwise the player gets the reward when the commands before this one have ended.
void CloseQuestsCmd::AddState(UserEditGuard& user, const Ref<QuestState>& state,
                              const List<int32_t>& selectableBonusesIds) {
    const Claim claim{state, selectableBonusesIds};
    if (_isFirstInQueue)
        Apply(user, claim);
    else
        _waiting.Add(claim);
}

void CloseQuestsCmd::Flush(UserEditGuard&) {
    if (_isFlushed) return;
    _isFlushed = true;
    if (_isFirstInQueue) Send();
}

void CloseQuestsCmd::Send() {
    if (Request()->Value->Quests.Count() > 0) return UserEditCmd::ExecuteImpl();
    const Ref held(this);
    AppModel::UserEditCmdQueue().ExecutePendingCommand(*this);
    static_cast<IUserEditCmdQueueable&>(*this).DropImpl();
}

void CloseQuestsCmd::ExecuteImpl() {
    _isFirstInQueue = true;
    auto user = AppModel::EditUser();
    for (const auto& claim : std::exchange(_waiting, List<Claim>::New())) Apply(user, claim);
    if (_isFlushed) Send();
}

/// Closes a quest and gives the player its reward, without waiting for the server. Adds the quest to the request, which
/// is sent later and can contain several quests. If the server refuses the request, the undo step opens the quest again
/// and takes the reward back. A quest that has failed gives no reward.
void CloseQuestsCmd::Apply(UserEditGuard& user, const Claim& claim) {
    const auto& [state, selectedIds] = claim;
    auto& quests = Request()->Value->Quests;
    if (quests.Any([&](const auto& each) { return each->QuestId == state->QuestId; }))
        return Log.WarnFormat("Quest already added [QuestId = {0}]", state->QuestId);
    // While this claim was waiting, the player may have claimed the reward on the quest's own screen. Then the quest is
    // already closed.
    if (user.Quests().GetStateByQuestId(state->QuestId) != state) return;
    quests.Add(New<QuestToClose>(state->QuestId, selectedIds));

    const auto quest = user.Quests().GetQuestById(state->QuestId);
    Ref<RewardUndoState> rewardUndoState;
    if (quest && user.Quests().IsCompleted(*state)) {
        const RewardRoom freeStorageBefore(user);
        rewardUndoState = user.Quests().AddReward(*quest, *state, selectedIds);
        user.Notifications().Enqueue(
            New<QuestAwardReceivedNotification>(UserRef(user, state), selectedIds, freeStorageBefore));
    }
    // The closed quest counts for the quest of its group.
    const auto groupQuest = state->PeriodicQuestGroupId
                                ? user.PeriodicQuests().GetPerformPackQuestState(*state->PeriodicQuestGroupId)
                                : nullptr;
    if (const auto progress = groupQuest ? groupQuest->Find(&QuestCompletion::Periodic) : nullptr)
        AddUndo(Keep(*progress));
    // Closed daily, weekly and monthly quests stay visible on their screen.
    if (quest) user.PeriodicQuests().AddClosedState(state, quest->CategoryId);
    user.Quests().RemoveState(*state);
    user.Quests().StatesChanged.Enqueue();
    AddUndo([=](UserEditGuard& user) {
        user.PeriodicQuests().RemoveClosedState(*state);
        user.Quests().AddState(state);
        if (rewardUndoState) user.Quests().RemoveReward(*rewardUndoState, *quest, *state, selectedIds);
    });
}

/// Usually, a timer sends the collected claims. Subscribes to two events after which they must be sent at once.
CloseQuestContext::CloseQuestContext(Action<> onAnswered) : _onAnswered(std::move(onAnswered)) {
    // `Blocked` means that the player can't use the screens. Usually they stay blocked until all commands in the queue
    // have ended, and the claims are one of these commands. So send them now, and don't let the player wait for the
    // timer.
    _subscriber.Subscribe<GlobalEventUserEditStateChanged>(
        "CloseQuestContext", [this](const GlobalEventUserEditStateChanged& event) {
            if (event.State == UserEditState::Blocked) Flush();
        });
    // Claims that weren't sent would be lost at the end of the session.
    _subscriber.Subscribe<GlobalEventSessionEnding>("CloseQuestContext",
                                                    [this](const GlobalEventSessionEnding&) { Flush(); });
}

CloseQuestContext::~CloseQuestContext() {
    // The queue runs one command after the other. All later commands would wait for these claims, so send them even if
    // the timer hasn't ended.
    Guarded(Log, "Failed to send what was claimed", [&] { Flush(); });
}

/// Claims the reward of a quest. The player often claims many rewards in a row, so this function collects the claims
/// and sends them in one request. Each claim restarts the timer that sends the request.
void CloseQuestContext::AddQuest(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds) {
    auto user = AppModel::EditUser();
    if (!_cmd) {
        _cmd = New<CloseQuestsCmd>();
        ++_unansweredCount;
        // Execute() only puts the command into the queue. Flush() sends it.
        _cmd->IfOver({this, &CloseQuestContext::OnAnswered})->Execute();
    }
    if (_timer) _timer->Dispose();
    _timer = New<PoolTimer>(Action<>(this, &CloseQuestContext::Flush), AutoFlushTimeoutMs);
    _cmd->AddState(user, state, selectableBonusesIds);
}

void CloseQuestContext::OnAnswered() {
    --_unansweredCount;
    _onAnswered.SafeInvoke();
}

void CloseQuestContext::Flush() {
    if (!AppModel::IsActive()) return;
    auto user = AppModel::EditUser();
    if (const auto timer = std::exchange(_timer, nullptr)) timer->Dispose();
    if (const auto cmd = std::exchange(_cmd, nullptr)) cmd->Flush(user);
}

}
