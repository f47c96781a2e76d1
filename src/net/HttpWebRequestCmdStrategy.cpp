#include "net/HttpWebRequestCmdStrategy.h"

#include "base/Number.h"
#include "base/text/Url.h"
#include "core/LogManager.h"
#include "net/ClientLogicException.h"
#include "net/CommandAction.h"
#include "net/ConnectionError.h"
#include "net/ErrorCode.h"
#include "net/HttpCache.h"
#include "net/HttpCmd.h"
#include "net/HttpFailover.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "net/StreamUtils.h"
#include "system/Clock.h"
#include "system/Compression.h"
#include "system/PoolTimer.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

static constinit Logger Log("HttpWebRequestCmdStrategy");

HttpWebRequestCmdStrategy::HttpWebRequestCmdStrategy(HttpCmd& cmd) : HttpCmdStrategy(cmd) {}
HttpWebRequestCmdStrategy::~HttpWebRequestCmdStrategy() = default;

/// Starts the first attempt to send the request, on a pool thread. Some commands find out at their start that they
/// already have their result. Then no request is sent, and the command ends successfully.
void HttpWebRequestCmdStrategy::Start() {
    Trace(CommandActionType::Start);
    _startTime = System::Clock().Elapsed();
    try {
        RenewResponse();
        const bool isDone = OnHttpStarting();
        if (!isDone) {
            System::Threads().Run([this, held = Ref<HttpCmd>(&_cmd)] { Send(); });
            return;
        }
        Log.InfoFormat("{0}: OK ({1}, {2}ms) - on starting ({3})", Tag(), _request->HttpMethod, ElapsedMilliseconds(),
                       HideQueryValues(_request->Url()));
        OnHttpOk(/*fromCommandCache=*/true);
    } catch (...) {
        return HandleException(ExceptionRef::Current());
    }
    Finish();
}

/// Sends the request, or takes its response from the cache.
void HttpWebRequestCmdStrategy::Send() noexcept {
    Trace(CommandActionType::BeginGetRequestStream);
    Ref<WebRequest> request;
    try {
        if (UseHttpCache && TryAnswerFromCache()) return Finish();
        request = BuildRequest();
        Begin(request);
    } catch (...) {
        return HandleException(ExceptionRef::Current());
    }
    System::Web().SendHere(request);  // may return before or after the response has arrived
}

/// Ends the request successfully if its response is in the cache. Otherwise returns false.
bool HttpWebRequestCmdStrategy::TryAnswerFromCache() {
    const auto item = HttpCache::Get(_request->Url());
    if (!item->SavedToFile()) return false;
    item->Read(*Response);
    Log.InfoFormat("{0}: OK ({1}, {2}ms) - from HTTP cache ({3})", Tag(), _request->HttpMethod, ElapsedMilliseconds(),
                   HideQueryValues(_request->Url()));
    // The argument is true only if there is no response to parse. The response from the HTTP cache must still be
    // parsed.
    OnHttpOk(/*fromCommandCache=*/false);
    return true;
}

/// Creates the request of one attempt. If the request may be repeated, it has an id. With this id, the server
/// recognises a repeated request and sends the first result again.
Ref<WebRequest> HttpWebRequestCmdStrategy::BuildRequest() {
    auto request = _request->BuildWebRequest();
    auto& headers = request->Headers;
    headers.Set("Content-Type", _request->ContentType());
    headers.Set("Accept", "*/*");
    headers.Set("Accept-Encoding", "gzip");
    if (_retryNumber)
        headers.Set("retry-number", ToString(_retryNumber));
    else if (_failover->Retries() > 0)
        _requestId = _failover->GetNextRequestId();  // the first attempt creates the id for all attempts
    if (!_requestId.IsNull()) headers.Set("request-id", _requestId);
    _isSent = false;
    request->OnSending = [this] {  // `this` is still valid, because the `held` of `OnFinished` keeps the command alive
        _isSent = true;
        Trace(CommandActionType::EndGetRequestStream);
        if (_retryNumber) _failover->OnRetrySent();
    };
    request->OnFinished = [this, held = Ref<HttpCmd>(&_cmd), sent = request.Get()](
                              const auto& answer, const auto& failure) { End(*sent, answer, failure); };
    return request;
}

void HttpWebRequestCmdStrategy::Begin(const Ref<WebRequest>& request) {
    // The command owns the timer. So the timer only has a weak reference to the command. Otherwise they would keep each
    // other alive. `sent` tells HandleTimeout() for which attempt the timer was started.
    auto timer = New<PoolTimer>([this, cmd = Weak<HttpCmd>(&_cmd), sent = request.Get()] {
        if (const auto held = cmd.Lock()) HandleTimeout(sent);
    });
    const std::lock_guard lock(_mutex);
    if (_state == HttpCmdState::Aborted)
        throw WebException("Expilicitly aborted", WebExceptionStatus::RequestCancelled);
    timer->Change(Timeout);
    _webRequest = request;
    _timer = std::move(timer);
}

/// Aborts the running request and prevents further attempts. The command then ends with an error. Does nothing if the
/// command isn't running.
void HttpWebRequestCmdStrategy::Abort() {
    Trace(CommandActionType::Abort);
    Ref<WebRequest> request;
    {  // Release the lock before the request is aborted, because End() needs it.
        const std::lock_guard lock(_mutex);
        // The command can also be aborted between a timeout and the next attempt. Then the next attempt doesn't start.
        if (_state != HttpCmdState::Executing && _state != HttpCmdState::AbortedForRetry) return;
        _state = HttpCmdState::Aborted;
        request = _webRequest;
        const bool isPause = _timer && !_webRequest;
        if (isPause) _timer->Change(0);  // ends the pause. Begin() then ends the command.
    }
    if (request) System::Web().Abort(request);
}

/// Aborts an attempt that takes too long. Another attempt may follow. `sent` is the request for which the timer was
/// started.
void HttpWebRequestCmdStrategy::HandleTimeout(const WebRequest* sent) noexcept {
    Ref<WebRequest> request;
    {  // Release the lock before the request is aborted, because End() needs it.
        const std::lock_guard lock(_mutex);
        // This function may be called late, when the attempt has already ended or the next one is running.
        if (_webRequest.Get() != sent || _state != HttpCmdState::Executing) return;
        _state = HttpCmdState::AbortedForRetry;
        request = _webRequest;
    }
    Trace(CommandActionType::HandleTimeout);
    Trace(CommandActionType::Abort);
    if (_retryNumber == 0) {  // count a command only once, even if its retries time out too
        _failover->OnTimeout();
        if (request->BytesReceived > 0) _failover->OnTimeoutOnRead();
    }
    if (LogsFailures) Log.WarnFormat("{0}: TIMEOUT ({1}ms, {2})", Tag(), ElapsedMilliseconds(), _request->HttpMethod);
    System::Web().Abort(request);
}

/// Called when an attempt has ended. `failure` is null if the server has answered.
void HttpWebRequestCmdStrategy::End(const WebRequest& request, const Ref<WebResponse>& answer,
                                    const ExceptionRef& failure) noexcept {
    {
        // Destroy the request and the timer only after unlocking, because their destructors may call code that needs
        // the lock too. Variables are destroyed in reverse order, so these two must be declared before `lock`.
        Ref<WebRequest> ended;
        Ref<PoolTimer> timer;
        const std::lock_guard lock(_mutex);
        ended.Swap(_webRequest);
        timer.Swap(_timer);  // this also stops the timeout
    }
    _bytesRead = request.BytesReceived;
    // Record for the log service which step has ended. This is normally the receiving of the response. If the
    // connection couldn't be opened, it is the sending of the request.
    Trace(_isSent ? CommandActionType::EndGetResponse : CommandActionType::EndGetRequestStream);
    if (failure) return HandleException(failure);
    try {
        TakeAnswer(*answer);
    } catch (...) {
        return HandleException(ExceptionRef::Current());
    }
    // This was a repeated request. If the server has already executed it in an earlier attempt, it has sent the stored
    // response of that attempt. The client can't recognize this, so the statistics count each response to a repeated
    // request as restored.
    if (_retryNumber && _state == HttpCmdState::Executing) {
        Log.WarnFormat("{0}: Result was restored from cache. RequestId: {1}", Tag(), _requestId);
        _failover->OnRequestResultRestored();
    }
    Finish();
}

/// Unpacks the response, stores it in the cache if the command uses one, and passes it to the command. The server can
/// also report success with a status other than 200, such as 204 (no content). Then the body is ignored. This function
/// isn't called for errors such as 404.
void HttpWebRequestCmdStrategy::TakeAnswer(const WebResponse& answer) {
    String data, contentType, encoding;
    constexpr int32_t HttpOk = 200;
    const bool isOk = answer.StatusCode == HttpOk;
    if (isOk) {
        _responseHeaders = answer.Headers;
        contentType = answer.Headers.Get("Content-Type");
        encoding = answer.Headers.Get("Content-Encoding");
        const bool isPacked = StreamUtils::GetEncodingType(encoding) == StreamEncodingType::GZip;
        data = isPacked && !answer.Body.empty() ? Unpack(answer.Body) : answer.Body;
    }
    Response->InitHttpOnOk(answer.StatusCode, contentType, nullptr, data, isOk ? &answer.Headers : nullptr);
    if (UseHttpCache && isOk) {
        const auto item = HttpCache::Get(_request->Url());
        item->Write(*Response);
        Response->HttpCacheItem = item;
    }
    Log.InfoFormat("{0}: OK ({1}) - {2}ms, {3:0.##}KB ({4:0.##}KB as {5}{6})", Tag(), _request->HttpMethod,
                   ElapsedMilliseconds(), static_cast<double>(answer.ContentLength) / 1024,
                   static_cast<double>(data.ViewOrEmpty().size()) / 1024,
                   String::IsNullOrEmpty(encoding) ? encoding : encoding + " + ", contentType);
    OnHttpOk(/*fromCommandCache=*/false);
}

/// Starts the next attempt after a connection error, if the rules for retries allow it. Otherwise ends the command with
/// an error.
void HttpWebRequestCmdStrategy::HandleException(ExceptionRef e) noexcept {
    Trace(CommandActionType::Exception);
    try {
        e = WrapException(e);
        LogException(e);
        const bool hasTimedOut = _state == HttpCmdState::AbortedForRetry;
        if (TryPrepareRetry(e)) return hasTimedOut ? Send() : SendAfterPause();
        // The server has executed an earlier attempt, but no longer has its result. Count this for the statistics.
        if (const auto* logic = e.As<ClientLogicException>(); logic && logic->Code == ErrorCode::NoResponseInCache)
            _failover->OnRequestResultNotFound();
        if (Response) Response->InitHttpOnError(e, _responseHeaders ? &*_responseHeaders : nullptr, _bytesRead);
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: DOUBLE EXCEPTION", Tag());
    }
    OnHttpError(e);
    Finish();
}

bool HttpWebRequestCmdStrategy::TryPrepareRetry(const ExceptionRef& e) {
    if (_retryNumber >= _failover->Retries() || !IsConnectionError(e)) return false;
    // The server recognizes a repeated request by its id. Without an id, it would execute the command twice. A request
    // has no id if it was sent before the login, because the rules for retries weren't known then.
    if (_requestId.IsNull()) return false;
    {
        const std::lock_guard lock(_mutex);
        if (_state == HttpCmdState::Aborted) return false;
        _state = HttpCmdState::Executing;
    }
    Timeout = _failover->Timeouts()[++_retryNumber];
    _bytesRead = 0;
    RenewResponse();
    Response->IsRepeated = true;
    Log.WarnFormat("{0}: RETRY EXECUTED {1}, ", Tag(), _retryNumber);
    return true;
}

/// Waits for the time of RetryPause(), and then starts the next attempt. A phone that changes to another network has no
/// connection for a moment, so an immediate retry would fail too.
void HttpWebRequestCmdStrategy::SendAfterPause() {
    const int32_t pause = _failover->RetryPause();
    if (pause <= 0) return Send();
    // During the pause, only the timer keeps the command alive.
    auto timer = New<PoolTimer>([this, held = Ref<HttpCmd>(&_cmd)] {
        {
            Ref<PoolTimer> ended;  // destroyed after the lock is released
            const std::lock_guard lock(_mutex);
            ended.Swap(_timer);
            if (!ended) return;  // if Abort() restarts the timer, this can be the second call
        }
        Send();
    });
    const std::lock_guard lock(_mutex);
    timer->Change(_state == HttpCmdState::Aborted ? 0 : pause);
    _timer = std::move(timer);
}

void HttpWebRequestCmdStrategy::LogException(const ExceptionRef& e) const {
    if (!LogsFailures || _state == HttpCmdState::Aborted) return;
    const auto text =
        Format("{0}: ERROR, {1} - {2}\n{3}ms", Tag(), _request->HttpMethod, e->Message(), ElapsedMilliseconds());
    Log.Write(IsWarnException(e) ? LogLevel::Warn : LogLevel::Error, text, e);
}

int64_t HttpWebRequestCmdStrategy::ElapsedMilliseconds() const {
    return (System::Clock().Elapsed() - _startTime).Ticks() / TimeSpan::TicksPerMillisecond;
}

}
