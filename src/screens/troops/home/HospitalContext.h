#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/home/HealingTabContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The hospital: the building, and the player's losses by what it takes to have them back.
class HospitalContext : public FormContext<HospitalFormState> {
    VANTREL_OBJECT(HospitalContext)
public:
    HospitalContext();

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<HealingTabContext> Healing;
    Child<HospitalTabContext> Hospital;
    Child<MassacreHospitalTabContext> MassacreLosses;
    Child<SubscriptionsLossesHospitalTabContext> SubscriptionsLosses;
    Child<TabsContext> Tabs;
    BoolProperty MassacreVisibility, SubscriptionsTabVisibility;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// The tournament ends by itself.
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void OnTabChanged() {
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = HospitalTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &HospitalContext::OnTabChanged};
};

}
