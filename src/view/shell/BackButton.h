#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Answers the device's back and menu keys: it closes what is open, and otherwise asks whether to leave the game.
class BackButtonLogic : public Component {
    VANTREL_OBJECT(BackButtonLogic)
    /// False while the player can only wait.
    bool CanLeave = true;

protected:
    virtual void GoBack();
    static void AskToLeave();
    void EachFrame() override;
};

}
