#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Vector2.h"
#include "engine/math/Vector4.h"

namespace vantrel {

/// `Heavy` includes `Bold`. Its letters look like those of the logo. `Normal` texts that are amounts or times also have
/// these letters. Other `Normal` texts and `Bold` ones have a lighter version of them. `Capitals` includes `Heavy`, and
/// shows all letters as capitals. Words with digits keep their small letters, so that times such as "5m 38s" stay
/// readable. `Metal` includes `Capitals`. Its letters also look like raised metal if they are large.
VANTREL_FLAGS(FontStyle, int32_t,
    Normal = 0, Bold = 1, Italic = 2, BoldItalic = 3, Heavy = 5, Capitals = 21, Metal = 29)

struct AssetFile;
class GlyphPages;

/// The picture of a character. Positions are in pixels, relative to the point on the base line where the character
/// begins.
struct GlyphInfo {
    float minX = 0, minY = 0, maxX = 0, maxY = 0;
    float advance = 0;
    /// The place of the picture in the font's texture, from 0 to 1: left, bottom, right, top.
    Vector4 uv;
};

/// The result of `Font::Shape` for one `char16_t` of a text: which glyph to draw, and where. A glyph is the picture of
/// a character in a font file.
struct ShapedUnit {
    static constexpr uint32_t None = UINT32_MAX;

    /// The glyph's index in its font file, or `None` if there is nothing to draw. For example, an emoji consists of two
    /// `char16_t`, and only the first one has a glyph.
    uint32_t glyph = None;
    uint16_t face = 0;      // index of the font file
    bool isRightToLeft = false;
    float advance = 0;
    Vector2 offset;
};

/// Draws letters in any size. Each letter is drawn into the font's texture when it is first needed. If the font file
/// doesn't contain a letter, it comes from one of the system's fonts.
class Font final : public EngineAsset {
    VANTREL_OBJECT(Font)
public:
    Font();
    ~Font() override;

    /// Creates a font from a font file. Throws `FormatException` if it isn't one.
    static Ref<EngineAsset> FromFile(const AssetFile& file);
    /// Returns the font for texts that don't set one.
    static const Link<Font>& Default();

    /// Returns the picture of a letter. Draws it first if the texture doesn't contain it yet.
    const GlyphInfo& Glyph(const ShapedUnit& unit, int32_t size, FontStyle style);
    /// Returns the picture of a letter's outline, which belongs behind the letter. It is `width` pixels wider than the
    /// letter on each side, and has a soft shadow at its lower edge. Draws it first if necessary.
    const GlyphInfo& Outline(const ShapedUnit& unit, int32_t size, FontStyle style, float width);
    /// Adds the glyphs of a text to `to`. Handles kerning, accents and joined letters. The text must not contain line
    /// breaks.
    void Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedUnit>& to);

    /// How far letters extend above and below the base line, in pixels. Both values are positive.
    float Ascent(int32_t size) const;
    float Descent(int32_t size) const;
    float LineHeight(int32_t size) const;

    /// The texture that contains all letters drawn so far. Letters are white, so that a text can give them any colour.
    /// Only large letters of the style `Metal` also have shades of grey.
    const Link<vantrel::Texture>& Texture() const;
    /// Returns how often the texture of any font was emptied because it was full. Letters are then drawn again at other
    /// places. So if this number has changed since a text mesh was created, create the mesh again.
    static uint32_t Repackings() noexcept;

protected:
    void Free() override;

private:
    std::unique_ptr<GlyphPages> _pages;
};

}
