#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "screens/troops/home/HospitalTabContext.h"

namespace vantrel {

class TroopsHealing;

/// Troops that are healed together, or wait for that.
class HealingGroupContext : public SimpleContext {
    VANTREL_OBJECT(HealingGroupContext)
    IntProperty TypeId;  // of some of them
    StringProperty Who, State;

    void Set(const Ref<TroopsHealing>& group);
};

/// Free losses, which heal with time for resources. All that are healed at once may take a certain time together. Where
/// the server has no healing, they come back at once and for nothing.
class HealingTabContext : public HospitalTabContext {
    VANTREL_OBJECT(HealingTabContext)
public:
    HealingTabContext();

    /// They have to be healed.
    BoolProperty HasQueue;
    /// Of what is selected.
    Child<ResourcesContext> PriceHealing;
    /// Until all are healed, these with them.
    StringProperty QueueTimeCurrent;
    /// "" where healing takes no time.
    StringProperty QueueTimeMax;
    /// From 0 to 1.
    FloatProperty QueueProgress;
    BoolProperty IsOverQueue, IsHealingEnable;
    /// How full the hospital is: the power of all that wait there, and of all that there is room for.
    DoubleProperty CapacityCurrent, CapacityTotal;

    /// Those whose turn it is, and those who wait behind them.
    Child<ContextList<HealingGroupContext>> Groups;
    /// Of the first.
    Child<JobContext> Job;
    BoolProperty CanGetTroops;

    /// Why nobody can be healed; "" when they can.
    StringProperty HealingImmpossibleAlert;

    void OnButtonHealingClick();
    void OnButtonHealingTroopsEnd();
    /// As many as can be healed together, from the first on.
    void OnButtonMaxClick();
    void OnButtonTechClick();
    void OnRessurectLosses() override;

protected:
    bool AreFree(const UserReadGuard&) const override { return !CanHeal(); }
    double GetDiscount(const UserReadGuard&) const override { return 0; }
    HospitalPrice GetPrice(const UserReadGuard& user, const Troops& troops) const override;
    HospitalPrice GetRowPrice(const UserReadGuard& user, const Troops& troops) const override;
    bool CanGiveUp() const override { return CanHeal(); }
    void ShowSelection(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    static bool CanHeal();
    void ShowAlert(const UserReadGuard& user);
    void ShowHealing(const UserReadGuard& user);

    UserRef<TroopsHealing> _healing;
};

}
