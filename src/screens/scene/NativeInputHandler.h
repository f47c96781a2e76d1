#pragma once

#include "view/shell/BackButton.h"

namespace vantrel {

class VantrelActionPanel;

/// Handles the back key in the main scene. The key closes the first of these that is open: a panel on the current
/// screen, the topmost popup, the topmost screen. If none is open, it leads from the territory to the map, and from the
/// map to the base.
class NativeInputHandler : public BackButtonLogic {
    VANTREL_OBJECT(NativeInputHandler)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void GoBack() override;
    void EachFrame() override;
};

}
