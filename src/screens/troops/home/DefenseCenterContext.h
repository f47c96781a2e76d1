#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/troops/home/DefenseCenterStatsTabContext.h"
#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitQueueContexts.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// A row for a protocol. Protocols are technologies of the defence centre that the player buys.
class ProtocolTechnologyItemContext : public Context {
    VANTREL_OBJECT(ProtocolTechnologyItemContext)
public:
    StringProperty ProtocolName, ProtocolDescription;
    IntProperty CurrentLevel, MaximumLevel;
    /// The price of the next level.
    Child<ResourcesContext> Price;
    BoolProperty MaximumLevelReached;
    // The defence bonus in percent. `NextLevelDefenceAmount` is the additional bonus of the next level.
    DoubleProperty CurrentDefenceAmount, NextLevelDefenceAmount;

    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& technology);
    void OnBuy();

private:
    int32_t _technologyId = 0;
};

class DefenseCenterBonusesTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterBonusesTabContext)
    /// The total bonus of all protocols in percent.
    DoubleProperty TotalProtocolDefenceAmount;
    Child<ContextList<ProtocolTechnologyItemContext>> ProtocolTechnologies;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

class DefenseCenterTrapItemContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterTrapItemContext)
public:
    struct State {
        Ref<const SceneObjectType> Sot;
        Action<int32_t> OnClickCallback;
    };
    IntProperty Type;
    StringProperty Name;
    IntProperty Power;
    /// The number of traps and their limit, for example "3/50".
    StringProperty CountString;
    StringProperty TechnologyState;
    /// True if the player must first research a technology for this trap.
    BoolProperty IsLocked;
    BoolProperty IsSelected;

    void Set(const State& state);
    /// Selects the trap. If the trap is locked, opens the technology that unlocks it.
    void OnClick();
    void OnGoToTechnologyClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SceneObjectType> _trap;
    Action<int32_t> _onClick;
};

/// Buys traps. The number is limited by the queue and by the number of traps that the base can have.
class DefenseCenterTrapsBuyingContext : public UnitInfoDefaultContext {
    VANTREL_OBJECT(DefenseCenterTrapsBuyingContext)
public:
    /// Raised when the player has ordered traps.
    Notice<> Ordered;

protected:
    int32_t GetMaxQuantity(const UserReadGuard& user) const override;
    /// Returns how many traps the player can order now, but at least 1.
    int32_t GetDefaultQuantity(const UserReadGuard& user) const override;
    void Follow(BuyCmd& order) const override;
};

class DefenseCenterTrapsTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterTrapsTabContext)
public:
    IntProperty ScrollIndex;
    Child<DefenseCenterTrapsBuyingContext> BuyContext;
    Child<ContextList<DefenseCenterTrapItemContext>> Traps;
    BoolProperty IsTrapSelected;

    void ScrollTo(int32_t trapTypeId);
    /// Selects a type of traps. 0 removes the selection.
    void Select(int32_t trapTypeId);

protected:
    void Initialize(const UserReadGuard& user) override;

private:
    void OnTrapItemClick(int32_t trapTypeId);
    void Deselect() { Select(0); }

    int32_t _requestedTypeId = 0;  // the type to which the list should scroll, or 0
    const Action<int32_t> _onTrapItemClick{this, &DefenseCenterTrapsTabContext::OnTrapItemClick};
};

class DefenseCenterQueuesTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterQueuesTabContext)
    Child<UnitShopQueueItemContext> Queue;
    BoolProperty IsQueueEmpty;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen of the defence centre. Shows everything that defends the base, and how to improve it.
class DefenseCenterContext : public FormContext<DefenseCenterState> {
    VANTREL_OBJECT(DefenseCenterContext)
public:
    DefenseCenterContext();

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<DefenseCenterStatsTabContext> Stats;
    Child<DefenseCenterBonusesTabContext> Bonuses;
    Child<DefenseCenterTrapsTabContext> Traps;
    Child<DefenseCenterQueuesTabContext> Queues;
    Child<TabsContext> Tabs;
    BoolProperty IsBuilt, BonusesEnabled, TrapsEnabled;
    /// The number of orders in the queue for traps.
    IntProperty OrdersCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OpenBonusesTab() { Tabs->SetTab(DefenseCenterTab::DefBonuses); }
    void OpenTrapsTab(int32_t trapTypeId);

    void OnTabChanged() {
        Traps->Select(0);  // the panel for buying traps would cover the other tabs
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = DefenseCenterTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &DefenseCenterContext::OnTabChanged};
};

}
