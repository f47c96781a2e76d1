#include <gtest/gtest.h>

#include "base/text/Utf16.h"

namespace vantrel {
namespace {

TEST(Utf16, CountsPairsAsTwo) {
    const std::string_view text = "aж漢😀b";  // The characters have 1, 2, 3, 4 and 1 bytes.
    EXPECT_EQ(Utf16::Length(text), 6);
    const std::string_view cuts[] = {"", "a", "aж", "aж漢", "aж漢", "aж漢😀", text, text};
    for (int units = 0; units < 8; ++units) EXPECT_EQ(Utf16::Cut(text, units), cuts[units]) << units;
    EXPECT_EQ(Utf16::Cut(text, -1), "");
    const int bytes[] = {0, 1, 3, 6, 6, 10, 11, 11};
    for (int unit = 0; unit < 8; ++unit) EXPECT_EQ(Utf16::ToBytes(text, unit), bytes[unit]) << unit;
    const int units[] = {0, 1, 1, 2, 2, 2, 3, 3, 3, 3, 5, 6, 6};
    for (int byte = 0; byte < 13; ++byte) EXPECT_EQ(Utf16::FromBytes(text, byte), units[byte]) << byte;
}

TEST(Utf16, AbbreviatesFromTheLimitOn) {
    EXPECT_EQ(Utf16::Abbreviated("жжж", 4), "жжж");
    EXPECT_EQ(Utf16::Abbreviated("жжжж", 4), "жжжж...");
    EXPECT_EQ(Utf16::Abbreviated("жжж😀", 4), "жжж...");
}

}
}
