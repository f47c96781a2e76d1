#pragma once

#include <string_view>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

struct WebHeader {
    String Name;
    List<String> Values;
};

/// Headers in the order they were added; the case of a name doesn't matter.
class WebHeaders {
public:
    WebHeaders() : _headers(List<WebHeader>::New()) {}

    /// A further value if the name is there already. Throws when either couldn't travel as a header.
    void Add(const String& name, const String& value);
    /// In place of all values so far.
    void Set(const String& name, const String& value);
    void Remove(std::string_view name);
    /// The values joined with ", "; absent for a missing header.
    String Get(std::string_view name) const;
    const List<WebHeader>& All() const noexcept { return _headers; }

private:
    WebHeader* Find(std::string_view name) const;

    List<WebHeader> _headers;
};

}
