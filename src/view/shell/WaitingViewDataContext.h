#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

/// The view that covers the screen while the player has to wait.
class WaitingViewDataContext : public BaseView {
    VANTREL_OBJECT(WaitingViewDataContext)
protected:
    void WhenCreated() override;
};

}
