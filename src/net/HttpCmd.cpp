/*
 * Forwards the public functions of a command to its strategy, which stores the request, response,
 * timeout and state. The strategy in turn calls the command's `On` functions. Set the request and
 * the options first, then call Execute().
 */
#include "net/HttpCmd.h"

#include "net/HttpFailover.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "net/HttpWebRequestCmdStrategy.h"

namespace vantrel {

// The strategy may only store the reference here, because the derived part of the command isn't
// constructed yet.
HttpCmd::HttpCmd() : _httpCmdStrategy(std::make_unique<HttpWebRequestCmdStrategy>(*this)) {}
HttpCmd::~HttpCmd() = default;
void HttpCmd::SetStrategy(std::unique_ptr<HttpCmdStrategy> strategy) noexcept {
    _httpCmdStrategy = std::move(strategy);
}

void HttpCmd::Execute() {
    // Keeps the command and its strategy alive until Execute() returns, even if a callback drops
    // the last other reference.
    const Ref held(this);
    _httpCmdStrategy->Execute();
}
void HttpCmd::Abort() { _httpCmdStrategy->Abort(); }
// Returns null without a request, unlike Tag() of the strategy, which returns "".
String HttpCmd::Tag() const { return Request() ? Request()->Tag : nullptr; }

const Ref<HttpRequest>& HttpCmd::Request() const noexcept { return _httpCmdStrategy->Request(); }
const Ref<HttpResponse>& HttpCmd::Response() const noexcept { return _httpCmdStrategy->Response; }
void HttpCmd::SetRequest(Ref<HttpRequest> request) { _httpCmdStrategy->SetRequest(std::move(request)); }

// This and the next two functions each test for one state, so at most one is true. Before
// Execute() all are false.
bool HttpCmd::IsStartedAndNotAborted() const noexcept { return _httpCmdStrategy->State() == HttpCmdState::Executing; }
bool HttpCmd::ExplicitlyAborted() const noexcept { return _httpCmdStrategy->State() == HttpCmdState::Aborted; }
bool HttpCmd::ExplicitlyAbortedWithRetry() const noexcept {
    return _httpCmdStrategy->State() == HttpCmdState::AbortedForRetry;
}

List<Ref<CommandAction>> HttpCmd::Actions() const { return _httpCmdStrategy->Actions(); }
void HttpCmd::SetUseHttpCache(bool use) noexcept { _httpCmdStrategy->UseHttpCache = use; }
int32_t HttpCmd::Timeout() const noexcept { return _httpCmdStrategy->Timeout; }
void HttpCmd::SetTimeout(int32_t milliseconds) noexcept { _httpCmdStrategy->Timeout = milliseconds; }
// This can replace the timeout, so a SetTimeout() call that must win has to come later.
void HttpCmd::SetFailover(Ref<IHttpFailover> failover) { _httpCmdStrategy->SetFailover(std::move(failover)); }

String HttpCmd::AddressToUrl(const String& address, bool isProtected) {
    // The address is inserted unchanged, so it must not contain a scheme or end with a slash.
    return String::Concat({isProtected ? "https://" : "http://", address, "/segment.ashx"});
}

}
