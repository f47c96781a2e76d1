#include "services/text/PlayerTexts.h"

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

String PlayerTexts::CleanMessage(const String& text, int32_t maxLength) {
    constexpr int32_t LettersPerLine = 50;  // about as many as fit the screen
    return text.IsNull() ? text : ProfanityManager::Censor(Shorten(text, maxLength, maxLength / LettersPerLine));
}

String PlayerTexts::CleanName(const String& name) {
    if (name.IsNull()) return name;
    const auto shortened = Shorten(name, /*maxLength=*/28, /*allowedLineBreaks=*/0);
    for (const char32_t character : Utf8::Characters(shortened.View()))
        if (Utf8::IsVisible(character)) return shortened;
    return "???";
}

}
