#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "screens/troops/home/HospitalTabContext.h"

namespace vantrel {

class TroopsHealing;

/// A group of wounded troops. The troops of a group are healed together.
class HealingGroupContext : public SimpleContext {
    VANTREL_OBJECT(HealingGroupContext)
    IntProperty TypeId;  // type of the first troops in the group
    StringProperty Who, State;

    void Set(const Ref<TroopsHealing>& group);
};

/// The tab with lost troops that the player can heal for resources. Healing takes time, and the total time of all
/// troops in the queue is limited. If the server has disabled healing, the player gets the troops back at once and for
/// free.
class HealingTabContext : public HospitalTabContext {
    VANTREL_OBJECT(HealingTabContext)
public:
    HealingTabContext();

    /// False if the server has disabled healing. The player then gets the troops back at once.
    BoolProperty HasQueue;
    /// The price for healing the selected troops.
    Child<ResourcesContext> PriceHealing;
    /// The time for healing all groups, including the selected troops.
    StringProperty QueueTimeCurrent;
    /// The limit for the time of all groups. "" if healing takes no time.
    StringProperty QueueTimeMax;
    /// `QueueTimeCurrent` as a part of the limit `QueueTimeMax`, from 0 to 1.
    FloatProperty QueueProgress;
    BoolProperty IsOverQueue, IsHealingEnable;
    /// `CapacityCurrent` is the power of all troops in the hospital. `CapacityTotal` is the largest power that it can
    /// hold.
    DoubleProperty CapacityCurrent, CapacityTotal;

    /// The group that is being healed, followed by the waiting groups.
    Child<ContextList<HealingGroupContext>> Groups;
    /// The healing progress of the first group.
    Child<JobContext> Job;
    BoolProperty CanGetTroops;

    /// The reason why the player can't heal troops now, or "".
    StringProperty HealingImmpossibleAlert;

    void OnButtonHealingClick();
    void OnButtonHealingTroopsEnd();
    /// Selects as many troops as can be healed together, starting with the first row.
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
