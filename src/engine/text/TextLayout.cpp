#include "engine/text/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "base/text/Utf8.h"
#include "engine/layout/Axis.h"

namespace vantrel {

namespace {

// Tolerance for rounding errors, so that a text always fits into a rectangle made for it.
constexpr float Rounding = 0.01f;
/// The height of a line includes the distance to the next line. A text with only one line doesn't need this distance,
/// so it needs only this part of the height.
constexpr float SingleLinePart = 0.87f;
/// If a text doesn't fit its rectangle with the font size `MaxSize`, it gets the largest of these sizes that fits.
/// There are only a few sizes, so that texts next to each other mostly have the same one.
constexpr int32_t SmallerSizes[] = {88, 80, 72, 64, 56, 46, 38, 34, 30, 28, 26, 24, 22, 20, 18, 16};

constexpr bool IsSpace(char16_t unit) noexcept { return unit == ' ' || unit == '\t' || unit == u'\u3000'; }
constexpr bool IsLineEnd(char16_t unit) noexcept { return unit == '\n' || unit == '\r'; }
/// Returns true for Chinese, Japanese and Korean characters. A line can end before and after most of them.
constexpr bool IsIdeograph(char16_t unit) noexcept {
    return (unit >= 0x2E80 && unit < 0xA4D0) || (unit >= 0xAC00 && unit < 0xD7B0) ||
           (unit >= 0xF900 && unit < 0xFB00) || (unit >= 0xFF00 && unit < 0xFFF0);
}
/// Returns true for characters that must not begin a line: punctuation, and Japanese signs that belong to the character
/// before them.
constexpr bool ClosesWord(char16_t unit) noexcept {
    constexpr std::u16string_view Closing =
        u"、。，！？）」：；・…』】〉》］｝％!?)]%.,:;ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";
    return Closing.find(unit) != Closing.npos;
}
/// Returns true for brackets that must not end a line.
constexpr bool OpensWord(char16_t unit) noexcept {
    constexpr std::u16string_view Opening = u"（「『【〈《［｛([";
    return Opening.find(unit) != Opening.npos;
}
constexpr bool IsDigit(char16_t unit) noexcept { return unit >= '0' && unit <= '9'; }
constexpr bool CanEndBetween(char16_t before, char16_t next) noexcept {
    if (IsSpace(before)) return !IsSpace(next);
    if (IsSpace(next)) return false;
    // A line can end after a hyphen, but not after the minus of a number.
    const bool isAfterHyphen = before == '-' && !IsDigit(next);
    return (isAfterHyphen || IsIdeograph(before) || IsIdeograph(next)) && !ClosesWord(next) && !OpensWord(before);
}

}

static std::u16string ToUtf16(const String& text) {
    std::u16string units;
    for (const char32_t character : Utf8::Characters(text.ViewOrEmpty())) {
        // UTF-16 stores a character above 65,535 as two units. They contain its code minus 0x10000: the first one is
        // 0xD800 plus the upper ten bits, and the second one is 0xDC00 plus the lower ten. 0xD7C0 is 0xD800 minus 0x40,
        // which subtracts the 0x10000.
        if (character >= 0x10000) {
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        } else {
            units += static_cast<char16_t>(character);
        }
    }
    return units;
}

/// Replaces small letters by capitals, except in words that contain digits.
static void Capitalize(std::u16string& text) {
    constexpr char16_t NoBreakSpace = u'\u00a0';
    const auto isWordEnd = [](char16_t unit) { return IsSpace(unit) || unit == NoBreakSpace || IsLineEnd(unit); };
    for (auto word = text.begin(); word != text.end();) {
        const auto end = std::find_if(word, text.end(), isWordEnd);
        // The capital of a character up to 65,535 is in the same range, so the length of the text doesn't change.
        if (std::none_of(word, end, IsDigit))
            std::transform(word, end, word, [](char16_t unit) { return static_cast<char16_t>(Utf8::ToUpper(unit)); });
        word = std::find_if_not(end, text.end(), isWordEnd);
    }
}

/// Chooses a glyph for each character and computes its width. Does nothing if the text, the font, the size and the
/// style are the same as in the last call.
void TextLayout::ShapeText(const String& text, const TextSettings& settings, int32_t size) {
    if (_shapedFont == settings.Font && _shapedSize == size && _shapedStyle == settings.Style && _shapedText == text)
        return;
    if (_shapedText != text || _shapedStyle != settings.Style || _characterCodes.empty()) {
        _shapedText = text;
        _shapedStyle = settings.Style;
        _characterCodes = ToUtf16(text);
        if (HasFlag(settings.Style, FontStyle::Capitals)) Capitalize(_characterCodes);
    }
    _shapedFont = settings.Font;
    _shapedSize = size;
    // Forget the results for the old text or size. -1 means that a size must be computed again.
    _preferredWidth = _preferredHeight = -1;
    _shaped.clear();
    const std::u16string_view all = _characterCodes;
    for (size_t at = 0; at < all.size();) {
        // A line break has no glyph.
        if (IsLineEnd(all[at])) {
            _shaped.emplace_back();
            ++at;
            continue;
        }
        const auto end = std::min(all.find_first_of(u"\r\n", at), all.size());
        settings.Font->Shape(all.substr(at, end - at), size, settings.Style, _shaped);
        at = end;
    }
}

/// Divides the text into lines that aren't wider than `width`.
void TextLayout::BreakLines(float width) {
    _breaks.clear();
    const auto count = static_cast<int32_t>(_characterCodes.size());
    int32_t first = 0;
    for (int32_t i = 0; i < count; ++i) {
        if (!IsLineEnd(_characterCodes[i])) continue;
        // "\r\n" is only one line break.
        if (_characterCodes[i] == '\r' && i + 1 < count && _characterCodes[i + 1] == '\n') ++i;
        BreakParagraph(first, i + 1, width);
        first = i + 1;
    }
    BreakParagraph(first, count, width);
}

/// Divides a paragraph into lines. Lines end at spaces if possible. The line break at the end belongs to the paragraph,
/// but has no width.
void TextLayout::BreakParagraph(int32_t first, int32_t end, float width) {
    float x = 0;                   // the right end of the current character
    float widthWithoutSpaces = 0;  // the width without spaces at the end
    int32_t lastEnd = first;       // the last place where the line could end; `first` if there is none yet
    float widthAtLastEnd = 0;
    for (int32_t i = first; i < end; ++i) {
        const auto unit = _characterCodes[i];
        if (i > first && CanEndBetween(_characterCodes[i - 1], unit)) {
            lastEnd = i;
            widthAtLastEnd = widthWithoutSpaces;
        }
        const float advance = _shaped[i].advance;
        // Start a new line if this character is too far to the right. Spaces are invisible, so they never start one.
        if (advance > 0 && !IsSpace(unit) && x + advance > width + Rounding && i > first) {
            // The whole word moves to the new line. Only a word that is longer than a line is cut at this character.
            const bool isCut = lastEnd == first;
            const int32_t next = isCut ? i : lastEnd;
            _breaks.push_back({first, next, isCut ? widthWithoutSpaces : widthAtLastEnd, isCut});
            // Go back to `next`, which is the first character of the new line. The loop itself adds 1 to `i`.
            first = lastEnd = next;
            x = widthWithoutSpaces = 0;
            i = next - 1;
            continue;
        }
        x += advance;
        if (!IsSpace(unit)) widthWithoutSpaces = x;
    }
    _breaks.push_back({first, end, widthWithoutSpaces});
}

bool TextLayout::HasRightToLeft() const { return std::ranges::any_of(_shaped, &ShapedUnit::isRightToLeft); }

/// Returns true if a line ends within a word, because the word is longer than the line.
bool TextLayout::HasCutWord() const { return std::ranges::any_of(_breaks, &Break::isCut); }

/// Makes the lines of a short centred text similarly long, so that the last one doesn't consist of a single word. The
/// number of lines stays the same. `width` is the width for which the lines were computed.
void TextLayout::BalanceLines(float width) {
    constexpr size_t MostLines = 4;
    const size_t count = _breaks.size();
    if (count < 2 || count > MostLines || HasCutWord()) return;
    // Use a binary search to find the smallest width at which the text still has this number of lines.
    constexpr float Tolerance = 4;  // pixels
    float tooNarrow = 0, fits = width;
    while (fits - tooNarrow > Tolerance) {
        const float middle = (tooNarrow + fits) / 2;
        BreakLines(middle);
        const bool isTooNarrow = _breaks.size() > count || HasCutWord();
        (isTooNarrow ? tooNarrow : fits) = middle;
    }
    BreakLines(fits);
}

float TextLayout::HeightOf(const TextSettings& settings) const {
    const float line = settings.Font->LineHeight(_shapedSize);
    return line + line * settings.LineSpacing * static_cast<float>(_breaks.size() - 1);
}

/// Returns the font size in pixels. If `FitsSize` is set, tries `MaxSize` first and then the `SmallerSizes`, until the
/// text fits the rectangle. If no size fits, returns `MinSize`.
int32_t TextLayout::FittingSize(const String& text, const TextSettings& settings) {
    const auto inPixels = [&](int32_t size) {
        return std::max(1, static_cast<int32_t>(std::lround(static_cast<float>(size) * settings.PixelsPerUnit)));
    };
    if (!settings.FitsSize) return inPixels(settings.Size);
    const auto extents = settings.Extents * settings.PixelsPerUnit;
    // Arranges the text in this size and checks whether it fits the rectangle.
    const auto isFitting = [&](int32_t size) {
        // Choosing the glyphs is slow, so first check whether a single line would already be too high.
        if (settings.Font->LineHeight(inPixels(size)) * SingleLinePart > extents.y + Rounding) return false;
        ShapeText(text, settings, inPixels(size));
        BreakLines(settings.Wraps ? extents.x : INFINITY);
        const float height = HeightOf(settings) * (_breaks.size() == 1 ? SingleLinePart : 1);
        // If a word had to be cut, the font size is too large.
        return height <= extents.y + Rounding && !HasCutWord() &&
               std::ranges::all_of(_breaks, [&](const Break& line) { return line.width <= extents.x + Rounding; });
    };
    if (settings.MaxSize > settings.MinSize && isFitting(settings.MaxSize)) return inPixels(settings.MaxSize);
    for (const int32_t size : SmallerSizes)
        if (size < settings.MaxSize && size > settings.MinSize && isFitting(size)) return inPixels(size);
    return inPixels(settings.MinSize);
}

bool TextLayout::Set(const String& text, const TextSettings& settings) {
    if (!settings.Font) return false;
    if (_repackings == Font::Repackings() && settings == _settings && text == _text) return true;
    _fontSize = FittingSize(text, settings);
    ShapeText(text, settings, _fontSize);
    const float width = settings.Wraps ? settings.Extents.x * settings.PixelsPerUnit : INFINITY;
    BreakLines(width);
    constexpr float Center = 0.5f;
    if (settings.Wraps && PartOn(settings.Anchor, HorizontalAxis) == Center) BalanceLines(width);
    // Drawing a new letter can move other letters inside the texture. Then the vertices show wrong parts of it, so
    // compute them again. After three attempts, leave this to the next call of `Set`.
    for (int attempt = 0; attempt < 3; ++attempt) {
        _repackings = Font::Repackings();
        PlaceCharacters(settings);
        if (_repackings == Font::Repackings()) break;
    }
    _text = text;
    _settings = settings;
    return true;
}

/// Sets the corners of a glyph: upper left, upper right, lower right, lower left. `start` is the point on the base line
/// where the letter begins.
static void PlaceGlyph(UiVertex* corners, Vector2 start, const GlyphInfo& glyph) {
    const auto& [minX, minY, maxX, maxY, advance, uv] = glyph;
    corners[0].position = {start.x + minX, start.y + maxY};
    corners[0].uv0 = {uv.x, uv.w};
    corners[1].position = {start.x + maxX, start.y + maxY};
    corners[1].uv0 = {uv.z, uv.w};
    corners[2].position = {start.x + maxX, start.y + minY};
    corners[2].uv0 = {uv.z, uv.y};
    corners[3].position = {start.x + minX, start.y + minY};
    corners[3].uv0 = {uv.x, uv.y};
}

std::vector<UiVertex> TextLayout::OutlineVertices(float width) const {
    auto vertices = _vertices;
    for (size_t i = 0; i < _characters.size(); ++i) {
        if (_shaped[i].glyph == ShapedUnit::None) continue;
        auto* corners = &vertices[i * 4];
        auto& font = *_settings.Font;
        // Copy the letter's picture, because drawing the outline can move it.
        const auto letter = font.Glyph(_shaped[i], _fontSize, _settings.Style);
        const Vector2 start{corners[3].position.x - letter.minX, corners[3].position.y - letter.minY};
        PlaceGlyph(corners, start, font.Outline(_shaped[i], _fontSize, _settings.Style, width));
    }
    return vertices;
}

/// Computes the vertices of the lines that fit the rectangle.
void TextLayout::PlaceCharacters(const TextSettings& settings) {
    _vertices.clear();
    _characters.clear();
    _lines.clear();
    auto& font = *settings.Font;
    const auto extents = settings.Extents * settings.PixelsPerUnit;
    const float height = font.LineHeight(_fontSize);
    const float step = height * settings.LineSpacing;
    size_t shownLines = _breaks.size();
    if (!settings.OverflowsDown) {
        shownLines = 0;
        for (float bottom = height; shownLines < _breaks.size() && bottom <= extents.y + Rounding; bottom += step)
            ++shownLines;
        // If the rectangle is too low for the first line, show this line anyway, because the text would be invisible.
        // But more than half of the line must fit.
        if (shownLines == 0 && _breaks.size() > 0 && extents.y > height / 2 + Rounding) shownLines = 1;
    }
    // Positions are relative to the pivot of the rectangle.
    const float left = -settings.Pivot.x * extents.x, ceiling = (1 - settings.Pivot.y) * extents.y;
    const float usedHeight = shownLines == 0 ? 0 : height + step * static_cast<float>(shownLines - 1);
    float top = ceiling - (extents.y - usedHeight) * PartOn(settings.Anchor, VerticalAxis);
    _end = {left + extents.x * PartOn(settings.Anchor, HorizontalAxis), top};
    const Color32 color = settings.Color;
    const float ascent = font.Ascent(_fontSize);
    _characters.resize(shownLines == 0 ? 0 : static_cast<size_t>(_breaks[shownLines - 1].end));
    _vertices.resize(_characters.size() * 4);

    const auto placeCharacter = [&](int32_t i, float& x, float baseLine) {
        const auto& unit = _shaped[i];
        _characters[i] = {{x, top}, unit.advance};
        auto* corners = &_vertices[static_cast<size_t>(i) * 4];
        GlyphInfo glyph;
        if (unit.glyph != ShapedUnit::None) glyph = font.Glyph(unit, _fontSize, settings.Style);
        // Letters are sharp only on whole pixels.
        const float pixelX = std::round(x + unit.offset.x), pixelY = std::round(baseLine + unit.offset.y);
        PlaceGlyph(corners, {pixelX, pixelY}, glyph);
        for (int corner = 0; corner < 4; ++corner) corners[corner].color = color;
        x += unit.advance;
    };
    for (size_t line = 0; line < shownLines; ++line, top -= step) {
        const auto [first, end, width, isCut] = _breaks[line];
        _lines.push_back({first, top, height});
        float x = left + (extents.x - width) * PartOn(settings.Anchor, HorizontalAxis);
        for (int32_t i = first; i < end;) {
            int32_t next = i + 1;
            // This loop places characters from left to right. Arabic and Hebrew are read from right to left, so place
            // the last one of these characters first.
            if (_shaped[i].isRightToLeft) {
                while (next < end && _shaped[next].isRightToLeft) ++next;
                for (int32_t reversed = next - 1; reversed >= i; --reversed) placeCharacter(reversed, x, top - ascent);
            } else {
                placeCharacter(i, x, top - ascent);
            }
            i = next;
        }
        _end = {x, top};
    }
}

float TextLayout::PreferredWidth(const String& text, const TextSettings& settings) {
    if (!settings.Font || String::IsNullOrEmpty(text)) return 0;
    ShapeText(text, settings, FittingSize(text, settings));
    if (_preferredWidth >= 0) return _preferredWidth;
    BreakLines(INFINITY);
    _preferredWidth = 0;
    for (const auto& line : _breaks) _preferredWidth = std::max(_preferredWidth, line.width);
    return _preferredWidth;
}

/// Keeps the result, because layouts ask for it several times.
float TextLayout::PreferredHeight(const String& text, const TextSettings& settings) {
    if (!settings.Font) return 0;
    ShapeText(text, settings, FittingSize(text, settings));
    const float width = settings.Wraps ? settings.Extents.x * settings.PixelsPerUnit : INFINITY;
    if (_preferredHeight >= 0 && _widthOfPreferredHeight == width && _spacingOfPreferredHeight == settings.LineSpacing)
        return _preferredHeight;
    BreakLines(width);
    _widthOfPreferredHeight = width;
    _spacingOfPreferredHeight = settings.LineSpacing;
    return _preferredHeight = HeightOf(settings);
}

}
