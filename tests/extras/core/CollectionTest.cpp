/*
 * Edits a collection of rows one by one and checks that positions, selection and the enabled state
 * of the rows follow each change.
 */
#include "extras/core/Collection.h"

#include "base/Register.h"
#include "core/CoreFixture.h"

namespace vantrel {
namespace {

// Set() takes one number, which lets the collection fill a row from each item of a list of
// numbers.
class RowContext : public Context {
    VANTREL_OBJECT(RowContext)
    IntProperty Count;
    void Set(int32_t count) { Count.Set(count); }
};
VANTREL_TYPE(RowContext, Context, FIELD(Count))

struct CollectionTest : CoreFixture {
    static std::vector<int32_t> Counts(const List<Ref<Context>>& rows) {
        std::vector<int32_t> counts;
        for (const auto& row : rows) counts.push_back(static_cast<RowContext&>(*row).Count);
        return counts;
    }
};

TEST_F(CollectionTest, CollectionsAreEditedItemByItem) {
    const auto rows = New<Collection<RowContext>>();
    rows->Enable();
    rows->Set(List<int32_t>{1, 2, 3});
    rows->SetSelectedIndex(2);
    EXPECT_TRUE(rows->LastItemSelectedProperty);
    // The row itself is kept, to see that an insertion moves it to the next index and doesn't
    // replace it.
    const auto second = (*rows)[1];
    const auto added = New<RowContext>();
    rows->Insert(1, added);
    EXPECT_EQ((*rows)[2], second);
    // The collection is enabled, so a row is enabled when it comes in and disabled when it is
    // removed.
    EXPECT_TRUE(added->Enabled());
    // The last index has gone from 2 to 3, and the selection hasn't moved with it.
    EXPECT_FALSE(rows->LastItemSelectedProperty);
    rows->Remove(1);
    EXPECT_FALSE(added->Enabled());
    EXPECT_EQ(Counts(rows->GetContexts()), (std::vector{1, 2, 3}));
    // An index past the end appends: with three rows, 9 becomes 3.
    rows->Insert(9, added);
    EXPECT_EQ((*rows)[3], added);
    // The added row was never given a count, so its 0 sorts before 1, 2 and 3.
    rows->Sort([](const RowContext& a, const RowContext& b) { return a.Count - b.Count; });
    EXPECT_EQ((*rows)[0], added);
    rows->Set(List<int32_t>());
    EXPECT_FALSE(rows->HasSelectionProperty);
    EXPECT_FALSE(rows->HasItemsProperty);
}

}
}
