/*
 * Tests String as UTF-8 text that can also be absent, which differs from being empty. Comparison
 * and concatenation accept an absent text, while methods that need its contents throw. The other
 * tests cover cutting, searching and letter case, including bytes that are not valid UTF-8.
 */
#include "base/Exception.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {
namespace {

TEST(String, TellsAbsentFromEmpty) {
    const String absent, empty = "";
    EXPECT_NE(absent, empty);
    EXPECT_NE(absent, "");
    EXPECT_EQ(absent, nullptr);
    EXPECT_LT(absent, empty);
    EXPECT_EQ(absent + "a", "a");
    // Joining two absent texts gives an empty one, not an absent one.
    EXPECT_EQ(absent + absent, "");
    EXPECT_THROW(absent.Size(), NullReferenceException);
    EXPECT_THROW(absent.Trim(), NullReferenceException);
    EXPECT_FALSE(String::EqualsIgnoreCase(absent, empty));
    EXPECT_TRUE(String::IsNullOrWhiteSpace(absent) && String::IsNullOrWhiteSpace(" \t\u00A0\u3000"));
}

TEST(String, CutsAndReplaces) {
    const String text = "a,b,,c";
    EXPECT_EQ(String::Join("|", text.Split(',')), "a|b||c");
    EXPECT_EQ(String::Join("|", text.Split(",", true)), "a|b|c");
    // Splitting an empty text still yields one part, which is empty.
    EXPECT_EQ(String("").Split(',').Count(), 1);
    EXPECT_EQ(text.Replace(",", ", "), "a, b, , c");
    EXPECT_EQ(text.Substring(2, 3), "b,,");
    // The text has six bytes, so 6 is a valid start at its very end.
    EXPECT_EQ(text.Substring(6), "");
    EXPECT_THROW(text.Substring(5, 2), ArgumentOutOfRangeException);
    EXPECT_THROW(text.Substring(-1), ArgumentOutOfRangeException);
    // Start plus length would overflow an int here, so the range check must not rely on that sum.
    EXPECT_THROW(text.Substring(1, INT32_MAX), ArgumentOutOfRangeException);
    EXPECT_EQ(text.IndexOf(",", 2), 3);
    EXPECT_EQ(text.LastIndexOf("x"), -1);
    EXPECT_EQ(String("\u3000 ж \n").Trim(), "ж");
    // The argument is a set of characters, so TrimEnd removes both the 0 and the space.
    EXPECT_EQ(String("0012 0").TrimStart("0").TrimEnd(" 0"), "12");
    EXPECT_EQ(String("000").Trim("0"), "");
}

TEST(String, ChangesAndIgnoresLetterCase) {
    // The dotted capital İ becomes a plain i, so the result has fewer bytes than the source.
    EXPECT_EQ(String("Az[é]ЖİSS").ToLower(), "az[é]жiss");
    EXPECT_EQ(String("ÀÉß Я").ToLower(), "àéß я");
    EXPECT_EQ(String("az{é}ж").ToUpper(), "AZ{É}Ж");
    EXPECT_EQ(String("aZ@[`{9").ToUpper(), "AZ@[`{9");
    EXPECT_EQ(String("Az@[`{9").ToLower(), "az@[`{9");
    const struct {
        const char* a;
        const char* b;
        bool same;
    } cases[] = {
        {"Player_1", "pLAYER_1", true},
        {"Ёлка", "ёЛКА", true},
        {"a", "ab", false},
        {"@", "`", false},
        {"[", "{", false},
        {"é", "e", false},
        {"\xFF", "\xFE", false},
        {"\xE6\xBC", "\xE6\xBD", false},
        {"a\xFF", "A\xFF", true},
    };
    // The pairs @ and `, and [ and {, differ by the same bit as upper and lower case but are not
    // letters. Different broken bytes must stay different too.
    for (const auto& c : cases) EXPECT_EQ(String::EqualsIgnoreCase(c.a, c.b), c.same) << c.a << " " << c.b;
}

}
}
