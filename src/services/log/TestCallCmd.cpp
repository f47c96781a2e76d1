#include "services/log/TestCallCmd.h"

#include "base/Register.h"
#include "net/CommandAction.h"

namespace vantrel {

VANTREL_TYPE(LogTestResult, Object, nullptr,
    FIELD(ExceptionType, "e"),
    FIELD(ExceptionMessage, "s"),
    FIELD(ExceptionStackTrace, "k"),
    FIELD(IsAvailable, "b"),
    FIELD(ResponseLength, "l"),
    FIELD(Url, "i"))

LogTestResult::LogTestResult(const String& url, const HttpResponse& response, const ExceptionRef& e)
    : IsAvailable(!e),
      ResponseLength(response.HttpData.IsNull() ? -1 : response.HttpData.Size()),
      Url(HideQueryValues(url)) {
    CommandActionExtensions::AddFailure(*this, e);
}

TestCallCmd::TestCallCmd(const String& url) {
    const auto request = New<HttpRequest>(url, "GET", "TestCall");
    request->HttpHeaders.Add("Cache-Control", "no-cache, no-store, must-revalidate");
    SetRequest(request);
    SetTimeout(5000);
}

}
