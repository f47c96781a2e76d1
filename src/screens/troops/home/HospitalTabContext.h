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

/// The price for getting lost troops back.
struct HospitalPrice {
    /// The price. Null if there is none. If the troops are insured, the insurance pays this price.
    Ref<Resources> Sum;
    /// The price in gold without a discount.
    int64_t Full = 0;
    TimeSpan Time;
    /// True if the insurance of a subscription pays the price.
    bool IsInsured = false;
};

/// A row for the lost troops of one type. The player selects how many of them to get back.
class HospitalListItemContext : public Context {
    VANTREL_OBJECT(HospitalListItemContext)
public:
    HospitalListItemContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantity); }

    IntProperty CurrentId;  // id of the troop type
    StringProperty UnitTitle;
    Child<UnitRankContext> RankInfoContext;
    /// The power of one of these troops.
    LongProperty BattleParameter;
    BoolProperty IsStrategist, IsFutureTroop;
    /// Despite its name, true if the player can give up healing these troops. They then move to the tab where the
    /// player pays gold for lost troops.
    BoolProperty IsFree;
    Child<SliderControlBaseContext> Quantity;
    /// The price for the selected troops. If none are selected, the price for a single unit.
    Child<ResourcesContext> ResourcesPriceInit;
    /// The price in gold without a discount. 0 if there is no discount.
    LongProperty RealPrice;
    StringProperty HealingTime;

    struct Params {
        Ref<const SceneObjectType> UnitType;
        int64_t TroopsCount = 0;
        bool IsFree = false;  // the player can give up healing these troops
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

/// A tab with lost troops that the player can get back for gold.
class HospitalTabContext : public RefreshableContext {
    VANTREL_OBJECT(HospitalTabContext)
public:
    HospitalTabContext();
    explicit HospitalTabContext(LossesType losses) : _losses(losses) {}

    Child<ContextList<HospitalListItemContext>> HospitalItems;
    /// The title of the list. It says whether the player gets the lost troops back for free.
    StringProperty FirstBlockTitle;
    BoolProperty IsEmpty, SelectedAll, HasSelection;
    /// True if the player has lost troops that the hospital can heal without gold. They are in the tab for healing.
    BoolProperty CanHealTroops;
    /// True if the player pays with gold.
    BoolProperty IsPaid;
    // The price for healing the selected troops, in gold (`Sapphire` in names). `SapphireAmountTotal` is the price
    // without a discount, or 0 if there is no discount.
    LongProperty SapphireAmount, SapphireAmountTotal;
    StringProperty NoLossesText;
    /// Lost troops stay in a tab only for some time. This is the time until the first of them disappear.
    StringProperty Time;
    /// The discount in percent, or 0.
    IntProperty Discount;

    void OnSelectAllClick();
    virtual void OnResurrectLosses();

protected:
    virtual Ref<Troops> GetLosses(const UserReadGuard& user) const;
    /// Returns true if the troops cost nothing.
    virtual bool AreFree(const UserReadGuard&) const { return false; }
    virtual double GetDiscount(const UserReadGuard& user) const;
    /// Returns the price for getting the troops back at once.
    virtual HospitalPrice GetPrice(const UserReadGuard& user, const Troops& troops) const;
    virtual std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) const;
    /// Returns the price that a row shows. By default, this is the price for getting the troops back at once. In the
    /// tab for healing, it is the price for healing the troops in the queue, which takes time.
    virtual HospitalPrice GetRowPrice(const UserReadGuard& user, const Troops& troops) const {
        return GetPrice(user, troops);
    }
    /// Returns true if the player can give up healing the troops in this tab.
    virtual bool CanGiveUp() const { return false; }

    /// Returns the selected troops, or null if there are none.
    Ref<Troops> Selected() const;
    /// Like `Selected`, but also informs the player if no troops are selected.
    Ref<Troops> AskForSelected() const;
    virtual void ShowSelection(const UserReadGuard& user);
    /// Clears the selection after a command has succeeded.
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

/// The tab with troops that were lost at towers during a tournament. They cost gold during the tournament and are free
/// after its end.
class MassacreHospitalTabContext : public HospitalTabContext {
    VANTREL_OBJECT(MassacreHospitalTabContext)
public:
    MassacreHospitalTabContext();

protected:
    bool AreFree(const UserReadGuard& user) const override;
    double GetDiscount(const UserReadGuard& user) const override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// The tab with lost troops that the insurance of a subscription pays for.
class SubscriptionsLossesHospitalTabContext : public HospitalTabContext {
    VANTREL_OBJECT(SubscriptionsLossesHospitalTabContext)
public:
    Child<InsuranceBonusProgressContext> InsuranceBonusProgress;
    BoolProperty HasSubscription;

    void OnResurrectLosses() override;
    void OpenSubscription();

protected:
    Ref<Troops> GetLosses(const UserReadGuard& user) const override;
    /// Returns true, because the insurance pays and not the player.
    bool AreFree(const UserReadGuard&) const override { return true; }
    HospitalPrice GetPrice(const UserReadGuard& user, const Troops& troops) const override;
    /// Returns when the lost troops disappear. This time is also shown to players without a subscription, because they
    /// can still buy one until then.
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
