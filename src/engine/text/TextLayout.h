#pragma once

#include <vector>

#include "base/Enum.h"
#include "engine/graphics/UiMesh.h"
#include "engine/text/Font.h"
#include "engine/text/TextAnchor.h"

namespace vantrel {

/// The look of a text and its arrangement in a rectangle.
struct TextSettings {
    Link<vantrel::Font> Font;
    int32_t Size = 14;
    FontStyle Style = FontStyle::Normal;
    vantrel::Color Color = Color::White();
    TextAnchor Anchor = TextAnchor::UpperLeft;
    float LineSpacing = 1;
    /// If true, lines end at the right edge of the rectangle. Otherwise they end only at line breaks.
    bool Wraps = true;
    /// If true, lines below the rectangle are shown too.
    bool OverflowsDown = false;
    /// If true, `Size` is ignored. The font size is then chosen between `MinSize` and `MaxSize`, so that the text fits
    /// the rectangle.
    bool FitsSize = false;
    int32_t MinSize = 10;
    int32_t MaxSize = 40;
    /// The size and the pivot of the rectangle that contains the text.
    Vector2 Extents;
    Vector2 Pivot{0.5f, 0.5f};
    /// The number of screen pixels per unit of the node. Letters are drawn in this resolution, so that they are sharp.
    float PixelsPerUnit = 1;

    friend bool operator==(const TextSettings& a, const TextSettings& b) noexcept = default;
};

/// Arranges a text in lines. Like the widgets, it counts characters in UTF-16 units. A character above 65,535, for
/// example an emoji, therefore counts as two. The second one has no width and no picture.
///
/// All results are in pixels. Divide them by `PixelsPerUnit` to get the coordinates of the node.
class TextLayout {
public:
    struct Character {
        Vector2 cursor;  // the upper left corner of the character in its line
        float width;
    };
    struct Line {
        int32_t first;  // the index of its first character
        float top;
        float height;
    };

    /// Arranges the text, unless text and settings are the same as in the last call. Returns false if there is no font.
    bool Set(const String& text, const TextSettings& settings);

    /// Four vertices for each visible character: upper left, upper right, lower right, lower left. For characters
    /// without a picture, such as spaces, all four are in one place. If the text doesn't fit the rectangle, there are
    /// fewer characters than in the text.
    const std::vector<UiVertex>& Vertices() const noexcept { return _vertices; }
    /// Returns the vertices of the letters' outlines, in the order of `Vertices`. `width` is the distance in pixels by
    /// which an outline is larger than its letter.
    std::vector<UiVertex> OutlineVertices(float width) const;
    const std::vector<Character>& Characters() const noexcept { return _characters; }
    /// The position of the cursor after the last character.
    Vector2 End() const noexcept { return _end; }
    const std::vector<Line>& Lines() const noexcept { return _lines; }
    /// Returns true if the text contains letters that are written from right to left.
    bool HasRightToLeft() const;
    /// The font size in pixels.
    int32_t FontSize() const noexcept { return _fontSize; }

    /// Returns the width of the text without automatic line breaks.
    float PreferredWidth(const String& text, const TextSettings& settings);
    /// Returns the height of the text if its lines are as wide as the rectangle.
    float PreferredHeight(const String& text, const TextSettings& settings);

private:
    struct Break {
        int32_t first, end;  // indices of characters
        float width;         // without spaces at the end
        bool isCut = false;  // true if the line ends within a word, because the word is longer than the line
    };

    void ShapeText(const String& text, const TextSettings& settings, int32_t size);
    void BreakLines(float width);
    void BreakParagraph(int32_t first, int32_t end, float width);
    void BalanceLines(float width);
    bool HasCutWord() const;
    float HeightOf(const TextSettings& settings) const;
    int32_t FittingSize(const String& text, const TextSettings& settings);
    void PlaceCharacters(const TextSettings& settings);

    String _text;
    TextSettings _settings;
    uint32_t _repackings = 0;
    int32_t _fontSize = 0;
    std::vector<UiVertex> _vertices;
    std::vector<Character> _characters;
    std::vector<Line> _lines;
    Vector2 _end;

    // The result of the last `ShapeText`, and the text, font, size and style to which it belongs. It stays valid if
    // only the rectangle of the text changes.
    String _shapedText;
    Link<vantrel::Font> _shapedFont;
    int32_t _shapedSize = 0;
    FontStyle _shapedStyle = FontStyle::Normal;
    std::u16string _characterCodes;
    std::vector<ShapedUnit> _shaped;
    std::vector<Break> _breaks;
    float _preferredWidth = -1;
    float _preferredHeight = -1;
    // `_preferredHeight` was computed for this width and this line spacing.
    float _widthOfPreferredHeight = 0;
    float _spacingOfPreferredHeight = 0;
};

}
