#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/home/HealingTabContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen of the hospital. It has a tab for each way of getting lost troops back.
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
    /// Updates each second whether the tab for troops lost in a tournament is visible. Closes the screen if this tab
    /// was open and is hidden now.
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void OnTabChanged() {
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = HospitalTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &HospitalContext::OnTabChanged};
};

}
