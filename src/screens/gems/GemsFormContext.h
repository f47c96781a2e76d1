#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/gems/GemsTabContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen of the gem lab. It has tabs for the building, for active gems and for making stronger gems.
class GemsFormContext : public FormContext<GemsFormState> {
    VANTREL_OBJECT(GemsFormContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<GemsActivationControlContext> GemsActivationControl;
    Child<GemsCraftingControlContext> GemsCraftingControl;
    Child<TabsContext> Tabs;
    /// The reason why the building can't be upgraded yet, or "".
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
