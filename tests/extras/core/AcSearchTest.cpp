/*
 * Checks that a search for several keywords at once also finds those that overlap or lie inside of
 * others.
 */
#include "extras/core/AcSearch.h"

#include "gtest/gtest.h"

namespace vantrel {
namespace {

TEST(AcSearch, FindsKeywordsInsideOfOthers) {
    const AcSearch search({"she", "he", "hers", "ü"});
    const auto found = search.FindAll("üshers");
    // The matches are "ü", "she", "he" and "hers", ordered by where they end. Indexes count
    // characters and not bytes, so "he" is at 2 although "ü" takes two bytes in UTF-8.
    ASSERT_EQ(found.size(), 4u);
    EXPECT_EQ(found[1].Keyword, "she");
    EXPECT_EQ(found[2].Keyword, "he");
    EXPECT_EQ(found[2].Index, 2);
    EXPECT_EQ(found[3].Index, 2);
    EXPECT_EQ(search.FindFirst("a hero").Index, 2);
    EXPECT_EQ(search.FindFirst("x").Index, -1);
    EXPECT_FALSE(search.ContainsAny("x"));
}

}
}
