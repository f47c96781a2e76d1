#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The logistics centre. With a social network, friends would be invited here and sent gifts.
class ViralityContext : public FormContext<ViralityState> {
    VANTREL_OBJECT(ViralityContext)
    Child<BuildingInfoTabContext> BuildingInfo;

protected:
    void Initialize(const UserReadGuard& user) override;
};

}
