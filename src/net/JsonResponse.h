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

    /// Returns the text of the body. Some servers sign their responses. This signature at the end of the body is
    /// removed, but not checked. Throws if there is no body.
    String ReadBody() const;
    /// Stores the fault that the text contains. Returns false if the text isn't a fault.
    bool TryTakeFault(const String& text);
    /// If a request is repeated, the server sends the response to the first attempt again. If the repetition comes too
    /// late, the server no longer has this response and sends a fault instead. Throws if `FaultDto` is this fault.
    /// `FaultDto` must not be null.
    void ThrowIfResultIsLost() const;
    void Accept(String json);
    /// Parses `Json` into a variable of this type. If this fails, the text is logged and the exception is passed on.
    void ParseJson(const TypeInfo& type, void* to) const;
    /// Returns true if the text must not be written to the log.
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
