/*
 * Checks how received data is merged into held data, for single records, lists, dictionaries,
 * cached lists and plain values. Held objects should survive a merge, so that references to them
 * stay valid, and callbacks report what was added or removed. Item has its own Update and counts
 * its merges, which tells an object updated in place from one newly taken over. Plain has no
 * Update and shows what happens then.
 */
#include "model/player/UpdatableUtils.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/CachedList.h"
#include "model/player/UserEditGuard.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class Item : public Object {
    VANTREL_OBJECT(Item)
    int32_t Id = 0;
    int32_t Count = 0;
    int32_t Merges = 0;  // exists only on the client

    Item() = default;
    Item(int32_t id, int32_t count) : Id(id), Count(count) {}
    int32_t Key() const { return Id; }
    // Changes the held item instead of replacing it. The Id isn't copied, as only items with the
    // same key should meet here.
    void Update(UserEditGuard&, const Ref<Item>& other) {
        Count = other->Count;
        ++Merges;
    }
};
// Merges isn't listed, so it stays outside the described fields and can't come from received data.
VANTREL_TYPE(Item, Object, FIELD(Id), FIELD(Count))

class Plain : public Object {
    VANTREL_OBJECT(Plain)
    String Name;
    // The type is written with its namespace because the member has the same name.
    Ref<vantrel::Item> Item;
    List<int32_t> Numbers;
    std::optional<int64_t> Number;
};
VANTREL_TYPE(Plain, Object, FIELD(Name), FIELD(Item), FIELD(Numbers), FIELD(Number))

class UpdatableUtilsTest : public PlayerFixture {
protected:
    // Signs in an empty player, since the merges need an edit guard.
    UpdatableUtilsTest() { SignIn("{}"); }

    template <class Items>
    static String Text(const Items& items) {
        // Writes Id:Count/Merges for each item. "3:2/1" is a held item updated once, and "4:2/0"
        // is one taken over as it came.
        String text = "";
        for (const auto& item : items) text += Format("{0}:{1}/{2} ", item->Id, item->Count, item->Merges);
        return text;
    }

    // Collects the callbacks in the order in which they run, with + for added and - for removed
    // items.
    String calls = "";
    const std::function<void(UserEditGuard&, const Ref<Item>&)> added = [this](auto&, auto& item) {
        calls += Format("+{0} ", item->Id);
    };
    const std::function<void(UserEditGuard&, const Ref<Item>&)> removed = [this](auto&, auto& item) {
        calls += Format("-{0} ", item->Id);
    };
};

TEST_F(UpdatableUtilsTest, ARecordKeepsItsIdentityUnlessOneSideIsMissing) {
    auto user = AppModel::EditUser();
    int replaced = 0;
    const auto onReplaced = [&](UserEditGuard&) { ++replaced; };
    Ref<Item> held;
    // Nothing on both sides isn't a replacement, so the callback doesn't run.
    UpdatableUtils::Update(user, held, nullptr, onReplaced);
    EXPECT_EQ(replaced, 0);
    const auto first = New<Item>(1, 10);
    UpdatableUtils::Update(user, held, first, onReplaced);
    EXPECT_EQ(replaced, 1);
    UpdatableUtils::Update(user, held, New<Item>(1, 20), onReplaced);
    // The first record was taken over as an object and later updated in place. Only the changes
    // from null and to null count as replacements.
    EXPECT_EQ(held, first);
    EXPECT_EQ(held->Count, 20);
    EXPECT_EQ(replaced, 1);
    UpdatableUtils::Update(user, held, nullptr, onReplaced);
    EXPECT_EQ(held, nullptr);
    EXPECT_EQ(replaced, 2);
}

TEST_F(UpdatableUtilsTest, ARecordWithoutRulesOfItsOwnTakesAllMembers) {
    auto user = AppModel::EditUser();
    auto held = New<Plain>();
    held->Name = "old";
    held->Item = New<Item>(1, 1);
    held->Number = 5;
    const Ref before = held;
    const auto received = New<Plain>();
    received->Name = "new";
    received->Item = New<Item>(2, 2);
    received->Numbers = {1, 2};
    UpdatableUtils::Update(user, held, received);
    EXPECT_EQ(held, before);
    EXPECT_EQ(held->Name, "new");
    // The inner item is taken over by reference, not merged into the old one, although Item has an
    // Update.
    EXPECT_EQ(held->Item, received->Item);
    EXPECT_EQ(held->Numbers, received->Numbers);
    // A member missing from the received record is cleared: the old 5 doesn't survive.
    EXPECT_FALSE(held->Number);
}

TEST_F(UpdatableUtilsTest, ListsAreMergedItemByItem) {
    auto user = AppModel::EditUser();
    const auto isSame = [](const auto& a, const auto& b) { return a->Id == b->Id; };
    // Matching with a predicate and matching by key must give the same results, so both run
    // through the same steps.
    for (const bool byKey : {false, true}) {
        List<Ref<Item>> held;
        const auto update = [&](const List<Ref<Item>>& received) {
            calls = "";
            if (byKey)
                UpdatableUtils::UpdateAll(user, held, received, &Item::Id, added, removed);
            else
                UpdatableUtils::UpdateAll(user, held, received, isSame, added, removed);
            return Text(held);
        };
        EXPECT_EQ(update({New<Item>(1, 1), New<Item>(2, 1), New<Item>(3, 1)}), "1:1/0 2:1/0 3:1/0 ");
        EXPECT_EQ(calls, "+1 +2 +3 ");
        // Kept to prove below that item 3 is still the same object after the merge.
        const auto three = held[2];
        // The removed items are reported from the last to the first. If the new list contains an item twice, the second
        // one is ignored.
        EXPECT_EQ(update({New<Item>(4, 2), New<Item>(3, 2), New<Item>(3, 9), New<Item>(5, 2)}), "3:2/1 4:2/0 5:2/0 ");
        EXPECT_EQ(calls, "-2 -1 +4 +5 ");
        EXPECT_EQ(held[0], three);
        // A null list means that nothing was received and leaves the items alone, while an empty
        // list removes them all.
        EXPECT_EQ(update(nullptr), "3:2/1 4:2/0 5:2/0 ");
        EXPECT_EQ(calls, "");
        EXPECT_EQ(update(List<Ref<Item>>::New()), "");
    }
}

TEST_F(UpdatableUtilsTest, DictionariesAndCachedListsAreMergedByKey) {
    auto user = AppModel::EditUser();
    Dictionary<int32_t, Ref<Item>> byKey = {{1, New<Item>(1, 1)}, {2, New<Item>(2, 1)}};
    // Adapts the list callbacks to dictionaries by dropping the key. The callback is captured by
    // reference, so it must outlive the adapter, as the fixture's members do.
    const auto keyed = [](auto& call) { return [&](UserEditGuard& user, int32_t, auto& item) { call(user, item); }; };
    UpdatableUtils::UpdateAll(user, byKey, {{2, New<Item>(2, 7)}, {3, New<Item>(3, 7)}}, keyed(added), keyed(removed),
                              [&](UserEditGuard&, int32_t key, const Ref<Item>& held, const Ref<Item>& received) {
                                  calls += Format("{0}:{1}>{2} ", key, held->Count, received->Count);
                              });
    // Removals come first. The update callback runs before the merge, so it still sees the old
    // count 1 next to the received 7.
    EXPECT_EQ(calls, "-1 2:1>7 +3 ");
    EXPECT_EQ(Text(byKey.Values()), "2:7/1 3:7/0 ");

    calls = "";
    CachedList<Item, int32_t> cached = {New<Item>(1, 1), New<Item>(2, 1)};
    UpdatableUtils::UpdateAll(user, cached, {New<Item>(3, 7), New<Item>(2, 7)}, added, removed);
    EXPECT_EQ(calls, "-1 +3 ");
    // As with lists, the held order stays: 2 comes before 3, although 3 was received first.
    EXPECT_EQ(Text(cached), "2:7/1 3:7/0 ");
    // Access by key must also find items that the merge added.
    EXPECT_EQ(cached.Get(3), cached[1]);
}

TEST_F(UpdatableUtilsTest, EqualContentHasEqualHashes) {
    const auto make = [](const char* json) { return UpdatableUtils::CalcHash(FromNames<Plain>(json)); };
    const int32_t hash = make(R"({"Name":"a","Item":{"Id":1},"Numbers":[1,2],"Number":5})");
    // The order of the members in the JSON doesn't matter, but the order inside a list does. A
    // nested record and a missing value count too.
    EXPECT_EQ(make(R"({"Number":5,"Numbers":[1,2],"Item":{"Id":1},"Name":"a"})"), hash);
    EXPECT_NE(make(R"({"Name":"a","Item":{"Id":2},"Numbers":[1,2],"Number":5})"), hash);
    EXPECT_NE(make(R"({"Name":"a","Item":{"Id":1},"Numbers":[2,1],"Number":5})"), hash);
    EXPECT_NE(make(R"({"Name":"a","Item":{"Id":1},"Numbers":[1,2]})"), hash);
    EXPECT_EQ(UpdatableUtils::CalcHash(nullptr), 0);
}

TEST_F(UpdatableUtilsTest, AValueTellsWhetherItChanged) {
    Ref<Item> item;
    // These overloads need no guard and report a change by their result. Null onto null isn't one.
    EXPECT_FALSE(UpdatableUtils::Update(item, nullptr));
    EXPECT_TRUE(UpdatableUtils::Update(item, New<Item>(1, 1)));
    int64_t number = 3;
    EXPECT_FALSE(UpdatableUtils::Update(number, 3));
    EXPECT_TRUE(UpdatableUtils::Update(number, 4));
}

}
}
