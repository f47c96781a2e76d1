#include "system/Web.h"

#include <curl/curl.h>
#include <sys/socket.h>

#include <cstdlib>
#include <cstring>
#include <mutex>
#include <vector>

#include "base/Number.h"
#include "system/ServerAddress.h"
#include "system/SocketException.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/Usual.h"
#include "system/WebException.h"

namespace vantrel {

namespace {

constexpr ptrdiff_t ConnectionsPerServer = 10;
constexpr long MostIdleConnections = 40;
constexpr long LongestRedirection = 5;
constexpr long LeastSpeed = 10;  // bytes per second; a slower connection counts as broken
constexpr int64_t MaxReserved = 16 << 20;
/// The maximum size of a response in bytes. No valid response is larger.
constexpr int64_t MaxBodySize = 256 << 20;

/// Unused handles of libcurl. They are kept, because creating one takes a large part of the time of a small request.
class Handles {
public:
    /// Returns an unused handle, or a new one if there is none.
    static CURL* Take() {
        {  // Release the lock before a new handle is created.
            const std::lock_guard lock(_mutex);
            if (_count) return _free[--_count];
        }
        CURL* handle = curl_easy_init();
        if (!handle) throw std::bad_alloc();
        return handle;
    }
    /// Keeps the handle for the next request. If enough handles are kept, destroys it.
    static void Return(CURL* handle) noexcept {
        if (!handle) return;
        curl_easy_reset(handle);
        {  // Release the lock before the handle is destroyed.
            const std::lock_guard lock(_mutex);
            if (_count < std::size(_free)) {
                _free[_count++] = handle;
                return;
            }
        }
        curl_easy_cleanup(handle);
    }

private:
    static constinit inline std::mutex _mutex;
    static constinit inline CURL* _free[ConnectionsPerServer] = {};  // for all servers together
    static constinit inline size_t _count = 0;
};

/// A request with its libcurl handle. While the request is waiting or running, only the thread that runs
/// CurlWeb::Serve() uses this object.
struct Transfer {
    explicit Transfer(const Ref<WebRequest>& sent) : request(sent) {}
    Transfer(const Transfer&) = delete;
    ~Transfer() {
        Handles::Return(handle);
        curl_slist_free_all(headers);
    }

    template <class Call>
    bool Guarded(Call call) noexcept {
        try {
            call();
            return true;
        } catch (...) {
            failure = ExceptionRef::Current();
            return false;
        }
    }

    const Ref<WebRequest> request;
    std::string_view server;  // the "host:port" of the URL
    Ref<WebResponse> response;
    ExceptionRef failure;  // an exception that a callback has thrown
    CURL* handle = nullptr;
    curl_slist* headers = nullptr;
    CURLcode result = CURLE_OK;
    bool isUnanswered = false;  // true between sending the request and the start of the answer
    char message[CURL_ERROR_SIZE] = "";
};

template <class Option, class Value>
void Set(const Transfer& transfer, Option option, Value value) {
    const CURLcode result = curl_easy_setopt(transfer.handle, option, value);
    if (result != CURLE_OK) throw WebException(curl_easy_strerror(result));
}

/// libcurl calls this for each new socket. Lets the system drop unsent data when the socket closes. Otherwise, when
/// the network is back, the system would still send a request that has timed out. The player may already have repeated
/// this request.
int OnSocket(void*, curl_socket_t socket, curlsocktype) {
    constexpr linger DropAtClose{.l_onoff = 1, .l_linger = 0};
    setsockopt(socket, SOL_SOCKET, SO_LINGER, &DropAtClose, sizeof DropAtClose);
    return CURL_SOCKOPT_OK;
}

/// libcurl calls this when the connection is open and the request is about to be sent. The result says whether libcurl
/// should send it.
int OnSending(void* at, char*, char*, int, int) {
    auto& transfer = *static_cast<Transfer*>(at);
    const bool goesOn = transfer.Guarded([&] {
        // If the server closes an open connection without a response, libcurl sends the request again and calls this
        // function a second time. A GET request can be repeated, because it changes nothing on the server. Any
        // other request may already have changed something, so only its sender can decide whether to repeat it.
        const bool isRepeated = std::exchange(transfer.isUnanswered, true);
        if (isRepeated && transfer.request->Method != "GET")
            throw WebException("The server closed the connection", WebExceptionStatus::ConnectionClosed);
        transfer.request->OnSending.SafeInvoke();
    });
    return goesOn ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

size_t OnRead(char* to, size_t size, size_t count, void* at) {
    auto& transfer = *static_cast<Transfer*>(at);
    size_t read = 0;
    const bool goesOn = transfer.Guarded([&] { read = transfer.request->ReadBody({to, size * count}); });
    return goesOn ? read : CURL_READFUNC_ABORT;
}

/// Returns true if the response redirects the request to another URL.
bool IsMoved(const Transfer& transfer) {
    const auto& response = transfer.response;
    return response && response->StatusCode >= 300 && response->StatusCode < 400 &&
           !response->Headers.Get("Location").IsNull();
}

/// Stores the status and the length of the response, after all headers were read. Then calls the `OnResponse` callback
/// of the request, but not for an interim response (status 1xx) or a redirection, because they aren't the final
/// response.
void EndHead(Transfer& transfer) {
    auto& response = *transfer.response;
    long status = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_RESPONSE_CODE, &status);
    response.StatusCode = static_cast<int32_t>(status);
    curl_off_t length = -1;
    curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    response.ContentLength = length;
    constexpr long FirstFinalStatus = 200;
    if (status >= FirstFinalStatus && !IsMoved(transfer)) transfer.request->OnResponse.SafeInvoke(transfer.response);
}

/// Processes a line of the response's head. The first line starts with "HTTP/", then each header has a line, and an
/// empty line ends the head.
void ReadHeader(Transfer& transfer, std::string_view line) {
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {
        // A response begins. If there was an earlier one, it was only an interim response or a redirection, so drop its
        // headers.
        transfer.response = New<WebResponse>();
        transfer.isUnanswered = false;
        return;
    }
    if (!transfer.response) return;
    if (line.empty()) return EndHead(transfer);
    const size_t colon = line.find(':');
    if (colon == line.npos || colon == 0) return;
    auto value = line.substr(colon + 1);
    while (!value.empty() && (value.front() == ' ' || value.front() == '\t')) value.remove_prefix(1);
    while (!value.empty() && (value.back() == ' ' || value.back() == '\t')) value.remove_suffix(1);
    transfer.response->Headers.Add(line.substr(0, colon), value);
}

size_t OnHeader(char* data, size_t size, size_t count, void* at) {
    auto& transfer = *static_cast<Transfer*>(at);
    return transfer.Guarded([&] { ReadHeader(transfer, {data, size * count}); }) ? size * count : 0;
}

/// libcurl calls this for each piece of the response's body. Passes the piece to the sender of the request, or adds it
/// to the response. Returns the size of the piece, or an error that ends the request.
size_t OnData(char* data, size_t size, size_t count, void* at) {
    auto& transfer = *static_cast<Transfer*>(at);
    const std::string_view piece(data, size * count);
    if (IsMoved(transfer)) return piece.size();  // ignores the body of a redirection
    const bool goesOn = transfer.Guarded([&] {
        auto& request = *transfer.request;
        request.BytesReceived += static_cast<int64_t>(piece.size());
        if (request.OnData) return request.OnData(piece);
        if (request.BytesReceived > MaxBodySize)
            throw WebException("The answer is too long", WebExceptionStatus::MessageLengthLimitExceeded);
        auto& response = *transfer.response;
        // Reserves memory in advance to avoid copying. The size is limited, because the server may declare any number.
        if (response.Body.empty() && response.ContentLength > 0)
            response.Body.reserve(static_cast<size_t>(std::min(response.ContentLength, MaxReserved)));
        response.Body += piece;
    });
    return goesOn ? piece.size() : CURL_WRITEFUNC_ERROR;
}

void AddHeader(Transfer& transfer, const String& line) {
    auto* longer = curl_slist_append(transfer.headers, line.CStr());
    if (!longer) throw std::bad_alloc();
    transfer.headers = longer;
}

bool StartsWith(std::string_view text, std::string_view start) {
    return String::EqualsIgnoreCase(text.substr(0, start.size()), start);
}

/// Returns true if the request may be sent to another URL when the server asks for this. The other server would receive
/// the whole request. So this isn't allowed for requests with a body or with keys of the player's session.
bool MayBeRedirected(const WebRequest& request) {
    if (request.Method != "GET" && request.Method != "HEAD") return false;
    // The keys of the session are in headers such as "signin-authKey" and "sign-code".
    const auto isSessionKey = [](const WebHeader& header) { return StartsWith(header.Name, "sign"); };
    return request.Body.IsNull() && !request.ReadBody && !request.Headers.All().Any(isSessionKey);
}

void Prepare(Transfer& transfer) {
    const auto& request = *transfer.request;
    if (request.Url.IsNull()) throw WebException("A request needs an address");
    transfer.server = ServerIn(request.Url.View());
    transfer.handle = Handles::Take();
    Set(transfer, CURLOPT_PRIVATE, &transfer);
    Set(transfer, CURLOPT_ERRORBUFFER, transfer.message);
    Set(transfer, CURLOPT_NOSIGNAL, 1L);
    Set(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
    Set(transfer, CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
    Set(transfer, CURLOPT_REDIR_PROTOCOLS_STR, StartsWith(request.Url, "https:") ? "https" : "http,https");
    Set(transfer, CURLOPT_FOLLOWLOCATION, MayBeRedirected(request) ? 1L : 0L);
    Set(transfer, CURLOPT_MAXREDIRS, LongestRedirection);
    Set(transfer, CURLOPT_URL, request.Url.CStr());
    // Don't use a proxy for servers on this machine, because most proxies refuse such requests. A proxy could also read
    // the URL, which contains the secret of the local game server.
    if (IsOnThisMachine(transfer.server)) Set(transfer, CURLOPT_NOPROXY, "*");
    Set(transfer, CURLOPT_TIMEOUT_MS, static_cast<long>(request.Timeout));
    if (request.Patience) {
        Set(transfer, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.Patience));
        Set(transfer, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.Patience));
        Set(transfer, CURLOPT_LOW_SPEED_LIMIT, LeastSpeed);
    }
    Set(transfer, CURLOPT_SOCKOPTFUNCTION, &OnSocket);
    Set(transfer, CURLOPT_HEADERFUNCTION, &OnHeader);
    Set(transfer, CURLOPT_HEADERDATA, &transfer);
    Set(transfer, CURLOPT_WRITEFUNCTION, &OnData);
    Set(transfer, CURLOPT_WRITEDATA, &transfer);
    Set(transfer, CURLOPT_PREREQFUNCTION, &OnSending);
    Set(transfer, CURLOPT_PREREQDATA, &transfer);

    const auto method = request.Method.View();
    if (request.ReadBody) {
        Set(transfer, CURLOPT_POST, 1L);
        Set(transfer, CURLOPT_READFUNCTION, &OnRead);
        Set(transfer, CURLOPT_READDATA, &transfer);
        AddHeader(transfer, "Transfer-Encoding: chunked");
    } else if (!request.Body.IsNull() || method == "POST" || method == "PUT") {
        Set(transfer, CURLOPT_POST, 1L);
        Set(transfer, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.Body.ViewOrEmpty().size()));
        Set(transfer, CURLOPT_POSTFIELDS, request.Body.IsNull() ? "" : request.Body.CStr());
    } else if (method == "HEAD") {
        Set(transfer, CURLOPT_NOBODY, 1L);
    }
    if (method != "GET" && method != "POST" && method != "HEAD") {
        Set(transfer, CURLOPT_CUSTOMREQUEST, request.Method.CStr());
    } else if (method == "GET" && (request.ReadBody || !request.Body.IsNull())) {
        Set(transfer, CURLOPT_CUSTOMREQUEST, "GET");
    }

    for (const auto& header : request.Headers.All()) {
        const auto value = request.Headers.Get(header.Name);
        // libcurl needs a semicolon for a header without a value.
        AddHeader(transfer, header.Name + (String::IsNullOrEmpty(value) ? ";" : ": " + value));
    }
    // libcurl adds some headers by default. A name without a value removes such a header. With "Expect", libcurl would
    // first ask whether the server accepts the body, which takes another round trip.
    AddHeader(transfer, "Expect:");
    if (request.Headers.Get("Content-Type").IsNull()) AddHeader(transfer, "Content-Type:");
    Set(transfer, CURLOPT_HTTPHEADER, transfer.headers);
}

// libcurl has one error code for a refused handshake and for a connection that was lost during the handshake. Only the
// message differs.

bool IsHandshakeCut(const Transfer& transfer, std::initializer_list<std::string_view> signs) {
    const std::string_view message = transfer.message;
    return transfer.result == CURLE_SSL_CONNECT_ERROR &&
           std::ranges::any_of(signs, [&](auto sign) { return message.find(sign) != message.npos; });
}
bool IsHandshakeBroken(const Transfer& transfer) {
    return IsHandshakeCut(transfer, {"Recv failure", "Send failure"});
}
bool IsHandshakeEnded(const Transfer& transfer) {
    return IsHandshakeCut(transfer, {"SSL_ERROR_SYSCALL", "unexpected eof"});
}

/// Converts the libcurl error of a failed request to the status of a `WebException`.
WebExceptionStatus StatusOf(const Transfer& transfer) {
    if (IsHandshakeBroken(transfer)) return WebExceptionStatus::ReceiveFailure;
    if (IsHandshakeEnded(transfer)) return WebExceptionStatus::ConnectionClosed;
    switch (transfer.result) {
    case CURLE_COULDNT_RESOLVE_HOST:
        return WebExceptionStatus::NameResolutionFailure;
    case CURLE_COULDNT_RESOLVE_PROXY:
        return WebExceptionStatus::ProxyNameResolutionFailure;
    case CURLE_COULDNT_CONNECT:
        return WebExceptionStatus::ConnectFailure;
    case CURLE_OPERATION_TIMEDOUT:
        return WebExceptionStatus::Timeout;
    case CURLE_SEND_ERROR:
        return WebExceptionStatus::SendFailure;
    case CURLE_RECV_ERROR:
    case CURLE_PARTIAL_FILE:
        return WebExceptionStatus::ReceiveFailure;
    case CURLE_GOT_NOTHING:
        return WebExceptionStatus::ConnectionClosed;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_ISSUER_ERROR:
        return WebExceptionStatus::TrustFailure;
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CIPHER:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ENGINE_INITFAILED:
        return WebExceptionStatus::SecureChannelFailure;
    case CURLE_WEIRD_SERVER_REPLY:
    case CURLE_BAD_CONTENT_ENCODING:
    case CURLE_TOO_MANY_REDIRECTS:
        return WebExceptionStatus::ServerProtocolViolation;
    case CURLE_UNSUPPORTED_PROTOCOL: {
        // If the request was already sent, the server's response is invalid, for example because it isn't HTTP.
        // Otherwise the URL of the request has a protocol that isn't supported.
        long sent = 0;
        curl_easy_getinfo(transfer.handle, CURLINFO_REQUEST_SIZE, &sent);
        return sent ? WebExceptionStatus::ServerProtocolViolation : WebExceptionStatus::UnknownError;
    }
    default:
        return WebExceptionStatus::UnknownError;
    }
}

/// Returns the network error that has ended a request, such as "connection refused". Returns null if the request has
/// failed for another reason.
ExceptionRef NetworkErrorOf(const Transfer& transfer) {
    const auto result = transfer.result;
    if (result == CURLE_COULDNT_RESOLVE_HOST || result == CURLE_COULDNT_RESOLVE_PROXY)
        return ExceptionRef::Of(SocketException(SocketError::HostNotFound));
    const bool isConnectionBroken = result == CURLE_COULDNT_CONNECT || result == CURLE_SEND_ERROR ||
                                    result == CURLE_RECV_ERROR || IsHandshakeBroken(transfer);
    long systemError = 0;  // an `errno`, or 0 if libcurl knows none
    curl_easy_getinfo(transfer.handle, CURLINFO_OS_ERRNO, &systemError);
    if (!isConnectionBroken || !systemError) return nullptr;
    return ExceptionRef::Of(SocketException::FromSystem(static_cast<int>(systemError)));
}

/// Returns the exception with which a finished request has failed, or null if it was successful. If the connection has
/// failed, the inner exception is the network error.
ExceptionRef FailureOf(const Transfer& transfer) {
    if (transfer.failure) return transfer.failure;
    if (transfer.request->Aborted)
        return ExceptionRef::Of(WebException("The request was aborted", WebExceptionStatus::RequestCancelled));
    if (transfer.result == CURLE_OK) {
        const int32_t status = transfer.response ? transfer.response->StatusCode : 0;
        constexpr int32_t FirstErrorStatus = 400;
        // A redirection is a failure if it wasn't followed. For example, POST requests must not be redirected.
        if (status < FirstErrorStatus && !IsMoved(transfer)) return nullptr;
        return ExceptionRef::Of(WebException("The server answered with status " + ToString(status),
                                             WebExceptionStatus::ProtocolError, nullptr, transfer.response));
    }
    return ExceptionRef::Of(WebException(*transfer.message ? transfer.message : curl_easy_strerror(transfer.result),
                                         StatusOf(transfer), NetworkErrorOf(transfer)));
}

void Finish(std::unique_ptr<Transfer> transfer) {
    const auto request = transfer->request;
    const auto failure = FailureOf(*transfer);
    const auto response = failure ? nullptr : std::move(transfer->response);
    transfer = nullptr;
    RunGuarded([&] { request->OnFinished.SafeInvoke(response, failure); });
}

/// Sends requests with libcurl. One thread runs Serve(), which handles all requests at the same time. Other threads
/// call the `OnFinished` callbacks, so that a slow callback doesn't delay the remaining requests. After the last
/// request, the thread of Serve() calls `OnFinished` itself. So a single request needs only one thread.
class CurlWeb : public Implements<Object, IWeb> {
public:
    CurlWeb() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = curl_multi_init();
        if (!_multi) throw std::bad_alloc();
        // By default, libcurl allows four idle connections for each running request. So it closes connections when many
        // requests end at once, although the next requests could use them. A fixed limit keeps them open.
        curl_multi_setopt(_multi, CURLMOPT_MAXCONNECTS, MostIdleConnections);
    }
    ~CurlWeb() override { curl_multi_cleanup(_multi); }

    void Send(const Ref<WebRequest>& request) override {
        if (Enqueue(request)) System::Threads().Run([self = Ref<CurlWeb>(this)] { self->Serve(); });
    }
    void SendHere(const Ref<WebRequest>& request) override {
        const Ref<CurlWeb> held(this);
        if (Enqueue(request)) Serve();
    }

    void Abort(const Ref<WebRequest>& request) override {
        request->Aborted = true;
        const std::lock_guard lock(_mutex);
        if (!_serving) return;
        _anyAborted = true;
        curl_multi_wakeup(_multi);
    }

private:
    using Transfers = std::vector<std::unique_ptr<Transfer>>;

    /// Adds a request to the queue. Returns true if no thread serves the requests at the moment. Then the caller must
    /// call Serve(), on this thread or on another one.
    bool Enqueue(const Ref<WebRequest>& request) {
        auto transfer = std::make_unique<Transfer>(request);
        transfer->Guarded([&] { Prepare(*transfer); });
        const std::lock_guard lock(_mutex);
        _new.push_back(std::move(transfer));
        if (_serving) {
            curl_multi_wakeup(_multi);
            return false;
        }
        return _serving = true;
    }

    void Serve() {
        Transfers ended;
        for (;;) {
            TakeAborted(ended);
            StartWaiting(ended);
            int running = 0;
            curl_multi_perform(_multi, &running);
            TakeEnded(ended);
            if (_running.empty() && _waiting.empty() && Retire()) break;
            // Wait until something happens on a connection. Don't wait if requests have ended: their connections are
            // free now, so the next round can start other requests at once.
            if (ended.empty()) curl_multi_poll(_multi, nullptr, 0, 60'000, nullptr);
            for (auto& transfer : ended) FinishElsewhere(std::move(transfer));
            ended.clear();
        }
        // No requests are left, so this thread has time to call one `OnFinished` callback itself. If several requests
        // have ended, other pool threads call the remaining callbacks.
        for (size_t i = 1; i < ended.size(); ++i) FinishElsewhere(std::move(ended[i]));
        if (!ended.empty()) Finish(std::move(ended[0]));
    }

    void TakeAborted(Transfers& ended) {
        {
            const std::lock_guard lock(_mutex);
            if (!std::exchange(_anyAborted, false)) return;
        }
        for (size_t i = _running.size(); i-- > 0;)
            if (_running[i]->request->Aborted) End(i, CURLE_ABORTED_BY_CALLBACK, ended);
    }

    /// Starts the waiting requests, but only up to `ConnectionsPerServer` for each server. libcurl has such a limit
    /// too, but loses some requests if there are many. Requests that were aborted or can't start are added to `ended`.
    void StartWaiting(Transfers& ended) {
        {
            const std::lock_guard lock(_mutex);
            std::ranges::move(_new, std::back_inserter(_waiting));
            _new.clear();
        }
        for (auto& transfer : _waiting) {
            if (transfer->failure || transfer->request->Aborted) {
                ended.push_back(std::move(transfer));
                continue;
            }
            const auto usesSameServer = [&](const auto& other) { return other->server == transfer->server; };
            if (std::ranges::count_if(_running, usesSameServer) >= ConnectionsPerServer) continue;
            if (curl_multi_add_handle(_multi, transfer->handle) == CURLM_OK) {
                _running.push_back(std::move(transfer));
            } else {
                transfer->result = CURLE_FAILED_INIT;
                ended.push_back(std::move(transfer));
            }
        }
        std::erase(_waiting, nullptr);
    }

    void TakeEnded(Transfers& ended) {
        int left;
        while (const auto* message = curl_multi_info_read(_multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            const auto result = message->data.result;
            const auto hasEnded = [&](const auto& transfer) { return transfer->handle == message->easy_handle; };
            End(static_cast<size_t>(std::ranges::find_if(_running, hasEnded) - _running.begin()), result, ended);
        }
    }

    void End(size_t index, CURLcode result, Transfers& ended) {
        std::swap(_running[index], _running.back());
        auto transfer = std::move(_running.back());
        _running.pop_back();
        curl_multi_remove_handle(_multi, transfer->handle);
        transfer->result = result;
        ended.push_back(std::move(transfer));
    }

    bool Retire() {
        const std::lock_guard lock(_mutex);
        if (!_new.empty()) return false;
        _serving = false;
        return true;
    }

    static void FinishElsewhere(std::unique_ptr<Transfer> transfer) {
        System::Threads().Run([transfer = std::move(transfer)]() mutable { Finish(std::move(transfer)); });
    }

    CURLM* _multi;
    // Only the thread that runs Serve() uses these lists.
    Transfers _running;
    Transfers _waiting;  // until their server has a free connection

    std::mutex _mutex;  // protects the members below
    Transfers _new;
    bool _serving = false;
    bool _anyAborted = false;
};

}

Ref<IWeb> UsualWeb() { return New<CurlWeb>(); }

}
