#include "core/AppModel.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "services/errors/ErrorHandler.h"
#include "services/text/Localizer.h"
#include "services/text/StringResourcesManager.h"

namespace vantrel {

using enum ErrorDialogResult;

bool LogicErrorHandler::CanProcess(const FaultDto& fault) const {
    return AppModel::StringResources().FindErrorKey(fault.Code) != nullptr;
}

/// Returns the text for an error code, or an empty text if the code has none. The code -1000 has two meanings.
/// Normally, it means that a purchase has failed (`InAppPurchaseError`). The authentication service (`Auth`) uses it
/// for invalid parameters, so its text is then that of `InvalidAuthParametersEngine`.
static String TextOf(int32_t code, ErrorSource source) {
    const auto& resources = AppModel::StringResources();
    const String* key = nullptr;
    if (source == ErrorSource::Auth && static_cast<ErrorCode>(code) == ErrorCode::InAppPurchaseError)
        key = resources.FindErrorKey(static_cast<int32_t>(ErrorCode::InvalidAuthParametersEngine));
    if (!key) key = resources.FindErrorKey(code);
    return key ? Localizer::SafeLocalize(*key) : String("");
}

/// Returns the message for a request that the server has refused. Normally, this is the text for the error code. During
/// the login (`Auth` and `SignIn`), the message first says that the login has failed. If the client couldn't get its
/// content bundles (`Bundles`), the message is the same for all error codes.
Ref<CmdErrorMessage> LogicErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    const auto text = TextOf(fault.Code, source);
    Ref<CmdErrorMessage> message;
    switch (source) {
    case ErrorSource::Bundles:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-requiredBundlesError",
                              "model-logic-errorManager-errorDuringSingIn-caption");
        break;
    case ErrorSource::SignIn:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-logicErrorDuringSingIn",
                              "model-logic-errorManager-errorDuringSingIn-caption");
        message->MainMessage = message->MainMessage + "\n" + text;
        break;
    case ErrorSource::Auth:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-logicErrorDuringAuthentication",
                              "model-logic-errorManager-errorDuringAuthentication-caption");
        message->MainMessage = message->MainMessage + "\n" + text;
        break;
    default:
        message = New<CmdErrorMessage>();
        message->ErrorMessageType = ErrorType::Logic;
        message->MainMessage = text;
    }
    if (const auto complete = FindHook<CompleteErrorMessage>()) complete(*message, fault.ErrorCode());
    message->ExceptionMessage = String::Concat({GetTag(source), "\n", ErrorManager::GetUserInfo()});
    return message;
}

ErrorDialogResult LogicErrorHandler::GetButtons(const FaultDto&, ErrorSource source, bool forceRelogin) const {
    if (forceRelogin) return Support | Relogin;
    const auto buttons = GetLoginButtons(source);
    return buttons != ErrorDialogResult{} ? buttons : Continue;
}

}
