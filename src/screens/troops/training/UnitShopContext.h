#pragma once

#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitQueueContexts.h"
#include "screens/troops/training/UnitRankContext.h"
#include "screens/troops/training/UnitRequiredObjectsContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

enum class UnitShopTab : int32_t;

/// Lets the player train troops, or get them at once for gold.
class UnitBuyingContext : public UnitInfoDefaultContext {
    VANTREL_OBJECT(UnitBuyingContext)
public:
    Child<ResourcesContext> InstantBuyPrice;
    /// The price in gold without a discount. 0 if there is no discount.
    LongProperty CleanInstantBuyPrice;
    /// The discount of a running event in percent, or 0.
    IntProperty SalePercent;
    /// The number of troops that the player can train now, with the available resources and the free room in the queue.
    IntProperty AvailableCount;

    /// Selects as many troops as the player can train now (`AvailableCount`). If this number is already selected,
    /// selects the smallest one.
    void OnSelectMaxForQueue();
    void OnInstantBuy();

protected:
    /// Returns the number that a quest asks for. Without a quest, returns the number from the player's last order.
    int32_t GetDefaultQuantity(const UserReadGuard& user) const override;
    void ShowQuantity(const UserReadGuard& user) override;
    int32_t GetMaxQuantity(const UserReadGuard& user) const override;

private:
    Ref<Resources> _instantPrice;
};

/// A row for a troop type that the player can train.
class UnitShopItemContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopItemContext)
public:
    struct State {
        Ref<const SceneObjectType> Type;
        Action<int32_t> OnSelect;
        /// True if the game suggests to train these troops next.
        bool IsMain = false;
    };
    IntProperty TypeId;
    StringProperty Name;
    /// The kind of the troops, as a `TroopsKindId`.
    IntProperty Kind;
    /// The values include the player's bonuses. `Attack`, `Defence` and `ReconDefence` are "" if the troops aren't
    /// meant for this purpose.
    StringProperty Attack, Defence, ReconDefence;
    /// How many of these troops the player has. `HasCountText` is short, for example "100K".
    LongProperty HasCount;
    StringProperty HasCountText;
    /// The price of one unit. Marks the resources that the player lacks.
    Child<ResourcesContext> Price;
    /// The time for training one unit.
    StringProperty TrainingTime;
    BoolProperty IsAvailable, IsSelected, IsFutureUnit;
    /// True for the selected row. If no row is selected, true for the troops that the game suggests. At most one row on
    /// a tab is highlighted.
    BoolProperty IsHighlighted;
    /// True if the player came from a quest that asks for these troops.
    BoolProperty IsRecommended;
    /// True if an open quest asks for more of these troops.
    BoolProperty IsForQuest;
    Child<UnitRankContext> RankInfoContext;
    /// The first requirement that isn't fulfilled, or "".
    StringProperty Missing;

    static int32_t KeyOf(const State& state);
    void Set(const State& state);
    void Select(int32_t typeId);

    /// Selects this troop type. If it is already selected, removes the selection. If the troops can't be trained yet,
    /// opens their description.
    void OnSelectCallback();
    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowValues(const UserReadGuard& user);

    Ref<const SceneObjectType> _type;
    Action<int32_t> _onSelect;
    bool _isMain = false;
};

/// A tab with the troop types of one group that the player can train.
class UnitShopTabContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopTabContext)
public:
    UnitShopTabContext() = default;
    UnitShopTabContext(UnitShopTab tab, Action<int32_t> onSelect) : _tab(tab), _onSelect(std::move(onSelect)) {}

    Child<ContextList<UnitShopItemContext>> Collection;
    /// The training queues for the troops on this tab.
    Child<ContextList<UnitShopQueueItemContext>> Queues;
    /// The index of the row to which the list scrolls.
    IntProperty ScrollIndex;

    /// Selects a troop type. Returns true if this tab contains it.
    bool Select(int32_t typeId);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<const SceneObjectType>> GetTroops(const UserReadGuard& user) const;
    int32_t GetMainType(const UserReadGuard& user, const List<Ref<const SceneObjectType>>& types) const;

    const UnitShopTab _tab{};
    /// The troops that a quest asks for, if the player opened the screen from this quest. Otherwise 0.
    int32_t _recommendedTypeId = 0;
    /// The selected troop type, which may be on another tab. 0 if none is selected.
    int32_t _selectedTypeId = 0;
    const Action<int32_t> _onSelect;
};

/// The tab with the training queues.
class UnitShopQueueTabContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopQueueTabContext)
    Child<ContextList<UnitShopQueueItemContext>> Queues;
    BoolProperty IsEmptyQueue;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen for training troops. It has a tab for each group of troops and one for the queues.
class UnitShopContext : public FormContextBase {
    VANTREL_OBJECT(UnitShopContext)
public:
    UnitShopContext();

    Child<UnitShopTabContext> Infantry, Armoured, Artillery, Aerospace;
    Child<UnitShopQueueTabContext> Queue;
    Child<TabsContext> Tabs;
    /// Trains or buys the selected troops.
    Child<UnitBuyingContext> BuyContext;
    BoolProperty ShowSelected;
    /// The number of purchases for gold that are left today. If there are none, the time until more are available.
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
