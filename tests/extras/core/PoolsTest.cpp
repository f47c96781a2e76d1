/*
 * Checks small helpers for reusing and viewing data: the pools hand out released objects and lists
 * again, the enumerable is a view that may have no list behind it, and the tuple compares by
 * value.
 */
#include "base/String.h"
#include "extras/core/ListPool.h"
#include "extras/core/ObjectPool.h"
#include "extras/core/SerializableTuple.h"
#include "extras/core/SmartIEnumerable.h"

namespace vantrel {
namespace {

class Tile : public Object {};

TEST(ObjectPool, UsesItsObjectsAgain) {
    int created = 0, got = 0, released = 0;
    ObjectPool<Tile> pool([&](Tile&) { ++got; }, [&](Tile&) { ++released; }, [&](const Ref<Tile>&) { ++created; });
    const auto a = pool.Get();
    const auto b = pool.Get();
    EXPECT_EQ(pool.CountActive(), 2);
    pool.Release(b);
    // The second release is ignored: `released` stays 1 and one object is inactive.
    pool.Release(b);
    EXPECT_EQ(pool.CountInactive(), 1);
    EXPECT_EQ(pool.Get(), b);
    EXPECT_NE(pool.Get(), b);  // The object was released twice, but is handed out only once.
    // `a`, `b` and the object of the last `Get` were created, while the third `Get` reused `b`.
    // That makes four calls of `got` for three objects.
    EXPECT_EQ(created, 3);
    EXPECT_EQ(got, 4);
    EXPECT_EQ(released, 1);
}

TEST(ListPool, GivesEmptyLists) {
    auto list = ListPool<int16_t>::Get();
    list.Add(1);
    ListPool<int16_t>::Release(list);
    EXPECT_TRUE(list.IsNull());
    EXPECT_EQ(ListPool<int16_t>::Get().Count(), 0);
}

TEST(SmartIEnumerable, AnAbsentListHasNothingToShow) {
    // Iteration and `Contains` treat a missing list as empty, but `Count` and indexing throw.
    const SmartIEnumerable<int> none;
    for (const int item : none) ADD_FAILURE() << item;
    EXPECT_FALSE(none.Contains(1));
    EXPECT_TRUE(none.IsNull());
    EXPECT_THROW(none.Count(), InvalidOperationException);
    EXPECT_THROW(none[0], InvalidOperationException);

    List<int> list = {1, 2};
    const SmartIEnumerable<int> view = list;
    // The view shares the list, so the item added later is counted: 1 + 2 + 3 = 6.
    list.Add(3);
    EXPECT_EQ(view.Count(), 3);
    EXPECT_EQ(view.Sum([](int item) { return item; }), 6);
}

TEST(SerializableTuple, ComparesItsValues) {
    const auto tuple = SerializableTuple::Create(3, 7);
    EXPECT_EQ(tuple->ToString(), "(3, 7)");
    EXPECT_TRUE(AreEqual(tuple, SerializableTuple::Create(3, 7)));
    EXPECT_EQ(tuple->GetHashCode(), SerializableTuple::Create(3, 7)->GetHashCode());
    EXPECT_FALSE(AreEqual(tuple, SerializableTuple::Create(3, 8)));
    // Equal numbers of different integer types don't make equal tuples.
    EXPECT_FALSE(tuple->Equals(*SerializableTuple::Create(3, int64_t{7})));
    EXPECT_EQ(SerializableTuple::Create(String(), 1)->ToString(), "(, 1)");
}

}
}
