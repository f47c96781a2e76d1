#pragma once

#include <optional>
#include <vector>

#include "view/binding/common/BaseBinding.h"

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

/// For what lies over the rest of its screen, like an open list: as long as its node is shown, the back key calls a
/// method of the context.
class BackKeyBinding : public CommandBinding {
    VANTREL_OBJECT(BackKeyBinding)
    /// The last one shown answers, of those in the popup, or of those in none. False when there is none.
    static bool Answer(std::optional<PopupType> popup);

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
