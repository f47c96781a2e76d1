#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Vector4.h"

namespace vantrel {

VANTREL_FLAGS(FontStyle, int32_t, Normal = 0, Bold = 1, Italic = 2, BoldItalic = 3)

class GlyphPages;

/// A character as it is drawn, in pixels from its place on the base line.
struct GlyphInfo {
    float minX = 0, minY = 0, maxX = 0, maxY = 0;
    float advance = 0;
    /// In the font's texture, from 0 to 1: left, bottom, right, top.
    Vector4 uv;
};

/// A character with its place in a run of text.
struct ShapedGlyph {
    uint32_t face = 0;   // which of the font's files has it
    uint32_t glyph = 0;  // its number there
    int32_t unit = 0;    // the character's first UTF-16 unit
    float advance = 0;
    Vector2 offset;
};

/// Letters of any size. They are drawn into the font's texture when they are first needed; those that its own file lacks
/// come from the fallback fonts.
class Font final : public EngineAsset {
    VANTREL_OBJECT(Font)
public:
    Font();
    ~Font() override;

    /// A font file's content. Throws `FormatException` for anything else.
    static Ref<EngineAsset> FromFile(std::string_view data);
    /// The one of all texts that tell none.
    static const Link<Font>& Default();

    /// False when neither the font nor its fallbacks have the character.
    bool TryGetCharacter(char32_t character, int32_t size, FontStyle style, GlyphInfo& info);
    GlyphInfo Glyph(const ShapedGlyph& glyph, int32_t size, FontStyle style);
    /// Puts the characters of one line of text next to each other, with kerning, marks and joined letters.
    void Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedGlyph>& to);

    /// Above and below the base line, in pixels; both are positive.
    float Ascent(int32_t size) const;
    float Descent(int32_t size) const;
    float LineHeight(int32_t size) const;

    /// All its letters, white with their shape as opacity.
    const Link<vantrel::Texture>& Texture() const;
    /// Grows whenever letters have moved to other places in the texture: meshes made before are wrong then.
    uint32_t Layout() const noexcept;

protected:
    void Free() override;

private:
    std::unique_ptr<GlyphPages> _pages;
};

}
