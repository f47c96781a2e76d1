#pragma once

#include "base/DateTime.h"
#include "screens/bank/SubscriptionTabContext.h"
#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObjectType;
class Troops;
enum class LossesType : int32_t;

/// What it takes to have troops back.
struct HospitalPrice {
    /// Null for nothing.
    Ref<Resources> Sum;
    /// In gold, without any discount.
    int64_t Full = 0;
    TimeSpan Time;
    /// Somebody else pays.
    bool IsInsured = false;
};

/// Lost troops of one type, and how many of them the player wants back.
class HospitalListItemContext : public SimpleContext {
    VANTREL_OBJECT(HospitalListItemContext)
public:
    HospitalListItemContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantity); }

    IntProperty CurrentId;  // of the type
    StringProperty UnitTitle;
    Child<UnitRankContext> RankInfoContext;
    /// Of one.
    LongProperty BattleParameter;
    BoolProperty IsStrategist, IsFutureTroop;
    /// Free healing can be given up for such troops.
    BoolProperty IsFree;
    Child<SliderControlBaseContext> Quantity;
    // Of those that are chosen, or of one.
    Child<ResourcesContext> ResourcesPriceInit;
    /// The price in gold without any discount; 0 where that is the same.
    LongProperty RealPrice;
    StringProperty HealingTime;

    struct Params {
        Ref<const SceneObjectType> UnitType;
        int64_t TroopsCount = 0;
        bool IsFree = false;
        Func<HospitalPrice(const UserReadGuard&, const Troops&)> GetPrice;
        Action<> SelectedQuantityChanged;
    };
    static int32_t KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);
    int32_t TypeId() const { return CurrentId; }

    void OnOpenUnitInfo();
    void OnButtonRemoveUnit();

private:
    void ShowPrice(const UserReadGuard& user);
    void OnQuantity(int32_t);

    Params _params;
    const Action<int32_t> _onQuantity{this, &HospitalListItemContext::OnQuantity};
};

/// Lost troops of one kind that can be had back for gold.
class HospitalTabContext : public RefreshableContext {
    VANTREL_OBJECT(HospitalTabContext)
public:
    HospitalTabContext();
    explicit HospitalTabContext(LossesType losses) : _losses(losses) {}

    Child<ContextList<HospitalListItemContext>> HospitalItems;
    /// What these troops are: free, or to be paid.
    StringProperty FirstBlockTitle;
    BoolProperty IsEmpty, SelectedAll, HasSelection;
    /// They cost the player's own gold.
    BoolProperty IsPaid;
    // Of those that are chosen, in gold: what they cost, and without any discount; 0 where that is the same.
    LongProperty SapphireAmount, SapphireAmountTotal;
    StringProperty NoLossesText;
    /// Until the first of them are gone for good.
    StringProperty Time;
    /// In percent; 0 for none.
    IntProperty Discount;

    void OnSelectAllClick();
    virtual void OnRessurectLosses();

protected:
    virtual Ref<Troops> GetLosses(const UserReadGuard& user) const;
    /// Nothing is asked for them.
    virtual bool AreFree(const UserReadGuard&) const { return false; }
    virtual double GetDiscount(const UserReadGuard& user) const;
    /// Of having them back at once.
    virtual HospitalPrice GetPrice(const UserReadGuard& user, const Troops& troops) const;
    virtual std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) const;
    /// As `GetPrice`, for a row.
    virtual HospitalPrice GetRowPrice(const UserReadGuard& user, const Troops& troops) const {
        return GetPrice(user, troops);
    }
    /// Free healing can be given up.
    virtual bool CanGiveUp() const { return false; }

    /// Null for none.
    Ref<Troops> Selected() const;
    /// The same, but the player is told that there are none.
    Ref<Troops> AskForSelected() const;
    virtual void ShowSelection(const UserReadGuard& user);
    /// The chosen ones are taken care of.
    const Action<> _onDone{[this] { Select(false); }};
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Select(bool all);
    void OnSelection();

    const LossesType _losses;
    const Action<> _onSelection{this, &HospitalTabContext::OnSelection};
};

/// The losses at towers during a tournament. They are free once it is over.
class MassacreHospitalTabContext : public HospitalTabContext {
    VANTREL_OBJECT(MassacreHospitalTabContext)
public:
    MassacreHospitalTabContext();

protected:
    bool AreFree(const UserReadGuard& user) const override;
    double GetDiscount(const UserReadGuard& user) const override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// Losses that the insurance of a subscription pays for.
class SubscriptionsLossesHospitalTabContext : public HospitalTabContext {
    VANTREL_OBJECT(SubscriptionsLossesHospitalTabContext)
public:
    Child<InsuranceBonusProgressContext> InsuranceBonusProgress;
    BoolProperty HasSubscription;

    void OnRessurectLosses() override;
    void OpenSubscription();

protected:
    Ref<Troops> GetLosses(const UserReadGuard& user) const override;
    /// The price is the insurance's.
    bool AreFree(const UserReadGuard&) const override { return true; }
    HospitalPrice GetPrice(const UserReadGuard& user, const Troops& troops) const override;
    /// Also without a subscription: so long can he still get one.
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
