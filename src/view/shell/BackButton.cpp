#include "view/shell/BackButton.h"

#include "base/Register.h"
#include "engine/application/EngineApplication.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/InputField.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BackButtonLogic, Component, "Assets.Core.Views.EngineUI.BackButtonLogic",
    FIELD(CanLeave), FIELD(Questions))

void BackButtonLogic::EachFrame() {
    if (!Input::WentDown(InputKey::Back) && !Input::WentDown(InputKey::Menu)) return;
    // Who is typing loses nothing: the key ends that first, as with a keyboard on the screen.
    const auto selected = Pointers::Selected();
    const auto field = selected ? selected->Get<InputField>() : nullptr;
    if (field && field->IsFocused()) return field->Deactivate();
    GoBack();
}

void BackButtonLogic::GoBack() {
    if (!AppViewModel::CloseOpenedPopupOnBackClick(Questions) && CanLeave) AskToLeave();
}

void BackButtonLogic::AskToLeave() {
    AppViewModel::Dialogs()->OpenMessageBox(
        Warning(Localizer::SafeLocalize("popup-exitGameConfirmation"), &EngineApplication::Quit));
}

}
