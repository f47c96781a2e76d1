#pragma once

#include <vector>

#include "base/Enum.h"
#include "engine/graphics/UiMesh.h"
#include "engine/text/Font.h"
#include "engine/text/TextAnchor.h"

namespace vantrel {

/// How a text is to be set.
struct TextSettings {
    Link<vantrel::Font> Font;
    int32_t Size = 14;
    FontStyle Style = FontStyle::Normal;
    vantrel::Color Color = Color::White();
    TextAnchor Anchor = TextAnchor::UpperLeft;
    float LineSpacing = 1;
    /// Lines end at the rectangle's right edge; otherwise only where the text ends them.
    bool Wraps = true;
    /// Lines that don't fit the rectangle's height are shown all the same.
    bool OverflowsDown = false;
    /// Takes the largest size between these two with which it fits.
    bool FitsSize = false;
    int32_t MinSize = 10;
    int32_t MaxSize = 40;
    /// The rectangle's.
    Vector2 Extents;
    Vector2 Pivot{0.5f, 0.5f};
    /// Letters are drawn with so many pixels for a unit.
    float PixelsPerUnit = 1;

    friend bool operator==(const TextSettings& a, const TextSettings& b) noexcept = default;
};

/// Sets texts in lines. Characters are counted as UTF-16 units, since the widgets do so: one beyond the first 65,536 is
/// two, the second without width and picture.
///
/// All results are in pixels: divide by `PixelsPerUnit` to get to the space of the node.
class TextLayout {
public:
    struct Character {
        Vector2 cursor;  // its left end, at the top of its line
        float width;
    };
    struct Line {
        int32_t first;  // character
        float top;
        float height;
    };

    /// Does nothing when text and settings are those of the last time. False without a font.
    bool Set(const String& text, const TextSettings& settings);

    /// Four for each character that is shown: upper left, upper right, lower right, lower left. Characters without a
    /// picture, as spaces, have four in one place. Fewer than the text has when it doesn't fit the rectangle.
    const std::vector<UiVertex>& Vertices() const noexcept { return _vertices; }
    const std::vector<Character>& Characters() const noexcept { return _characters; }
    /// Where the cursor stands behind the last.
    Vector2 End() const noexcept { return _end; }
    const std::vector<Line>& Lines() const noexcept { return _lines; }
    /// The size that was taken.
    int32_t FontSize() const noexcept { return _fontSize; }

    /// Of the whole text on as few lines as it has itself.
    float PreferredWidth(const String& text, const TextSettings& settings);
    /// Of the whole text in lines as wide as the rectangle.
    float PreferredHeight(const String& text, const TextSettings& settings);

private:
    struct Break {
        int32_t first, end;  // characters
        float width;         // without spaces at its end
    };

    void Shape(const String& text, const TextSettings& settings, int32_t size);
    void BreakLines(float width);
    void BreakParagraph(int32_t first, int32_t end, float width);
    float HeightOf(const TextSettings& settings) const;
    int32_t FittingSize(const String& text, const TextSettings& settings);
    void Write(const TextSettings& settings);

    String _text;
    TextSettings _settings;
    uint32_t _repackings = 0;
    bool _isValid = false;
    int32_t _fontSize = 0;
    std::vector<UiVertex> _vertices;
    std::vector<Character> _characters;
    std::vector<Line> _lines;
    Vector2 _end;

    // The text as it was last shaped, whatever its rectangle.
    String _shapedText;
    Link<vantrel::Font> _shapedFont;
    int32_t _shapedSize = 0;
    FontStyle _shapedStyle = FontStyle::Normal;
    std::u16string _characterCodes;
    std::vector<ShapedUnit> _shaped;
    std::vector<Break> _breaks;
    float _preferredWidth = -1;
    float _preferredHeight = -1;
    float _heightFor = 0;  // a width
    float _heightSpacing = 0;
};

}
