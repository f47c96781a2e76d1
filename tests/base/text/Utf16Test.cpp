/*
 * Checks how positions in UTF-8 bytes map to positions in UTF-16 units, and the cursor steps and
 * shortening that count in units. A character beyond U+FFFF takes two units, so a position can
 * fall inside it, and the tests fix where such a position goes.
 */
#include <gtest/gtest.h>

#include "base/text/Utf16.h"

namespace vantrel {
namespace {

TEST(Utf16, CountsPairsAsTwo) {
    const std::string_view text = "aж漢😀b";  // The characters have 1, 2, 3, 4 and 1 bytes.
    EXPECT_EQ(Utf16::Length(text), 6);
    // Four units would split the emoji, so the cut ends before it, as it does for three. Seven is
    // past the end and gives the whole text.
    const std::string_view cuts[] = {"", "a", "aж", "aж漢", "aж漢", "aж漢😀", text, text};
    for (int units = 0; units < 8; ++units) EXPECT_EQ(Utf16::Cut(text, units), cuts[units]) << units;
    EXPECT_EQ(Utf16::Cut(text, -1), "");
    const int bytes[] = {0, 1, 3, 6, 6, 10, 11, 11};
    for (int unit = 0; unit < 8; ++unit) EXPECT_EQ(Utf16::ToBytes(text, unit), bytes[unit]) << unit;
    // A byte inside a character maps to the character's start: bytes 7 to 9 give unit 3, and byte
    // 10, right after the emoji, gives 5.
    const int units[] = {0, 1, 1, 2, 2, 2, 3, 3, 3, 3, 5, 6, 6};
    for (int byte = 0; byte < 13; ++byte) EXPECT_EQ(Utf16::FromBytes(text, byte), units[byte]) << byte;
}

TEST(Utf16, MovesTheCursor) {
    using enum Utf16::Step;
    const std::string_view text = "e\u0301👩‍👧, don't 我们";  // an accent, and an emoji with five units
    // A step crosses what the user sees as one character: the letter with its accent from 0 to 2,
    // the joined emoji from 2 to 7.
    const int characters[] = {0, 2, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17};
    for (size_t i = 1; i < std::size(characters); ++i) {
        EXPECT_EQ(Utf16::MoveCursor(text, characters[i - 1], 1, Character), characters[i]);
        EXPECT_EQ(Utf16::MoveCursor(text, characters[i], -1, Character), characters[i - 1]);
    }
    struct Case {
        int from, previous, next;
    };
    // Forward steps end behind a word and backward steps at its start. From 2 the cursor passes
    // the emoji, the comma and the space and stops at 14, behind "don't".
    const Case cases[] = {{0, 0, 2}, {2, 0, 14}, {9, 0, 14}, {11, 9, 14}, {14, 9, 17}, {17, 15, 17}};
    for (const auto& [from, previous, next] : cases) {
        EXPECT_EQ(Utf16::MoveCursor(text, from, -1, Word), previous) << from;
        EXPECT_EQ(Utf16::MoveCursor(text, from, 1, Word), next) << from;
    }
    for (const int direction : {-1, 1}) EXPECT_EQ(Utf16::MoveCursor("", 0, direction, Word), 0);
}

TEST(Utf16, AbbreviatesFromTheLimitOn) {
    EXPECT_EQ(Utf16::Abbreviated("жжж", 4), "жжж");
    EXPECT_EQ(Utf16::Abbreviated("жжжж", 4), "жжжж...");
    // The limit falls between the halves of the emoji, so the whole emoji is dropped.
    EXPECT_EQ(Utf16::Abbreviated("жжж😀", 4), "жжж...");
}

}
}
