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

/// Returns the text for an error code. The authentication service uses the number of `InAppPurchaseError` for invalid
/// parameters, so its errors get another text for this number.
static String TextOf(int32_t code, ErrorSource source) {
    const auto& resources = AppModel::StringResources();
    const String* key = nullptr;
    if (source == ErrorSource::Auth && static_cast<ErrorCode>(code) == ErrorCode::InAppPurchaseError)
        key = resources.FindErrorKey(static_cast<int32_t>(ErrorCode::InvalidAuthParametersEngine));
    if (!key) key = resources.FindErrorKey(code);
    return key ? Localizer::SafeLocalize(*key) : String("");
}

/// Returns the message for a refusal of the server. During the login, the message first says that the login has failed,
/// and then gives the reason. If required files can't be loaded, the message gives no reason.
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
    // Inserts the number of units into messages about the limit of units on the map. Small programs, such as some
    // tests, don't contain this function.
    if (InsertMovingLimit) InsertMovingLimit(*message, fault.ErrorCode());
    message->ExceptionMessage = String::Concat({GetTag(source), "\n", ErrorManager::GetUserInfo()});
    return message;
}

ErrorDialogResult LogicErrorHandler::GetButtons(const FaultDto&, ErrorSource source, bool forceRelogin) const {
    if (forceRelogin) return Support | Relogin;
    const auto buttons = GetLoginButtons(source);
    return buttons != ErrorDialogResult{} ? buttons : Continue;
}

}
