#pragma once

#include <string_view>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

struct WebHeader {
    String Name;
    List<String> Values;
};

/// The headers of a request or a response, in the order in which they were added. Names are compared without regard to
/// upper and lower case.
class WebHeaders {
public:
    WebHeaders() : _headers(List<WebHeader>::New()) {}

    /// Adds a value to a header, which may already exist. Throws if the name or value is invalid.
    void Add(const String& name, const String& value);
    /// Replaces all values of a header.
    void Set(const String& name, const String& value);
    void Remove(std::string_view name);
    /// Returns the values, separated by ", ", or null if the header is missing.
    String Get(std::string_view name) const;
    const List<WebHeader>& All() const noexcept { return _headers; }

private:
    WebHeader* Find(std::string_view name) const;

    List<WebHeader> _headers;
};

}
