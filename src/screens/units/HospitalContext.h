#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/units/HospitalTabContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

class TroopsHealing;

/// Free losses, which heal with time for resources. All that are healed at once may take a certain time together.
class HealingTabContext : public HospitalTabContext {
    VANTREL_OBJECT(HealingTabContext)
public:
    HealingTabContext();

    // Of what is selected.
    Child<ResourcesContext> PriceHealing;
    StringProperty QueueTimeCurrent, QueueTimeMax;
    /// From 0 to 1.
    FloatProperty QueueProgress;
    BoolProperty IsOverQueue, IsHealingEnable;
    /// How full the hospital is: the power of all that wait there, and of all that there is room for.
    DoubleProperty CapacityCurrent, CapacityTotal;

    // Of those that are being healed.
    BoolProperty HealingInProgress, CanGetTroops;
    FloatProperty ProgressHealing;
    StringProperty TimeHealingProgress;
    IntProperty HealingBoostPrice;

    /// Why nobody can be healed; "" when they can.
    StringProperty HealingImmpossibleAlert;

    void OnButtonHealingClick();
    void OnButtonHealingTroopsEnd();
    void OnHealingBoostClick();
    /// As many as can be healed together, from the first on.
    void OnButtonMaxClick();
    void OnButtonTechClick();

protected:
    void ShowSelection(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowAlert(const UserReadGuard& user);

    UserRef<TroopsHealing> _healing;
};

/// The hospital: the building, and the player's losses by what it takes to have them back.
class HospitalContext : public FormContext<HospitalFormState> {
    VANTREL_OBJECT(HospitalContext)
public:
    HospitalContext();

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<HealingTabContext> Healing;
    Child<HospitalTabContext> Hospital, MassacreLosses, SubscriptionsLosses;
    Child<TabsContext> Tabs;
    BoolProperty HealingVisibility, MassacreVisibility, SubscriptionsTabVisibility;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChanged() {
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = HospitalTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &HospitalContext::OnTabChanged};
};

}
