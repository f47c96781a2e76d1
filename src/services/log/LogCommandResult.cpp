#include "services/log/LogCommandResult.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "net/CommandAction.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "services/game/GameRequest.h"

namespace vantrel {

VANTREL_TYPE(LogCommandResult, Object,
    FIELD(Actions, "a"),
    FIELD(ResponseHeaders, "r"),
    FIELD(BytesRead, "b"),
    FIELD(ExceptionType, "e"),
    FIELD(ExceptionMessage, "s"),
    FIELD(ExceptionStackTrace, "k"),
    FIELD(CommandServerMethod, "m"),
    FIELD(RequestLength, "l"),
    FIELD(Url, "i"))

/// Returns true if the header contains the agreement token or a cookie. These are secrets, so they must not be in the
/// log.
static bool IsSecret(const String& header) {
    return String::EqualsIgnoreCase(header, GameRequest::TokenKey) || String::EqualsIgnoreCase(header, "Set-Cookie");
}

/// Collects what the support needs to know about a failed request. Hides secret headers and the values of URL
/// parameters. All arguments can be null.
LogCommandResult::LogCommandResult(const Ref<HttpRequest>& request, const Ref<HttpResponse>& response,
                                   const List<Ref<CommandAction>>& actions, const ExceptionRef& e)
    : Actions(actions) {
    if (request) {
        CommandServerMethod = request->Tag;
        RequestLength = static_cast<int64_t>(request->HttpBody.ViewOrEmpty().size());
        Url = HideQueryValues(request->Url());
    }
    if (response) {
        BytesRead = response->BytesRead;
        if (const auto& headers = response->HttpHeaders.All(); headers.Count())
            ResponseHeaders = headers.Select([](const WebHeader& header) {
                return Format("{0}: {1}", header.Name,
                              IsSecret(header.Name) ? String("...")
                                                    : HideQueryValues(String::Join(", ", header.Values)));
            });
    }
    CommandActionExtensions::AddFailure(*this, e);  // copies the type and the message of the exception
}

}
