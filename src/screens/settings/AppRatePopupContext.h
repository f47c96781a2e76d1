#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Asks the player how he likes the game, and leads him on to the store or to the support.
class AppRatePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(AppRatePopupContext)
public:
    Child<StarsHolderContext> StarsContext;

    void OnRate();
    void OnClose();

protected:
    void SetUp() override { StarsContext->Init(5, true); }
};

}
