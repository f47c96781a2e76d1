#include "screens/scene/NativeInputHandler.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "model/market/SessionChestWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/actionpanel/ActionPanelView.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "view/shell/Form.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(NativeInputHandler, BackButtonLogic, FIELD(ActionPanel))

/// Returns the popups that the back key must not close, because the player has to choose one of their buttons.
static List<PopupType> GetDoNotClosePopups() {
    // The account service waits for an answer to these popups, so the back key mustn't close them.
    auto popups = List<PopupType>{PopupType::AuthQuestionPopup, PopupType::AccountSelectionPopup};
    // The back key mustn't close the popup with the session's chest until the player has taken the reward.
    if (AppModel::IsActive() && AppModel::ReadUser().SessionChest().AvailableChestReward())
        popups.Add(PopupType::SessionChestLoyaltyPopup);
    return popups;
}

/// Returns the type of the popup that covers all others, or nothing if no popup is open.
static std::optional<PopupType> GetTopPopup() {
    for (const auto& layer : {AppViewModel::ErrorAlerts(), AppViewModel::Alerts(), AppViewModel::ModalPopups(),
                              AppViewModel::Popups()})
        if (const auto popup = layer->OpenedPopupType()) return popup;
    return std::nullopt;
}

/// Lets the player use a keyboard instead of the on-screen keypad for the map's coordinates.
void NativeInputHandler::EachFrame() {
    BackButtonLogic::EachFrame();
    const auto scene = Service<MainSceneManager>();
    if (!scene->IsInitialized() || !scene->Context()->MapActive() || GetTopPopup() ||
        AppViewModel::Forms()->FormsChainOpened())
        return;
    auto& keypad = *scene->Context()->GlobalMap->MapPosInput;
    if (!keypad.IsShowMapPosInput) return;
    // The Enter key confirms the coordinates. But if a button is selected, Enter presses this button instead. Deselect
    // the button, so that the next press of Enter confirms the coordinates.
    const bool isEnterTaken = static_cast<bool>(Pointers::Selected());
    if (isEnterTaken) Pointers::Select(nullptr);
    for (const char typed : Input::Typed().ViewOrEmpty()) {
        if (typed >= '0' && typed <= '9') keypad.OnDigit(typed - '0');
        if (typed == '-') keypad.OnClickMinus();
    }
    if (Input::WentDown(InputKey::Backspace)) keypad.OnClickBackspace();
    constexpr int32_t InputFields = 3;  // two coordinates and the number of a tower
    if (Input::WentDown(InputKey::Tab)) keypad.OnSelect((keypad.SelectedInput + 1) % InputFields);
    if (!isEnterTaken && Input::WentDown(InputKey::Enter)) keypad.OnApply();
}

/// Switches from the map or the future city to the base. From the map of towers, first switches to the ordinary map.
/// Returns false if the player is already in the base.
static bool ReturnToBase() {
    const auto scene = Service<MainSceneManager>();
    if (!scene->IsInitialized() || scene->Context()->MainSectorActive()) return false;
    const bool isTowersMap = scene->Context()->MapActive() && scene->Context()->GlobalMap->IsTowersMode();
    if (isTowersMap)
        scene->SwitchMap();
    else
        scene->OpenSector();
    return true;
}

/// Handles the back key. Closes the topmost popup or screen. If none is open, switches from the map or the future city
/// to the base. In the base, asks the player whether to leave the game.
void NativeInputHandler::GoBack() {
    // While the player has to wait, the screen is covered. Only error messages are above the cover.
    if (AppViewModel::WaitingView()->Active && !AppViewModel::ErrorAlerts()->OpenedPopupType()) return;
    // In a tutorial, an assistant explains the game. While she blocks the screen, the back key presses the button of
    // her popup. Questions and error messages cover the assistant, so they get the key first.
    const auto assistant = WizardManager::Instance();
    if (!IsQuestionOpen() && assistant && assistant->Popup().TakeBackKey()) return;
    const auto popup = GetTopPopup();
    // Close the action panel only if no popup or screen covers it.
    if (!popup && !AppViewModel::Forms()->FormsChainOpened() && ActionPanel->IsOpened())
        return ActionPanel->ClosePanel();
    if (BackKeyBinding::HandleBackKey(popup)) return;  // closes, for example, an open list
    if (AppViewModel::CloseOpenedPopupOnBackClick(GetDoNotClosePopups())) return;
    const auto forms = AppViewModel::Forms();
    if (forms->FormsChainOpened()) {
        // Call the screen's own function for going back, because the screen may have to finish something first.
        const auto form = forms->CurrentForm().As<Form>();
        const auto screen = form ? form->Context().As<FormContextBase>() : nullptr;
        return screen ? screen->OnBackClick() : forms->OpenPrevious();
    }
    if (!ReturnToBase()) AskToLeave();
}

}
