#include "base/Guid.h"

#include <sys/random.h>

#include <algorithm>
#include <cstring>

#include "base/Exception.h"
#include "base/text/Hex.h"

namespace vantrel {

namespace {

/// The binary form stores each of the first three groups of the text backwards. For example, the text "00112233-…"
/// begins with the bytes 33 22 11 00. Byte `i` of the binary form is byte `Layout[i]` of the text.
constexpr int Layout[16] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};

/// The lengths of the text without and with its four hyphens.
constexpr size_t SizeOfDigits = 32, SizeWithHyphens = 36;

/// Returns true if the text has a hyphen before this byte.
constexpr bool IsAfterHyphen(int byte) { return byte == 4 || byte == 6 || byte == 8 || byte == 10; }

}

Guid::Guid(std::span<const uint8_t, 16> bytes) noexcept {
    for (int i = 0; i < 16; ++i) _bytes[Layout[i]] = bytes[i];
}

std::array<uint8_t, 16> Guid::ToByteArray() const noexcept {
    std::array<uint8_t, 16> bytes;
    for (int i = 0; i < 16; ++i) bytes[i] = _bytes[Layout[i]];
    return bytes;
}

Guid Guid::NewGuid() {
    Guid guid;
    if (getrandom(guid._bytes.data(), 16, 0) != 16) throw IOException("No random numbers");
    guid._bytes[6] = (guid._bytes[6] & 0x0F) | 0x40;
    guid._bytes[8] = (guid._bytes[8] & 0x3F) | 0x80;
    return guid;
}

/// Parses 32 hexadecimal digits, with or without the usual hyphens and brackets. Returns false and keeps `guid` if the
/// text is invalid.
bool Guid::TryParse(std::string_view text, Guid& guid) noexcept {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    constexpr size_t SizeWithBrackets = 38;
    const bool hasBrackets = text.size() == SizeWithBrackets && ((text.front() == '{' && text.back() == '}') ||
                                                              (text.front() == '(' && text.back() == ')'));
    if (hasBrackets) text = text.substr(1, SizeWithHyphens);
    const bool hasHyphens = text.size() == SizeWithHyphens;
    if (!hasHyphens && text.size() != SizeOfDigits) return false;
    Guid read;
    size_t at = 0;
    for (int i = 0; i < 16; ++i) {
        if (hasHyphens && IsAfterHyphen(i) && text[at++] != '-') return false;
        const int high = HexDigit(text[at++]), low = HexDigit(text[at++]);
        if (high < 0 || low < 0) return false;
        read._bytes[i] = static_cast<uint8_t>(high << 4 | low);
    }
    guid = read;
    return true;
}

Guid Guid::Parse(std::string_view text) {
    Guid guid;
    if (!TryParse(text, guid)) throw FormatException("Unrecognized Guid format");
    return guid;
}

String Guid::ToString() const { return ToString("D"); }

/// Returns the hexadecimal digits in lower case. The format "D" is the default and adds hyphens. "N" has none.
String Guid::ToString(std::string_view format) const {
    const bool hasHyphens = format != "N" && format != "n";
    if (hasHyphens && format != "D" && format != "d" && !format.empty())
        throw FormatException("Format string can be only \"D\" or \"N\"");
    return String::Build(hasHyphens ? SizeWithHyphens : SizeOfDigits, [&](char* to) {
        constexpr char HexDigits[] = "0123456789abcdef";
        for (int i = 0; i < 16; ++i) {
            if (hasHyphens && IsAfterHyphen(i)) *to++ = '-';
            *to++ = HexDigits[_bytes[i] >> 4];
            *to++ = HexDigits[_bytes[i] & 15];
        }
    });
}

}

size_t std::hash<vantrel::Guid>::operator()(const vantrel::Guid& guid) const noexcept {
    uint64_t halves[2];
    std::memcpy(halves, guid._bytes.data(), 16);
    return halves[0] ^ halves[1] * 31;
}
