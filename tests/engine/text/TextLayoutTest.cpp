/*
 * Lays out texts with the default font and checks units, line breaks, alignment, fitted sizes and
 * the pictures of the letters. A test changes the shared settings, calls Set on the layout and
 * then reads its characters, lines and vertices; these always belong to the latest Set. Expected
 * widths and heights are mostly measured with PreferredWidth and LineHeight, so few tests depend
 * on the exact dimensions of a font. The letters are stored in a texture that all texts share and
 * that can be rearranged as it fills, and several tests have to take this into account.
 */
#include <set>

#include "engine/EngineFixture.h"
#include "engine/resources/ResourceFolder.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/TextLayout.h"

namespace vantrel {
namespace {

class TextLayoutTest : public EngineFixture {
protected:
    TextLayoutTest() { settings.Font = Font::Default(); }

    // Counts the characters that were laid out. Those cut off by the rectangle are missing, so
    // this can be less than the length of the text.
    int32_t Shown() const { return static_cast<int32_t>(layout.Characters().size()); }
    /// Returns the index of the first character of each line.
    std::vector<int32_t> LineStarts(const String& text) {
        layout.Set(text, settings);
        std::vector<int32_t> starts;
        for (const auto& line : layout.Lines()) starts.push_back(line.first);
        return starts;
    }

    TextSettings settings{.Size = 20, .Extents = {400, 300}};
    TextLayout layout;
};

TEST_F(TextLayoutTest, GivesEachUnitFourVerticesAndAPlace) {
    struct Case {
        const char* text;
        int32_t units;
        int32_t pictures;
    };
    // The units are those of UTF-16, in which an emoji takes two. Spaces and line breaks count as
    // units but have no picture: 12 units with two spaces give 10 pictures.
    const Case cases[] = {{"Été à Москва", 12, 10},
                          {"世界 ok", 5, 4},
                          {"fi ffl", 6, 5},         // The letters of "fi" and "ffl" aren't joined into one.
                          {"e\xCC\x81", 2, 1},      // An accent can be drawn alone or together with its letter.
                          {"a\xF0\x9F\x98\x80z", 4, 3},  // An emoji has two units.
                          {"a\nb", 3, 2},
                          {"", 0, 0}};
    for (const auto& [text, units, pictures] : cases) {
        ASSERT_TRUE(layout.Set(text, settings));
        EXPECT_EQ(Shown(), units) << text;
        EXPECT_EQ(layout.Vertices().size(), static_cast<size_t>(units) * 4) << text;
        int32_t found = 0;
        for (size_t i = 0; i < layout.Vertices().size(); i += 4) {
            // The first vertex of each four is the upper left and the third the lower right. A
            // unit without a picture has no area, so the comparison below leaves it out.
            const auto& upperLeft = layout.Vertices()[i];
            const auto& lowerRight = layout.Vertices()[i + 2];
            found += upperLeft.position.x < lowerRight.position.x && upperLeft.position.y > lowerRight.position.y &&
                     upperLeft.uv0.x < lowerRight.uv0.x && upperLeft.uv0.y > lowerRight.uv0.y;
        }
        EXPECT_GE(found, pictures) << text;
    }
    layout.Set("ab", settings);
    const auto& characters = layout.Characters();
    // The pivot is in the middle by default, so a rectangle of 400 by 300 has its upper left
    // corner here.
    EXPECT_EQ(characters[0].cursor, (Vector2{-200, 150}));
    EXPECT_EQ(characters[1].cursor.x, characters[0].cursor.x + characters[0].width);
    EXPECT_EQ(layout.End().x, characters[1].cursor.x + characters[1].width);
}

TEST_F(TextLayoutTest, BreaksLines) {
    const float space = layout.PreferredWidth("one two", settings) + 1;
    settings.Extents.x = space;
    EXPECT_EQ(LineStarts("one two three"), (std::vector{0, 8}))
        << "The space at the end of a line may exceed the width";
    // A carriage return and a line feed together end only one line, so "two" begins at 5. The
    // empty line counts as well, with its start at 9.
    EXPECT_EQ(LineStarts("one\r\ntwo\n\nsix"), (std::vector{0, 5, 9, 10}));
    // A line break at the end opens one more line, which is empty.
    EXPECT_EQ(LineStarts("one\n"), (std::vector{0, 4}));
    EXPECT_EQ(LineStarts("mmmmmmmmm").size(), 3u) << "A word that is too long is cut";
    settings.Extents.x = layout.PreferredWidth("one two -", settings) + 1;
    EXPECT_EQ(LineStarts("one two-two"), (std::vector{0, 8})) << "a line can end after a hyphen";
    // The width has room for "one two -", so breaking after the sign would be possible. The line
    // must end before it instead.
    EXPECT_EQ(LineStarts("one two -25%"), (std::vector{0, 8})) << "A minus sign stays with its number";
    settings.Extents.x = layout.PreferredWidth("世界", settings);
    // Two characters fit into a line. The full stop would be alone in the third, so the character
    // before it moves down with it.
    EXPECT_EQ(LineStarts("世界世界。"), (std::vector{0, 2, 3})) << "No line begins with a full stop";
    EXPECT_EQ(LineStarts("世界ッ"), (std::vector{0, 1})) << "No line begins with a small sign of the word before";
    // The bracket would fit beside the first character, but it has to stay with what it encloses
    // and starts the second line.
    EXPECT_EQ(LineStarts("世「世界"), (std::vector{0, 1, 3})) << "No line ends with an opening bracket";
    settings.Wraps = false;
    EXPECT_EQ(LineStarts("one two three"), (std::vector{0}));

    // If the width is smaller than a letter, each line has one letter.
    settings.Wraps = true;
    // Each line has to take at least one letter even if it is too wide. Otherwise the breaking
    // would make no progress.
    settings.Extents.x = 0;
    EXPECT_EQ(LineStarts("abc").size(), 3u);
}

TEST_F(TextLayoutTest, CentredLinesAreSimilarlyLong) {
    const char* const text = "one two one two one";
    settings.Extents.x = layout.PreferredWidth("one two one two", settings) + 1;
    // A line that isn't centred takes all that fits: 16 characters, which leaves only "one" for
    // the second line.
    EXPECT_EQ(LineStarts(text), (std::vector{0, 16}));
    settings.Anchor = TextAnchor::MiddleCenter;
    // The break moves forward to get "one two one" above "two one". The number of lines stays at
    // two.
    EXPECT_EQ(LineStarts(text), (std::vector{0, 12}));
    EXPECT_EQ(LineStarts("mmmmmmmmm one").size(), 2u);
    // The long word needs the whole width. Making the lines equally long must not narrow them so
    // far that this word is cut.
    settings.Extents.x = layout.PreferredWidth("mmmm", settings) + 1;
    EXPECT_EQ(LineStarts("mmmm one"), (std::vector{0, 5})) << "no word is cut to save space";
}

TEST_F(TextLayoutTest, IsCutByItsRectangle) {
    const float line = settings.Font->LineHeight(20);
    // Each line has room for "one two", so the text needs three lines, and only two fit into the
    // height.
    settings.Extents = {layout.PreferredWidth("one two", settings), line * 2};
    EXPECT_EQ(layout.PreferredHeight("one two one two one", settings), line * 3);
    layout.Set("one two one two one", settings);
    // The first two lines have 8 characters each, including the space at the end.
    EXPECT_EQ(Shown(), 16);
    settings.Extents.y = line / 2;
    layout.Set("one", settings);
    EXPECT_EQ(Shown(), 0);
    // A small lack of height is tolerated: 80 % of a line is enough to show it, half a line isn't.
    settings.Extents.y = line * 0.8f;
    layout.Set("one", settings);
    EXPECT_EQ(Shown(), 3) << "A single line may be higher than the rectangle";
    settings.Extents.y = line / 2;
    settings.OverflowsDown = true;
    layout.Set("one", settings);
    EXPECT_EQ(Shown(), 3);
}

TEST_F(TextLayoutTest, LiesAsItsAnchorTells) {
    // With this pivot, coordinates run from 0 to 400 and from 0 to 300, starting at the lower
    // left.
    settings.Pivot = {0, 0};
    const float line = settings.Font->LineHeight(20), width = layout.PreferredWidth("one", settings);
    settings.Anchor = TextAnchor::MiddleCenter;
    layout.Set("one  ", settings);
    // The last letter is slightly closer to the spaces than to the end of a text.
    EXPECT_NEAR(layout.Characters()[0].cursor.x, (400 - width) / 2, 0.5f);
    // A cursor is at the upper edge of its line, half a line above the middle. For the same reason
    // the lowest line below has its cursor at exactly one line height.
    EXPECT_FLOAT_EQ(layout.Characters()[0].cursor.y, (300 + line) / 2);
    settings.Anchor = TextAnchor::LowerRight;
    layout.Set("one", settings);
    EXPECT_FLOAT_EQ(layout.End().x, 400);
    EXPECT_FLOAT_EQ(layout.End().y, line);
}

TEST_F(TextLayoutTest, TakesTheLargestSizeThatFits) {
    settings.FitsSize = true;
    settings.MaxSize = 60;
    settings.Extents = {77, 40};
    layout.Set("Battle", settings);
    const int32_t size = layout.FontSize();
    EXPECT_GT(size, 20);
    EXPECT_LT(size, 35);
    // The slightly greater width would allow a slightly greater size. Sizes change only in steps,
    // so the result stays the same.
    settings.Extents.x = 81;
    layout.Set("Battle", settings);
    EXPECT_EQ(layout.FontSize(), size) << "texts of similar length have the same size";
    // There is far more height now, which shows that the width is what limits the size.
    settings.Extents = {77, 400};
    layout.Set("Battle", settings);
    EXPECT_EQ(layout.FontSize(), size) << "A larger size would cut the word";
    settings.Extents = {1, 1};
    layout.Set("Battle", settings);
    // Even the smallest size doesn't fit. It is used anyway rather than going below the limit.
    EXPECT_EQ(layout.FontSize(), settings.MinSize);
}

TEST_F(TextLayoutTest, LettersStayRightWhenTheTextureGrows) {
    layout.Set("Ag", settings);
    const auto before = Font::Repackings();
    // Fills the texture with ever larger alphabets until its contents are rearranged. The upper
    // limit keeps the loop from running forever if that never happens.
    for (int32_t size = 30; Font::Repackings() == before && size < 400; size += 7) {
        auto large = settings;
        large.Size = size;
        large.Extents = {100000, 1000};
        TextLayout().Set("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", large);
    }
    ASSERT_NE(Font::Repackings(), before);
    // Text and settings are the same as at the beginning. A layout that skipped the work for this
    // reason would keep coordinates that now point at other letters.
    layout.Set("Ag", settings);
    TextLayout fresh;
    fresh.Set("Ag", settings);
    // Vertex 4 is the first one of the second letter.
    EXPECT_EQ(layout.Vertices()[4].uv0, fresh.Vertices()[4].uv0);
    // The texture contains the letter at these coordinates.
    const auto& texture = *settings.Font->Texture();
    const auto& corner = layout.Vertices()[0].uv0;
    const auto& opposite = layout.Vertices()[2].uv0;
    int32_t inked = 0;
    // Turns the texture coordinates into pixels. The lower right corner has the smaller y, so the
    // rows run upwards from it.
    for (auto y = std::lround(opposite.y * texture.Height()); y < std::lround(corner.y * texture.Height()); ++y)
        for (auto x = std::lround(corner.x * texture.Width()); x < std::lround(opposite.x * texture.Width()); ++x)
            inked += texture.At(static_cast<int32_t>(x), static_cast<int32_t>(y)).a > 128;
    EXPECT_GT(inked, 20);
}

TEST_F(TextLayoutTest, TextsHaveTheGamesOwnLettersIfTheseIncludeAllOfThem) {
    // Returns the font files of the letters of a text.
    const auto facesOf = [&](std::u16string_view text, FontStyle style = FontStyle::Heavy) {
        std::vector<ShapedUnit> units;
        settings.Font->Shape(text, 40, style, units);
        std::set<uint16_t> faces;
        // Skips spaces and most punctuation, which come before the digit 0 in Unicode, and the
        // colon. These may come from another font without making the text look mixed.
        for (size_t i = 0; i < text.size(); ++i)
            if (text[i] >= '0' && text[i] != ':') faces.insert(units[i].face);
        return faces;
    };
    const auto logo = facesOf(u"VANTREL");
    // A single font file must serve the whole word. The following texts are compared with this
    // one.
    ASSERT_EQ(logo.size(), 1u);
    for (const auto* text : {u"Victory!", u"Größe: 5 × 12%", u"Übungsgelände & Straßen", u"Éclair Żółw", u"5m 41s"})
        EXPECT_EQ(facesOf(text), logo);
    // The letters "VIP" come from the same font as the others.
    const auto cyrillic = facesOf(u"VIP Победа");
    EXPECT_EQ(cyrillic.size(), 1u);
    EXPECT_NE(cyrillic, logo);
    // Amounts and times also have these letters.
    for (const auto* text : {u"1,500", u"+3.5 %", u"5m 41s", u"120 : 80", u"×12"})
        EXPECT_EQ(facesOf(text, FontStyle::Normal), logo);
    // Sentences have the lighter letters, and so do numbers that a player writes.
    const auto light = facesOf(u"A sentence", FontStyle::Normal);
    ASSERT_EQ(light.size(), 1u);
    EXPECT_NE(light, logo);
    for (const auto* text : {u"Trooper (0/20)", u"12 allies", u"OK"})
        EXPECT_EQ(facesOf(text, FontStyle::Normal), light);
    // Only the normal style gives a mere amount the letters of the logo. With the bold style it
    // looks like a sentence.
    EXPECT_EQ(facesOf(u"1,500", FontStyle::Bold), light);
    // Texts with other letters, such as Cyrillic ones, use a font of the device.
    for (const auto* text : {u"3 дня", u"OK, Иван"}) {
        const auto faces = facesOf(text, FontStyle::Normal);
        EXPECT_EQ(faces.size(), 1u);
        EXPECT_NE(faces, light);
        EXPECT_NE(faces, logo);
    }
}

/// Some systems have none of the font files that the game looks for.
TEST_F(TextLayoutTest, NeedsNoFontOfTheDevice) {
    const auto resources = OpenDataFolder("Resources");
    GlyphPages pages;
    // Only the two files of the game are added here, so finding a letter can't depend on the
    // device.
    ASSERT_TRUE(pages.AddOwnFonts(resources->Read("Letters.ttf"), resources->Read("TextLetters.ttf")));
    uint16_t face;
    uint32_t glyph;
    EXPECT_TRUE(pages.Find('a', face, glyph));
}

TEST_F(TextLayoutTest, CapitalsReplaceSmallLettersExceptInWordsWithDigits) {
    // Returns the places of the pictures in the texture. Two texts give the same list exactly if
    // they show the same pictures in the same order.
    const auto pictures = [&](const String& text, FontStyle style) {
        settings.Style = style;
        layout.Set(text, settings);
        std::vector<Vector2> places;
        for (const auto& vertex : layout.Vertices()) places.push_back(vertex.uv0);
        return places;
    };
    // Puts the letters into the texture beforehand. If it were rearranged between two compared
    // calls, the same picture would have different coordinates.
    pictures("aäbcdefghijklmnopqrstuvwxyzAÄBCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 ẞéÉŁłЖж", FontStyle::Heavy);
    // Words with digits such as "5m" keep their small letters, and a no-break space separates
    // words too. The letter ß becomes the single capital ẞ and not two letters, so the number of
    // units stays the same.
    constexpr const char* Cases[][2] = {{"Finish 5m 38s", "FINISH 5m 38s"},
                                        {"Hire\u00a0250\u00a0guards", "HIRE\u00a0250\u00a0GUARDS"},
                                        {"Größe ändern", "GRÖẞE ÄNDERN"},
                                        {"Été\nŁódź", "ÉTÉ\nŁÓDŹ"},
                                        {"Поезд №3 (0/20)", "ПОЕЗД №3 (0/20)"}};
    for (const auto& [text, shown] : Cases)
        EXPECT_EQ(pictures(text, FontStyle::Capitals), pictures(shown, FontStyle::Heavy)) << text;
    EXPECT_NE(pictures("Finish", FontStyle::Heavy), pictures("Finish", FontStyle::Capitals));
}

TEST_F(TextLayoutTest, AccentsStayCloseToTheirLetters) {
    const auto piled = [](const char* letter, const char* accent) {
        std::string text = letter;
        for (int i = 0; i < 30; ++i) text += accent;
        return text;
    };
    const float line = settings.Font->LineHeight(20);
    // The first pile grows upwards and the second downwards, 30 accents each.
    layout.Set(piled("П", "\u0301") + piled("П", "\u0323"), settings);
    for (const auto& vertex : layout.Vertices()) {
        // The first line begins at 150, the upper edge of the rectangle. The accents may go beyond
        // it by half a line, above and below.
        EXPECT_LE(vertex.position.y, 150 + line / 2);
        EXPECT_GE(vertex.position.y, 150 - line * 1.5f);
    }
    // HarfBuzz returns the accent before its letter, which consists of two characters.
    const auto widestGlyph = [&](std::u16string_view text) {
        std::vector<ShapedUnit> units;
        settings.Font->Shape(text, 20, FontStyle::Normal, units);
        // The accent takes little or no width, so the unit with the largest advance is the letter,
        // wherever it is in the result.
        return std::ranges::max(units, {}, &ShapedUnit::advance).glyph;
    };
    // The accent stands between two letters that are drawn as one. They must still be joined.
    EXPECT_EQ(widestGlyph(u"ل\u064eا"), widestGlyph(u"لا"));
}

TEST_F(TextLayoutTest, CountingNumbersKeepTheirWidth) {
    settings.Style = FontStyle::Heavy;
    // A 1 is narrower than other digits in many fonts. If the digits had different widths, a
    // number would jitter while it counts.
    const float width = layout.PreferredWidth("9,001", settings);
    for (const char* text : {"9,002", "1,111", "4,747"})
        EXPECT_EQ(layout.PreferredWidth(text, settings), width) << text;
}

TEST_F(TextLayoutTest, OnlyLargeMetalLettersAreShadedFromTopToBottom) {
    settings.Size = 60;
    const auto brightnessAt = [&](float part) {  // `part` is 0 at the lower edge of the letter and 1 at the upper edge.
        layout.Set("I", settings);
        const auto& texture = *settings.Font->Texture();
        const auto& upperLeft = layout.Vertices()[0].uv0;
        const auto& lowerRight = layout.Vertices()[2].uv0;
        const float x = (upperLeft.x + lowerRight.x) / 2 * static_cast<float>(texture.Width());
        // Stays 2.5 pixels away from the edges of the picture, where the letter may be partly
        // transparent. The texture grows upwards, so the lower edge has the smaller value.
        const float bottom = lowerRight.y * static_cast<float>(texture.Height()) + 2.5f;
        const float top = upperLeft.y * static_cast<float>(texture.Height()) - 2.5f;
        return texture.At(static_cast<int32_t>(x), static_cast<int32_t>(bottom + (top - bottom) * part)).r;
    };
    settings.Style = FontStyle::Metal;
    // The letter has to become steadily darker from top to bottom, so four heights are compared in
    // turn.
    EXPECT_GT(brightnessAt(1), brightnessAt(0.75f));
    EXPECT_GT(brightnessAt(0.75f), brightnessAt(0.25f));
    EXPECT_GT(brightnessAt(0.25f), brightnessAt(0));
    settings.Style = FontStyle::Heavy;
    // Other styles are stored in plain white at every height.
    EXPECT_EQ(brightnessAt(1), 255);
    EXPECT_EQ(brightnessAt(0), 255);
    settings.Style = FontStyle::Metal;
    // At this size even the metal style is stored in plain white.
    settings.Size = 28;
    EXPECT_EQ(brightnessAt(1), 255);
    EXPECT_EQ(brightnessAt(0), 255);
}

}
}
