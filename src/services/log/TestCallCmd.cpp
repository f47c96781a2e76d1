/*
 * Sends one GET request to a URL and turns either outcome into a LogTestResult. The URL is stored
 * with its query values hidden. A response without data gets the length -1, so it differs from an
 * empty body, whose length is 0.
 */
#include "services/log/TestCallCmd.h"

#include "base/Register.h"
#include "net/CommandAction.h"
#include "net/HttpWebRequestCmdStrategy.h"

namespace vantrel {

VANTREL_TYPE(LogTestResult, Object,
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
    auto strategy = std::make_unique<HttpWebRequestCmdStrategy>(*this);
    strategy->LogsFailures = false;  // a failure is the result of the test, and during a long outage there are many
    // Set the options of the strategy before this line, because the move leaves the local pointer
    // empty.
    SetStrategy(std::move(strategy));
    const auto request = New<HttpRequest>(url, "GET", "TestCall");
    request->HttpHeaders.Add("Cache-Control", "no-cache, no-store, must-revalidate");
    SetRequest(request);
    SetTimeout(5000);
}

}
