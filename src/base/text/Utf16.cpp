#include "base/text/Utf16.h"

#include <algorithm>

namespace vantrel::Utf16 {

namespace {

bool IsStart(char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }
bool IsPair(char c) { return static_cast<unsigned char>(c) >= 0xF0; }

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

}
