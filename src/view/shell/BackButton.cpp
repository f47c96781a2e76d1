#include "view/shell/BackButton.h"

#include <ranges>

#include "base/Register.h"
#include "engine/application/EngineApplication.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/InputField.h"
#include "services/text/Localizer.h"
#include "view/shell/Popup.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BackButtonLogic, Component, FIELD(CanLeave), FIELD(Questions))
VANTREL_TYPE(BackKeyBinding, CommandBinding)

/// Calls `GoBack` when the player presses the back key or the menu key of the device.
void BackButtonLogic::EachFrame() {
    if (!Input::WentDown(InputKey::Back) && !Input::WentDown(InputKey::Menu)) return;
    // If the player is typing, the key only ends the typing. This is also how an on-screen keyboard is closed.
    const auto selected = Pointers::Selected();
    const auto field = selected ? selected->Get<InputField>() : nullptr;
    if (field && field->IsFocused()) return field->Deactivate();
    GoBack();
}

/// Calls the method of a visible `BackKeyBinding`, which closes an open list, for example. If there is no such binding,
/// closes the topmost popup. If no popup is open either, asks whether to leave the game.
void BackButtonLogic::GoBack() {
    // Messages and questions cover everything else. While one is open, no `BackKeyBinding` below it may get the key.
    if (!IsQuestionOpen() && BackKeyBinding::HandleBackKey(AppViewModel::Popups()->OpenedPopupType())) return;
    if (!AppViewModel::CloseOpenedPopupOnBackClick(Questions) && CanLeave) AskToLeave();
}

void BackButtonLogic::AskToLeave() {
    Ask(Warning(Localizer::SafeLocalize("popup-exitGameConfirmation")), &EngineApplication::Quit);
}

static std::vector<BackKeyBinding*> Shown;

void BackKeyBinding::WhenEnabled() {
    CommandBinding::WhenEnabled();
    Shown.push_back(this);
}

void BackKeyBinding::WhenDisabled() { std::erase(Shown, this); }

/// If `popup` is null, only bindings outside of popups are considered.
bool BackKeyBinding::HandleBackKey(std::optional<PopupType> popup) {
    for (const auto binding : std::views::reverse(Shown)) {
        const auto ownPopup = binding->Node()->GetInParents<Popup>();
        const auto ownType = ownPopup ? std::optional(ownPopup->Type()) : std::nullopt;
        if (!binding->IsBound() || ownType != popup) continue;
        binding->InvokeCommand();
        return true;
    }
    return false;
}

}
