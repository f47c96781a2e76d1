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
    /// Called each second. The tab `MassacreLosses` contains troops that were lost in a tournament. Hides this tab if
    /// the tournament has ended and no such troops are left. If the hidden tab was open, closes the screen.
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void OnTabChanged() {
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = HospitalTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &HospitalContext::OnTabChanged};
};

}
