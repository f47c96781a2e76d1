#pragma once

#include "view/shell/BackButton.h"

namespace vantrel {

/// In the main scene the back key closes the topmost popup, otherwise the topmost screen, and otherwise leads from
/// the territory to the map, and from there to the sector.
class NativeInputHandler : public BackButtonLogic {
    VANTREL_OBJECT(NativeInputHandler)
protected:
    void GoBack() override;
};

}
