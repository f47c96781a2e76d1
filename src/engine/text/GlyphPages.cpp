#include "engine/text/GlyphPages.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>

#include "core/TimeCore.h"

namespace vantrel {

namespace {

constexpr int32_t PageWidth = 1024;
constexpr int32_t FirstPageHeight = 1024;
constexpr int32_t LargestPageHeight = 16 * 1024;
/// Each picture has a transparent border. Without it, the edges of letters would be cut off if they are drawn larger,
/// smaller or between two pixels.
constexpr int32_t Border = 1;
constexpr float Slant = 0.2f;        // for fonts without italic letters
constexpr float BoldPart = 1 / 24.0f;  // how much thicker bold letters are if the font has none, relative to the size

uint32_t repackings = 0;

/// Widths of outlines are rounded to quarters of a pixel.
constexpr float OutlineSteps = 4;

/// Returns the key of a glyph in `_glyphs`. It contains everything that decides how the glyph looks. `outline` is the
/// width of the outline in quarters of a pixel, or 0 for the letter itself.
constexpr uint64_t KeyOf(uint16_t face, uint32_t glyph, int32_t size, FontStyle style, int32_t outline) noexcept {
    // `Capitals` decides which letters a text has, but not how they look. Its bit is the fifth one.
    return uint64_t{glyph & 0xFFFFu} << 48 | uint64_t{face & 0xFFu} << 40 | uint64_t{outline & 0xFFFFu} << 24 |
           static_cast<uint64_t>(size & 0xFFFFF) << 4 | (static_cast<uint64_t>(style) & 0xF);
}

constexpr bool IsHigh(char16_t unit) noexcept { return (unit & 0xFC00) == 0xD800; }
constexpr bool IsLow(char16_t unit) noexcept { return (unit & 0xFC00) == 0xDC00; }

/// Returns how bright a pixel of a metal letter is, from 0 to 255. The letters look like raised metal in light from
/// above: their upper edges shine, and their lower edges and lower halves are darker. This would blur small letters, so
/// they are plain. `height` is the pixel's height above the base line, and `size` is the font size.
uint8_t Brightness(const FT_Bitmap& letter, int32_t x, int32_t y, int32_t height, int32_t size) noexcept {
    const auto pixels = static_cast<float>(size);
    // The effect grows with the font size.
    const float strength = std::clamp((pixels - 28) / 24, 0.0f, 1.0f);
    if (strength == 0) return 255;
    // Returns 0 for a pixel of the letter and 1 for an empty one. Pixels on the outline are between them.
    const auto emptinessAt = [&](int32_t column, int32_t row) {
        const bool isInside = column >= 0 && row >= 0 && column < static_cast<int32_t>(letter.width) &&
                              row < static_cast<int32_t>(letter.rows);
        return isInside ? 1 - static_cast<float>(letter.buffer[row * letter.pitch + column]) / 255 : 1.0f;
    };
    // A pixel is at the upper edge of the letter if the pixels above it are empty, and at the lower edge if those below
    // it are empty. Near pixels count more, so that the edges fade softly into the letter.
    const int32_t edgeWidth = std::max(size / 20, 2);
    float emptyAbove = 0, emptyBelow = 0, weights = 0;
    for (int32_t i = 1; i <= edgeWidth; ++i) {
        const auto weight = static_cast<float>(edgeWidth + 1 - i);
        weights += weight;
        emptyAbove += emptinessAt(x, y - i) * weight;
        emptyBelow += emptinessAt(x, y + i) * weight;
    }
    emptyAbove /= weights;
    emptyBelow /= weights;
    // The letter becomes darker around its middle. The change is as soft as a reflection on rounded metal.
    constexpr float Middle = 0.37f, Softness = 0.2f;  // relative to the font size
    const float part = std::clamp((static_cast<float>(height) / pixels - Middle) / Softness + 0.5f, 0.0f, 1.0f);
    const float surface = 0.89f + 0.07f * part * part * (3 - 2 * part);
    // A pixel of a thin line can be at both edges, and then counts as an upper one.
    const float light = surface + 0.07f * emptyAbove - 0.2f * emptyBelow * (1 - emptyAbove);
    return static_cast<uint8_t>(std::lround(255 * std::clamp(1 - strength * (1 - light), 0.0f, 1.0f)));
}

/// Replaces each value of a row or column by the average of its neighbourhood. `step` is the distance between two
/// values in memory.
void Soften(uint8_t* values, int32_t count, int32_t step, int32_t radius, std::vector<uint8_t>& copy) {
    copy.assign(static_cast<size_t>(count + 2 * radius + 1), 0);
    for (int32_t i = 0; i < count; ++i) copy[static_cast<size_t>(i + radius)] = values[i * step];
    const int32_t width = 2 * radius + 1;
    int32_t sum = 0;
    for (int32_t i = 0; i < width - 1; ++i) sum += copy[static_cast<size_t>(i)];
    for (int32_t i = 0; i < count; ++i) {
        sum += copy[static_cast<size_t>(i + width - 1)];
        values[i * step] = static_cast<uint8_t>(sum / width);
        sum -= copy[static_cast<size_t>(i)];
    }
}

/// Returns the character that begins at this index. Sets `length` to the number of its UTF-16 units.
char32_t CharacterAt(std::u16string_view text, size_t at, size_t& length) noexcept {
    length = 1;
    if (!IsHigh(text[at]) || at + 1 >= text.size() || !IsLow(text[at + 1])) return text[at];
    length = 2;
    return 0x10000 + ((text[at] & 0x3FFu) << 10 | (text[at + 1] & 0x3FFu));
}

}

uint32_t Font::Repackings() noexcept { return repackings; }

GlyphPages::GlyphPages() : _buffer(hb_buffer_create()) {
    // Each font needs its own library object, because fonts can be read on any thread.
    if (FT_Init_FreeType(&_library)) _library = nullptr;
    if (!_library || FT_Stroker_New(_library, &_stroker)) _stroker = nullptr;
    // By default, HarfBuzz returns a letter and its accents as one group. `ShapeRun` needs the glyphs of each
    // character, because for example an `InputField` counts characters to place its cursor.
    hb_buffer_set_cluster_level(_buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
}

/// Releases the font files. FreeType (`FT_`) uses them to draw letters, and HarfBuzz (`hb_`) to choose and place them.
GlyphPages::~GlyphPages() {
    for (const auto& face : _faces) {
        FT_Done_Face(face.drawing);
        hb_font_destroy(face.shaping);
        hb_blob_destroy(face.blob);
    }
    hb_buffer_destroy(_buffer);
    if (_stroker) FT_Stroker_Done(_stroker);
    if (_library) FT_Done_FreeType(_library);
}

bool GlyphPages::AddFile(const char* path, const char* boldPath, const char* heavyPath) {
    if (!Add(hb_blob_create_from_file(path))) return false;
    const size_t normal = _faces.size() - 1;
    const auto bold = AddVersion(boldPath), heavy = AddVersion(heavyPath);
    _faces[normal].boldFace = bold;
    _faces[normal].heavyFace = heavy ? heavy : bold;
    return true;
}

/// Adds a bolder version of a font. Returns its index in `_faces`, or 0 if it can't be read. Index 0 is always a normal
/// font, because the normal version is added first.
uint16_t GlyphPages::AddVersion(const char* path) {
    if (!path || !Add(hb_blob_create_from_file(path))) return 0;
    _faces.back().isBold = true;
    return static_cast<uint16_t>(_faces.size() - 1);
}

bool GlyphPages::AddData(std::string_view data) {
    return Add(hb_blob_create(data.data(), static_cast<unsigned>(data.size()), HB_MEMORY_MODE_DUPLICATE, nullptr,
                              nullptr));
}

bool GlyphPages::AddOwnFonts(std::string_view title, std::string_view text) {
    if (_faces.empty()) AddData(text);
    const size_t first = _faces.size();
    if (first == 0 || !AddData(title) || !AddData(text)) return false;
    _faces[first].isBold = _faces[first + 1].isBold = true;
    _titleFace = static_cast<uint16_t>(first);
    return true;
}

/// Adds a font file. The first one decides the height of lines. The others are used for letters that the first one
/// doesn't have. Returns false if the file is no usable font.
bool GlyphPages::Add(hb_blob_t* blob) {
    unsigned length = 0;
    const char* data = hb_blob_get_data(blob, &length);
    FT_Face drawing = nullptr;
    // Refuse fonts that consist of pictures, because they can't be drawn in any size.
    if (!_library || length == 0 ||
        FT_New_Memory_Face(_library, reinterpret_cast<const FT_Byte*>(data), length, 0, &drawing) ||
        !FT_IS_SCALABLE(drawing)) {
        if (drawing) FT_Done_Face(drawing);
        hb_blob_destroy(blob);
        return false;
    }
    auto* face = hb_face_create(blob, 0);
    _faces.push_back({blob, hb_font_create(face), drawing});
    hb_face_destroy(face);
    // Each font file measures in its own units. Divide by them, so that the heights are relative to the font size.
    if (_faces.size() == 1) {
        const auto units = static_cast<float>(drawing->units_per_EM);
        _ascent = static_cast<float>(drawing->ascender) / units;
        _descent = static_cast<float>(-drawing->descender) / units;
        _lineHeight = std::max(static_cast<float>(drawing->height) / units, _ascent + _descent);
    }
    return true;
}

/// Skips bold versions, because `ShapeRun` chooses them later for bold texts. Sets `face` to the index of the file and
/// `glyph` to the number of the character's picture in it.
bool GlyphPages::Find(char32_t character, uint16_t& face, uint32_t& glyph) const {
    for (size_t i = 0; i < _faces.size(); ++i)
        if (!_faces[i].isBold && hb_font_get_nominal_glyph(_faces[i].shaping, character, &glyph)) {
            face = static_cast<uint16_t>(i);
            return true;
        }
    face = 0;
    glyph = 0;  // the font's symbol for unknown characters
    return false;
}

/// Returns by how many pixels letters must be made thicker to look bold. Returns 0 if the style isn't bold, or if the
/// font file `face` already contains bold letters.
float GlyphPages::MissingThickness(const Face& face, int32_t size, FontStyle style) noexcept {
    return HasFlag(style, FontStyle::Bold) && !face.isBold ? static_cast<float>(size) * BoldPart : 0;
}

/// Returns true if the text is an amount or a time, for example "1,500", "3 / 4" or "5m 38s". It has at least one
/// digit. Words with digits can have two letters for a unit, and other words consist of signs.
static bool IsAmount(std::u16string_view text) {
    bool hasDigits = false;
    while (!text.empty()) {
        const auto word = text.substr(0, text.find(' '));
        text.remove_prefix(std::min(word.size() + 1, text.size()));
        const bool isNumber = std::ranges::any_of(word, [](char16_t unit) { return unit >= '0' && unit <= '9'; });
        const auto isLetter = [](char16_t unit) {
            return hb_unicode_script(hb_unicode_funcs_get_default(), unit) != HB_SCRIPT_COMMON;
        };
        if (std::ranges::count_if(word, isLetter) > (isNumber ? 2 : 0)) return false;
        hasDigits |= isNumber;
    }
    return hasDigits;
}

/// Returns an amount with the smaller letters that the title font has for units of time, for example "5m 38s".
static std::u16string WithSmallUnits(std::u16string_view amount) {
    constexpr std::u16string_view Units = u"smhdwTW";  // days and weeks begin with T and W in German
    std::u16string text(amount);
    for (size_t i = 1; i < text.size(); ++i) {
        const bool isAfterDigit = text[i - 1] >= '0' && text[i - 1] <= '9';
        const bool isEnd = i + 1 == text.size() || text[i + 1] == ' ';
        if (isAfterDigit && isEnd && Units.find(text[i]) != Units.npos)
            text[i] = static_cast<char16_t>(0xE000 + text[i]);
    }
    return text;
}

/// Returns the index of the game's own font for a text. Returns 0 if there is none, or if it lacks one of the text's
/// letters. Digits, punctuation and symbols don't count, because they look similar in all fonts.
uint16_t GlyphPages::OwnFace(std::u16string_view text, FontStyle style) const {
    if (_titleFace == 0) return 0;
    const bool isTitle = HasFlag(style, FontStyle::Heavy) || (!HasFlag(style, FontStyle::Bold) && IsAmount(text));
    const auto face = static_cast<uint16_t>(isTitle ? _titleFace : _titleFace + 1);
    auto* functions = hb_unicode_funcs_get_default();
    for (size_t at = 0, length = 0; at < text.size(); at += length) {
        const auto character = CharacterAt(text, at, length);
        uint32_t glyph = 0;
        if (hb_unicode_script(functions, character) != HB_SCRIPT_COMMON &&
            !hb_font_get_nominal_glyph(_faces[face].shaping, character, &glyph))
            return 0;
    }
    return face;
}

/// Chooses the glyphs of a text and computes their widths. Adds one `ShapedUnit` to `to` for each `char16_t` of the
/// text.
void GlyphPages::Shape(std::u16string_view text, int32_t size, FontStyle style, std::vector<ShapedUnit>& to) {
    const size_t start = to.size();
    to.resize(start + text.size());
    if (_faces.empty()) return;
    auto* functions = hb_unicode_funcs_get_default();
    const uint16_t ownFace = OwnFace(text, style);
    std::u16string withSmallUnits;
    if (ownFace != 0 && ownFace == _titleFace && IsAmount(text)) text = withSmallUnits = WithSmallUnits(text);
    // HarfBuzz can only handle one font file and one direction at a time. So split the text into runs in which both
    // stay the same. Spaces, punctuation and accents belong to the letters before them.
    size_t first = 0;
    uint16_t runFace = 0;
    bool runIsRightToLeft = false, runHasLetters = false;
    for (size_t at = 0, length = 0; at < text.size(); at += length) {
        const auto character = CharacterAt(text, at, length);
        const auto script = hb_unicode_script(functions, character);
        const bool isCommon = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED;
        const bool isRightToLeft =
            isCommon ? runIsRightToLeft : hb_script_get_horizontal_direction(script) == HB_DIRECTION_RTL;
        uint16_t face = runFace;
        uint32_t glyph = 0;
        // Accents always stay with their letter. Spaces and punctuation stay in a run that already has letters.
        const bool staysInRun = script == HB_SCRIPT_INHERITED || (isCommon && runHasLetters);
        if (ownFace != 0 && hb_font_get_nominal_glyph(_faces[ownFace].shaping, character, &glyph))
            face = ownFace;
        else if (!staysInRun || !hb_font_get_nominal_glyph(_faces[runFace].shaping, character, &glyph))
            Find(character, face, glyph);
        if (at == first) {
            runFace = face;
            runIsRightToLeft = isRightToLeft;
        } else if (face != runFace || isRightToLeft != runIsRightToLeft) {
            size_t end = at;
            // An Arabic run can end with the space before an English word. The last character of an Arabic run is shown
            // at its left end, but the English word follows on the right. So move the space to the run of this word.
            if (runIsRightToLeft && !isRightToLeft)
                while (end > first + 1 && text[end - 1] == ' ') --end;
            ShapeRun(text, first, end, runFace, runIsRightToLeft, size, style, to);
            first = end;
            runFace = face;
            runIsRightToLeft = isRightToLeft;
            runHasLetters = false;
        }
        runHasLetters |= !isCommon;
    }
    if (first < text.size())
        ShapeRun(text, first, text.size(), runFace, runIsRightToLeft, size, style, to);
}

/// Chooses the glyphs for the characters from `first` to `end` and computes their widths and positions. HarfBuzz
/// gets the whole text, because letters can look different next to others.
void GlyphPages::ShapeRun(std::u16string_view text, size_t first, size_t end, uint16_t face, bool isRightToLeft,
                          int32_t size, FontStyle style, std::vector<ShapedUnit>& to) {
    // `Shape` has already added an empty entry for each character of this text.
    const size_t start = to.size() - text.size();
    // Use the bolder version of the font file if there is one.
    const uint16_t bolder = HasFlag(style, FontStyle::Heavy) ? _faces[face].heavyFace : _faces[face].boldFace;
    if (HasFlag(style, FontStyle::Bold) && bolder != 0) face = bolder;
    auto* font = _faces[face].shaping;
    // HarfBuzz measures in 64ths of a pixel.
    hb_font_set_scale(font, size * 64, size * 64);
    hb_buffer_clear_contents(_buffer);
    hb_buffer_set_cluster_level(_buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    hb_buffer_add_utf16(_buffer, reinterpret_cast<const uint16_t*>(text.data()), static_cast<int>(text.size()),
                        static_cast<unsigned>(first), static_cast<int>(end - first));
    hb_buffer_guess_segment_properties(_buffer);
    hb_buffer_set_direction(_buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // Turn off ligatures, which are single glyphs for several letters, such as "fi". Widgets and effects count
    // characters, so each character needs its own glyph.
    static constexpr hb_feature_t Separate[] = {
        {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
        {HB_TAG('c', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END}};
    hb_shape(font, _buffer, Separate, std::size(Separate));

    unsigned count = 0;
    const auto* glyphs = hb_buffer_get_glyph_infos(_buffer, &count);
    const auto* positions = hb_buffer_get_glyph_positions(_buffer, &count);
    const float boldWidth = MissingThickness(_faces[face], size, style);
    for (unsigned i = 0; i < count; ++i) {
        // `cluster` is the index of the character to which the glyph belongs.
        auto& unit = to[start + glyphs[i].cluster];
        const float advance = static_cast<float>(positions[i].x_advance) / 64;
        unit.isRightToLeft = isRightToLeft;
        const float height = static_cast<float>(positions[i].y_offset) / 64;
        // Accents have no width of their own, because they are drawn over the letter before them.
        const bool isAccent = advance <= 0;
        // Players can pile up many accents on a letter. Leave out those that would cover other lines.
        if (isAccent && std::abs(height) > static_cast<float>(size) / 2) continue;
        // `to` has room for only one glyph of each character. If a character has several glyphs, keep the first one
        // that isn't an accent. In Arabic texts, an accent can come before its letter.
        const bool hasLetter = unit.advance > 0;
        if (!isAccent) unit.advance += advance + boldWidth;
        if (unit.glyph != ShapedUnit::None && (hasLetter || isAccent)) continue;
        unit.glyph = glyphs[i].codepoint;
        unit.face = face;
        unit.offset = {static_cast<float>(positions[i].x_offset) / 64, height};
    }
    for (size_t i = first; i < end; ++i) to[start + i].isRightToLeft = isRightToLeft;
}

const GlyphInfo& GlyphPages::Glyph(uint16_t face, uint32_t glyph, int32_t size, FontStyle style, float outlineWidth) {
    const auto outline = static_cast<int32_t>(std::lround(outlineWidth * OutlineSteps));
    const auto key = KeyOf(face, glyph, size, style, outline);
    if (const auto found = _glyphs.find(key); found != _glyphs.end()) return found->second;
    // `Draw` can clear `_glyphs`, so don't insert the entry before it.
    const auto info = Draw(face, glyph, size, style, outline);
    return _glyphs[key] = info;
}

/// A picture that belongs into the texture. The rows begin with the upper one.
struct GlyphPages::Picture {
    int32_t left = 0, top = 0;  // the position of the upper left corner, relative to the point where the letter begins
    int32_t width = 0, height = 0;
    std::vector<Color32> pixels;

    Picture(int32_t left, int32_t top, int32_t width, int32_t height)
        : left(left), top(top), width(width), height(height),
          pixels(static_cast<size_t>(width) * static_cast<size_t>(height), Color32{255, 255, 255, 0}) {}
    Color32& At(int32_t x, int32_t y) { return pixels[static_cast<size_t>(y) * width + x]; }

    static Picture OfLetter(const FT_GlyphSlotRec& slot, int32_t size, FontStyle style);
    static Picture OfOutline(const FT_BitmapGlyphRec& outline, float outlineWidth);
};

GlyphPages::Picture GlyphPages::Picture::OfLetter(const FT_GlyphSlotRec& slot, int32_t size, FontStyle style) {
    const auto& letter = slot.bitmap;
    const auto columns = static_cast<int32_t>(letter.width), rows = static_cast<int32_t>(letter.rows);
    Picture picture(slot.bitmap_left - Border, slot.bitmap_top + Border, columns + 2 * Border, rows + 2 * Border);
    const bool isMetal = HasFlag(style, FontStyle::Metal);
    for (int32_t y = 0; y < rows; ++y) {
        const auto* source = letter.buffer + static_cast<ptrdiff_t>(y) * letter.pitch;
        for (int32_t x = 0; x < columns; ++x) {
            const uint8_t light = isMetal && source[x] ? Brightness(letter, x, y, slot.bitmap_top - y, size) : 255;
            picture.At(x + Border, y + Border) = {light, light, light, source[x]};
        }
    }
    return picture;
}

/// Makes the outline of a letter thicker below the letter, so that the letter looks raised. Adds a soft shadow, which
/// is as wide as the outline.
GlyphPages::Picture GlyphPages::Picture::OfOutline(const FT_BitmapGlyphRec& outline, float outlineWidth) {
    constexpr float Strength = 0.55f;
    const auto& shape = outline.bitmap;
    const auto columns = static_cast<int32_t>(shape.width), rows = static_cast<int32_t>(shape.rows);
    if (columns == 0 || rows == 0) return Picture(0, 0, 0, 0);  // a space
    const int32_t softness = std::max(static_cast<int32_t>(std::lround(outlineWidth / 2)), 1);
    const auto depth = static_cast<int32_t>(std::lround(outlineWidth * 0.8f));
    const int32_t drop = depth + 1;
    // `Soften` is called twice, so the shadow grows by twice its radius.
    const int32_t edge = 2 * softness + Border;
    Picture picture(outline.left - edge, outline.top + edge, columns + 2 * edge, rows + 2 * edge + drop);
    const int32_t width = picture.width, height = picture.height;
    std::vector<uint8_t> solid(picture.pixels.size()), shadow(picture.pixels.size()), copy;
    for (int32_t y = 0; y < rows; ++y)
        for (int32_t x = 0; x < columns; ++x) {
            const uint8_t opacity = shape.buffer[static_cast<ptrdiff_t>(y) * shape.pitch + x];
            auto* place = solid.data() + static_cast<ptrdiff_t>(y + edge) * width + edge + x;
            for (int32_t below = 0; below <= depth; ++below, place += width) *place = std::max(*place, opacity);
        }
    std::copy(solid.begin(), solid.end() - width, shadow.begin() + width);
    for (int time = 0; time < 2; ++time) {
        for (int32_t y = 0; y < height; ++y)
            Soften(shadow.data() + static_cast<ptrdiff_t>(y) * width, width, 1, softness, copy);
        for (int32_t x = 0; x < width; ++x) Soften(shadow.data() + x, height, width, softness, copy);
    }
    for (size_t i = 0; i < solid.size(); ++i) {
        const auto opacity = static_cast<float>(solid[i]), below = static_cast<float>(shadow[i]) * Strength;
        picture.pixels[i].a = static_cast<uint8_t>(std::lround(opacity + below * (1 - opacity / 255)));
    }
    return picture;
}

/// Draws a glyph or its outline into the texture that contains all letters. Returns its width and its place there. If
/// the glyph has no picture or there is no space left, the place is empty.
GlyphInfo GlyphPages::Draw(uint16_t face, uint32_t glyph, int32_t size, FontStyle style, int32_t outline) {
    GlyphInfo info;
    auto& font = _faces[face];
    if (font.size != size && FT_Set_Pixel_Sizes(font.drawing, 0, static_cast<FT_UInt>(size))) return info;
    font.size = size;
    // FreeType can move outlines to whole pixels, so that letters look sharper. `FT_LOAD_TARGET_LIGHT` does this only
    // vertically, because `Shape` has already computed the widths.
    if (FT_Load_Glyph(font.drawing, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return info;
    auto* slot = font.drawing->glyph;
    // `linearHoriAdvance` is a fixed-point number. Its lowest 16 bits are the fraction.
    info.advance = static_cast<float>(slot->linearHoriAdvance) / 65536;
    // Make bold letters thicker if the font has none. FreeType measures in 64ths of a pixel. The letter becomes only
    // half as much higher as it becomes wider.
    if (const float boldWidth = MissingThickness(font, size, style); boldWidth > 0) {
        FT_Outline_EmboldenXY(&slot->outline, static_cast<FT_Pos>(boldWidth * 64), static_cast<FT_Pos>(boldWidth * 32));
        info.advance += boldWidth;
    }
    if (HasFlag(style, FontStyle::Italic)) {
        constexpr FT_Fixed One = 0x10000;  // these numbers have 16 bits for fractions
        const FT_Matrix slant = {One, static_cast<FT_Fixed>(Slant * One), 0, One};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    if (outline == 0) {
        if (!FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) Store(Picture::OfLetter(*slot, size, style), info);
        return info;
    }
    FT_Glyph shape = nullptr;
    if (!_stroker || FT_Get_Glyph(slot, &shape)) return info;
    FT_Stroker_Set(_stroker, static_cast<FT_Fixed>(outline * 64 / OutlineSteps), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, 0);
    if (!FT_Glyph_StrokeBorder(&shape, _stroker, false, true) &&
        !FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true))
        Store(Picture::OfOutline(*reinterpret_cast<FT_BitmapGlyph>(shape), static_cast<float>(outline) / OutlineSteps),
              info);
    FT_Done_Glyph(shape);
    return info;
}

/// Copies a picture into the texture and stores its place in `info`.
void GlyphPages::Store(const Picture& picture, GlyphInfo& info) {
    const int32_t width = picture.width, height = picture.height;
    int32_t x = 0, y = 0;
    if (width <= 2 * Border || height <= 2 * Border || !Reserve(width, height, x, y)) return;
    info.minX = static_cast<float>(picture.left);
    info.maxX = info.minX + static_cast<float>(width);
    info.maxY = static_cast<float>(picture.top);
    info.minY = info.maxY - static_cast<float>(height);
    for (int32_t row = 0; row < height; ++row)
        std::copy_n(picture.pixels.data() + static_cast<ptrdiff_t>(row) * width, width,
                    _page->Row(y + height - 1 - row) + x);
    _page->Changed();
    const auto pageWidth = static_cast<float>(_page->Width()), pageHeight = static_cast<float>(_page->Height());
    info.uv = {static_cast<float>(x) / pageWidth, static_cast<float>(y) / pageHeight,
               static_cast<float>(x + width) / pageWidth, static_cast<float>(y + height) / pageHeight};
}

/// If the texture is full, `Repack` empties it. The visible texts then draw their letters again, and letters that
/// nobody uses are gone. If the texture is soon full again, doubles its height.
bool GlyphPages::Reserve(int32_t width, int32_t height, int32_t& x, int32_t& y) {
    if (!_page) {
        _page = New<Texture>(PageWidth, FirstPageHeight);
        _page->SetName("Letters");
    }
    for (;;) {
        // Glyphs are placed in rows. If the row is full, start the next one.
        if (_rowX + width > _page->Width()) {
            _rowY += _rowHeight;
            _rowX = _rowHeight = 0;
        }
        if (_rowX + width <= _page->Width() && _rowY + height <= _page->Height()) break;
        // A texture that was emptied a moment ago contains mostly visible letters. Emptying it again wouldn't help.
        constexpr int32_t Soon = 100;  // frames
        const int32_t frame = EngineFrame::Current().Number;
        if (_emptiedIn >= 0 && frame - _emptiedIn < Soon && _page->Height() < LargestPageHeight) {
            Repack(_page->Height() * 2);
        } else if (frame != _emptiedIn) {
            _emptiedIn = frame;
            Repack(_page->Height());
        } else {
            return false;  // the letters that are visible at the same time don't fit into the texture
        }
    }
    x = _rowX;
    y = _rowY;
    _rowX += width;
    _rowHeight = std::max(_rowHeight, height);
    return true;
}

void GlyphPages::Repack(int32_t height) {
    // Forget all letters. Texts request those that they still need, so unused letters disappear.
    _glyphs.clear();
    _rowX = _rowY = _rowHeight = 0;
    _page->Resize(PageWidth, height);
    // Texts check this number to find out that letters were moved.
    ++repackings;
}

}
