#pragma once

#include <cstdint>

#include "core/EventSubscriber.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class PoolTimer;
class QuestState;
class UserPrize;

/// Which quest, and what the player chose where its reward leaves a choice.
class QuestToClose : public Object {
    VANTREL_OBJECT(QuestToClose)
    int32_t QuestId = 0;
    List<int32_t> SelectableBonusesIds;

    QuestToClose() = default;
    QuestToClose(int32_t questId, const List<int32_t>& selectableBonusesIds) noexcept
        : QuestId(questId), SelectableBonusesIds(selectableBonusesIds) {}
};

/// Claims the reward of one quest, which comes with the answer.
class CloseQuestCmd : public UserEditCmd<CloseQuestCmd, QuestToClose, Void> {
public:
    /// `award` is told to the player, in place of what the quest itself gives.
    CloseQuestCmd(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds,
                  const Ref<const UserPrize>& award = nullptr);

protected:
    void Validate(const UserReadGuard& user, const Ref<QuestToClose>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<QuestToClose>& input) override;
    void Edit(UserEditGuard& user, const Ref<QuestToClose>& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<QuestToClose>& input) override;

private:
    const Ref<QuestState> _state;
    const Ref<const UserPrize> _award;
    RewardRoom _room;  // before the reward
    bool _hasFailed = false;
};

class CloseQuestsInput : public Object {
    VANTREL_OBJECT(CloseQuestsInput)
    List<Ref<QuestToClose>> Quests = List<Ref<QuestToClose>>::New();
};

/// Claims the rewards of several quests, each at once when it is added. Once executed it holds its place in the queue
/// until it is flushed, and is sent then.
class CloseQuestsCmd : public UserEditCmd<CloseQuestsCmd, CloseQuestsInput, Void> {
public:
    CloseQuestsCmd();

    void AddState(UserEditGuard& user, const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds);
    void Flush(UserEditGuard& user);

protected:
    void ExecuteImpl() override;

private:
    struct Claim {
        Ref<QuestState> State;
        List<int32_t> SelectableBonusesIds;
    };

    void Apply(UserEditGuard& user, const Claim& claim);
    /// Unless nothing is left to claim: then the next action has its turn.
    void Send();

    List<Claim> _waiting = List<Claim>::New();  // until its turn has come
    bool _hasTurn = false;
    bool _isFlushed = false;
};

/// Gathers what the player claims in a list of quests. It is sent 10 seconds after the last claim, as soon as another
/// action waits for it, or by `Flush`: when the list is closed.
class CloseQuestContext : public Object {
public:
    static constexpr int32_t AutoFlushTimeoutMs = 10'000;

    CloseQuestContext();
    ~CloseQuestContext() override;
    void AddQuest(const Ref<QuestState>& state, const List<int32_t>& selectableBonusesIds);
    void Flush();

private:
    // Under the edit guard.
    Ref<CloseQuestsCmd> _cmd;
    Ref<PoolTimer> _timer;
    EventSubscriber _subscriber;
};

}
