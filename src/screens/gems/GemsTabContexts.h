#pragma once

#include "screens/controls/InputControls.h"
#include "screens/gems/GemInfoContext.h"
#include "screens/market/BlackMarketItemsProvider.h"

namespace vantrel {

/// Gems of one kind and level in storage.
class GemItemContext : public GemInfoContext {
    VANTREL_OBJECT(GemItemContext)
    IntProperty Count;
    BoolProperty GemEnabled;  // the lab can handle it

    void Set(const List<Ref<SceneObject>>& gems, int32_t levelLimit, Action<int64_t> onSelect);
    void OnClick() { _onSelect(_id); }

private:
    int64_t _id = 0;
    Action<int64_t> _onSelect;
};

/// Chests with gems that nobody has opened.
class GemChestContext : public SimpleContext {
    VANTREL_OBJECT(GemChestContext)
    StringProperty Name;
    IntProperty Count;

    void Set(const MarketStock& chests);
    void OnOpen();
    void OnOpenAll();

private:
    Ref<const BlackMarketItem> _item;
};

/// The gems in storage, to do something with them.
class GemsTabContext : public RefreshableContext {
    VANTREL_OBJECT(GemsTabContext)
public:
    Child<DropDownContext> GemsTypeDropDownItems, GemsPurposeDropDownItems;
    Child<ContextList<GemChestContext>> Chests;
    Child<ContextList<GemItemContext>> CollectionGemsItems;
    BoolProperty GemsCollectionEmty;

    /// Where the lab can be upgraded.
    Action<> ShowLab;

    GemsTabContext();
    /// Sells more chests.
    void OnButtonBlackMarketClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

    /// Of the gems that the tab can work with; 0 without a lab.
    virtual int32_t GetLevelLimit(const UserReadGuard& user) const;
    virtual void OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {}
    /// The lab is too low for a gem of that level.
    void OfferLab(const Ref<SceneObject>& gem, int32_t level);

private:
    bool IsShown(const SceneObject& gem) const;
    void Select(int64_t gemId);

    const Action<> _onFilter{this, &GemsTabContext::MarkAsDirty};
};

/// A place where a gem works.
class GemSlotContext : public GemInfoContext {
    VANTREL_OBJECT(GemSlotContext)
    BoolProperty SlotLocked, GemInserted;

    void SetSlot(const UserReadGuard& user, int32_t slotId);
    /// Takes the gem out, or opens the place.
    void OnClick();

private:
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

/// Makes one gem of the next level of two equal ones.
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
    int32_t GetLevelLimit(const UserReadGuard& user) const override { return GemsTabContext::GetLevelLimit(user) - 1; }
    void OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) override;

private:
    List<int64_t> _gemsForCrafting;
};

}
