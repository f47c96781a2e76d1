#include "screens/scene/NativeInputHandler.h"

#include "base/Register.h"
#include "core/AppModel.h"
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
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(NativeInputHandler, BackButtonLogic, "Assets.Mobile.View.MainScene.NativeInputHandler",
    FIELD(ActionPanel))

/// Popups that only their own buttons close.
static List<PopupType> GetDoNotClosePopups() {
    // The account service waits for an answer to these popups.
    auto popups = List<PopupType>{PopupType::AuthQuestionPopup, PopupType::AccountSelectionPopup};
    if (AppModel::IsActive() && AppModel::ReadUserOrUseCurrent().SessionChest().AvailableChestReward())
        popups.Add(PopupType::SessionChestLoyaltyPopup);
    return popups;
}

static std::optional<PopupType> GetTopPopup() {
    for (const auto& layer : {AppViewModel::ErrorAlerts(), AppViewModel::Alerts(), AppViewModel::ModalPopups(),
                              AppViewModel::Popups()})
        if (const auto popup = layer->OpenedPopupType()) return popup;
    return std::nullopt;
}

/// Lets the player type coordinates on the map with a keyboard.
void NativeInputHandler::EachFrame() {
    BackButtonLogic::EachFrame();
    const auto scene = AppViewModelOf<MainSceneManager>::Impl();
    if (!scene->IsInitialized() || !scene->Context()->MapActive() || GetTopPopup() ||
        AppViewModel::Forms()->FormsChainOpened())
        return;
    auto& keys = *scene->Context()->GlobalMap->MapPosInput;
    if (!keys.IsShowMapPosInput) return;
    // Enter is for them, not for the button that was tapped last. That one has had it already in this frame.
    const bool isTaken = static_cast<bool>(Pointers::Selected());
    if (isTaken) Pointers::Select(nullptr);
    for (const char typed : Input::Typed().ViewOrEmpty()) {
        if (typed >= '0' && typed <= '9') keys.OnDigit(typed - '0');
        if (typed == '-') keys.OnClickMinus();
    }
    if (Input::WentDown(InputKey::Backspace)) keys.OnClickBackspace();
    if (Input::WentDown(InputKey::Tab)) keys.OnSelect((keys.SelectedInput + 1) % 3);
    if (!isTaken && Input::WentDown(InputKey::Enter)) keys.OnApply();
}

/// Handles the back key: closes what is on top, or asks whether to leave the game if nothing is open.
void NativeInputHandler::GoBack() {
    if (AppViewModel::WaitingView()->Active) return;
    // The tutorial's assistant handles the key before everything except questions.
    const auto assistant = WizardManager::Instance();
    const bool isAsked = AppViewModel::ErrorAlerts()->OpenedPopupType() || AppViewModel::Alerts()->OpenedPopupType() ||
                         AppViewModel::ModalPopups()->OpenedPopupType();
    if (!isAsked && assistant && assistant->Popup().TakeBackKey()) return;
    const auto popup = GetTopPopup();
    // Screens and popups are above the panel, but the map's tools are below it.
    if (!popup && !AppViewModel::Forms()->FormsChainOpened() && ActionPanel->IsOpened())
        return ActionPanel->ClosePanel();
    if (BackKeyBinding::HandleBackKey(popup)) return;
    if (AppViewModel::CloseOpenedPopupOnBackClick(GetDoNotClosePopups())) return;
    const auto forms = AppViewModel::Forms();
    if (forms->FormsChainOpened()) {
        // Call the screen's own function for going back, because it may have something to finish first.
        const auto form = forms->CurrentForm().As<Form>();
        const auto screen = form ? form->Context().As<FormContextBase>() : nullptr;
        return screen ? screen->OnBackClick() : forms->OpenPrevious();
    }
    const auto scene = AppViewModelOf<MainSceneManager>::Impl();
    if (scene->IsInitialized() && !scene->Context()->MainSectorActive())
        return scene->Context()->MapActive() && scene->Context()->GlobalMap->IsTowersMode() ? scene->SwitchMap()
                                                                                            : scene->OpenSector();
    AskToLeave();
}

}
