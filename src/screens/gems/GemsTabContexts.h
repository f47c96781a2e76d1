#pragma once

#include "screens/controls/InputControls.h"
#include "screens/gems/GemInfoContext.h"
#include "screens/market/BlackMarketItemsProvider.h"

namespace vantrel {

/// A row for all gems of one type and level in the player's storage.
class GemItemContext : public GemInfoContext {
    VANTREL_OBJECT(GemItemContext)
    IntProperty Count;
    BoolProperty GemEnabled;  // true if the lab's level is high enough

    void Set(const List<Ref<SceneObject>>& gems, int32_t levelLimit, Action<int64_t> onSelect);
    void OnClick() { _onSelect(_id); }

private:
    int64_t _id = 0;
    Action<int64_t> _onSelect;
};

/// A row for the player's unopened gem chests of one type.
class GemChestContext : public Context {
    VANTREL_OBJECT(GemChestContext)
    StringProperty Name;
    IntProperty Count;

    void Set(const MarketStock& chests);
    void OnOpen();
    void OnOpenAll();

private:
    Ref<const BlackMarketItem> _item;
};

/// A tab with the stored gems. Derived classes define what a tap on a gem does.
class GemsTabContext : public RefreshableContext {
    VANTREL_OBJECT(GemsTabContext)
public:
    Child<DropDownContext> GemsTypeDropDownItems, GemsPurposeDropDownItems;
    Child<ContextList<GemChestContext>> Chests;
    Child<ContextList<GemItemContext>> CollectionGemsItems;
    BoolProperty GemsCollectionEmpty;

    /// Opens the tab where the player can upgrade the lab.
    Action<> ShowLab;

    GemsTabContext();
    /// Opens the black market, which sells more chests.
    void OnButtonBlackMarketClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

    /// Returns the highest level of gems that the player can use on this tab. It depends on the lab's level, and is 0
    /// without a lab.
    virtual int32_t GetLevelLimit(const UserReadGuard& user) const;
    virtual void OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {}
    /// Tells the player that the lab can't handle gems of `gemLevel` yet, and offers to open the lab. If the player
    /// wants to combine gems, `gemLevel` is the level of the new gem. `missingLimit` is the limit of lab levels that
    /// have none in the configuration.
    void OfferLab(const Ref<SceneObject>& gem, int32_t gemLevel, int32_t missingLimit = 0);

private:
    bool IsShown(const SceneObject& gem) const;
    void Select(int64_t gemId);

    const Action<> _onFilter{this, &GemsTabContext::MarkAsDirty};
};

/// A slot for an active gem.
class GemSlotContext : public GemInfoContext {
    VANTREL_OBJECT(GemSlotContext)
    BoolProperty SlotLocked, GemInserted;

    void SetSlot(const UserReadGuard& user, int32_t slotId);
    /// Takes out the gem in this slot. If the slot is locked, offers items that unlock it.
    void OnClick();

private:
    /// Takes the gem out of its slot. Gems of low levels return to the player's storage. All other gems are destroyed,
    /// unless the player uses an item that saves them.
    void TakeOut();

    int32_t _id = 0;
    Ref<SceneObject> _gem;
};

class GemsActivationControlContext : public GemsTabContext {
    VANTREL_OBJECT(GemsActivationControlContext)
    Child<ContextList<GemSlotContext>> GemSlots;

protected:
    void Refresh(const UserReadGuard& user) override;
    void OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) override;
};

/// The tab where the player combines two equal gems into one gem of the next level.
class GemsCraftingControlContext : public GemsTabContext {
    VANTREL_OBJECT(GemsCraftingControlContext)
    Child<GemInfoContext> GemToCraftInfo, ResultGemInfo;
    IntProperty InsertedGemsCount;
    BoolProperty CraftingEnabled;
    BoolProperty CraftAllGemsEnabled;

    void Clear();
    void OnButtonCraftClick();
    void OnCraftAllClick();

protected:
    void OnDisabled() override { Clear(); }
    void Refresh(const UserReadGuard& user) override;
    /// The lab must be able to handle the new gem, which is one level higher than the combined gems.
    int32_t GetLevelLimit(const UserReadGuard& user) const override { return GemsTabContext::GetLevelLimit(user) - 1; }
    void OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) override;

private:
    List<int64_t> _gemsForCrafting;
};

}
