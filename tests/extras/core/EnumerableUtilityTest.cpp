/*
 * Checks that merging dictionaries sums the values under equal keys into a new dictionary, and
 * that two joined lists are read as one live sequence.
 */
#include "extras/core/EnumerableUtility.h"

#include "base/String.h"

namespace vantrel {
namespace {

using Ints = List<int32_t>;
using Counts = Dictionary<int32_t, int32_t>;

std::string Text(const ListConcatEnumerable<int32_t>& list) {
    std::string text;
    for (const int32_t item : list) text += std::to_string(item);
    return text;
}

TEST(EnumerableUtility, AddsUpDictionaries) {
    Counts counts = {{1, 10}, {2, 20}};
    EnumerableUtility::AddValueByKey(counts, 3, 5);
    EnumerableUtility::AddValueByKey(counts, 3, 3);
    EXPECT_EQ(counts[3], 8);

    const Counts more = {{2, 1}, {4, 4}};
    const auto both = EnumerableUtility::Concat(counts, more);
    EXPECT_EQ(both[2], 21);
    EXPECT_EQ(both[4], 4);
    EXPECT_EQ(counts[2], 20);

    // The copy holds two entries and still isn't equal to `more`, so a new dictionary is made even
    // when the other side is empty.
    const auto copy = EnumerableUtility::Concat(Counts(), more);
    EXPECT_EQ(copy.Count(), 2);
    EXPECT_FALSE(copy == more);
    EXPECT_TRUE(EnumerableUtility::Concat(Counts(), Counts()).IsNull());
}

TEST(EnumerableUtility, TwoListsAsOne) {
    Ints first = {1}, second = Ints::New();
    const auto both = EnumerableUtility::Concat(first, second);
    // Both items are added after the lists were joined and still appear in the text, because the
    // joined list reads `second` during iteration.
    second.Add(2);
    second.Add(3);
    EXPECT_EQ(Text(both), "123");
    EXPECT_EQ(EnumerableUtility::ItemAtOrDefault(first, 1), 0);
    EXPECT_EQ(EnumerableUtility::ItemAtOrDefault(Ints(), 0), 0);
}

}
}
