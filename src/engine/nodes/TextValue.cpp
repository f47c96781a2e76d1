#include "engine/nodes/TextValue.h"

#include <charconv>

#include "base/FormerNames.h"
#include "base/String.h"
#include "base/text/Utf8.h"
#include "engine/math/Color.h"

namespace vantrel {

namespace {

/// Converts a text to a number. Returns false if the text contains anything else or if the number is too large for `T`.
template <class T>
bool ReadNumber(std::string_view text, void* target) {
    // `from_chars` doesn't accept a plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    *static_cast<T*>(target) = value;
    return true;
}

/// Reads a colour such as "#ff8000", or "#ff800080" with opacity.
bool ReadColor(std::string_view text, Color& to) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
    uint32_t bits = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    // The last byte is the opacity. If the text has none, add 0xFF, which means opaque.
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto part = [bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
    to = {part(24), part(16), part(8), part(0)};
    return true;
}

bool ReadEnum(const TypeInfo& type, std::string_view text, void* to) {
    int64_t value = 0;
    const auto& names = type.enumTable();
    if (!names.TryParse(text, value) && !names.TryParse(CurrentName(text), value)) return false;
    // `value` has 8 bytes, but most enumerations have fewer. So copy only as many bytes as the enumeration has. On a
    // little-endian machine, the first bytes of `value` contain the lowest part of the number.
    std::memcpy(to, &value, type.traits->size);
    return true;
}

}

const MemberInfo* FindField(const TypeInfo& type, std::string_view name) {
    for (const auto* each = &type; each; each = each->base)
        for (const auto& member : each->members)
            if (member.kind != MemberKind::Method && member.writable && name == member.json) return &member;
    const auto current = CurrentName(name);
    return current.empty() ? nullptr : FindField(type, current);
}

bool ReadText(const TypeInfo& type, std::string_view text, void* to) {
    switch (type.kind) {
    case TypeKind::Bool:
        if (text != "true" && text != "false") return false;
        *static_cast<bool*>(to) = text == "true";
        return true;
    case TypeKind::Int8: return ReadNumber<int8_t>(text, to);
    case TypeKind::UInt8: return ReadNumber<uint8_t>(text, to);
    case TypeKind::Int16: return ReadNumber<int16_t>(text, to);
    case TypeKind::UInt16: return ReadNumber<uint16_t>(text, to);
    case TypeKind::Int32: return ReadNumber<int32_t>(text, to);
    case TypeKind::UInt32: return ReadNumber<uint32_t>(text, to);
    case TypeKind::Int64: return ReadNumber<int64_t>(text, to);
    case TypeKind::UInt64: return ReadNumber<uint64_t>(text, to);
    case TypeKind::Float: return ReadNumber<float>(text, to);
    case TypeKind::Double: return ReadNumber<double>(text, to);
    case TypeKind::Enum: return ReadEnum(type, text, to);
    case TypeKind::String: *static_cast<String*>(to) = text; return true;
    // Colours are the only structs that this function can read.
    case TypeKind::Struct: return &type == &Color::ThisType && ReadColor(text, *static_cast<Color*>(to));
    default: return false;
    }
}

}
