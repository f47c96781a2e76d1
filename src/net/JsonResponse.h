#pragma once

#include "base/TypeInfo.h"
#include "base/Void.h"
#include "net/FaultDto.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// A response whose body is JSON. If the server has refused the request, the JSON contains the reason, and there is an
/// "e" before it: `e{...}`.
class JsonResponse : public HttpResponse {
public:
    String Json;
    Ref<vantrel::FaultDto> FaultDto;

protected:
    /// Called when `Json` contains a result, not a fault.
    virtual void OnJsonOk() {}

    /// Returns the JSON in the body. Some servers add a signature at the end of the body. It is removed, but not
    /// checked. Throws if there is no body.
    String ReadBody() const;
    /// Stores the fault that the text contains. Returns false if the text isn't a fault.
    bool TryTakeFault(const String& text);
    /// Throws if `FaultDto` has the error code `NoResponseInCache`. If the client repeats a request, the server sends
    /// its first response again. It sends this error code if it no longer has the response. Then the client can't know
    /// the result of the request. `FaultDto` must not be null.
    void ThrowIfResultIsLost() const;
    void Accept(String json);
    /// Parses `Json` and stores the result in `to`, a variable of the type `type`. Throws if `Json` is invalid.
    void ParseJson(const TypeInfo& type, void* to) const;
    /// Returns true if `Json` can contain private data, such as the player's messages. Then it isn't logged.
    virtual bool IsSecret() const noexcept { return false; }
};

/// A response that contains a record of the type `T`. `Base` is a subclass of `JsonResponse` for a certain server.
template <class T, class Base>
class JsonResponseOf : public Base {
public:
    Held<T> Dto{};
    const Held<T>& Output() const noexcept { return Dto; }

protected:
    void OnJsonOk() override { this->ParseJson(*TypeOf<T>, &Dto); }
};
/// For commands without a result. The content of the response is ignored.
template <class Base>
class JsonResponseOf<Void, Base> : public Base {};

}
