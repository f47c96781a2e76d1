#include "services/log/LogCommandResult.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "services/log/CommandAction.h"

namespace vantrel {

VANTREL_TYPE(LogCommandResult, Object, nullptr,
    FIELD(Actions, "a"),
    FIELD(ResponseHeaders, "r"),
    FIELD(BytesRead, "b"),
    FIELD(ExceptionType, "e"),
    FIELD(ExceptionMessage, "s"),
    FIELD(ExceptionStackTrace, "k"),
    FIELD(CommandServerMethod, "m"),
    FIELD(RequestLength, "l"),
    FIELD(Url, "i"))

LogCommandResult::LogCommandResult(const Ref<HttpRequest>& request, const Ref<HttpResponse>& response,
                                   const List<Ref<CommandAction>>& actions, const ExceptionRef& e)
    : Actions(actions) {
    if (request) {
        CommandServerMethod = request->Tag;
        RequestLength = static_cast<int64_t>(request->HttpBody.ViewOrEmpty().size());
        Url = request->Url();
    }
    if (response) {
        BytesRead = response->BytesRead;
        if (const auto& headers = response->HttpHeaders.All(); headers.Count())
            ResponseHeaders = headers.Select([](const WebHeader& header) {
                return Format("{0}: {1}", header.Name, String::Join(", ", header.Values));
            });
    }
    if (e) {
        ExceptionType = e->TypeName();
        ExceptionMessage = e->Message();
        if (CommandActionExtensions::IsStackTraceEnabled()) ExceptionStackTrace = e->StackText();
    }
}

}
