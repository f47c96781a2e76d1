#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Answers the device's back and menu keys. Where there is nothing to go back from, as here, it asks whether to leave
/// the game.
class BackButtonLogic : public Component {
    VANTREL_OBJECT(BackButtonLogic)
protected:
    virtual void GoBack() { AskToLeave(); }
    static void AskToLeave();
    void EachFrame() override;
};

}
