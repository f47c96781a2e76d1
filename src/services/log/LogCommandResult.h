#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class CommandAction;
class ExceptionRef;
class HttpRequest;
class HttpResponse;

/// Details about a failed request to the game server, for the client's log.
class LogCommandResult : public Object {
    VANTREL_OBJECT(LogCommandResult)
    /// The steps of the request up to the failure.
    List<Ref<CommandAction>> Actions;
    /// Each header is a text in the form "Name: value".
    List<String> ResponseHeaders;
    int64_t BytesRead = 0;
    String ExceptionType;
    String ExceptionMessage;
    String ExceptionStackTrace;
    String CommandServerMethod;
    int64_t RequestLength = 0;
    String Url;

    LogCommandResult() = default;
    LogCommandResult(const Ref<HttpRequest>& request, const Ref<HttpResponse>& response,
                     const List<Ref<CommandAction>>& actions, const ExceptionRef& e);
};

}
