#include "json/JsonReaderStr.h"

#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <bit>

#include "base/DateTime.h"
#include "base/Guid.h"
#include "base/ListStorage.h"
#include "base/Number.h"
#include "base/TimeSpan.h"
#include "base/text/Base64.h"
#include "base/text/Utf16.h"
#include "json/JsonException.h"
#include "json/JsonMain.h"
#include "json/JsonTemporary.h"

namespace vantrel {

namespace {

constexpr int MaxDepth = 1000;  // real records have fewer levels, and every stack is large enough

bool IsDigit(char c) noexcept { return static_cast<unsigned char>(c - '0') < 10; }
bool IsSpace(char c) noexcept { return c == ' ' || c == '\n' || c == '\r' || c == '\t'; }
/// Returns true if a number may start with this character. NaN and Infinity are numbers too.
bool BeginsNumber(char c) noexcept {
    return IsDigit(c) || c == '-' || c == '+' || c == '.' || c == 'N' || c == 'I';
}
/// Returns true if a number ends before this character. The zero at the end of the text also ends a number.
bool EndsNumber(char c) noexcept {
    return c == ',' || c == '}' || c == ']' || static_cast<unsigned char>(c) <= ' ';
}
bool ContinuesCharacter(char c) noexcept { return (c & 0xC0) == 0x80; }

/// A number whose eight bytes are all 1. `Ones * c` has the character `c` in each byte, so it can be compared with
/// eight characters of the JSON at once.
constexpr uint64_t Ones = 0x0101'0101'0101'0101;

/// Returns the next eight characters as the bytes of one number. The first character is the lowest byte.
uint64_t EightAt(const char* text) noexcept {
    uint64_t eight;
    std::memcpy(&eight, text, 8);
    return eight;
}

/// Finds the lowest zero byte of `bytes`. The lowest set bit of the result is in this byte. The result is 0 if there is
/// no zero byte. Ignore the higher bits of the result: they can be wrong, because the subtraction borrows from the
/// bytes above a zero byte.
uint64_t ZeroBytes(uint64_t bytes) noexcept { return (bytes - Ones) & ~bytes & Ones * 0x80; }

constexpr uint32_t Powers[] = {1, 10, 100, 1'000, 10'000, 100'000, 1'000'000, 10'000'000, 100'000'000};

/// Reads up to eight digits from `text` and appends them to the number `value`. Returns how many digits there were. For
/// example, the text "345," changes a `value` of 12 to 12345, and the result is 3. This function always reads eight
/// characters at once, as the bytes of one integer, because this is much faster than a loop.
inline int AddDigits(const char* text, uint64_t& value) noexcept {
    uint64_t digits = EightAt(text) ^ Ones * '0';  // each digit becomes a byte with the value 0 to 9
    // A byte that is larger than 9 isn't a digit. Set the highest bit of each such byte: adding 0x76 changes 10 to
    // 0x80. The addition can overflow for large bytes, but `| digits` keeps their highest bit. The lowest of these bits
    // shows where the digits end.
    const uint64_t nonDigits = ((digits + Ones * 0x76) | digits) & Ones * 0x80;
    const int count = nonDigits ? std::countr_zero(nonDigits) / 8 : 8;
    if (count == 0) return 0;
    // Add leading zeros, so that there are always eight digits. The first digit is in the lowest byte, so a shift to
    // the left makes room before it. This also removes the characters after the number. The next comments use the
    // digits 12345678 as an example.
    digits <<= 64 - 8 * count;
    // Join each digit with the next one: 1 * 10 + 2 = 12. Every second byte now contains such a pair: 12, 34, 56 or 78.
    // The bytes between them aren't needed.
    digits = digits * 10 + (digits >> 8);
    // The result is 12 * 1'000'000 + 34 * 10'000 + 56 * 100 + 78. The first `&` selects the pairs 12 and 56, and the
    // second one selects 34 and 78. Each multiplication handles two pairs at once. The sum is in the upper 32 bits, so
    // shift it down at the end.
    digits = ((digits & 0x0000'00FF'0000'00FF) * (100 + (uint64_t{1'000'000} << 32)) +
              (digits >> 16 & 0x0000'00FF'0000'00FF) * (1 + (uint64_t{10'000} << 32))) >> 32;
    value = value * Powers[count] + digits;
    return count;
}

/// Converts any text to a whole number, and never fails. Stops at a dot, so "12.7" becomes 12. Treats all other
/// characters as digits, except for signs: "e" counts as 'e' - '0' = 53, so "1e5" becomes (1 * 10 + 53) * 10 + 5 = 635.
/// Don't make this stricter, because responses and saved files have always been read in this way.
int64_t ParseLeniently(std::string_view text) noexcept {
    uint64_t value = 0;
    bool negative = false;
    const auto addDigit = [&value](uint64_t unit) { value = value * 10 + unit - '0'; };
    const auto end = static_cast<int32_t>(text.size());
    for (int32_t i = 0; i < end;) {
        UChar32 c;
        U8_NEXT_OR_FFFD(text.data(), i, end, c);
        if (c == '.') break;
        if (c == '+' || c == '-') {
            negative = c == '-';
        } else if (U_IS_BMP(c)) {
            addDigit(static_cast<uint64_t>(c));
        } else {  // a character with two UTF-16 units, such as an emoji, counts as two digits
            addDigit(U16_LEAD(c));
            addDigit(U16_TRAIL(c));
        }
    }
    return static_cast<int64_t>(negative ? 0 - value : value);
}

template <class T>
void Store(void* to, T value) noexcept {
    *static_cast<T*>(to) = value;
}

/// Stores the number in a variable of type T. Returns false if it doesn't fit into this type.
template <class T>
bool StoreIfFits(void* to, int64_t value) noexcept {
    Store(to, static_cast<T>(value));
    return static_cast<int64_t>(static_cast<T>(value)) == value;
}

/// Stores a number as an enum of this type. Throws if the number is too large for the enum.
void StoreEnum(const TypeInfo& type, int64_t value, void* to) {
    const bool fits = [&] {
        switch (type.element->kind) {  // the type of the enum's numbers
        case TypeKind::Int8: return StoreIfFits<int8_t>(to, value);
        case TypeKind::UInt8: return StoreIfFits<uint8_t>(to, value);
        case TypeKind::Int16: return StoreIfFits<int16_t>(to, value);
        case TypeKind::UInt16: return StoreIfFits<uint16_t>(to, value);
        case TypeKind::Int32: return StoreIfFits<int32_t>(to, value);
        case TypeKind::UInt32: return StoreIfFits<uint32_t>(to, value);
        default: return StoreIfFits<int64_t>(to, value);
        }
    }();
    if (!fits) throw OverflowException(String("Value was either too large or too small for ") + type.name);
}

Guid ReadGuid(std::string_view text) {
    if (text.size() >= 31) return Guid::Parse(text);
    uint8_t bytes[Base64::MostBytes(32)];
    if (Base64::Decode(reinterpret_cast<char*>(bytes), text) != 16) throw FormatException("Unrecognized Guid format");
    return Guid(std::span<const uint8_t, 16>(bytes, 16));
}

char16_t FirstUnit(std::string_view text) {
    if (text.empty()) throw FormatException("String must be exactly one character long");
    int32_t i = 0;
    UChar32 c;
    U8_NEXT_OR_FFFD(text.data(), i, static_cast<int32_t>(text.size()), c);
    return static_cast<char16_t>(U_IS_BMP(c) ? c : U16_LEAD(c));
}

}

JsonReaderStr::JsonReaderStr(const String& json)
    : _start(json.ViewOrEmpty().data()), _at(_start), _end(_start + json.ViewOrEmpty().size()) {}

void JsonReaderStr::Read(const JsonPlan& plan, void* to) {
    while (_at < _end && IsSpace(*_at)) ++_at;
    if (_at < _end)
        ReadValue(plan, *_at++, to);
    else
        ReadNull(plan, to);
}

void JsonReaderStr::Fail(std::string_view message, const char* at) const {
    const auto index = Utf16::Length({_start, static_cast<size_t>(at - _start)});
    throw JsonException(String::Concat({message, vantrel::ToString(index).View()}));
}

void JsonReaderStr::FailAtEnd() const { throw JsonException("Unexpectedly reached end of JSON text"); }

void JsonReaderStr::Enter() {
    if (++_depth > MaxDepth) Fail("Nested too deeply at index ", _at - 1);
}

inline char JsonReaderStr::Next() {
    if (static_cast<unsigned char>(*_at) <= ' ') SkipSpace();
    return *_at++;
}

void JsonReaderStr::SkipSpace() {
    while (IsSpace(*_at)) ++_at;  // the loop ends at the zero after the text
    if (_at >= _end) throw JsonException("Reached end of JSON text unexpectedly");
}

inline const JsonMember* JsonReaderStr::NextMember(const JsonPlan& plan, const JsonMember* next) {
    constexpr ptrdiff_t BytesToCompare = 9;  // a comma, and the eight bytes that StandsAt() always reads
    if (_end - _at < BytesToCompare) return nullptr;
    // The JSON usually has the members in the order of the plan, but null members are left out. So compare the name
    // with several members.
    const char* at = _at + (*_at == ',');
    const auto* end = plan.members.data() + plan.members.size();
    for (int tries = 0; tries < 4 && next != end; ++tries, ++next) {
        if (!next->StandsAt(at, _end)) continue;
        _at = at + next->text.size();  // `text` is the name with its quotes and the colon
        return next;
    }
    return nullptr;
}

void JsonReaderStr::TakeToken(char token) {
    const std::string_view rest(_at, static_cast<size_t>(_end - _at));
    std::string_view wanted;
    switch (token) {
    case 't': wanted = "rue"; break;
    case 'f': wanted = "alse"; break;
    case 'n': wanted = "ull"; break;
    default:
        if (BeginsNumber(token) || std::string_view("{}[]:,\"").find(token) != std::string_view::npos) return;
        Fail("Could not find JSON token at index ", _at - 1);
    }
    if (!rest.starts_with(wanted)) Fail("Could not find JSON token at index ", _at - 1);
    _at += wanted.size();
}

void JsonReaderStr::TakeValueToken(char token) {
    TakeToken(token);
    if (token == '}' || token == ']' || token == ':' || token == ',') Fail("Unrecognized JSON token at index ", _at);
}

void JsonReaderStr::Refuse(const JsonPlan& plan, char token) {
    const char* at = _at - 1;
    TakeValueToken(token);
    throw InvalidCastException(
        String::Concat({"Can't read ", plan.type->Name(), " from the JSON value at index ",
                        vantrel::ToString(Utf16::Length({_start, static_cast<size_t>(at - _start)}))}));
}

/// `token` is the first character of the number, which was already read.
inline bool JsonReaderStr::TryWhole(char token, int64_t& value) noexcept {
    const bool negative = token == '-';
    const char* at = negative ? _at : _at - 1;
    if (!IsDigit(*at)) return false;
    uint64_t digits = 0;
    // Read up to 16 digits in two steps, which is enough for dates and identifiers. The loop below reads further
    // digits. It can't run past the text, because a zero follows there.
    if (_end - at >= 16) {
        const int count = AddDigits(at, digits);
        at += count;
        if (count == 8) at += AddDigits(at, digits);
    }
    for (; IsDigit(*at); ++at) digits = digits * 10 + static_cast<uint64_t>(*at - '0');
    if (!EndsNumber(*at)) return false;
    _at = at;
    value = static_cast<int64_t>(negative ? 0 - digits : digits);
    return true;
}

/// Reads a plain decimal number such as -12.75. `token` is its first character, which was already read. Returns false
/// and reads nothing if the number has another form or too many digits. Also returns false near the end of the JSON
/// text, because this function reads several characters at once. Then the caller uses a slower function.
inline bool JsonReaderStr::TryReal(char token, double& value) noexcept {
    const bool negative = token == '-';
    const char* at = negative ? _at : _at - 1;
    // AddDigits() always reads eight bytes, even if the number is shorter. So near the end of the text, it could read
    // past the end. Two calls, the dot between them and the character after the number need 18 bytes, so 24 are enough.
    constexpr ptrdiff_t EnoughBytes = 24;
    if (!IsDigit(*at) || _end - at < EnoughBytes) return false;
    uint64_t digits = 0;
    int decimals = 0;
    at += AddDigits(at, digits);
    if (*at == '.') {
        decimals = AddDigits(at + 1, digits);
        at += decimals + 1;
    }
    // For -12.75, now divide 1275 by 100. A double stores whole numbers up to 2^53 exactly. So only the division
    // rounds, and the result is the double that is closest to the decimal number.
    constexpr uint64_t LargestExact = uint64_t{1} << 53;
    if (!EndsNumber(*at) || digits > LargestExact) return false;
    _at = at;
    value = static_cast<double>(digits) / Powers[decimals];
    if (negative) value = -value;
    return true;
}

/// Reads a value into a variable. `plan` describes the type of the variable, and `token` is the first character of the
/// value, which was already read. Many values can also be written as texts, for example "12" for a number.
void JsonReaderStr::ReadValue(const JsonPlan& plan, char token, void* to) {
    switch (plan.kind) {
    case TypeKind::Int32: return Store(to, static_cast<int32_t>(ReadLenient(plan, token)));
    case TypeKind::Int64: return Store(to, ReadLenient(plan, token));
    case TypeKind::DateTime: return Store(to, DateTime::FromUnixMilliseconds(ReadLenient(plan, token)));
    case TypeKind::TimeSpan: return Store(to, TimeSpan(ReadLenient(plan, token)));
    case TypeKind::Bool:
        if (token != 't' && token != 'f') return Store(to, ReadLenient(plan, token) != 0);
        TakeToken(token);
        return Store(to, token == 't');
    case TypeKind::Class:
        if (token == '{') return ReadObject(plan, to);
        break;
    case TypeKind::List:
        if (plan.isBytes && token != 'n') return ReadBytes(plan, token, to);
        if (token == '[') return ReadList(plan, to);
        break;
    case TypeKind::Dictionary:
        if (token == '{') return ReadDictionary(plan, to);
        break;
    case TypeKind::Set:
        // No record contains a set, so reading sets isn't supported. The JSON writer writes a set as an array, but such
        // an array is an error here. Only null and objects are accepted. An object is skipped, and the set becomes
        // empty.
        if (token != '{') break;
        Skip(token);
        return plan.type->reset(to);
    case TypeKind::Optional:
        if (token != 'n') return ReadValue(*plan.element, token, plan.type->emplace(to));
        break;
    case TypeKind::Double:
        if (TryReal(token, *static_cast<double*>(to))) return;
        return Convert(plan, ReadText(plan, token), to);
    case TypeKind::String:
        if (token == 'n') break;
        [[fallthrough]];
    default: return Convert(plan, ReadText(plan, token), to);
    }
    if (token != 'n') Refuse(plan, token);
    TakeToken(token);
    ReadNull(plan, to);
}

/// Sets a variable to null. Throws if its type has no null.
void JsonReaderStr::ReadNull(const JsonPlan& plan, void* to) {
    if (!plan.type->IsNullable())
        throw InvalidCastException(String::Concat({"Can't read ", plan.type->Name(), " from a JSON null"}));
    // Replace the old value by the default value, which is null for these types.
    const auto& traits = plan.type->Variable();
    if (traits.destroy) traits.destroy(to, 1);
    if (traits.construct)
        traits.construct(to, 1);
    else
        std::memset(to, 0, traits.size);
}

void JsonReaderStr::Convert(const JsonPlan& plan, std::string_view text, void* to) {
    switch (plan.kind) {
    // The first five types accept any text, see ParseLeniently(). The other number types throw if the text isn't a
    // number.
    case TypeKind::Bool: return Store(to, ParseLeniently(text) != 0);
    case TypeKind::Int32: return Store(to, static_cast<int32_t>(ParseLeniently(text)));
    case TypeKind::Int64: return Store(to, ParseLeniently(text));
    case TypeKind::DateTime: return Store(to, DateTime::FromUnixMilliseconds(ParseLeniently(text)));
    case TypeKind::TimeSpan: return Store(to, TimeSpan(ParseLeniently(text)));
    case TypeKind::Int8: return Store(to, Parse<int8_t>(text));
    case TypeKind::UInt8: return Store(to, Parse<uint8_t>(text));
    case TypeKind::Int16: return Store(to, Parse<int16_t>(text));
    case TypeKind::UInt16: return Store(to, Parse<uint16_t>(text));
    case TypeKind::UInt32: return Store(to, Parse<uint32_t>(text));
    case TypeKind::UInt64: return Store(to, Parse<uint64_t>(text));
    case TypeKind::Float: return Store(to, Parse<float>(text));
    case TypeKind::Double: return Store(to, Parse<double>(text));
    case TypeKind::Char: return Store(to, FirstUnit(text));
    case TypeKind::Guid: return Store(to, ReadGuid(text));
    case TypeKind::Enum: return StoreEnum(*plan.type, plan.type->enumTable().Parse(text), to);
    case TypeKind::String: *static_cast<String*>(to) = String(text); return;
    default: throw InvalidCastException("Can't read " + plan.type->Name() + " from a JSON text");
    }
}

int64_t JsonReaderStr::ReadLenient(const JsonPlan& plan, char token) {
    int64_t value;
    if (TryWhole(token, value)) return value;
    return ParseLeniently(ReadText(plan, token));
}

/// Reads an object into a new record, and stores this record in the variable. Skips members that the record doesn't
/// have.
void JsonReaderStr::ReadObject(const JsonPlan& plan, void* to) {
    Enter();
    auto* object = plan.type->create();
    if (auto* old = std::exchange(*static_cast<Object**>(to), object)) old->Release();
    // The members usually come in the order in which the record declares them. So try the expected member first, and
    // search for the name only if another member follows.
    const auto* expected = plan.members.data();
    for (;;) {
        const auto* member = NextMember(plan, expected);
        if (!member) {
            const char token = Next();
            if (token == ',') continue;
            if (token == '}') break;
            member = plan.Find(ReadName(token));
            ReadColon();
        }
        if (!member) {
            Skip(Next());
            continue;
        }
        expected = member + 1;
        // A stored member is a variable of the object, so read the value directly into it. A computed property has a
        // function that sets it. This function needs the value in a temporary variable.
        if (member->isStored) {
            ReadValue(*member->plan, Next(), reinterpret_cast<std::byte*>(object) + member->offset);
        } else {
            JsonTemporary value(*member->info->type);
            ReadValue(*member->plan, Next(), value.Place());
            member->info->set(object, value.Place());
        }
    }
    --_depth;
}

/// Reads an array into a new list.
void JsonReaderStr::ReadList(const JsonPlan& plan, void* to) {
    Enter();
    plan.type->reset(to);
    auto* list = *static_cast<ListStorage**>(to);
    for (;;) {
        const char token = Next();
        if (token == ',') continue;
        if (token == ']') break;
        ReadValue(*plan.element, token, list->AddDefault());
    }
    if (plan.type->filled) plan.type->filled(to);  // for example, a `CachedList` now fills its cache
    --_depth;
}

/// Reads a Base64 text into a new list of bytes.
void JsonReaderStr::ReadBytes(const JsonPlan& plan, char token, void* to) {
    const auto text = ReadText(plan, token);
    plan.type->reset(to);
    auto* list = *static_cast<ListStorage**>(to);
    const auto maxSize = static_cast<int32_t>(Base64::MostBytes(text.size()));
    const auto size = Base64::Decode(static_cast<char*>(list->MakeRoom(0, maxSize)), text);
    if (size < 0) throw FormatException("The input is not a valid Base-64 string");
    list->RemoveRange(static_cast<int32_t>(size), maxSize - static_cast<int32_t>(size));
}

/// Reads an object into a new dictionary. Throws if a key occurs twice.
void JsonReaderStr::ReadDictionary(const JsonPlan& plan, void* to) {
    Enter();
    plan.type->reset(to);
    for (;;) {
        const char token = Next();
        if (token == ',') continue;
        if (token == '}') break;
        JsonTemporary key(*plan.type->key);
        Convert(*plan.key, ReadName(token), key.Place());
        ReadColon();
        void* value = plan.type->add(to, key.Place());
        if (!value) {
            const ArgumentException failure("An item with the same key has already been added");
            // The exception doesn't say which dictionary has the repeated key. So also log the type of its keys.
            JsonMain::RaiseWarningOccurred(
                String::Concat({plan.type->key->Name(), "\r\n", failure.ToString()}));
            throw failure;
        }
        ReadValue(*plan.element, Next(), value);
    }
    --_depth;
}

std::string_view JsonReaderStr::ReadName(char token) {
    // A name should begin with a quote. If it begins with another valid token, skip this token and read the text up to
    // the next quote. For example, `truesize"` is read as the name "size".
    if (token != '"') TakeToken(token);
    return ReadString();
}

void JsonReaderStr::ReadColon() {
    const char token = Next();
    if (token == ':') return;
    TakeToken(token);
    Fail("Expected colon at index ", _at);
}

std::string_view JsonReaderStr::ReadText(const JsonPlan& plan, char token) {
    if (token == '"') return ReadString();
    if (!BeginsNumber(token)) Refuse(plan, token);
    return ReadNumber();
}

/// Most texts contain only ASCII, which is always valid, so this first looks for other characters. They are the bytes
/// whose highest bit is set.
inline std::string_view JsonReaderStr::Repaired(std::string_view text) {
    const char* at = text.data();
    size_t rest = text.size();
    for (; rest >= 8; at += 8, rest -= 8)
        if (EightAt(at) & Ones * 0x80) return RepairedUtf8(text);
    for (; rest; ++at, --rest)
        if (*at < 0) return RepairedUtf8(text);
    return text;
}

std::string_view JsonReaderStr::ReadNumber() {
    const char* start = _at - 1;
    while (!EndsNumber(*_at)) ++_at;
    return Repaired({start, static_cast<size_t>(_at - start)});
}

/// Checks eight bytes at once.
inline const char* JsonReaderStr::PlainEnd(const char* at) const noexcept {
    for (; _end - at >= 8; at += 8) {
        const uint64_t eight = EightAt(at);
        // Search for both characters. `^` changes each byte that is equal to the searched character to 0.
        const uint64_t found = ZeroBytes(eight ^ Ones * '"') | ZeroBytes(eight ^ Ones * '\\');
        if (found) return at + std::countr_zero(found) / 8;
    }
    while (at < _end && *at != '"' && *at != '\\') ++at;
    return at;
}

std::string_view JsonReaderStr::ReadString() {
    const char* start = _at;
    _at = PlainEnd(start);
    if (_at >= _end) FailAtEnd();
    if (*_at == '\\') return ReadEscapedString(start);
    return Repaired({start, static_cast<size_t>(_at++ - start)});
}

std::string_view JsonReaderStr::ReadEscapedString(const char* start) {
    _text.Shorten(0);
    char32_t half = 0;  // the first half of a surrogate pair, until the second half follows
    const auto addUnit = [&](char32_t unit) {
        if (unit < 0x80 && !half) return _text.Add(static_cast<char>(unit));
        if (half && U16_IS_TRAIL(unit)) {
            _text.AddCodePoint(static_cast<char32_t>(U16_GET_SUPPLEMENTARY(half, unit)));
            half = 0;
            return;
        }
        if (half) _text.AddCodePoint(std::exchange(half, 0));
        if (U16_IS_LEAD(unit))
            half = unit;
        else
            _text.AddCodePoint(unit);
    };
    const auto addPlain = [&](const char* end) {
        if (start == end) return;
        if (half) _text.AddCodePoint(std::exchange(half, 0));
        _text.Add(std::string_view(start, static_cast<size_t>(end - start)));
    };
    for (;; _at = PlainEnd(start)) {
        if (_at >= _end) FailAtEnd();
        addPlain(_at);
        if (*_at++ == '"') {
            if (half) _text.AddCodePoint(half);
            return Repaired(_text.View());
        }
        if (_at == _end) FailAtEnd();
        switch (*_at++) {
        case '"': addUnit('"'); break;
        case '/': addUnit('/'); break;
        case '\\': addUnit('\\'); break;
        case '0': addUnit('\0'); break;
        case 'a': addUnit('\a'); break;
        case 'b': addUnit('\b'); break;
        case 'f': addUnit('\f'); break;
        case 'n': addUnit('\n'); break;
        case 'r': addUnit('\r'); break;
        case 't': addUnit('\t'); break;
        case 'v': addUnit('\v'); break;
        case 'u':
            if (const auto unit = ReadUnicode(); unit >= 0) addUnit(static_cast<char32_t>(unit));
            break;
        default:  // unknown escape sequences are dropped
            while (_at < _end && ContinuesCharacter(*_at)) ++_at;
        }
        start = _at;
    }
}

/// Reads the four hexadecimal digits of an escape sequence such as "\u00e4". Any other character counts as the digit 0.
/// Returns -1 and reads nothing if the JSON ends before the fourth digit.
int32_t JsonReaderStr::ReadUnicode() {
    int32_t value = 0;
    const char* at = _at;
    for (int units = 0; units < 4; ++units) {
        if (at >= _end) return -1;
        const auto c = static_cast<unsigned char>(*at++);
        const int lower = c | 0x20;
        value <<= 4;
        if (IsDigit(static_cast<char>(c)))
            value += c - '0';
        else if (lower >= 'a' && lower <= 'f')
            value += lower - 'a' + 10;
        // An escape sequence always takes the next four UTF-16 units, even if they aren't digits. A character with four
        // bytes in UTF-8, such as an emoji, has two units in UTF-16. So it counts as two digits, which are both 0.
        const bool hasFourBytes = c >= 0xF0;
        if (hasFourBytes) {
            ++units;
            value <<= 4;
        }
        while (at < _end && ContinuesCharacter(*at)) ++at;  // skip the other bytes of the character
    }
    _at = at;
    return value & 0xFFFF;
}

/// Replaces invalid UTF-8 by U+FFFD. Returns the text itself if it is valid. Otherwise the result is valid until the
/// next call.
std::string_view JsonReaderStr::RepairedUtf8(std::string_view text) {
    const auto end = static_cast<int32_t>(text.size());
    int32_t at = 0;
    UChar32 c = 0;  // becomes negative at the first invalid character
    while (at < end && c >= 0) {
        if (end - at >= 8 && !(EightAt(text.data() + at) & Ones * 0x80))  // eight ASCII characters
            at += 8;
        else
            U8_NEXT(text.data(), at, end, c);
    }
    if (c >= 0) return text;
    _repaired.Shorten(0);
    for (at = 0; at < end;) {
        U8_NEXT_OR_FFFD(text.data(), at, end, c);
        _repaired.AddCodePoint(static_cast<char32_t>(c));
    }
    return _repaired.View();
}

/// Skips a value that isn't needed, for example because the record doesn't have this member. `token` is the first
/// character of the value, which was already read.
void JsonReaderStr::Skip(char token) {
    if (token == '"') {
        ReadString();
    } else if (token == '{' || token == '[') {
        Enter();
        const char close = token == '{' ? '}' : ']';
        for (;;) {
            const char next = Next();
            if (next == ',') continue;
            if (next == close) break;
            if (token == '[') {
                Skip(next);
                continue;
            }
            ReadName(next);
            ReadColon();
            Skip(Next());
        }
        --_depth;
    } else if (BeginsNumber(token)) {
        ReadNumber();
    } else {
        TakeValueToken(token);
    }
}

}
