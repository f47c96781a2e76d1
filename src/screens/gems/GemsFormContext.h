#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/gems/GemsTabContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The lab for gems: the building, the gems that work, and making stronger ones.
class GemsFormContext : public FormContext<GemsFormState> {
    VANTREL_OBJECT(GemsFormContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<GemsActivationControlContext> GemsActivationControl;
    Child<GemsCraftingControlContext> GemsCraftingControl;
    Child<TabsContext> Tabs;
    /// Why the building can't be improved yet, "" if it can.
    StringProperty GemLabLockedInfo;

    GemsFormContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowLab();
    void OnTabChanged();

    const Action<> _onTabChanged{this, &GemsFormContext::OnTabChanged};
};

}
