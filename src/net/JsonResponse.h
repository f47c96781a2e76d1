#pragma once

#include "base/TypeInfo.h"
#include "base/Void.h"
#include "net/FaultDto.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// An answer whose body is JSON; what went wrong comes as a fault, as JSON behind an "e".
class JsonResponse : public HttpResponse {
public:
    String Json;
    Ref<vantrel::FaultDto> FaultDto;

protected:
    /// The JSON is that of an answer and can be read.
    virtual void OnJsonOk() {}

    /// The body's text without a signature. Throws when the answer has no body.
    String ReadBody() const;
    /// False for a text that isn't one of a fault.
    bool TryTakeFault(const String& text);
    /// After that: throws when it says that a retry came too late for the first attempt's answer, which the transport
    /// counts.
    void ThrowIfResultIsLost() const;
    void Accept(String json);
    /// Reads `Json` into a variable of this type. A text that doesn't fit is logged and throws.
    void ParseJson(const TypeInfo& type, void* to) const;
    /// Whether such a text can be shown in the log.
    virtual bool IsSecret() const noexcept { return false; }
};

/// Gives an answer the record that its JSON holds. All work is done in `Base`, a `JsonResponse`.
template <class T, class Base>
class JsonResponseOf : public Base {
public:
    Held<T> Dto{};
    const Held<T>& Output() const noexcept { return Dto; }

protected:
    void OnJsonOk() override { this->ParseJson(*TypeOf<T>, &Dto); }
};
/// What such an answer says isn't looked at.
template <class Base>
class JsonResponseOf<Void, Base> : public Base {};

}
