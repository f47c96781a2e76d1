#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Vector2.h"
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

/// What stands for one UTF-16 unit of a text.
struct ShapedUnit {
    static constexpr uint32_t None = UINT32_MAX;

    uint32_t glyph = None;  // its number in its file; none for half a character, or what is joined to the one before
    uint16_t face = 0;      // which of the font's files has it
    bool isRightToLeft = false;
    float advance = 0;
    Vector2 offset;
};

/// Letters of any size. They are drawn into the font's texture when they are first needed; those that its own file
/// lacks come from the fallback fonts.
class Font final : public EngineAsset {
    VANTREL_OBJECT(Font)
public:
    Font();
    ~Font() override;

    /// A font file's content. Throws `FormatException` for anything else.
    static Ref<EngineAsset> FromFile(std::string_view data);
    /// The one of all texts that tell none.
    static const Link<Font>& Default();

    /// Draws it first if need be.
    const GlyphInfo& Glyph(const ShapedUnit& unit, int32_t size, FontStyle style);
    /// Finds what stands for each unit of a text without line ends, with kerning, marks and joined letters.
    void Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedUnit>& to);

    /// Above and below the base line, in pixels; both are positive.
    float Ascent(int32_t size) const;
    float Descent(int32_t size) const;
    float LineHeight(int32_t size) const;

    /// All its letters, white with their shape as opacity.
    const Link<vantrel::Texture>& Texture() const;
    /// How often letters of any font have moved to other places in their texture: meshes made before are wrong then.
    static uint32_t Repackings() noexcept;

protected:
    void Free() override;

private:
    std::unique_ptr<GlyphPages> _pages;
};

}
