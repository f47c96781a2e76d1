#include "base/text/Parse.h"

#include "base/Number.h"
#include "base/text/Culture.h"

namespace vantrel {

namespace {

/// Returns true if the text starts with the separator. If the separator is a non-breaking space, also accepts a normal
/// space, because players type normal spaces. Sets `size` to the bytes to skip.
bool StartsWithSeparator(std::string_view text, const String& separator, size_t& size) {
    size = separator.View().size();
    if (text.starts_with(separator.View())) return true;
    size = 1;
    return separator == "\u00A0" && text.starts_with(' ');
}

}

/// First converts the text from the notation of the culture to plain notation: "1.234,5" becomes "1234.5" in German.
bool TryParse(std::string_view text, double& value, const Culture& culture) noexcept {
    const auto& signs = culture.Numbers;
    const auto start = text.find_first_not_of(" \t\r\n"), end = text.find_last_not_of(" \t\r\n");
    if (start == std::string_view::npos) return false;
    text = text.substr(start, end + 1 - start);
    char plain[400];  // large enough for the digits of the largest double
    size_t count = 0;
    bool isInWholePart = true;  // false after the decimal separator, or after the "e" of "1e5"
    for (size_t i = 0, size; i < text.size(); i += size) {
        size = 1;
        if (count == sizeof plain) return false;
        const auto rest = text.substr(i);
        const char c = text[i];
        if (isInWholePart && rest.starts_with(signs.DecimalSeparator.View())) {
            size = signs.DecimalSeparator.View().size();
            plain[count++] = '.';
            isInWholePart = false;
        } else if ((c >= '0' && c <= '9') || c == '-' || c == '+') {
            plain[count++] = c;
        } else if (c == 'e' || c == 'E') {
            plain[count++] = c;
            isInWholePart = false;
        } else {
            // Skip group separators. They are only allowed after a digit and before the decimal separator.
            // StartsWithSeparator() sets `size` to the size of the separator.
            const bool canBeSeparator = isInWholePart && count > 0;
            if (!canBeSeparator || !StartsWithSeparator(rest, signs.GroupSeparator, size)) return false;
        }
    }
    return TryParse({plain, count}, value);
}

}
