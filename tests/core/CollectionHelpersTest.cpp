/*
 * Checks helpers that remove from, take from and split lists. Removal trades the order of the
 * items for speed, and the helpers differ in how they answer a bad index.
 */
#include "base/String.h"
#include "core/CollectionsExtensions.h"

namespace vantrel {
namespace {

using Ints = List<int32_t>;

// Joins the items without separators, which is clear only while they have one digit.
std::string Text(const Ints& list) {
    std::string text;
    for (const int32_t item : list) text += std::to_string(item);
    return text;
}

TEST(CollectionsExtensions, RemoveFast) {
    // The last item fills the gap: without index 0, 1234 becomes 423. An index out of range
    // returns false and changes nothing.
    const struct {
        int32_t index;
        bool removed;
        const char* left;
    } cases[] = {{0, true, "423"}, {2, true, "124"}, {3, true, "123"}, {-1, false, "1234"}, {4, false, "1234"}};
    for (const auto& c : cases) {
        Ints list = {1, 2, 3, 4};
        EXPECT_EQ(CollectionsExtensions::RemoveFastAt(list, c.index), c.removed);
        EXPECT_EQ(Text(list), c.left) << c.index;
    }
    Ints list = {1, 2};
    EXPECT_FALSE(CollectionsExtensions::RemoveFast(list, 3));
    // Unlike RemoveFastAt this has to return an item, so a bad index throws.
    EXPECT_THROW(CollectionsExtensions::GetAndRemoveAt(list, 2), ArgumentException);
    EXPECT_EQ(CollectionsExtensions::GetAndRemoveAt(list, 0), 1);
    EXPECT_EQ(Text(list), "2");
}

TEST(CollectionsExtensions, TakeAndSplit) {
    const Ints list = {1, 2, 3, 4, 5};
    EXPECT_EQ(Text(CollectionsExtensions::Take(list, 1, 2)), "23");
    // A count of zero is refused too. With INT32_MAX the sum of start and count would overflow an
    // int, and the call must still be refused.
    for (const auto& [from, count] : {std::pair(-1, 1), {0, 0}, {4, 2}, {2, INT32_MAX}})
        EXPECT_THROW(CollectionsExtensions::Take(list, from, count), ArgumentException) << from << ' ' << count;
    const auto none = Ints::New();
    // An empty list comes back as it is, before the range is checked.
    EXPECT_EQ(CollectionsExtensions::Take(none, 3, 7), none);

    const auto pieces = CollectionsExtensions::Split(list, 2);
    EXPECT_EQ(pieces.Count(), 3);
    // The last piece holds what is left over, here one item.
    EXPECT_EQ(Text(pieces[0]) + "," + Text(pieces[2]), "12,5");
    EXPECT_EQ(CollectionsExtensions::Split(none, 2).Count(), 0);
}

}
}
