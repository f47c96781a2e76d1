#pragma once

#include "view/shell/BackButton.h"

namespace vantrel {

class VantrelActionPanel;

/// Handles the back key in the main scene. The key closes the topmost panel, popup or screen. If none is open, the key
/// leads from the map to the base, and from the base to the question whether to leave the game.
class NativeInputHandler : public BackButtonLogic {
    VANTREL_OBJECT(NativeInputHandler)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void GoBack() override;
    void EachFrame() override;
};

}
