#include "engine/text/Font.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/resources/AssetKind.h"
#include "engine/resources/ResourceFolder.h"
#include "engine/text/GlyphPages.h"

namespace vantrel {

static constinit Logger Log("Font");

VANTREL_TYPE(Font, EngineAsset)
VANTREL_ASSET_KIND(Font, "ttf", &Font::FromFile)
VANTREL_ASSET_KIND(Font, "otf", &Font::FromFile)

namespace {

/// The files of a font that is installed on the device.
struct SystemFont {
    const char* path;
    const char* boldPath = nullptr;
    const char* heavyPath = nullptr;
};

// No font contains all characters. Roboto has Latin, Greek and Cyrillic letters. DejaVu has symbols and many other
// scripts. WenQuanYi (`wqy`) has Chinese, Japanese and Korean characters.
// Most texts have the game's own letters. These fonts are for the letters that they lack. The normal version of Roboto
// is already the bold one, because thin letters look weak next to the game's own. It is also named as the bold version.
// Otherwise, bold texts would be made thicker once more.
constexpr SystemFont SystemFonts[] = {{"/usr/share/fonts/truetype/roboto/unhinted/RobotoCondensed-Bold.ttf",
                                       "/usr/share/fonts/truetype/roboto/unhinted/RobotoCondensed-Bold.ttf",
                                       "/usr/share/fonts/truetype/roboto/unhinted/RobotoTTF/Roboto-Black.ttf"},
                                      {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"},
                                      {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc"}};

}

Font::Font() : _pages(std::make_unique<GlyphPages>()) {}
Font::~Font() = default;
void Font::Free() { _pages = std::make_unique<GlyphPages>(); }

Ref<EngineAsset> Font::FromFile(const AssetFile& file) {
    const auto font = New<Font>();
    if (!font->_pages->AddData(file.Read())) throw FormatException("This is no font with outlines");
    // The fonts of the device contain characters that may be missing in this font.
    for (const auto& [path, boldPath, heavyPath] : SystemFonts) font->_pages->AddFile(path, boldPath, heavyPath);
    return font;
}

/// The Latin letters of this font are the game's own, which `tools/art/letters.py` draws. Heavy texts and numbers have
/// the letters of the logo, and sentences have a lighter version of them. Several font files of the device contain the
/// letters of all other languages.
const Link<Font>& Font::Default() {
    static auto& usual = *new Link<Font>();
    if (usual) return usual;
    const auto font = New<Font>();
    font->SetName("Default");
    for (const auto& [path, boldPath, heavyPath] : SystemFonts)
        if (!font->_pages->AddFile(path, boldPath, heavyPath))
            Log.ErrorFormat("{0} is missing: its letters can't be shown", path);
    try {
        const auto folder = OpenDataFolder("Resources");
        if (!font->_pages->AddOwnFonts(folder->Read("Letters.ttf"), folder->Read("TextLetters.ttf")))
            Log.Error("Letters.ttf or TextLetters.ttf isn't a font, so texts don't have the game's own letters");
    } catch (...) {
        Log.Error("Texts don't have the game's own letters", ExceptionRef::Current());
    }
    return usual = font;
}

const GlyphInfo& Font::Glyph(const ShapedUnit& unit, int32_t size, FontStyle style) {
    return _pages->Glyph(unit.face, unit.glyph, size, style);
}

const GlyphInfo& Font::Outline(const ShapedUnit& unit, int32_t size, FontStyle style, float width) {
    return _pages->Glyph(unit.face, unit.glyph, size, style, width);
}

void Font::Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedUnit>& to) {
    _pages->Shape(text, size, style, to);
}

float Font::Ascent(int32_t size) const { return _pages->Ascent() * static_cast<float>(size); }
float Font::Descent(int32_t size) const { return _pages->Descent() * static_cast<float>(size); }
float Font::LineHeight(int32_t size) const { return _pages->LineHeight() * static_cast<float>(size); }
const Link<Texture>& Font::Texture() const { return _pages->Page(); }

}
