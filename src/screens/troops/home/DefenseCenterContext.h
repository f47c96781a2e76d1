#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/troops/home/DefenseCenterStatsTabContext.h"
#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitQueueContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A technology of the defence centre, bought for gold.
class ProtocolTechnologyItemContext : public SimpleContext {
    VANTREL_OBJECT(ProtocolTechnologyItemContext)
public:
    StringProperty ProtocolName, ProtocolDescription;
    IntProperty CurrentLevel, MaximumLevel;
    /// Of the next level.
    Child<ResourcesContext> Price;
    BoolProperty MaximumLevelReached;
    // In percent; that of the next level is what it adds.
    DoubleProperty CurrentDefenseAmount, NextLevelDefenseAmount;

    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& technology);
    void OnBuy();

private:
    int32_t _technologyId = 0;
};

class DefenseCenterBonusesTabContext : public RefreshableContext {
    VANTREL_OBJECT(DefenseCenterBonusesTabContext)
    /// In percent.
    DoubleProperty TotalProtocolDefenseAmount;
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
    /// "3/50"
    StringProperty CountString;
    StringProperty TechnologyState;
    /// A technology opens it.
    BoolProperty IsLocked;
    BoolProperty IsSelected;

    void Set(const State& state);
    /// A locked one can't be chosen.
    void OnClick();
    void OnGoToTechnologyClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SceneObjectType> _trap;
    Action<int32_t> _onClick;
};

/// As many as there is room for, in the queue and in the store.
class DefenseCenterTrapsBuyingContext : public UnitInfoDefaultContext {
    VANTREL_OBJECT(DefenseCenterTrapsBuyingContext)
protected:
    int32_t GetMaxQuantity(const UserReadGuard& user) const override;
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
    /// 0 for none.
    void Select(int32_t trapTypeId);

protected:
    void Initialize(const UserReadGuard& user) override;

private:
    void OnTrapItemClick(int32_t trapTypeId);

    int32_t _scrolledTo = 0;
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

/// All that defends the sector, and the ways to improve it.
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
    BoolProperty IsBuilt, TrapsEnabled;
    /// Of traps.
    IntProperty OrdersCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OpenBonusesTab() { Tabs->SetTab(static_cast<int32_t>(DefenseCenterTab::DefBonuses)); }
    void OpenTrapsTab(int32_t trapTypeId);

    void OnTabChanged() {
        Traps->Select(0);  // its purchase lies over the other pages
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = DefenseCenterTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &DefenseCenterContext::OnTabChanged};
};

}
