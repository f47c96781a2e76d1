#include "services/text/PlayerTexts.h"

#include <algorithm>
#include <utility>

#include "base/text/Utf16.h"
#include "base/text/Utf8.h"
#include "services/text/ProfanityManager.h"

namespace vantrel {

/// Returns the beginning of a text. Keeps its first `allowedLineBreaks` line breaks and replaces the others by spaces.
static String Shorten(const String& text, int32_t maxLength, int32_t allowedLineBreaks) {
    std::string shortened(Utf16::Cut(text.View(), maxLength));
    for (char& c : shortened)
        if ((c == '\n' || c == '\r') && allowedLineBreaks-- <= 0) c = ' ';
    return shortened;
}

/// Returns false for spaces, control characters and other characters that draw nothing.
static bool IsVisible(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> Invisible[] = {
        {0, ' '},         {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},     {0x115F, 0x1160},
        {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F}, {0x2028, 0x202F},   {0x205F, 0x206F},
        {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF},   {0xFFA0, 0xFFA0},
        {0xFFF0, 0xFFFB}, {0xE0000, 0xE0FFF}};
    return std::ranges::none_of(
        Invisible, [=](const auto& range) { return character >= range.first && character <= range.second; });
}

String PlayerTexts::CleanMessage(const String& text, int32_t maxLength) {
    constexpr int32_t LettersPerLine = 50;  // about as many as fit the screen
    return text.IsNull() ? text : ProfanityManager::Censor(Shorten(text, maxLength, maxLength / LettersPerLine));
}

String PlayerTexts::CleanName(const String& name) {
    constexpr int32_t MaxLength = 28;
    if (name.IsNull()) return name;
    const auto shortened = Shorten(name, MaxLength, /*allowedLineBreaks=*/0);
    for (const char32_t character : Utf8::Characters(shortened.View()))
        if (IsVisible(character)) return shortened;
    return "???";
}

}
