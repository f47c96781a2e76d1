/*
 * Converts between bytes and Base64 text in groups of three bytes and four characters. The
 * functions that write to a buffer do the work, and those that return a string allocate the space
 * and call them. Decoding looks up each character in `Values`, which is built from `Alphabet` at
 * compile time.
 */
#include "base/text/Base64.h"

#include <array>
#include <cstdint>

#include "base/Exception.h"

namespace vantrel::Base64 {

namespace {

constexpr char Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
// Valid characters have values from 0 to 63, so combining them with `|` can't set this bit.
constexpr uint32_t Foreign = 0x80;

constexpr auto Values = [] {
    std::array<uint8_t, 256> values;
    values.fill(Foreign);
    for (uint8_t i = 0; i < 64; ++i) values[static_cast<unsigned char>(Alphabet[i])] = i;
    return values;
}();

}

/// Three bytes become four characters with six bits each. "=" fills up the last four characters.
char* Encode(char* to, std::string_view bytes) noexcept {
    const auto* from = reinterpret_cast<const uint8_t*>(bytes.data());
    size_t left = bytes.size();
    for (; left >= 3; left -= 3, from += 3) {
        const uint32_t three = uint32_t{from[0]} << 16 | uint32_t{from[1]} << 8 | from[2];
        *to++ = Alphabet[three >> 18];
        *to++ = Alphabet[three >> 12 & 63];
        *to++ = Alphabet[three >> 6 & 63];
        *to++ = Alphabet[three & 63];
    }
    if (left) {
        // The missing bytes count as zero. For example, the single byte 0x4D gives the values 19
        // and 16, so the text is "TQ==".
        const uint32_t rest = uint32_t{from[0]} << 16 | (left == 2 ? uint32_t{from[1]} << 8 : 0);
        *to++ = Alphabet[rest >> 18];
        *to++ = Alphabet[rest >> 12 & 63];
        *to++ = left == 2 ? Alphabet[rest >> 6 & 63] : '=';
        *to++ = '=';
    }
    return to;
}

ptrdiff_t Decode(char* to, std::string_view text) noexcept {
    if (text.size() % 4) return -1;
    if (text.empty()) return 0;
    const char* start = to;
    const auto* from = reinterpret_cast<const uint8_t*>(text.data());
    const int padding = text.ends_with("==") ? 2 : text.ends_with('=');  // the number of "=" at the end
    // A last group with padding is left to the code after the loop, because "=" counts as foreign
    // here. So "=" anywhere else makes the text invalid.
    const auto* end = from + text.size() - (padding ? 4 : 0);
    uint32_t seen = 0;  // all bits of the decoded characters; characters that aren't Base64 set the bit `Foreign`
    for (; from != end; from += 4) {
        const uint32_t a = Values[from[0]], b = Values[from[1]], c = Values[from[2]], d = Values[from[3]];
        seen |= a | b | c | d;
        const uint32_t three = a << 18 | b << 12 | c << 6 | d;
        *to++ = static_cast<char>(three >> 16);
        *to++ = static_cast<char>(three >> 8);
        *to++ = static_cast<char>(three);
    }
    if (padding) {
        const uint32_t a = Values[from[0]], b = Values[from[1]], c = padding == 1 ? Values[from[2]] : 0;
        seen |= a | b | c;
        *to++ = static_cast<char>(a << 2 | b >> 4);
        // For "TWE=", b is 22 and c is 4, so the low eight bits of 353 give 0x61.
        if (padding == 1) *to++ = static_cast<char>(b << 4 | c >> 2);
    }
    // Validity is checked once at the end, so `to` may already hold bytes when the result is -1.
    return seen & Foreign ? -1 : to - start;
}

String Encode(std::string_view bytes) {
    return String::Build(TextSize(bytes.size()), [&](char* to) { Encode(to, bytes); });
}

std::string Decode(std::string_view text) {
    std::string bytes(MostBytes(text.size()), '\0');
    const auto size = Decode(bytes.data(), text);
    if (size < 0) throw FormatException("The input is not a valid Base-64 string");
    bytes.resize(static_cast<size_t>(size));
    return bytes;
}

}
