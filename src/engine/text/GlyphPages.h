#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/text/Font.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct FT_StrokerRec_;
struct hb_blob_t;
struct hb_buffer_t;
struct hb_font_t;

namespace vantrel {

/// The font files of a `Font` and the letters that were drawn from them.
class GlyphPages {
public:
    GlyphPages();
    ~GlyphPages();

    /// Adds a font file. The first file is the main one, and the others are only used for letters that it doesn't have.
    /// `boldPath` and `heavyPath` are bolder versions of the font and must contain the same characters. Without
    /// `boldPath`, the normal letters are made thicker. Without `heavyPath`, heavy letters look like bold ones. Returns
    /// false if the file isn't a font.
    bool AddFile(const char* path, const char* boldPath = nullptr, const char* heavyPath = nullptr);
    bool AddData(std::string_view data);
    /// Adds the game's own fonts: `title` for heavy texts, amounts and times, and `text` for all others. They are used
    /// only if they have all letters of a text, because two kinds of letters in one text would look like a mistake.
    /// Otherwise, the text uses the other fonts. Add those first, because the first font decides the height of lines.
    /// If there are none, `text` replaces them. Returns false if the data isn't a font.
    bool AddOwnFonts(std::string_view title, std::string_view text);
    bool IsEmpty() const noexcept { return _faces.empty(); }

    /// Finds the first file that contains the character.
    bool Find(char32_t character, uint16_t& face, uint32_t& glyph) const;
    void Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedUnit>& to);
    /// Returns the picture of a letter. If `outlineWidth` isn't 0, returns that of its outline.
    const GlyphInfo& Glyph(uint16_t face, uint32_t glyph, int32_t size, FontStyle style, float outlineWidth = 0);

    // Ascent(), Descent() and LineHeight() are relative to the font size.
    float Ascent() const noexcept { return _ascent; }
    float Descent() const noexcept { return _descent; }
    float LineHeight() const noexcept { return _lineHeight; }

    const Link<Texture>& Page() const noexcept { return _page; }

private:
    struct Face {
        hb_blob_t* blob;       // the content of the font file
        hb_font_t* shaping;    // used by HarfBuzz to choose and place the glyphs
        FT_FaceRec_* drawing;  // used by FreeType to draw them
        int32_t size = 0;
        uint16_t boldFace = 0;   // index of the bold version, or 0 if there is none
        uint16_t heavyFace = 0;  // index of the heavy version; the bold version if there is no heavy one
        bool isBold = false;     // true for bold and heavy versions and for the game's own fonts; `Find` skips them
    };

    bool Add(hb_blob_t* blob);
    uint16_t AddVersion(const char* path);
    uint16_t OwnFace(std::u16string_view text, FontStyle style) const;
    static float MissingThickness(const Face& face, int32_t size, FontStyle style) noexcept;
    void ShapeRun(std::u16string_view text, size_t first, size_t end, uint16_t face, bool isRightToLeft, int32_t size,
                  FontStyle style, std::vector<ShapedUnit>& to);
    struct Picture;
    GlyphInfo Draw(uint16_t face, uint32_t glyph, int32_t size, FontStyle style, int32_t outline);
    void Store(const Picture& picture, GlyphInfo& info);
    /// Finds a free place in the texture. If there is none, clears or enlarges the texture. Returns false if it is
    /// still full.
    bool Reserve(int32_t width, int32_t height, int32_t& x, int32_t& y);
    void Repack(int32_t height);

    FT_LibraryRec_* _library = nullptr;
    FT_StrokerRec_* _stroker = nullptr;  // computes the outlines of letters
    hb_buffer_t* _buffer = nullptr;
    std::vector<Face> _faces;
    uint16_t _titleFace = 0;  // index of the first font of `AddOwnFonts`, or 0 if there is none. The second one follows
    float _ascent = 0;
    float _descent = 0;
    float _lineHeight = 0;

    Link<Texture> _page;
    std::unordered_map<uint64_t, GlyphInfo> _glyphs;
    // Letters are arranged in rows. Each row is as high as its highest letter.
    int32_t _rowX = 0;
    int32_t _rowY = 0;
    int32_t _rowHeight = 0;
    int32_t _emptiedIn = -1;  // the number of the frame in which the texture was last emptied
};

}
