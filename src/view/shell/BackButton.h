#pragma once

#include "base/List.h"
#include "engine/nodes/Component.h"

namespace vantrel {

enum class PopupType : int32_t;

/// Answers the device's back and menu keys: it closes what is open, and otherwise asks whether to leave the game.
class BackButtonLogic : public Component {
    VANTREL_OBJECT(BackButtonLogic)
    /// False while the player can only wait.
    bool CanLeave = true;
    /// Popups that somebody waits for an answer of: they stay open.
    List<PopupType> Questions;

protected:
    virtual void GoBack();
    static void AskToLeave();
    void EachFrame() override;
};

}
