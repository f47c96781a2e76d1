#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObjectType;
class Troops;
enum class HospitalTab : int32_t;

/// Lost troops of one type, and how many of them the player wants back.
class HospitalListItemContext : public SimpleContext {
    VANTREL_OBJECT(HospitalListItemContext)
public:
    HospitalListItemContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantity); }

    IntProperty CurrentId;  // of the type
    StringProperty UnitTitle;
    Child<SliderControlBaseContext> Quantity;
    /// Free healing can be given up for such troops.
    BoolProperty IsFree;

    struct Params {
        Ref<const SceneObjectType> UnitType;
        int64_t TroopsCount = 0;
        bool IsFree = false;
        Action<> SelectedQuantityChanged;
    };
    void Set(const UserReadGuard& user, const Params& params);
    int32_t TypeId() const;

    void OnOpenUnitInfo();
    void OnButtonRemoveUnit();

private:
    Ref<const SceneObjectType> _type;
    Action<> _onChanged;
    void OnQuantity(int32_t) { _onChanged.SafeInvoke(); }
    const Action<int32_t> _onQuantity{this, &HospitalListItemContext::OnQuantity};
};

/// Lost troops of one kind that can be had back for gold, or by the insurance of a subscription. After a massacre its
/// losses are free.
class HospitalTabContext : public RefreshableContext {
    VANTREL_OBJECT(HospitalTabContext)
public:
    HospitalTabContext() = default;
    explicit HospitalTabContext(HospitalTab tab) : _tab(tab) {}

    Child<ContextList<HospitalListItemContext>> HospitalItems;
    BoolProperty IsEmpty, SelectedAll, HasSelection;
    Child<ResourcesContext> Price;
    StringProperty NoLossesText;
    /// Until the first of them are gone for good.
    StringProperty Time;
    /// Of a running event, in percent; 0 for none.
    IntProperty Discount;

    void OnSelectAllClick();
    void OnRessurectLosses();

protected:
    bool IsHealing() const noexcept;
    /// Null for none.
    Ref<Troops> Selected() const;
    virtual void ShowSelection(const UserReadGuard& user);
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool IsMassacreOver(const UserReadGuard& user) const;
    Ref<Troops> GetLosses(const UserReadGuard& user) const;
    Ref<Resources> GetPrice(const UserReadGuard& user, const Troops& troops) const;
    void OnSelection();

    const HospitalTab _tab{};
    const Action<> _onSelection{this, &HospitalTabContext::OnSelection};
};

}
