#pragma once

#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitQueueContexts.h"
#include "screens/troops/training/UnitRankContext.h"
#include "screens/troops/training/UnitRequiredObjectsContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

enum class UnitShopTab : int32_t;

/// Trains troops, or buys them at once for gold.
class UnitBuyingContext : public UnitInfoDefaultContext {
    VANTREL_OBJECT(UnitBuyingContext)
public:
    Child<ResourcesContext> InstantBuyPrice;
    /// In gold, without any discount; 0 where that is the same.
    LongProperty CleanInstantBuyPrice;
    /// The discount of a running event, in percent; 0 for none.
    IntProperty SalePercent;
    /// How many the player can have trained now.
    IntProperty AvailableCount;

    /// Again to take it back.
    void OnSelectMaxForQueue();
    void OnInstantBuy();

protected:
    /// As many as a quest asks for, if any.
    int32_t GetDefaultQuantity(const UserReadGuard& user) const override;
    void ShowQuantity(const UserReadGuard& user) override;
    int32_t GetMaxQuantity(const UserReadGuard& user) const override;

private:
    Ref<Resources> _instantPrice;
};

/// A kind of troops that can be trained.
class UnitShopItemContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopItemContext)
public:
    struct State {
        Ref<const SceneObjectType> Type;
        Action<int32_t> OnSelect;
    };
    IntProperty TypeId;
    StringProperty Name;
    // Each "" for those who aren't there for that.
    StringProperty Attack, Defense, ReconDefense;
    StringProperty Speed, Capacity, Consumption;
    /// From 0 to 1, beside the other kinds.
    FloatProperty AttackProgress, DefenseProgress, ReconProgress;
    LongProperty HasCount;
    /// For so many the player's resources last.
    IntProperty AvailableCount;
    BoolProperty IsAvailable, IsSelected, IsFutureUnit;
    /// A quest asks for them.
    BoolProperty IsRecommended;
    Child<UnitRankContext> RankInfoContext;
    /// The first thing that the player lacks for them; "" for nothing.
    StringProperty Missing;

    static int32_t KeyOf(const State& state);
    void Set(const State& state);
    void Select(int32_t typeId);

    /// Again to take it back. Of those that can't be trained yet it tells more.
    void OnSelectCallback();
    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<const SceneObjectType> _type;
    Action<int32_t> _onSelect;
};

class UnitShopTabContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopTabContext)
public:
    UnitShopTabContext() = default;
    UnitShopTabContext(UnitShopTab tab, Action<int32_t> onSelect) : _tab(tab), _onSelect(std::move(onSelect)) {}

    Child<ContextList<UnitShopItemContext>> Collection;
    /// The troops that are brought into view.
    IntProperty ScrollIndex;

    /// True when it is among its troops.
    bool Select(int32_t typeId);

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<const SceneObjectType>> GetTroops(const UserReadGuard& user) const;

    const UnitShopTab _tab{};
    const Action<int32_t> _onSelect;
};

class UnitShopQueueTabContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopQueueTabContext)
    Child<ContextList<UnitShopQueueItemContext>> Queues;
    BoolProperty IsEmptyQueue;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Where the player trains troops: a tab for each kind, and one for what is in training.
class UnitShopContext : public FormContextBase {
    VANTREL_OBJECT(UnitShopContext)
public:
    UnitShopContext();

    Child<UnitShopTabContext> Infantry, Armoured, Artillery, Aerospace;
    Child<UnitShopQueueTabContext> Queue;
    Child<TabsContext> Tabs;
    /// For the selected ones.
    Child<UnitBuyingContext> BuyContext;
    BoolProperty ShowSelected;
    /// How many purchases for gold are left today, or how long until there are more.
    StringProperty AvailableAmount;
    IntProperty AmountQueues;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { ShowLimit(user); }

private:
    void OnItemSelect(int32_t typeId);
    void ShowLimit(const UserReadGuard& user);

    void OnTabChange() { OnItemSelect(0); }
    const Action<> _onTabChange{this, &UnitShopContext::OnTabChange};
    void OnTabChangeByUser() {
        if (TabNavigation) TabNavigation->SetCurrentIndex(Tabs->Index());
    }
    const Action<> _onTabChangeByUser{this, &UnitShopContext::OnTabChangeByUser};
};

}
