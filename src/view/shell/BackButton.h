#pragma once

#include <optional>
#include <vector>

#include "view/binding/BaseBinding.h"

namespace vantrel {

enum class PopupType : int32_t;

/// Reacts to the back key and the menu key of the device. Closes the topmost popup. If none is open, asks whether to
/// leave the game.
class BackButtonLogic : public Component {
    VANTREL_OBJECT(BackButtonLogic)
    /// If false, the back key doesn't ask whether to leave the game.
    bool CanLeave = true;
    /// Popups that need an answer. The back key doesn't close them.
    List<PopupType> Questions;

protected:
    virtual void GoBack();
    static void AskToLeave();
    void EachFrame() override;
};

/// Calls a method of the context when the player presses the back key while the binding's node is visible. Use it for
/// things that cover a part of the screen, for example an open list.
class BackKeyBinding : public CommandBinding {
    VANTREL_OBJECT(BackKeyBinding)
    /// Calls the method of the binding that was shown last. `popup` is the type of the open popup, or null if none is
    /// open. An open popup covers everything else, so only bindings in it are considered. Returns false if there is no
    /// such binding.
    static bool HandleBackKey(std::optional<PopupType> popup);

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
