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
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BackButtonLogic, Component, "Assets.Core.Views.EngineUI.BackButtonLogic",
    FIELD(CanLeave), FIELD(Questions))
VANTREL_TYPE(BackKeyBinding, CommandBinding, nullptr)

/// Handles the back key of the device.
void BackButtonLogic::EachFrame() {
    if (!Input::WentDown(InputKey::Back) && !Input::WentDown(InputKey::Menu)) return;
    // If the player is typing, the key only ends the typing. This is also how an on-screen keyboard is closed.
    const auto selected = Pointers::Selected();
    const auto field = selected ? selected->Get<InputField>() : nullptr;
    if (field && field->IsFocused()) return field->Deactivate();
    GoBack();
}

/// Closes the open popup or screen. If none is open, asks whether to leave the game. A visible `BackKeyBinding` can
/// handle the key instead.
void BackButtonLogic::GoBack() {
    // If a message or question is open, the player must answer it first. So no `BackKeyBinding` gets the key.
    const bool mustAnswer = AppViewModel::ErrorAlerts()->OpenedPopupType() ||
                            AppViewModel::Alerts()->OpenedPopupType() || AppViewModel::ModalPopups()->OpenedPopupType();
    if (!mustAnswer && BackKeyBinding::HandleBackKey(AppViewModel::Popups()->OpenedPopupType())) return;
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

/// Calls the command of the binding that was shown last. Considers only bindings in the popup `popup` or, if it is
/// null, outside of all popups. Returns false if there is none.
bool BackKeyBinding::HandleBackKey(std::optional<PopupType> popup) {
    for (const auto binding : std::views::reverse(Shown)) {
        const auto ownPopup = binding->Node()->GetInParents<Popup>();
        const auto ownType = ownPopup ? std::optional(ownPopup->Type()) : std::nullopt;
        if (!binding->Binded() || ownType != popup) continue;
        binding->InvokeCommand();
        return true;
    }
    return false;
}

}
