#include "view/widgets/UUIText.h"

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUIText, Text, FIELD(_maxChars, "MaxChars"), FIELD(Ellipsis))

String UUIText::GetText() const {
    const auto modifier = Node()->Get<IUITextModifier>();
    return modifier && modifier->IsActive() ? modifier->Parse(StoredText()) : StoredText();
}

void UUIText::SetText(const String& text) {
    const bool isCut = _maxChars > 0 && Utf16::Length(text.ViewOrEmpty()) > _maxChars;
    Text::SetText(isCut ? String(Utf16::Cut(text.View(), _maxChars)) + (Ellipsis ? "..." : "") : text);
}

void UUIText::SetMaxChars(int32_t characters) {
    if (std::exchange(_maxChars, characters) == characters) return;
    SetVerticesDirty();
    SetLayoutDirty();
}

/// Returns the text to draw. If `Ellipsis` is true and the text doesn't fit the rectangle, returns its beginning
/// followed by "…".
String UUIText::DrawnText(const TextSettings& settings) {
    auto text = GetText();
    const auto fits = [&](const String& shown) {
        // If the text is too high, the layout drops the last lines, so it has fewer characters than the text. If a line
        // is too wide and the text doesn't wrap, the layout drops nothing. So compare the width too. The 0.01 allows
        // for rounding errors.
        const bool isTooWide = !settings.Wraps && Layout().PreferredWidth(shown, settings) >
                                                      settings.Extents.x * settings.PixelsPerUnit + 0.01f;
        Layout().Set(shown, settings);
        return !isTooWide && static_cast<int32_t>(Layout().Characters().size()) >= Utf16::Length(shown.View());
    };
    if (!Ellipsis || !settings.Font || fits(text)) return text;
    // Find the longest beginning that fits together with the "…". Other players can write very long texts, and each
    // attempt arranges the text, so use a binary search.
    const auto shorten = [&](int32_t length) {
        return String(Utf16::Cut(text.View(), length)).TrimEnd(" \n") + "…";
    };
    int32_t fitting = 0, tooLong = static_cast<int32_t>(Layout().Characters().size()) + 1;
    while (tooLong - fitting > 1) {
        const int32_t middle = (fitting + tooLong) / 2;
        (fits(shorten(middle)) ? fitting : tooLong) = middle;
    }
    return fitting > 0 ? shorten(fitting) : text;
}

}
