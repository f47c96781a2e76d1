#include "base/text/Utf8.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace vantrel::Utf8 {

char32_t Next(std::string_view text, size_t& at) noexcept {
    int32_t place = 0;
    const auto left = static_cast<int32_t>(std::min<size_t>(text.size() - at, U8_MAX_LENGTH));
    UChar32 c;
    U8_NEXT_OR_FFFD(text.data() + at, place, left, c);
    at += static_cast<size_t>(place);
    return static_cast<char32_t>(c);
}

void Add(std::string& text, char32_t c) {
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = 0xFFFD;
    char bytes[U8_MAX_LENGTH];
    int32_t size = 0;
    U8_APPEND_UNSAFE(bytes, size, static_cast<uint32_t>(c));
    text.append(bytes, static_cast<size_t>(size));
}

bool IsLetter(char32_t c) noexcept { return u_isalpha(static_cast<UChar32>(c)); }
bool IsVisible(char32_t c) noexcept {
    constexpr char32_t BrailleBlank = 0x2800;  // Unicode doesn't count it as a space
    const auto character = static_cast<UChar32>(c);
    return u_isgraph(character) && !u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT) &&
           c != BrailleBlank;
}
char32_t ToLower(char32_t c) noexcept { return static_cast<char32_t>(u_tolower(static_cast<UChar32>(c))); }
char32_t ToUpper(char32_t c) noexcept {
    return c == U'ß' ? U'ẞ' : static_cast<char32_t>(u_toupper(static_cast<UChar32>(c)));
}

String Repaired(std::string_view text) {
    std::string repaired;
    size_t copied = 0;
    for (size_t at = 0, start = 0; at < text.size(); start = at) {
        // Next() returns U+FFFD for invalid bytes. It also returns U+FFFD if the text really contains this character.
        // Then there is nothing to replace.
        if (Next(text, at) != 0xFFFD || text.substr(start, at - start) == "\uFFFD") continue;
        repaired.append(text, copied, start - copied).append("\uFFFD");
        copied = at;
    }
    return copied ? String(repaired.append(text, copied)) : String(text);
}

}
