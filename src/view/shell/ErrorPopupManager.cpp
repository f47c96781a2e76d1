#include "view/shell/ErrorPopupManager.h"

#include "core/AppModelOf.h"
#include "core/Guarded.h"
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
    AppViewModel::ErrorAlerts()->OpenSync(PopupType::ErrorPopup, state);
}

/// Tells the player that the client is too old for the server. The message opens again after the player has chosen
/// "Download", because the old client still can't continue.
static void OfferUpdate(const GlobalEventCmdError& error, const String& message, const Ref<FaultDto>& fault,
                        ErrorDialogResult otherButtons) {
    Show(error, message, fault, ErrorDialogResult::Download | otherButtons, [=](ErrorDialogResult result) {
        if (result != ErrorDialogResult::Download) return error.ResultProcessingAction.SafeInvoke(result);
        AppViewModel::AppView()->OpenUrl(BuildSettingsConfig::UpdateUrl());
        OfferUpdate(error, message, fault, otherButtons);
    });
}

/// Lets the player accept new terms of use. The fault contains them as JSON. Returns false if they can't be read.
static bool TryShowAgreements(const GlobalEventCmdError& error, const FaultDto& fault) {
    auto state = New<GlobalDataProtectionPopupState>();
    state->Callback = error.ResultProcessingAction;
    Guarded(Log, "The agreements can't be read",
            [&] { state->Agreements = JsonMain::FromJsonStr<List<UserAgreement>>(fault.Message); });
    if (!state->Agreements) return false;
    AppViewModel::Alerts()->Open(PopupType::GlobalDataProtectionPopup, state);
    return true;
}

/// Shows the player why a request has failed. Some errors need a special popup. `isInGame` is false during the login.
void ErrorPopupManager::OnCommandError(const String& tag, const Ref<FaultDto>& fault, const GlobalEventCmdError& error,
                                       bool isInGame) {
    auto message = error.Message->MainMessage;
    // If this build has no address for updates, show a normal error, because the player can't be sent to the new
    // version.
    const bool isOutdated = fault && fault->ErrorCode() == ErrorCode::Generic_InvalidClientVersion &&
                            !String::IsNullOrEmpty(BuildSettingsConfig::UpdateUrl());
    // During the game only an update helps. During the login, the player can also use the other buttons.
    if (isOutdated && isInGame) return OfferUpdate(error, message, fault, {});
    if (fault && fault->ErrorCode() == ErrorCode::UserAgreementIsNotAccepted) {
        if (TryShowAgreements(error, *fault)) return;
        // Show an unknown error instead, because the command waits for an answer.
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
    // If the game is outdated, offer an update. If the server can't be reached, `NativePopup` is true. Then use the
    // device's own dialog if there is one.
    if (isOutdated)
        OfferUpdate(error, message, fault, error.Buttons);
    else if (error.NativePopup && AppModelOf<NativeDialogsManager>::Impl()->HasMessageBoxes())
        AppViewModel::Dialogs()->OpenNativeMessageBox(
            Localizer::SafeLocalize("model-logic-errorManager-nativePopupCaption"), message, error.Buttons,
            error.ResultProcessingAction);
    else
        Show(error, message, fault, error.Buttons, error.ResultProcessingAction);
    ErrorOccured.Dispatch();
}

}
