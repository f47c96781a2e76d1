#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

/// The cover while the player has to wait.
class WaitingViewDataContext : public BaseView {
    VANTREL_OBJECT(WaitingViewDataContext)
protected:
    void WhenCreated() override;
};

}
