/*
 * Checks how the player's records take over newer data from the server. Each test builds a held
 * record and a received one from JSON text, calls Update() on the held one, and looks at what was
 * kept, changed, added or removed. Some tests also hold on to an object from before the update, to
 * see whether it is still in use afterwards. Update() needs an edit guard, which the fixture's
 * almost empty user provides.
 */
#include "core/Locator.h"
#include "model/army/Troops.h"
#include "model/army/Unit.h"
#include "model/army/UserTroopsData.h"
#include "model/map/RaidLocation.h"
#include "model/map/UserRaidData.h"
#include "model/map/UserWorldData.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

/// Tests that new data from the server is merged into the existing state.
class PlayerMerge : public testing::Test {
protected:
    PlayerMerge() {
        Locator::Initialize();
        auto user = New<User>();
        user->GameData = New<UserGameData>();
        _wrapper = New<UserWrapper>(user, List<int64_t>::New());
    }
    ~PlayerMerge() override { Locator::Reset(); }

    // Updates the held record with the received one and returns the held record, so a test sees
    // the merged result. Tests that need an object from before the update call Update()
    // themselves.
    template <class T>
    Ref<T> Merge(const char* held, const char* received) {
        UserEditGuard user(_wrapper);
        auto record = FromNames<T>(held);
        record->Update(user, FromNames<T>(received));
        return record;
    }

    Ref<UserWrapper> _wrapper;
};

TEST_F(PlayerMerge, BuildingsJustBoughtGetTheirIds) {
    UserEditGuard user(_wrapper);
    // Two buildings of the same type have the id -1, so the id can't tell them apart. The type and
    // the slot decide which received building belongs to which.
    const auto scene = FromNames<Scene>(
        R"({"SceneObjects":[
                {"Id":-1,"TypeId":100,"GraphicsInfo":{"SlotId":7}},{"Id":-1,"TypeId":100,"GraphicsInfo":{"SlotId":9}},
                {"Id":3,"TypeId":200}]})");
    const auto placed = scene->SceneObjects[0], elsewhere = scene->SceneObjects[1];
    // Asks for the groups before the update, so that the last check would notice groups that were
    // left over from the old list.
    EXPECT_EQ(scene->SceneObjectsByTypeId()[100].Count(), 2);
    scene->Update(
        user,
        FromNames<Scene>(
            R"({"SceneObjects":[
                    {"Id":5,"TypeId":100,"GraphicsInfo":{"SlotId":7}},
                    {"Id":6,"TypeId":100,"GraphicsInfo":{"SlotId":8}}]})"));
    ASSERT_EQ(scene->SceneObjects.Count(), 2);
    // Slot 7 is in both lists, so the held object stays and gets the id 5. Slot 9 has no match and
    // is removed, and slot 8 comes in as a new building.
    EXPECT_EQ(scene->SceneObjects[0], placed);
    EXPECT_EQ(placed->Id, 5);
    EXPECT_EQ(scene->SceneObjects[1]->Id, 6);
    EXPECT_FALSE(scene->SceneObjects.Contains(elsewhere));
    // The building with id 3 wasn't received, so its type must disappear from the groups too.
    EXPECT_FALSE(scene->SceneObjectsByTypeId().ContainsKey(200));
}

TEST_F(PlayerMerge, SlotsStay) {
    const auto sector = Merge<Sector>(R"({"Name":"A","Slots":[1,2]})", R"({"Name":"B","Slots":[1,2,3]})");
    EXPECT_EQ(sector->Name, "B");
    // The name is taken over, but the third slot that was received is not.
    EXPECT_EQ(sector->Slots.Count(), 2);
}

TEST_F(PlayerMerge, UnitsAreKnownByOwnerAndTargetToo) {
    // All these units have the UnitId 1. Only the owner tells them apart: 7 is in both lists and
    // is updated, 5 is removed and 8 is added.
    const auto world = Merge<UserWorldData>(
        R"({"Units":[{"UnitId":1,"OwnerUserId":5,"TargetUserId":6},{"UnitId":1,"OwnerUserId":7,"TargetUserId":6}],
            "RobberyCounter":1})",
        R"({"Units":[
                {"UnitId":1,"OwnerUserId":7,"TargetUserId":6,"CooperativeAttackId":4},
                {"UnitId":1,"OwnerUserId":8,"TargetUserId":6}],
            "RobberyCounter":2})");
    ASSERT_EQ(world->Units.Count(), 2);
    EXPECT_EQ(world->Units[0]->CooperativeAttackId, 4);
    EXPECT_EQ(world->Units[1]->OwnerUserId, 8);
    EXPECT_EQ(world->RobberyCounter, 2);
}

TEST_F(PlayerMerge, TroopsAreReplacedWhenTheirCountsDiffer) {
    UserEditGuard user(_wrapper);
    const auto data =
        FromNames<UserTroopsData>(R"({"Troops":{"CountByType":{"1":5}},"TrapsStorage":{"CountByType":{"2":1}}})");
    const auto held = data->Troops;
    data->Update(user, FromNames<UserTroopsData>(R"({"Troops":{"CountByType":{"1":5}}})"));
    // Equal counts leave the held troops object in place.
    EXPECT_EQ(data->Troops, held);
    // The received data has no TrapsStorage, so the held one is cleared.
    EXPECT_FALSE(data->TrapsStorage);
    data->Update(user, FromNames<UserTroopsData>(R"({"Troops":{"CountByType":{"1":6}}})"));
    EXPECT_EQ(data->Troops->Get(1), 6);
}

TEST_F(PlayerMerge, RaidLocationsStayTheSameObjects) {
    UserEditGuard user(_wrapper);
    const auto raids = FromNames<UserRaidData>(R"({"Locations":[{"Id":1},{"Id":2}],"MaxWonLevel":3})");
    // Get() takes the id of a location, not its position. The object is kept here to see whether
    // the update changes it in place.
    const auto second = raids->Locations.Get(2);
    raids->Update(user, FromNames<UserRaidData>(R"({"Locations":[{"Id":2,"Closed":true},{"Id":4}],"MaxWonLevel":4})"));
    EXPECT_TRUE(second->Closed);
    EXPECT_EQ(raids->Locations.Get(2), second);
    // Location 1 wasn't received, so it is gone, while the unknown location 4 is added.
    EXPECT_FALSE(raids->Locations.Get(1));
    EXPECT_TRUE(raids->Locations.Get(4));
    EXPECT_EQ(raids->MaxWonLevel, 4);
}

}
}
