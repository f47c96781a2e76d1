#include "base/String.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cstring>
#include <new>

#include "base/Exception.h"
#include "base/List.h"

namespace vantrel {

constinit const String::EmptyText String::Empty = {{-1, 0}, '\0'};

/// Returns a text of this size, whose characters the caller must fill in. All empty texts share one constant. The
/// memory of a text begins with a header, and the characters follow.
String String::OfSize(size_t size) {
    if (size > INT32_MAX - 64) throw ArgumentOutOfRangeException("size");
    String text;
    if (size == 0) {
        text._data = &Empty.header;
        return text;
    }
    void* block = ::operator new(sizeof(Header) + size + 1);  // one more character for the zero at the end
    text._data = new (block) Header{1, static_cast<int32_t>(size)};
    static_cast<char*>(block)[sizeof(Header) + size] = '\0';
    return text;
}

void String::Free(const Header* data) noexcept { ::operator delete(const_cast<Header*>(data)); }

String::String(const char* text) {
    if (text) *this = String(std::string_view(text));
}

String::String(std::string_view text) {
    *this = Build(text.size(), [&](char* to) { std::memcpy(to, text.data(), text.size()); });
}

int32_t String::IndexOf(std::string_view part, int32_t from) const {
    if (from < 0 || from > Size()) ThrowIndexOutOfRange();
    const auto place = View().find(part, static_cast<size_t>(from));
    return place == std::string_view::npos ? -1 : static_cast<int32_t>(place);
}

int32_t String::LastIndexOf(std::string_view part) const {
    const auto place = View().rfind(part);
    return place == std::string_view::npos ? -1 : static_cast<int32_t>(place);
}

String String::Substring(int32_t start) const { return Substring(start, Size() - start); }

String String::Substring(int32_t start, int32_t count) const {
    if (start < 0 || count < 0 || start > Size() - count) throw ArgumentOutOfRangeException("start");
    if (count == Size()) return *this;
    return String(View().substr(static_cast<size_t>(start), static_cast<size_t>(count)));
}

/// Replaces all occurrences of `what`. Throws if `what` is empty.
String String::Replace(std::string_view what, std::string_view with) const {
    if (what.empty()) throw ArgumentException("what");
    const auto text = View();
    auto place = text.find(what);
    if (place == std::string_view::npos) return *this;
    std::string result;
    size_t from = 0;
    for (; place != std::string_view::npos; place = text.find(what, from)) {
        result.append(text, from, place - from).append(with);
        from = place + what.size();
    }
    return result.append(text, from, text.size() - from);
}

namespace {

/// Returns the text without white space at its start and end. Also removes the white space of other languages.
std::string_view TrimSpace(std::string_view text) noexcept {
    int32_t start = 0;
    int32_t end = static_cast<int32_t>(text.size());
    while (start < end) {
        int32_t next = start;
        UChar32 c;
        U8_NEXT(text.data(), next, end, c);
        if (!u_isUWhiteSpace(c)) break;
        start = next;
    }
    while (end > start) {
        int32_t before = end;
        UChar32 c;
        U8_PREV(text.data(), start, before, c);
        if (!u_isUWhiteSpace(c)) break;
        end = before;
    }
    return text.substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
}

String Kept(const String& whole, std::string_view part) {
    return part.size() == whole.View().size() ? whole : String(part);
}

bool IsAsciiLetter(uint8_t c) noexcept { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

/// Converts a text to upper or lower case. `map` converts a single character. If the text contains only ASCII
/// characters, flips one bit of each letter instead, which is faster. `first` says which letters then change: 'A'
/// stands for A to Z, and 'a' for a to z.
template <class Map>
String MapCodePoints(const String& text, uint8_t first, Map map) {
    const auto from = text.View();
    const auto isAscii = [](char c) { return static_cast<uint8_t>(c) < 0x80; };
    const auto changes = [&](char c) { return static_cast<uint8_t>(static_cast<uint8_t>(c) - first) < 26; };
    if (std::all_of(from.begin(), from.end(), isAscii)) {
        if (std::none_of(from.begin(), from.end(), changes)) return text;
        return String::Build(from.size(), [&](char* to) {
            constexpr char CaseBit = 0x20;  // the difference between an upper-case and a lower-case ASCII letter
            for (const char c : from) *to++ = static_cast<char>(changes(c) ? c ^ CaseBit : c);
        });
    }
    std::string result;
    result.reserve(from.size());
    const auto end = static_cast<int32_t>(from.size());
    for (int32_t i = 0; i < end;) {
        const int32_t start = i;
        UChar32 c;
        U8_NEXT(from.data(), i, end, c);
        if (c < 0) {  // invalid UTF-8 is copied unchanged
            result.append(from, static_cast<size_t>(start), static_cast<size_t>(i - start));
            continue;
        }
        char bytes[4];
        int32_t count = 0;
        U8_APPEND_UNSAFE(bytes, count, map(c));
        result.append(bytes, static_cast<size_t>(count));
    }
    return result;
}

/// Splits a text at each separator. `size` is the number of bytes of the separator. With `dropEmpty`, leaves out empty
/// parts.
template <class Separator>
List<String> SplitBy(std::string_view text, Separator separator, size_t size, bool dropEmpty) {
    auto parts = List<String>::New();
    for (size_t from = 0;;) {
        const auto place = text.find(separator, from);
        const auto part = text.substr(from, place == std::string_view::npos ? place : place - from);
        if (!dropEmpty || !part.empty()) parts.Add(String(part));
        if (place == std::string_view::npos) return parts;
        from = place + size;
    }
}

}

String String::Trim() const { return Kept(*this, TrimSpace(View())); }

String String::Trim(std::string_view chars) const { return TrimStart(chars).TrimEnd(chars); }

String String::TrimStart(std::string_view chars) const {
    const auto text = View();
    const auto start = text.find_first_not_of(chars);
    return Kept(*this, start == std::string_view::npos ? std::string_view() : text.substr(start));
}

String String::TrimEnd(std::string_view chars) const {
    return Kept(*this, View().substr(0, View().find_last_not_of(chars) + 1));
}

List<String> String::Split(char separator, bool dropEmpty) const { return SplitBy(View(), separator, 1, dropEmpty); }

List<String> String::Split(std::string_view separator, bool dropEmpty) const {
    if (separator.empty()) throw ArgumentException("separator");
    return SplitBy(View(), separator, separator.size(), dropEmpty);
}

String String::ToLower() const { return MapCodePoints(*this, 'A', u_tolower); }
String String::ToUpper() const { return MapCodePoints(*this, 'a', u_toupper); }

bool String::IsNullOrWhiteSpace(const String& text) noexcept { return TrimSpace(text.ViewOrEmpty()).empty(); }

/// Joins the parts to one text, with the separator between them. Null is treated as an empty text.
String String::Join(std::string_view separator, const List<String>& parts) {
    std::string result;
    bool first = true;
    for (const auto& part : parts) {
        if (!first) result += separator;
        first = false;
        result += part.ViewOrEmpty();
    }
    return result;
}

String String::Concat(std::initializer_list<std::string_view> parts) {
    size_t size = 0;
    for (const auto part : parts) size += part.size();
    return Build(size, [&](char* to) {
        for (const auto part : parts) {
            if (!part.empty()) std::memcpy(to, part.data(), part.size());
            to += part.size();
        }
    });
}

/// Compares two texts without regard to upper and lower case. Null only equals null.
bool String::EqualsIgnoreCase(const String& a, const String& b) noexcept {
    if (a.IsNull() || b.IsNull()) return a.IsNull() == b.IsNull();
    const auto left = a.ViewOrEmpty(), right = b.ViewOrEmpty();
    const auto leftEnd = static_cast<int32_t>(left.size()), rightEnd = static_cast<int32_t>(right.size());
    int32_t i = 0, j = 0;
    while (i < leftEnd && j < rightEnd) {
        const auto leftByte = static_cast<uint8_t>(left[i]), rightByte = static_cast<uint8_t>(right[j]);
        const bool areAscii = (leftByte | rightByte) < 0x80;
        if (areAscii) {
            constexpr uint8_t CaseBit = 0x20;  // the difference between an upper-case and a lower-case letter
            const bool isOtherCase = IsAsciiLetter(leftByte) && (leftByte ^ rightByte) == CaseBit;
            if (leftByte != rightByte && !isOtherCase) return false;
            ++i;
            ++j;
            continue;
        }
        const int32_t fromLeft = i, fromRight = j;
        UChar32 leftChar, rightChar;
        U8_NEXT(left.data(), i, leftEnd, leftChar);
        U8_NEXT(right.data(), j, rightEnd, rightChar);
        if (leftChar < 0 || rightChar < 0) {  // invalid UTF-8 only equals the same bytes
            if (left.substr(fromLeft, i - fromLeft) != right.substr(fromRight, j - fromRight)) return false;
        } else if (leftChar != rightChar && u_toupper(leftChar) != u_toupper(rightChar)) {
            return false;
        }
    }
    return i == leftEnd && j == rightEnd;
}

}
