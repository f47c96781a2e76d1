#pragma once

#include "base/TypeInfo.h"
#include "base/Void.h"
#include "net/FaultDto.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// A response whose body is JSON. An "e" before the JSON marks a fault.
class JsonResponse : public HttpResponse {
public:
    String Json;
    Ref<vantrel::FaultDto> FaultDto;

protected:
    /// Called when `Json` contains a result, not a fault.
    virtual void OnJsonOk() {}

    /// Returns the text of the body without its signature. Throws if there is no body.
    String ReadBody() const;
    /// Stores the fault that the text contains. Returns false if the text isn't a fault.
    bool TryTakeFault(const String& text);
    /// Throws if the server has executed the request but no longer has the response, because the retry came too late.
    /// Call this only after TryTakeFault() has returned true.
    void ThrowIfResultIsLost() const;
    void Accept(String json);
    /// Parses `Json` into a variable of this type. If this fails, the text is logged and the exception is passed on.
    void ParseJson(const TypeInfo& type, void* to) const;
    /// Returns true if the text must not be written to the log.
    virtual bool IsSecret() const noexcept { return false; }
};

/// Adds the record of type `T` that the JSON contains. `Base` is a `JsonResponse`, which does all the work.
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
