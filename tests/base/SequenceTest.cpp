/*
 * Tests sorting and the query methods of List on small units with an id, a level and a name. Ids
 * follow the order of creation, so they reveal whether equal elements kept their order and which
 * of several was chosen. Selectors may be pointers to fields, pointers to methods or lambdas. The
 * Sort tests also use comparers that contradict themselves, throw or change the list.
 */
#include <random>
#include <tuple>

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {
namespace {

struct Unit : Object {
    Unit(int32_t id, int32_t level, String name = "") : Id(id), Level(level), Name(std::move(name)) {}
    int32_t Id;
    int32_t Level;
    String Name;
    int32_t Power() const { return Level * 10; }
};

List<int32_t> Ids(const List<Ref<Unit>>& units) { return units.Select(&Unit::Id); }

std::vector<int32_t> Items(const List<int32_t>& list) { return {list.Span().begin(), list.Span().end()}; }
// The variable arguments are needed because the preprocessor splits a braced list at its commas.
#define EXPECT_ITEMS(list, ...) EXPECT_EQ(Items(list), (std::vector<int32_t> __VA_ARGS__))

TEST(Sort, KeepsTheOrderOfEqualElements) {
    std::mt19937 random(3);
    for (const int count : {0, 1, 2, 9, 17, 1000}) {
        auto units = List<Ref<Unit>>::New();
        // With only 20 levels, the larger lists contain many ties.
        for (int i = 0; i < count; ++i) units.Add(New<Unit>(i, static_cast<int32_t>(random() % 20)));
        // This comparer returns a signed difference, here for falling levels. Levels stay within 0
        // to 19, so the subtraction cannot overflow.
        units.Sort([](const auto& a, const auto& b) { return b->Level - a->Level; });
        for (int i = 1; i < count; ++i) {
            EXPECT_GE(units[i - 1]->Level, units[i]->Level);
            if (units[i - 1]->Level == units[i]->Level) {
                EXPECT_LT(units[i - 1]->Id, units[i]->Id);
            }
        }
    }
}

TEST(Sort, SurvivesAnyComparer) {
    std::mt19937 random(5);
    const auto strings = [] {  // The strings own memory. Sorting must neither lose nor duplicate them.
        std::vector<std::string> items;
        for (int i = 0; i < 500; ++i) items.push_back("a text that has its own memory " + std::to_string(i));
        return items;
    }();
    // None of these is a valid order in general: the first says both a < b and b < a, and the last
    // changes its mind.
    const std::function<bool(const std::string&, const std::string&)> comparers[] = {
        [](auto&, auto&) { return true; },
        [](auto&, auto&) { return false; },
        [&](auto&, auto&) { return random() % 2 == 0; },
    };
    for (const auto& compare : comparers) {
        auto sorted = strings;
        Sort(std::span(sorted), compare);
        // The order after Sort means nothing here, so both copies are put in the same order to
        // compare just their contents. A lost or doubled string would show.
        std::sort(sorted.begin(), sorted.end());
        auto expected = strings;
        std::sort(expected.begin(), expected.end());
        EXPECT_EQ(sorted, expected);
    }

    List<int32_t> list = {3, 1, 2};
    EXPECT_THROW(list.Sort([](int32_t, int32_t) -> bool { throw FormatException("no order"); }), FormatException);
    // A comparer that throws leaves the list in its former order.
    EXPECT_ITEMS(list, {3, 1, 2});
    // A comparison that changes the list gives an undefined order, but must not crash.
    list.Sort([&](int32_t a, int32_t b) {
        // Only the first comparison finds three elements and clears them. Sort must not bring them
        // back afterwards.
        if (list.Count() == 3) list.Clear();
        return a < b;
    });
    EXPECT_EQ(list.Count(), 0);
}

TEST(Sequence, SelectsAndSumsUp) {
    const List<Ref<Unit>> units = {New<Unit>(1, 5, "b"), New<Unit>(2, 3, "a"), New<Unit>(3, 3, "c"),
                                   New<Unit>(4, 9, "a")};
    // Levels below 6 belong to units 1, 2 and 3, and Skip drops the first.
    EXPECT_ITEMS(Ids(units.Where([](const auto& unit) { return unit->Level < 6; }).Skip(1)), {2, 3});
    EXPECT_EQ(units.Sum(&Unit::Power), 200);
    EXPECT_EQ(units.Max(&Unit::Level), 9);
    EXPECT_EQ(units.Count([](const auto& unit) { return unit->Level == 3; }), 2);
    // If several elements are equal, the first one is returned.
    EXPECT_EQ(units.FindMin(&Unit::Level)->Id, 2);
    // Negation turns the lowest level into the maximum. Units 2 and 3 share level 3, and the first
    // wins.
    EXPECT_EQ(units.FindMax([](const auto& unit) { return -unit->Level; })->Id, 2);
    // Tuples compare by name first, then by falling id: both units named "a" come as 4, 2.
    EXPECT_ITEMS(Ids(units.OrderBy([](const auto& unit) { return std::tuple(unit->Name, -unit->Id); })), {4, 2, 1, 3});
    EXPECT_ITEMS(Ids(units.OrderByDescending(&Unit::Level)), {4, 1, 2, 3});

    const auto byLevel = units.GroupBy(&Unit::Level);
    EXPECT_ITEMS(Ids(byLevel[3]), {2, 3});
    // Groups come in the order their keys first appear, 5, 3, 9, which gives units 1, then 2 and
    // 3, then 4.
    EXPECT_ITEMS(Ids(byLevel.SelectMany([](const auto& group) { return group.Value; })), {1, 2, 3, 4});
    EXPECT_EQ(units.ToDictionary(&Unit::Id, &Unit::Name)[3], "c");
    // Two units have level 3, and a repeated key is an error here.
    EXPECT_THROW(units.ToDictionary(&Unit::Level), ArgumentException);
    EXPECT_EQ(units.Select(&Unit::Name).Distinct().Count(), 3);
}

TEST(Sequence, EmptyAndAbsentOnes) {
    const auto none = List<Ref<Unit>>::New();
    EXPECT_EQ(none.FindMin(&Unit::Level), nullptr);
    EXPECT_EQ(none.FirstOrDefault(), nullptr);
    EXPECT_EQ(none.Sum(&Unit::Level), 0);
    // A sum of nothing is 0, but a maximum of nothing has no value to return.
    EXPECT_THROW(none.Max(&Unit::Level), InvalidOperationException);
    EXPECT_TRUE(none.IsNullOrEmpty());
    const List<Ref<Unit>> absent;
    EXPECT_TRUE(absent.IsNullOrEmpty());
    EXPECT_THROW(absent.FindMin(&Unit::Level), NullReferenceException);
    // The exception comes at the call itself, without the result being used.
    EXPECT_THROW(absent.Where(&Unit::Level), NullReferenceException);
}

}
}
