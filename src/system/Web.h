#pragma once

#include <atomic>
#include <span>
#include <string>

#include "base/Action.h"
#include "base/Exception.h"
#include "system/WebHeaders.h"

namespace vantrel {

/// What a server answered.
class WebResponse : public Object {
public:
    int32_t StatusCode = 0;
    WebHeaders Headers;
    /// As declared; -1 when it wasn't.
    int64_t ContentLength = -1;
    /// As received, so still packed if the headers tell a "Content-Encoding". Empty when the request took the data
    /// itself.
    std::string Body;
};

/// One exchange with a server: fill in, give to `IWeb::Send`, then leave alone. What it calls ends with `OnFinished`.
class WebRequest : public Object {
public:
    String Url;
    String Method = "GET";
    WebHeaders Headers;
    /// Bytes; absent for a request without a body.
    String Body;
    /// In place of `Body`, for one that comes in pieces: fills the span and tells how much; 0 ends it.
    Func<size_t(std::span<char>)> ReadBody;
    /// Milliseconds for the whole exchange; 0 for no limit.
    int32_t Timeout = 0;
    /// After so many seconds without a connection, or in which next to nothing has come, it is given up; 0 for never.
    int32_t Patience = 30;

    // These and `ReadBody` run on the thread that serves all requests, so they mustn't wait. What they throw ends the
    // exchange.

    /// The connection stands and the request is about to go out.
    Action<> OnSending;
    /// Status and headers of the answer are there.
    Action<const Ref<WebResponse>&> OnResponse;
    /// Takes the answer's body as it comes, in place of `WebResponse::Body`.
    Action<std::string_view> OnData;

    /// The end, told once and on a pool thread: with the response, or with the failure, which is a `WebException`
    /// unless one of the callbacks above threw it. A status from 400 on is a failure that has the response with it.
    Action<const Ref<WebResponse>&, const ExceptionRef&> OnFinished;

    /// Bytes of the answer's body so far. For any thread, as is the next.
    std::atomic<int64_t> BytesReceived = 0;
    std::atomic<bool> Aborted = false;
};

/// The web. It keeps connections open, has at most 10 to a server, and trusts those whom the machine trusts. It follows
/// redirections of plain downloads, never from https to http; for requests with a body or a session's keys they are
/// failures.
class IWeb : public Interface {
public:
    /// Returns at once. Whatever goes wrong arrives at `OnFinished`.
    virtual void Send(const Ref<WebRequest>& request) = 0;
    /// The same, lending the calling thread to the work, which saves waking another: for a pool thread that has nothing
    /// else to do. It may return late, with `OnFinished` called meanwhile.
    virtual void SendHere(const Ref<WebRequest>& request) = 0;
    /// The request fails with `RequestCanceled`, also when it is sent only later; one that has ended stays as it is.
    virtual void Abort(const Ref<WebRequest>& request) = 0;
};

}
