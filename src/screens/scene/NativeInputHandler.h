#pragma once

#include "view/shell/BackButton.h"

namespace vantrel {

class VantrelActionPanel;

/// In the main scene the back key closes what lies over the rest of a screen, otherwise the topmost popup, otherwise
/// the topmost screen, and otherwise leads from the territory to the map, and from there to the sector.
class NativeInputHandler : public BackButtonLogic {
    VANTREL_OBJECT(NativeInputHandler)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void GoBack() override;
    void EachFrame() override;
};

}
