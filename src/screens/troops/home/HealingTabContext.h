#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "screens/troops/home/HospitalTabContext.h"

namespace vantrel {

class TroopsHealing;

/// A group of wounded troops. The troops of a group are healed together.
class HealingGroupContext : public Context {
    VANTREL_OBJECT(HealingGroupContext)
    IntProperty TypeId;  // type of the first troops in the group
    StringProperty Who, State;

    void Set(const Ref<TroopsHealing>& group);
};

/// The tab with wounded troops. The player pays resources to heal them in a queue. Healing takes time, and the total
/// healing time of the queue is limited. The server can disable healing. The player then gets the troops back at once
/// and for free.
class HealingTabContext : public HospitalTabContext {
    VANTREL_OBJECT(HealingTabContext)
public:
    HealingTabContext();

    /// False if the server has disabled healing. The player then gets the troops back at once.
    BoolProperty HasQueue;
    /// True if the technology for a longer queue has another level.
    BoolProperty CanRaiseQueueLimit;
    /// The price in resources for healing the selected troops in the queue.
    Child<ResourcesContext> PriceHealing;
    /// The healing time of the whole queue, as if the selected troops were already in it.
    StringProperty QueueTimeCurrent;
    /// The maximum healing time of the whole queue. "" if the server has disabled healing.
    StringProperty QueueTimeMax;
    /// `QueueTimeCurrent` as a part of the limit `QueueTimeMax`, from 0 to 1.
    FloatProperty QueueProgress;
    BoolProperty IsOverQueue, IsHealingEnable;
    // The hospital has limited room for wounded troops. `CapacityCurrent` is the total power of the wounded troops that
    // aren't in the queue yet. `CapacityTotal` is the largest total power for which the hospital has room.
    DoubleProperty CapacityCurrent, CapacityTotal;

    /// The group that is being healed, followed by the waiting groups.
    Child<ContextList<HealingGroupContext>> Groups;
    /// The healing progress of the first group.
    Child<JobContext> Job;
    BoolProperty CanGetTroops;

    /// The reason why the player can't heal troops now, or "".
    StringProperty HealingImpossibleAlert;

    void OnButtonHealingClick();
    void OnButtonHealingTroopsEnd();
    /// Selects as many troops as still fit into the queue, starting with the first row.
    void OnButtonMaxClick();
    void OnButtonTechClick();
    void OnResurrectLosses() override;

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
