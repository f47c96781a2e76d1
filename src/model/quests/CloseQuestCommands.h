#pragma once

#include <cstdint>

#include "core/EventSubscriber.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class PoolTimer;
class Quest;
class QuestState;
class UserPrize;

/// A quest whose reward is claimed, and the rewards that the player has selected if there is a choice.
class QuestToClose : public Object {
    VANTREL_OBJECT(QuestToClose)
    int32_t QuestId = 0;
    List<int32_t> SelectableBonusesIds;

    QuestToClose() = default;
    QuestToClose(int32_t questId, const List<int32_t>& selectableBonusesIds) noexcept
        : QuestId(questId), SelectableBonusesIds(selectableBonusesIds) {}
};

/// Claims the reward of one quest. The server's answer contains the reward.
class CloseQuestCmd : public UserEditCmd<CloseQuestCmd, QuestToClose, Void> {
public:
    /// After the command, a notification shows the quest's reward. Pass `award` if the notification must show another
    /// reward, for example the reward for a place in a tournament.
    CloseQuestCmd(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds,
                  const Ref<const UserPrize>& award = nullptr);

protected:
    void Validate(const UserReadGuard& user, const Ref<QuestToClose>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<QuestToClose>& input) override;
    void Edit(UserEditGuard&, const Ref<QuestToClose>&) override { _isRewarded = false; }
    void Finish(UserEditGuard& user, const Ref<QuestToClose>& input) override;

private:
    bool HasAward(const Quest& quest, const List<int32_t>& selectedIds) const;

    const Ref<QuestState> _state;
    const Ref<const UserPrize> _awardToShow;
    RewardRoom _freeStorageBefore;  // free space in the stores before the reward
    bool _hasFailed = false;
    bool _isRewarded = true;  // false if the server hasn't sent the complete state, which contains the reward
};

class CloseQuestsInput : public Object {
    VANTREL_OBJECT(CloseQuestsInput)
    List<Ref<QuestToClose>> Quests = List<Ref<QuestToClose>>::New();
};

/// Claims the rewards of several quests in one request. First call Execute(), which only puts the command into the
/// queue. Then call AddState() for each quest. The player gets the rewards without waiting for the server. Finally call
/// Flush(), which sends the request.
class CloseQuestsCmd : public UserEditCmd<CloseQuestsCmd, CloseQuestsInput, Void> {
public:
    CloseQuestsCmd();

    void AddState(UserEditGuard& user, const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds);
    void Flush(UserEditGuard& user);

protected:
    /// The queue of commands calls this function when this command is the first in the queue.
    void ExecuteImpl() override;

private:
    struct Claim {
        Ref<QuestState> State;
        List<int32_t> SelectableBonusesIds;
    };

    void Apply(UserEditGuard& user, const Claim& claim);
    /// Sends the request. If the request contains no quests, only removes this command from the queue, so that the next
    /// command can run.
    void Send();

    List<Claim> _waiting = List<Claim>::New();  // claims that wait until this command is the first in the queue
    bool _isFirstInQueue = false;
    bool _isFlushed = false;
};

/// Collects the rewards that the player claims in a list of quests. They are sent 10 seconds after the last claim, when
/// another command is waiting, or when Flush() is called. Call Flush() when the list is closed.
class CloseQuestContext : public Object {
public:
    static constexpr int32_t AutoFlushTimeoutMs = 10'000;

    /// `onAnswered` is called each time the server has answered a request with claims.
    explicit CloseQuestContext(Action<> onAnswered = nullptr);
    ~CloseQuestContext() override;
    void AddQuest(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds);
    void Flush();
    /// Returns true if the server has answered all claims.
    bool IsAnswered() const noexcept { return _unansweredCount == 0; }

private:
    void OnAnswered();

    const Action<> _onAnswered;
    int32_t _unansweredCount = 0;  // requests, including the one that still collects claims
    // The timer runs on another thread. So access these fields only while you hold a `UserEditGuard`.
    Ref<CloseQuestsCmd> _cmd;
    Ref<PoolTimer> _timer;
    EventSubscriber _subscriber;
};

}
