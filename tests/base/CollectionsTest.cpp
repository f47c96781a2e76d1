/*
 * Tests the list, dictionary and hash set through shared handles, error checks and changes made
 * during a walk. A copied handle refers to the same contents, and Clone is what separates them.
 * The dictionary is also driven at random beside a std::map, which acts as the reference for its
 * contents. Point supplies equality by value, so lookups with a freshly made object can succeed.
 */
#include <map>
#include <random>

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {
namespace {

class Point : public Object {
public:
    explicit Point(int x) : x(x) {}
    bool Equals(const Object& other) const override {
        auto* point = dynamic_cast<const Point*>(&other);
        return point && point->x == x;
    }
    int32_t GetHashCode() const override { return x; }
    int x;
};

TEST(List, AbsentDiffersFromEmptyAndHandlesShare) {
    // A default-constructed list holds nothing at all, so even starting a loop over it throws
    // instead of running zero times.
    List<int> absent;
    EXPECT_TRUE(absent.IsNull());
    EXPECT_THROW(absent.Count(), NullReferenceException);
    EXPECT_THROW(
        {
            for (int i : absent) ADD_FAILURE() << i;
        },
        NullReferenceException);

    auto list = List<int>::New();
    auto same = list;
    same.Add(1);
    EXPECT_EQ(list.Count(), 1);
    auto other = list.Clone();
    other.Add(2);
    EXPECT_EQ(list.Count(), 1);
    // The list has one element, so 1 is already the first index out of range.
    EXPECT_THROW(list[1], ArgumentOutOfRangeException);
    EXPECT_THROW(list[-1], ArgumentOutOfRangeException);
    EXPECT_THROW(list.Insert(3, 0), ArgumentOutOfRangeException);
}

TEST(List, AWalkOutlivesAnyChangeAndThenThrows) {
    List<Ref<Point>> list = {New<Point>(1), New<Point>(2), New<Point>(3)};
    int seen = 0;
    EXPECT_THROW(
        {
            for (const auto& point : list) {
                // The change itself succeeds. The exception comes when the loop moves on, so the
                // body runs once and seen stays 1.
                list.Clear();
                list.AddRange(List<Ref<Point>>{New<Point>(7), New<Point>(8)});
                seen += point->x;  // The old elements still exist.
            }
        },
        InvalidOperationException);
    EXPECT_EQ(seen, 1);
    EXPECT_EQ(list.Count(), 2);

    // Leaving the loop after a change is the usual way to remove one element.
    for (const auto& point : list) {
        if (point->x != 8) continue;
        list.Remove(point);
        break;
    }
    EXPECT_EQ(list.Count(), 1);
    // Source and target are the same list, so the copy must stop at the old end: one 7 becomes
    // two.
    list.AddRange(list);
    EXPECT_EQ(list.Count(), 2);
    EXPECT_TRUE(list.Contains(New<Point>(7)));
    EXPECT_EQ(list.RemoveAll([](const Ref<Point>& p) { return p->x == 7; }), 2);
}

TEST(Dictionary, BehavesLikeAMapThroughRandomUse) {
    std::mt19937 random(7);
    auto table = Dictionary<String, int>::New();
    std::map<std::string, int> expected;
    for (int i = 0; i < 20000; ++i) {
        // Only 500 different keys over 20000 steps make overwriting and successful removal
        // frequent.
        const auto key = std::to_string(random() % 500);
        if (random() % 3) {
            table.Set(key, i);
            expected[key] = i;
        } else {
            EXPECT_EQ(table.Remove(key), expected.erase(key) == 1);
        }
        if (i % 1000) continue;
        ASSERT_EQ(table.Count(), static_cast<int>(expected.size()));
        for (const auto& [name, value] : expected) ASSERT_EQ(table[name], value);
        int count = 0;
        // The walk must visit as many known keys as Count reports.
        for (const auto& item : table.Clone()) count += expected.count(std::string(item.Key.View()));
        ASSERT_EQ(count, table.Count());
    }
}

TEST(Dictionary, KeepsInsertionOrderAndChecksKeys) {
    Dictionary<int, String> table = {{5, "five"}, {1, "one"}, {3, "three"}};
    table.Remove(1);
    // Adding a removed key again puts it at the end, whereas Set on the existing key 5 keeps its
    // first place.
    table.Add(1, "one again");
    table.Set(5, "FIVE");
    EXPECT_EQ(String::Join(",", table.Values()), "FIVE,three,one again");
    EXPECT_THROW(table.Add(3, "x"), ArgumentException);
    EXPECT_THROW(table[9], KeyNotFoundException);
    EXPECT_EQ(table.GetValueOrDefault(9), nullptr);
    EXPECT_THROW(
        {
            for (const auto& item : table) table.Remove(item.Key);
        },
        InvalidOperationException);
    // The first pass removed key 5 before the walk threw, so two of the three entries remain.
    EXPECT_EQ(table.Count(), 2);

    Dictionary<Ref<Point>, int> byPoint = {{New<Point>(4), 4}};
    EXPECT_TRUE(byPoint.ContainsKey(New<Point>(4)));
}

TEST(HashSet, HoldsEachOnce) {
    HashSet<String> set = {"b", "a", "b"};
    EXPECT_FALSE(set.Add("a"));
    EXPECT_EQ(String::Join("", set.ToList()), "ba");
    int count = 0;
    for (const auto& item : set) count += item.Size();
    EXPECT_EQ(count, 2);
}

}
}
