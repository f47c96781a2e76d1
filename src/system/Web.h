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
    /// As received, so still packed if `Headers` tell a Content-Encoding. Empty when the request took the data itself.
    std::string Body;

    /// Values of the headers of that name; absent when missing.
    String ContentType() const { return Headers.Get("Content-Type"); }
    String ContentEncoding() const { return Headers.Get("Content-Encoding"); }
};

/// One request: fill in, give to `IWeb::Send`, then leave alone.
class WebRequest : public Object {
public:
    String Url;
    String Method = "GET";
    WebHeaders Headers;
    /// Bytes; absent for a request without a body.
    String Body;
    /// In place of `Body`, for one that comes in pieces: fills the span and tells how much, 0 at the end. Runs on the
    /// web's thread, so it mustn't wait.
    Func<size_t(std::span<char>)> ReadBody;
    /// Milliseconds for the whole exchange; 0: no limit.
    int32_t Timeout = 0;

    /// All on the web's thread, which others need too: be quick. The connection stands, the request goes out now.
    Action<> OnSending;
    /// Status and headers are there. 
    Action<const Ref<WebResponse>&> OnResponse;
    /// Takes the answer's data as it comes, in place of `WebResponse::Body`.
    Action<std::string_view> OnData;

    /// Called once, at the end, on a pool thread: the response, or the failure, a `WebException`. Statuses from 400 on
    /// are failures that carry the response.
    Action<const Ref<WebResponse>&, const ExceptionRef&> OnFinished;

    /// Bytes of the answer's body so far, from any thread.
    std::atomic<int64_t> BytesReceived = 0;
};

/// The web: keeps connections open, at most 10 to a server, and trusts whom the machine trusts.
class IWeb : public Interface {
public:
    /// Returns at once. Whatever goes wrong arrives at `OnFinished`.
    virtual void Send(const Ref<WebRequest>& request) = 0;
    /// The request fails with `RequestCanceled`, unless it has finished already. From any thread.
    virtual void Abort(const Ref<WebRequest>& request) = 0;
};

}
