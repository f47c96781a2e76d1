#pragma once

#include <optional>

#include "base/DateTime.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class QuestState;
enum class DailyQuestKind : int32_t;

/// Where the player's sector shows daily quests of one kind.
class SectorQuestContext : public SimpleContext {
    VANTREL_OBJECT(SectorQuestContext)
public:
    BoolProperty IsLocked{true};
    BoolProperty IsQuestAvailable;
    /// Its reward waits.
    BoolProperty IsCompletedAvailable;
    /// One goes on, but for its last seconds, in which the helicopter lands.
    BoolProperty IsInProgress;
    /// Until the first of them is over, or there are new ones.
    StringProperty TimerText;

    explicit SectorQuestContext(DailyQuestKind kind = {}) : _kind(kind) {}
    void Set(bool isLocked, const List<Ref<QuestState>>& quests);
    void ShowTime(const UserReadGuard& user);
    void Click();

private:
    const DailyQuestKind _kind;
    std::optional<DateTime> _nextRefreshTime;
    bool _isInProgress = false;
};

/// Daily quests, as they stand in the sector.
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

/// Brings the quests of the day by ship, which stays until the player has done them all.
class SectorPeriodicalQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(SectorPeriodicalQuestsContext)
public:
    /// It comes in while the player looks, or has been there before.
    VANTREL_NESTED_ENUM(ShipState, int32_t, Unknown = -1, Away = 0, InPort = 1, Arriving = 2)

    IntProperty Ship{-1};
    BoolProperty IsQuestsExists;
    /// A reward waits.
    BoolProperty IsAnyQuestComplete;

    /// On the ship or the harbour.
    void HarborClick();
    void ClickerClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;
};

}
