#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

struct TroopsPowerInfo;

/// A row that shows how many troops the player has in the base, in the bunker, outside the base, or on the march. The
/// row for the base includes reinforcements from allies.
class ActionPanelArmyItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelArmyItemContext)
public:
    VANTREL_NESTED_ENUM(UnitState, int32_t, InSector = 0, InBunker = 1, OutsideBase = 2, InTransit = 3)

    StringProperty Name;
    LongProperty Count, Attack, Defence;
    /// The number of allied troops, which is included in `Count`.
    LongProperty AlliedCount;

    void Set(UnitState state);
    void OnOpenButtonClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    TroopsPowerInfo GetPower(const UserReadGuard& user) const;

    UnitState _state{};
};

/// The tab that shows where the player's troops are.
class ActionPanelArmyContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelArmyContext)
public:
    LongProperty ArmyCount;
    Child<ContextList<ActionPanelArmyItemContext>> Items;

    ActionPanelArmyContext();

private:
    void ShowCount();

    const Action<> _onCount{this, &ActionPanelArmyContext::ShowCount};
};

}
