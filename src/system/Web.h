#pragma once

#include <atomic>
#include <span>
#include <string>

#include "base/Action.h"
#include "base/Exception.h"
#include "system/WebHeaders.h"

namespace vantrel {

/// The response of a server.
class WebResponse : public Object {
public:
    int32_t StatusCode = 0;
    WebHeaders Headers;
    /// The length of the body that the server has declared, or -1 if it hasn't declared any.
    int64_t ContentLength = -1;
    /// The body as it was received. It is still compressed if there is a "Content-Encoding" header. It is empty if the
    /// request has an `OnData` callback.
    std::string Body;
};

/// A request to a server. Set its members and pass it to IWeb::Send(). Don't change it after that. `OnFinished` is
/// always the last callback.
class WebRequest : public Object {
public:
    String Url;
    String Method = "GET";
    WebHeaders Headers;
    /// The bytes to send, or null if there is no body.
    String Body;
    /// Can be used instead of `Body` to send data in pieces. It fills the buffer and returns the number of bytes, or 0
    /// at the end.
    Func<size_t(std::span<char>)> ReadBody;
    /// The time limit for the whole request in milliseconds, or 0 if there is none.
    int32_t Timeout = 0;
    /// The request fails if connecting takes longer than this number of seconds. It also fails if almost no data is
    /// transferred during this number of seconds. With 0, only libcurl's own limit of 300 seconds for connecting
    /// applies.
    int32_t Patience = 30;

    // `ReadBody` and the next three callbacks run on the thread that serves all requests, so they must not wait. If one
    // of them throws, the request fails.

    /// Called when the connection is open and the request is about to be sent.
    Action<> OnSending;
    /// Called when the status and the headers of the response have arrived.
    Action<const Ref<WebResponse>&> OnResponse;
    /// Receives the body of the response in pieces. Then `WebResponse::Body` stays empty.
    Action<std::string_view> OnData;

    /// Called once on a pool thread, when the request has ended. It receives the response, or null and an exception.
    /// The exception is a `WebException`, or an exception that another callback has thrown. If the HTTP status is 400
    /// or higher, WebException::Response() returns the response.
    Action<const Ref<WebResponse>&, const ExceptionRef&> OnFinished;

    /// The number of bytes of the response's body that have arrived so far. Any thread can read this number and
    /// `Aborted` while the request is running.
    std::atomic<int64_t> BytesReceived = 0;
    std::atomic<bool> Aborted = false;
};

/// Sends requests to servers. It keeps connections open, with at most 10 for each server, and trusts the certificates
/// that the machine trusts. If a server redirects a GET or HEAD request to another URL, the request is sent there. All
/// other requests fail if they are redirected. So do requests with a body or with keys of the player's session, because
/// the other server would receive them. A redirection from https to http always fails.
class IWeb : public Interface {
public:
    /// Starts the request and returns at once. All errors are passed to `OnFinished`.
    virtual void Send(const Ref<WebRequest>& request) = 0;
    /// Like Send(), but the calling thread serves the request if no other thread is serving requests. This saves the
    /// time to wake another thread. Only call this on a pool thread that has nothing else to do. The thread also serves
    /// requests that are sent meanwhile, so this function may return long after `OnFinished`.
    virtual void SendHere(const Ref<WebRequest>& request) = 0;
    /// Makes the request fail with `RequestCancelled`, even if it hasn't been sent yet. Does nothing if the request has
    /// ended.
    virtual void Abort(const Ref<WebRequest>& request) = 0;
};

}
