#include "services/errors/ErrorHandler.h"

#include "base/text/Format.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "services/text/Localizer.h"
#include "system/Files.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

using enum ErrorDialogResult;

Ref<CmdErrorMessage> ErrorHandler::MakeMessage(ErrorType type, const char* key, const char* captionKey) {
    auto message = New<CmdErrorMessage>();
    message->ErrorMessageType = type;
    message->MainMessage = Localizer::SafeLocalize(key);
    if (captionKey) message->Caption = Localizer::SafeLocalize(captionKey);
    return message;
}

String ErrorHandler::GetTag(ErrorSource source) { return Format("[{0}] ", source); }

String ErrorHandler::GetExceptionMessage(const FaultDto& fault) {
    auto innermost = fault.Exception;
    while (innermost && innermost->Inner()) innermost = innermost->Inner();
    return (fault.Code ? Format("LogicCode:{0}", fault.Code) : String("")) + (innermost ? innermost->Message() : "");
}

String ErrorHandler::GetReport(const FaultDto& fault, ErrorSource source) {
    return String::Concat({GetTag(source), GetExceptionMessage(fault), "\n", ErrorManager::GetUserInfo()});
}

ErrorDialogResult ErrorHandler::GetLoginButtons(ErrorSource source) noexcept {
    switch (source) {
    case ErrorSource::Bundles: return Support | Retry;
    case ErrorSource::Auth:
    case ErrorSource::SignIn: return Support | LogOut | Retry;
    default: return {};
    }
}

bool ServerErrorHandler::CanProcess(const FaultDto& fault) const {
    const auto* web = fault.Exception.As<WebException>();
    if (!web || !web->Response()) return false;
    const int32_t status = web->Response()->StatusCode;
    return status == 500 || status == 404 || status == 503;
}

/// Returns the message that the player sees if a server has answered with an HTTP error. The text depends on what the
/// player was doing.
Ref<CmdErrorMessage> ServerErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    const auto make = [&](const char* key, const char* captionKey = "model-logic-errorManager-httpError-caption") {
        auto message = MakeMessage(ErrorType::Server, key, captionKey);
        message->ExceptionMessage = GetReport(fault, source);
        return message;
    };
    switch (source) {
    case ErrorSource::Bundles:
        return make("model-logic-errorManager-requiredBundlesError",
                    "model-logic-errorManager-errorDuringSingIn-caption");
    case ErrorSource::Auth:
    case ErrorSource::SignIn: return make("model-logic-errorManager-httpError");
    case ErrorSource::AutoRefresh: return make("model-logic-errorManager-httpErrorDuringAutorefresh");
    default: return make("model-logic-errorManager-httpErrorDuringGameCommandExecution");
    }
}

ErrorDialogResult ServerErrorHandler::GetButtons(const FaultDto&, ErrorSource source, bool forceRelogin) const {
    if (forceRelogin) return Support | Relogin;
    if (const auto buttons = GetLoginButtons(source); buttons != ErrorDialogResult{}) return buttons;
    return source == ErrorSource::AutoRefresh ? Relogin : Relogin | Continue;
}

/// Returns the key of a text about a file error, or null if the fault wasn't caused by a file.
static const char* FindFileErrorKey(const FaultDto& fault) {
    for (auto e = fault.Exception; e; e = e->Inner()) {
        if (e.As<DiskFullException>()) return "model-logic-errorManager-diskFull";
        if (e.As<IOException>()) return "model-logic-errorManager-filesUnavailable";
    }
    return nullptr;
}

/// Returns the message for an error that no other handler knows. If a file error has stopped the login, for example
/// because the disk is full, the message says so.
Ref<CmdErrorMessage> UnknownErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    const auto make = [&](const char* key, const char* captionKey) {
        auto message = MakeMessage(ErrorType::Unknown, key, captionKey);
        message->ExceptionMessage = GetReport(fault, source);
        return message;
    };
    const char* fileErrorKey = FindFileErrorKey(fault);
    switch (source) {
    case ErrorSource::Bundles:
        return make(fileErrorKey ? fileErrorKey : "model-logic-errorManager-requiredBundlesError",
                    "model-logic-errorManager-errorDuringSingIn-caption");
    case ErrorSource::Auth:
    case ErrorSource::SignIn:
        return make(fileErrorKey ? fileErrorKey : "model-logic-errorManager-unexpectedError",
                    "model-logic-errorManager-unexpectedErrorDuringAuthenticationOrSingIn-caption");
    // The text is "You can't make purchases right now". There is no separate caption, so use the text twice.
    case ErrorSource::Billing: return make("forms-bank-purchasesNotAllowed", "forms-bank-purchasesNotAllowed");
    default:
        return make("model-logic-errorManager-unexpectedError",
                    "model-logic-errorManager-unexpectedErrorDuringGameCommandExecution-caption");
    }
}

ErrorDialogResult UnknownErrorHandler::GetButtons(const FaultDto&, ErrorSource source, bool forceRelogin) const {
    if (forceRelogin) return Support | Relogin;
    if (const auto buttons = GetLoginButtons(source); buttons != ErrorDialogResult{}) return buttons;
    return source == ErrorSource::Billing ? Support | Continue : Support | Relogin | Continue;
}

}
