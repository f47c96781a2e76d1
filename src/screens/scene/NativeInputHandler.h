#pragma once

#include "view/shell/BackButton.h"

namespace vantrel {

class VantrelActionPanel;

/// Handles the back key in the main scene. The key closes the first of these that is open: a panel on the current
/// screen, the topmost popup, the topmost screen. If none is open, the key leads from the map of towers to the ordinary
/// map, from there to the base, and from the base to the question whether to leave the game.
class NativeInputHandler : public BackButtonLogic {
    VANTREL_OBJECT(NativeInputHandler)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void GoBack() override;
    void EachFrame() override;
};

}
