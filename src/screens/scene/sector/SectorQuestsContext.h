#pragma once

#include <optional>

#include "base/DateTime.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class QuestState;
enum class DailyQuestKind : int32_t;

/// A helicopter pad in the base. It stands for one kind of daily quests: those for members of an alliance, for VIP
/// players, or for everyone.
class SectorQuestContext : public Context {
    VANTREL_OBJECT(SectorQuestContext)
public:
    BoolProperty IsLocked{true};
    BoolProperty IsQuestAvailable;
    /// True if the player can collect a reward.
    BoolProperty IsCompletedAvailable;
    /// True while the helicopter is away on a quest. It becomes false some seconds before the quest ends, so that the
    /// helicopter has time to land.
    BoolProperty IsInProgress;
    /// The time until the first running quest ends. If no quest is running, the time until new quests are available.
    StringProperty TimerText;

    explicit SectorQuestContext(DailyQuestKind kind = {}) : _kind(kind) {}
    void Set(bool isLocked, const List<Ref<QuestState>>& quests);
    void ShowTime(const UserReadGuard& user);
    void Click();

private:
    const DailyQuestKind _kind;
    std::optional<DateTime> _countdownEnd;  // when the next running quest ends, or otherwise when new quests arrive
    bool _hasRunningQuest = false;
};

/// The three helicopter pads in the base, one for each kind of daily quests.
class SectorQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(SectorQuestsContext)
public:
    Child<SectorQuestContext> Alliance, Vip, Daily;

    SectorQuestsContext();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// The harbour in the base. A ship brings the periodic quests for today and stays until the player has completed all of
/// them. Periodic quests are another feature than the daily quests of the helicopter pads.
class SectorPeriodicalQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(SectorPeriodicalQuestsContext)
public:
    /// `Unknown` is the state before the first refresh. `Arriving` shows how the ship comes into the harbour, and
    /// `InPort` shows it there from the start.
    VANTREL_NESTED_ENUM(ShipState, int32_t, Unknown = -1, Away = 0, InPort = 1, Arriving = 2)

    IntProperty Ship{-1};
    BoolProperty IsQuestsExists;
    /// True if the player can collect a reward.
    BoolProperty IsAnyQuestComplete;

    /// Called when the player taps the ship or the harbour.
    void HarborClick();
    void ClickerClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;
};

}
