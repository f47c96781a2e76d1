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
#include "viewmodel/popups/ErrorPopupContext.h"
#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

namespace vantrel {

static constinit Logger Log("ErrorPopupManager");

ErrorPopupManager::ErrorPopupManager() {
    _subscriber.Subscribe<GlobalEventGameCmdError>(
        "ErrorPopupManager.OnGameCommandError",
        [this](const GlobalEventGameCmdError& e) { OnCommandError(e.Tag(), e.FaultDto(), e, true); });
    _subscriber.Subscribe<GlobalEventHttpCmdError>(
        "ErrorPopupManager.OnAuthCommandError",
        [this](const GlobalEventHttpCmdError& e) { OnCommandError(e.Tag, e.FaultDto, e, false); });
}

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

void ErrorPopupManager::OnCommandError(const String& tag, const Ref<FaultDto>& fault, const GlobalEventCmdError& error,
                                       bool isOfGame) {
    auto message = error.Message->MainMessage;
    const auto update = BuildSettingsConfig::UpdateUrl();
    if (fault && fault->ErrorCode() == ErrorCode::Generic_InvalidClientVersion && !String::IsNullOrEmpty(update))
        return Show(error, message, fault,
                    ErrorDialogResult::Download | (isOfGame ? ErrorDialogResult{} : error.Buttons),
                    [=, this](ErrorDialogResult result) {
                        if (result != ErrorDialogResult::Download)
                            return error.ResultProcessingAction.SafeInvoke(result);
                        AppViewModel::AppView()->OpenUrl(update);
                        OnCommandError(tag, fault, error, isOfGame);  // it still can't go on
                    });
    if (fault && fault->ErrorCode() == ErrorCode::UserAgreementIsNotAccepted) {
        auto state = New<GlobalDataProtectionPopupState>();
        state->Callback = error.ResultProcessingAction;
        Guarded(Log, "The agreements can't be read",
                [&] { state->Agreements = JsonMain::FromJsonStr<List<UserAgreement>>(fault->Message); });
        if (state->Agreements) return AppViewModel::Alerts()->Open(PopupType::GlobalDataProtectionPopup, state);
        // Whoever waits for the answer gets one all the same.
        message = Localizer::SafeLocalize("model-logic-errorManager-unknown");
    }
    if (String::IsNullOrEmpty(message) && fault) message = fault->Message;
    if (String::IsNullOrEmpty(message)) message = Localizer::SafeLocalize("model-logic-errorManager-unknown");
    if (String::IsNullOrEmpty(message)) message = "Unknown error. Please, try again";
    Log.WarnFormat("{0}: {1}", tag, message);
    if (error.NativePopup && AppModelOf<NativeDialogsManager>::Impl()->HasMessageBoxes())
        AppViewModel::Dialogs()->OpenNativeMessageBox(
            Localizer::SafeLocalize("model-logic-errorManager-nativePopupCaption"), message, error.Buttons,
            error.ResultProcessingAction);
    else
        Show(error, message, fault, error.Buttons, error.ResultProcessingAction);
    ErrorOccured.Dispatch();
}

}
