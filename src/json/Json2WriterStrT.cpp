#include "json/Json2WriterStrT.h"

#include <charconv>

#include "base/DateTime.h"
#include "base/DictionaryStorage.h"
#include "base/Guid.h"
#include "base/ListStorage.h"
#include "base/Number.h"
#include "base/TimeSpan.h"
#include "base/text/Base64.h"
#include "json/JsonException.h"
#include "json/JsonTemporary.h"

namespace vantrel {

namespace {

constexpr int MaxDepth = 1000;  // real records have fewer levels, unless they contain themselves

/// For each character that must be escaped, the letter after the backslash, such as 'n' for a line break. 0 for all
/// other characters.
constexpr auto Escapes = [] {
    std::array<char, 256> escapes = {};
    escapes[0] = '0';
    escapes['\a'] = 'a';
    escapes['\b'] = 'b';
    escapes['\t'] = 't';
    escapes['\n'] = 'n';
    escapes['\v'] = 'v';
    escapes['\f'] = 'f';
    escapes['\r'] = 'r';
    escapes['"'] = '"';
    escapes['\\'] = '\\';
    return escapes;
}();

[[noreturn]] void ThrowTooDeep() { throw JsonException("Values are nested too deeply for JSON"); }

/// Returns true if the next eight characters can be copied as they are. Returns false if there is a quote, a backslash
/// or a control character among them. These usually need a backslash, so the caller then checks each character.
bool IsPlain(const char* text) noexcept {
    constexpr uint64_t Ones = 0x0101'0101'0101'0101, HighestBits = Ones * 0x80;
    uint64_t eight;
    std::memcpy(&eight, text, 8);
    // Check all eight bytes at once. A subtraction that makes a byte negative sets its highest bit, which marks a
    // character to escape. Control characters are smaller than a space, so subtracting a space makes them negative. The
    // XOR turns quotes and backslashes into 0, and subtracting 1 makes them negative. Letters outside ASCII always have
    // the highest bit, so `~eight` ignores them.
    const uint64_t quotes = eight ^ Ones * '"', backslashes = eight ^ Ones * '\\';
    return !(((eight - Ones * ' ') | (quotes - Ones) | (backslashes - Ones)) & ~eight & HighestBits);
}

template <class T>
const T& As(const void* value) noexcept {
    return *static_cast<const T*>(value);
}

/// Returns true if the value is null. Members with this value aren't written.
bool IsAbsent(TypeKind kind, const TypeInfo& type, const void* value) {
    if (kind == TypeKind::Optional) return !type.access(value);
    // References, texts and collections are stored as a single pointer, which is null if the value is null.
    return (kind >= TypeKind::Class || kind == TypeKind::String) && !As<const void*>(value);
}

}

String Json2WriterStrT::Serialize(const JsonPlan& plan, const void* value) {
    const auto lastSize = plan.lastSize.load(std::memory_order_relaxed);
    _json.Room(lastSize + lastSize / 16);
    Write(plan, value);
    plan.lastSize.store(_json.Size(), std::memory_order_relaxed);
    return _json.ToString();
}

template <class Number>
void Json2WriterStrT::WriteNumber(Number value) {
    char* to = _json.Room(MaxNumberText);
    _json.Finish(std::to_chars(to, to + MaxNumberText, value).ptr);
}

void Json2WriterStrT::Enclose(size_t start, char open, char close) {
    if (_json.Size() == start)
        _json.Add(open);
    else
        _json.Set(start, open);  // replaces the first comma
    _json.Add(close);
}

/// Writes a text in quotes. Copies eight characters at once if none of them needs a backslash.
void Json2WriterStrT::WriteText(std::string_view text) {
    char* at = _json.Room(2 * text.size() + 2);  // enough if each character needs a backslash
    *at++ = '"';
    const char* from = text.data();
    const char* end = from + text.size();
    while (from != end) {
        if (end - from >= 8 && IsPlain(from)) {
            std::memcpy(at, from, 8);
            at += 8;
            from += 8;
            continue;
        }
        const char c = *from++;
        if (const char escape = Escapes[static_cast<unsigned char>(c)]) {
            *at++ = '\\';
            *at++ = escape;
        } else {
            *at++ = c;
        }
    }
    *at++ = '"';
    _json.Finish(at);
}

/// Writes a list of bytes as a Base64 text.
void Json2WriterStrT::WriteBytes(const void* value) {
    const auto* list = As<const ListStorage*>(value);
    const auto count = static_cast<size_t>(list->Count());
    char* at = _json.Room(Base64::TextSize(count) + 2);
    *at++ = '"';
    at = Base64::Encode(at, {reinterpret_cast<const char*>(list->Items()), count});
    *at++ = '"';
    _json.Finish(at);
}

/// Writes a value of any type, which `plan` describes. The first `switch` writes the types that can't be null, and the
/// second one the others.
void Json2WriterStrT::Write(const JsonPlan& plan, const void* value) {
    switch (plan.kind) {
    case TypeKind::Bool: return _json.Add(As<bool>(value) ? '1' : '0');  // records have numbers, not `true` and `false`
    case TypeKind::Char: {
        TextBuffer text;
        text.AddCodePoint(As<char16_t>(value));
        return WriteText(text.View());
    }
    case TypeKind::Int8: return WriteNumber<int64_t>(As<int8_t>(value));
    case TypeKind::UInt8: return WriteNumber<int64_t>(As<uint8_t>(value));
    case TypeKind::Int16: return WriteNumber<int64_t>(As<int16_t>(value));
    case TypeKind::UInt16: return WriteNumber<int64_t>(As<uint16_t>(value));
    case TypeKind::Int32: return WriteNumber<int64_t>(As<int32_t>(value));
    case TypeKind::UInt32: return WriteNumber<int64_t>(As<uint32_t>(value));
    case TypeKind::Int64: return WriteNumber(As<int64_t>(value));
    case TypeKind::UInt64: return WriteNumber(As<uint64_t>(value));
    case TypeKind::Double: return _json.Finish(WriteRoundTrip(_json.Room(MaxNumberText), As<double>(value)));
    case TypeKind::Float: return _json.Finish(WriteRoundTrip(_json.Room(MaxNumberText), As<float>(value)));
    case TypeKind::DateTime: return WriteNumber(As<DateTime>(value).ToUnixMilliseconds());
    case TypeKind::TimeSpan: return WriteNumber(As<TimeSpan>(value).Ticks());
    case TypeKind::Guid: return WriteText(As<Guid>(value).ToString().View());
    case TypeKind::Enum: return Write(*plan.element, value);  // as a number
    default: break;
    }
    if (IsAbsent(plan.kind, *plan.type, value)) return _json.Add("null");
    switch (plan.kind) {
    case TypeKind::String: return WriteText(As<String>(value).View());
    case TypeKind::Class: return WriteObject(plan, As<const RefTarget*>(value)->AsObject());
    case TypeKind::Optional: return Write(*plan.element, plan.type->access(value));
    case TypeKind::List: return plan.isBytes ? WriteBytes(value) : WriteList(plan, value);
    case TypeKind::Set: return WriteSet(plan, value);
    case TypeKind::Dictionary: return WriteDictionary(plan, value);
    default:
        throw JsonException("Unable to generate JSON writer for unsupported type " + plan.type->Name());
    }
}

inline void Json2WriterStrT::WriteMember(const JsonMember& member, const void* value) {
    if (IsAbsent(member.kind, *member.info->type, value)) return;
    char* at = _json.Room(std::max(member.text.size(), size_t{8}));
    std::memcpy(at, &member.head, 8);
    if (member.text.size() > 8) std::memcpy(at, member.text.data(), member.text.size());
    _json.Finish(at + member.text.size());
    Write(*member.plan, value);
}

/// Writes an object with its members. Stored members are read directly from the memory of the object. The others are
/// computed by a function, which stores its result in a temporary variable. Each member starts with a comma, and
/// Enclose() turns the first comma into a bracket.
void Json2WriterStrT::WriteObject(const JsonPlan& plan, const Object& object) {
    if (++_depth > MaxDepth) ThrowTooDeep();
    const size_t start = _json.Size();
    const auto* memory = reinterpret_cast<const std::byte*>(&object);
    for (const auto& member : plan.members) {
        if (member.isStored) {
            WriteMember(member, memory + member.offset);
            continue;
        }
        JsonTemporary value(object, *member.info);
        WriteMember(member, value.Place());
    }
    Enclose(start, '{', '}');
    --_depth;
}

/// Writes a list as an array. Each element starts with a comma, and Enclose() turns the first comma into a bracket.
void Json2WriterStrT::WriteList(const JsonPlan& plan, const void* value) {
    if (++_depth > MaxDepth) ThrowTooDeep();
    const auto* list = As<const ListStorage*>(value);
    const size_t start = _json.Size();
    // Read the size of the list each time, because it may change during the loop: computed members can run any code.
    for (int32_t i = 0; i < list->Count(); ++i) {
        _json.Add(',');
        Write(*plan.element, list->Items() + size_t{list->Traits().size} * static_cast<size_t>(i));
    }
    Enclose(start, '[', ']');
    --_depth;
}

/// Writes a set as an array. Each element starts with a comma, and Enclose() turns the first comma into a bracket.
/// `MaxDepth` is only needed to find objects that contain themselves. WriteObject() checks it, so sets needn't.
void Json2WriterStrT::WriteSet(const JsonPlan& plan, const void* value) {
    const auto* set = As<const DictionaryStorage*>(value);
    const size_t start = _json.Size();
    for (int32_t i = 0; i < set->Entries().Count(); ++i) {
        const auto* entry = set->Entry(i);
        const bool isRemoved = !DictionaryStorage::HashAt(entry);  // only removed entries have the hash 0
        if (isRemoved) continue;
        _json.Add(',');
        Write(*plan.element, entry + plan.type->keyAt);
    }
    Enclose(start, '[', ']');
}

/// Writes a dictionary as an object. The keys of a JSON object must be texts, so other keys, such as numbers, are put
/// in quotes. Each entry starts with a comma, and Enclose() turns the first comma into a bracket.
void Json2WriterStrT::WriteDictionary(const JsonPlan& plan, const void* value) {
    if (++_depth > MaxDepth) ThrowTooDeep();
    const auto* table = As<const DictionaryStorage*>(value);
    const bool isText = plan.key->kind == TypeKind::String || plan.key->kind == TypeKind::Guid ||
                        plan.key->kind == TypeKind::Char;
    const size_t start = _json.Size();
    for (int32_t i = 0; i < table->Entries().Count(); ++i) {
        const auto* entry = table->Entry(i);
        const bool isRemoved = !DictionaryStorage::HashAt(entry);  // only removed entries have the hash 0
        if (isRemoved) continue;
        _json.Add(',');
        if (!isText) _json.Add('"');
        Write(*plan.key, entry + plan.type->keyAt);
        if (!isText) _json.Add('"');
        _json.Add(':');
        Write(*plan.element, entry + plan.type->elementAt);
    }
    Enclose(start, '{', '}');
    --_depth;
}

}
