#include "base/text/Utf16.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>

#include <algorithm>

#include "base/Exception.h"
#include "base/text/Utf8.h"

namespace vantrel::Utf16 {

namespace {

bool IsStart(char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }
bool IsPair(char c) { return static_cast<unsigned char>(c) >= 0xF0; }
bool HasLetterOrDigit(std::string_view text) {
    for (const char32_t character : Utf8::Characters(text))
        if (u_isalnum(static_cast<UChar32>(character))) return true;
    return false;
}

}

int32_t Length(std::string_view text) noexcept {
    int32_t units = 0;
    for (const char c : text) units += IsStart(c) + IsPair(c);
    return units;
}

std::string_view Cut(std::string_view text, int32_t units) noexcept {
    if (static_cast<int64_t>(text.size()) <= units) return text;
    return text.substr(0, static_cast<size_t>(ToBytes(text, std::max(units, 0))));
}

String Abbreviated(std::string_view text, int32_t units) {
    const auto start = Cut(text, units);
    return start.size() == text.size() && Length(text) < units ? String(text) : String::Concat({start, "..."});
}

/// "ä1" has two units, but three bytes. So unit 1 is byte 2.
int32_t ToBytes(std::string_view text, int32_t unit) noexcept {
    size_t at = 0;
    // `unit` is the number of units that are still to be skipped. It becomes negative at the character that contains
    // the position.
    while (at < text.size()) {
        unit -= IsPair(text[at]) ? 2 : 1;  // most emoji have two units
        if (unit < 0) break;
        do ++at;  // go to the first byte of the next character
        while (at < text.size() && !IsStart(text[at]));
    }
    return static_cast<int32_t>(at);
}

int32_t FromBytes(std::string_view text, int32_t byte) noexcept {
    auto at = static_cast<size_t>(std::clamp<int64_t>(byte, 0, static_cast<int64_t>(text.size())));
    while (at > 0 && at < text.size() && !IsStart(text[at])) --at;
    return Length(text.substr(0, at));
}

int32_t MoveCursor(std::string_view text, int32_t from, int32_t direction, Step step) {
    auto error = U_ZERO_ERROR;
    const icu::LocalUTextPointer bytes(
        utext_openUTF8(nullptr, text.data(), static_cast<int64_t>(text.size()), &error));
    const auto kind = step == Step::Word ? UBRK_WORD : UBRK_CHARACTER;
    const icu::LocalUBreakIteratorPointer borders(ubrk_open(kind, "", nullptr, 0, &error));
    ubrk_setUText(borders.getAlias(), bytes.getAlias(), &error);
    if (U_FAILURE(error))
        throw InvalidOperationException(String::Concat({"Finding words failed: ", u_errorName(error)}));
    auto place = ToBytes(text, from);
    while (true) {
        const auto next = direction < 0 ? ubrk_preceding(borders.getAlias(), place)
                                        : ubrk_following(borders.getAlias(), place);
        if (next == UBRK_DONE) break;  // the cursor is at the start or at the end of the text
        const auto start = static_cast<size_t>(std::min(place, next)), end = static_cast<size_t>(std::max(place, next));
        place = next;
        // For ICU, spaces and punctuation are words too. So continue until the cursor has passed a letter or a digit.
        if (step == Step::Character || HasLetterOrDigit(text.substr(start, end - start))) break;
    }
    return FromBytes(text, place);
}

}
