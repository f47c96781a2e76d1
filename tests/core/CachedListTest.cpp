/*
 * Checks a list that also finds its records by key. Changes must reach both the order and the
 * index, also when an operation fails halfway. The tests compare the two through Ids and Get, and
 * then send the list through Value, JSON and Clone, where it looks like a plain list.
 */
#include "core/CachedList.h"

#include "base/Clone.h"
#include "base/Exception.h"
#include "base/Register.h"
#include "base/Value.h"
#include "json/JsonMain.h"

namespace vantrel {
namespace {

class Gem : public Object {
    VANTREL_OBJECT(Gem)
    explicit Gem(int64_t id = 0) : Id(id) {}
    // The list looks records up by this value, so two gems with the same Id count as the same
    // record.
    int64_t Key() const { return Id; }
    int64_t Id;
};
VANTREL_TYPE(Gem, Object, FIELD(Id, "i"))
using Gems = CachedList<Gem, int64_t>;

// The member spells out its type because a class can't use the alias Gems and then declare a
// member with that name.
class GemBag : public Object {
    VANTREL_OBJECT(GemBag)
    vantrel::CachedList<Gem, int64_t> Gems;
};
VANTREL_TYPE(GemBag, Object, FIELD(Gems, "g"))

std::vector<int64_t> Ids(const Gems& gems) {
    const auto ids = gems.Select(&Gem::Id);
    return {ids.Span().begin(), ids.Span().end()};
}

TEST(CachedList, FindsByKeyAndKeepsTheOrder) {
    Gems gems = {New<Gem>(5), New<Gem>(7)};
    // The insertion moves 7 from place 1 to 2, and IndexOf below must follow.
    gems.Insert(1, New<Gem>(6));
    EXPECT_EQ(Ids(gems), (std::vector<int64_t>{5, 6, 7}));
    EXPECT_EQ(gems.Get(6)->Id, 6);
    EXPECT_EQ(gems.Get(8), nullptr);
    EXPECT_EQ(gems.IndexOf(7), 2);
    EXPECT_EQ(gems.IndexOf(8), -1);

    // The list compares records by their keys.
    EXPECT_TRUE(gems.Contains(New<Gem>(5)));
    gems.Remove(New<Gem>(5));
    EXPECT_EQ(Ids(gems), (std::vector<int64_t>{6, 7}));
    EXPECT_EQ(gems.Get(5), nullptr);

    std::vector<int64_t> asked;
    // The comma notes the id and then answers true. The list asks from the end, so a removal
    // doesn't move records that are still to be asked about.
    EXPECT_EQ(gems.RemoveAll([&](const auto& gem) { return asked.push_back(gem->Id), true; }), 2);
    EXPECT_EQ(asked, (std::vector<int64_t>{7, 6}));
    EXPECT_EQ(gems.Count(), 0);
}

TEST(CachedList, CanBeCopiedToAList) {
    const Value gems = Value::Of(Gems{New<Gem>(5), New<Gem>(7)});
    EXPECT_EQ(gems.To<List<Ref<Gem>>>().Last()->Id, 7);
    // The conversion works one way only: a plain list isn't accepted as a CachedList, even if its
    // keys are unique.
    const auto list = Value::Of(List<Ref<Gem>>{New<Gem>(5)});
    EXPECT_THROW(list.To<Gems>(), InvalidCastException);
}

TEST(CachedList, ListAndIndexAgreeAfterErrors) {
    Gems gems = {New<Gem>(1)};
    // A refused call must leave nothing behind. If the index were changed before the check, Get(2)
    // below would find a gem that isn't in the list.
    EXPECT_THROW(gems.Add(New<Gem>(1)), ArgumentException);
    EXPECT_THROW(gems.Insert(5, New<Gem>(2)), ArgumentException);
    EXPECT_THROW(gems.Add(nullptr), NullReferenceException);
    EXPECT_THROW(gems.Remove(New<Gem>(2)), KeyNotFoundException);
    // Place 0 exists, but Set refuses a record whose key isn't in the list yet.
    EXPECT_THROW(gems.Set(0, New<Gem>(2)), KeyNotFoundException);
    EXPECT_EQ(Ids(gems), (std::vector<int64_t>{1}));
    EXPECT_EQ(gems.Get(2), nullptr);

    // AddRange adds one by one and doesn't undo: 2 stays, the repeated 1 throws, and 3 is never
    // reached.
    EXPECT_THROW(gems.AddRange(List<Ref<Gem>>{New<Gem>(2), New<Gem>(1), New<Gem>(3)}), ArgumentException);
    EXPECT_EQ(Ids(gems), (std::vector<int64_t>{1, 2}));
}

TEST(CachedList, TravelsAsAList) {
    // In JSON the list is a plain array, and reading it fills the index too, so Get works at once.
    const auto bag = JsonMain::FromJsonStr<GemBag>(R"({"g":[{"i":3},{"i":4}]})");
    EXPECT_EQ(bag->Gems.Get(4)->Id, 4);
    EXPECT_EQ(JsonMain::ToJsonStr(bag), R"({"g":[{"i":3},{"i":4}]})");

    // The copy has gems of its own. Removing with a gem of the original still works because the
    // key decides.
    const auto copy = Clone(bag);
    copy->Gems.Remove(bag->Gems.Get(3));
    EXPECT_EQ(copy->Gems.Get(3), nullptr);
    EXPECT_NE(copy->Gems.Get(4), bag->Gems.Get(4));
    EXPECT_EQ(bag->Gems.Get(3)->Id, 3);

    // A repeated key is an error in JSON as well. A missing field leaves the list null, not empty.
    EXPECT_THROW(JsonMain::FromJsonStr<GemBag>(R"({"g":[{"i":3},{"i":3}]})"), Exception);
    EXPECT_TRUE(JsonMain::FromJsonStr<GemBag>("{}")->Gems.IsNull());
}

}
}
