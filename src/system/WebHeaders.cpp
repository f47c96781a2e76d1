/*
 * Keeps one list entry for each header name, with all its values inside. Add() and Set() check
 * their input before changing anything. If Find() returns an entry, they reuse it, so its first
 * spelling and position remain.
 */
#include "system/WebHeaders.h"

#include "base/Exception.h"

namespace vantrel {

namespace {

/// Throws if a name or value contains characters such as line breaks. With these, a value could add other headers or a
/// whole request.
void Check(const String& name, const String& value) {
    // Bytes from 0x80 up fail whether `char` is signed or not: they are either negative or above
    // 0x7f.
    const auto isToken = [](char c) { return c > ' ' && c < 0x7f && c != ':'; };
    if (String::IsNullOrEmpty(name) || !std::ranges::all_of(name.View(), isToken)) throw ArgumentException("name");
    // The explicit length 3 keeps the null character in the set.
    if (value.ViewOrEmpty().find_first_of(std::string_view("\r\n\0", 3)) != std::string_view::npos)
        throw ArgumentException("value");
}

}

void WebHeaders::Add(const String& name, const String& value) {
    Check(name, value);
    if (auto* header = Find(name))
        header->Values.Add(value);
    else
        _headers.Add({name, {value}});
}

void WebHeaders::Set(const String& name, const String& value) {
    Check(name, value);
    if (auto* header = Find(name))
        header->Values = {value};
    else
        _headers.Add({name, {value}});
}

void WebHeaders::Remove(std::string_view name) {
    // The pointer's distance from the first element is the index to remove.
    if (auto* header = Find(name)) _headers.RemoveAt(static_cast<int32_t>(header - _headers.Span().data()));
}

String WebHeaders::Get(std::string_view name) const {
    const auto* header = Find(name);
    if (!header) return nullptr;
    return header->Values.Count() == 1 ? header->Values[0] : String::Join(", ", header->Values);
}

WebHeader* WebHeaders::Find(std::string_view name) const {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    // Callers change or remove the entry through the returned pointer, so this copy must share its
    // elements with `_headers`.
    auto headers = _headers;
    for (auto& header : headers.Span())
        if (std::ranges::equal(header.Name.View(), name, {}, lower, lower)) return &header;
    return nullptr;
}

}
