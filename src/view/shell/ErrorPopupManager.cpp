#include "view/shell/ErrorPopupManager.h"

#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "json/JsonMain.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "platform/dialogs/NativeDialogsManager.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/game/BaseGameCmd.h"
#include "services/text/Localizer.h"
#include "session/login/SignInCommands.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/popups/ErrorPopupContext.h"
#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

namespace vantrel {

static constinit Logger Log("ErrorPopupManager");

ErrorPopupManager::ErrorPopupManager() {
    _subscriber.Subscribe<GlobalEventGameCmdError>(
        "ErrorPopupManager.OnGameCommandError",
        [this](const GlobalEventGameCmdError& e) { OnCommandError(e.Tag(), e.FaultDto(), e, /*isInGame=*/true); });
    _subscriber.Subscribe<GlobalEventHttpCmdError>(
        "ErrorPopupManager.OnAuthCommandError",
        [this](const GlobalEventHttpCmdError& e) { OnCommandError(e.Tag, e.FaultDto, e, /*isInGame=*/false); });
}

/// Opens the popup with the message and the buttons.
static void Show(const GlobalEventCmdError& error, const String& message, const Ref<FaultDto>& fault,
                 ErrorDialogResult buttons, Action<ErrorDialogResult> onResult) {
    auto state = New<ErrorPopupContextState>();
    state->Message = message;
    state->ErrorData = error.Message->ExceptionMessage;
    state->Caption = error.Message->Caption;
    state->ErrorMessageType = error.Message->ErrorMessageType;
    state->Buttons = buttons;
    state->OnDialogResult = std::move(onResult);
    state->TimeoutMs = error.TimeoutMs;
    state->FaultDto = fault;
    AppViewModel::ErrorAlerts()->OpenSync(state);
}

/// Tells the player that the client is too old for the server. "Download" opens the page with the new version. The
/// popup then opens again, because the old client still can't continue.
static void OfferUpdate(const GlobalEventCmdError& error, const String& message, const Ref<FaultDto>& fault,
                        ErrorDialogResult otherButtons) {
    Show(error, message, fault, ErrorDialogResult::Download | otherButtons, [=](ErrorDialogResult result) {
        if (result != ErrorDialogResult::Download) return error.ResultProcessingAction.SafeInvoke(result);
        AppViewModel::AppView()->OpenUrl(BuildSettingsConfig::UpdateUrl());
        OfferUpdate(error, message, fault, otherButtons);
    });
}

/// Opens a popup that asks the player to accept the new terms of use. The server refuses all commands until then. The
/// message of its fault contains the ids of the terms as a JSON list, such as "[1, 2]". If this list can't be read,
/// opens nothing and returns false.
static bool TryShowAgreements(const GlobalEventCmdError& error, const FaultDto& fault) {
    auto state = New<GlobalDataProtectionPopupState>();
    state->Callback = error.ResultProcessingAction;
    Guarded(Log, "The agreements can't be read",
            [&] { state->Agreements = JsonMain::FromJsonStr<List<UserAgreement>>(fault.Message); });
    if (!state->Agreements) return false;
    AppViewModel::Alerts()->Open(state);
    return true;
}

/// Shows the player why a request has failed. `isInGame` is true for commands of the running game. It is false for the
/// login and for other services.
void ErrorPopupManager::OnCommandError(const String& tag, const Ref<FaultDto>& fault, const GlobalEventCmdError& error,
                                       bool isInGame) {
    auto message = error.Message->MainMessage;
    // The server refuses a client that is too old. Offer an update only if this build knows the address of the new
    // version. Otherwise, show a normal error.
    const bool canOfferUpdate = fault && fault->ErrorCode() == ErrorCode::Generic_InvalidClientVersion &&
                                !String::IsNullOrEmpty(BuildSettingsConfig::UpdateUrl());
    // An outdated client can't continue the game, so the popup has only the button "Download". During the login, the
    // player can also try again or use another account. So the popup then also has the buttons in `error.Buttons` (see
    // below).
    if (canOfferUpdate && isInGame) return OfferUpdate(error, message, fault, {});
    if (fault && fault->ErrorCode() == ErrorCode::UserAgreementIsNotAccepted) {
        if (TryShowAgreements(error, *fault)) return;
        // The new terms of use can't be shown, so show an unknown error instead. Without any popup, a login would wait
        // forever, because it continues only after the player has pressed a button.
        message = Localizer::SafeLocalize("model-logic-errorManager-unknown");
    }
    if (String::IsNullOrEmpty(message) && fault) message = fault->Message;
    if (String::IsNullOrEmpty(message)) message = Localizer::SafeLocalize("model-logic-errorManager-unknown");
    // If the translation is also empty, use an English text.
    if (String::IsNullOrEmpty(message)) message = "Unknown error. Please, try again";
    if (fault)
        Log.WarnFormat("{0}: {1}\nFaultDto - {2}", tag, message, fault->ToString());
    else
        Log.WarnFormat("{0}: {1}", tag, message);
    // A lost connection makes several commands fail, but one message is enough. The login always gets its own message,
    // because it waits for the player's answer.
    const bool isRepeated = isInGame && error.Message->ErrorMessageType == ErrorType::Connection &&
                            message == _openMessage && AppViewModel::ErrorAlerts()->IsOpened(PopupType::ErrorPopup);
    if (isRepeated) return;
    // `NativePopup` is true if the device is offline. Then use a message box of the device's system instead of the
    // game's popup, if the system has message boxes.
    if (canOfferUpdate)
        OfferUpdate(error, message, fault, error.Buttons);
    else if (error.NativePopup && Service<NativeDialogsManager>()->HasMessageBoxes())
        AppViewModel::Dialogs()->OpenNativeMessageBox(
            Localizer::SafeLocalize("model-logic-errorManager-nativePopupCaption"), message, error.Buttons,
            error.ResultProcessingAction);
    else {
        _openMessage = message;
        Show(error, message, fault, error.Buttons,
             [this, answer = error.ResultProcessingAction](ErrorDialogResult result) {
                 _openMessage = "";
                 answer.SafeInvoke(result);
             });
    }
    ErrorOccurred.Dispatch();
}

}
