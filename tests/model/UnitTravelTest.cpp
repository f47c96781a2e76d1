/*
 * Checks how long a march takes for given troops, order, target and origin. The fixture configures
 * the unit speeds and signs in a player with one friend and three raid locations. Each test
 * describes a march with a Way, and Time turns it into a payload and a route and asks the player's
 * units for the time span. Some tests then change the unit settings and ask again.
 */
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/settings/MapSettings.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

struct Way {
    // Designated initializers must name the members in this order, so moving one breaks the calls
    // below.
    TroopsOrderId Order = TroopsOrderId::Attack;
    // User 9 isn't in the friend list, so a default march gets no friend boost.
    int64_t Target = 9;
    MapObjectTypeId TypeId = MapObjectTypeId::UserOrLocation;
    bool IsMine = false;
    bool FromBunker = false;
};

/// Soldiers (type 1) travel 10 cells per minute, and tanks (type 2) 4.
class UnitTravelTest : public PlayerFixture {
protected:
    UnitTravelTest() {
        Configure(
            R"("BunkerUnitTime":3000000000,
               "SceneObjectTypes":[
                   {"Id":1,"TroopsInfo":{"LevelInfos":[{"Speed":10}]}},
                   {"Id":2,"TroopsInfo":{"LevelInfos":[{"Speed":4}]}}])");
        // User 7 is the only friend. The raid locations differ in level, and only level 1 has been
        // won.
        SignIn(R"({"KnownUsersData":{"FriendUserIds":[7]},
            "RaidData":{
                "MaxWonLevel":1,
                "Locations":[
                    {"Id":1,"Level":1,"MapPos":{"X":5}},{"Id":3,"Level":3,"MapPos":{"X":5}},
                    {"Id":6,"Level":6,"MapPos":{"X":5}}]}})");
    }

    /// Returns the travel time in minutes.
    static double Time(int32_t cells, const Way& way = {}, const Ref<Troops>& troops = Troops::From(1, 5)) {
        // The route starts at the origin and runs along X, so the distance equals the number of
        // cells.
        TroopsPayload payload;
        payload.Order = way.Order;
        payload.Troops = troops;
        return AppModel::ReadUser()
            .Units()
            .GetTimeSpan(payload, {MapPos(), MapPos(cells, 0), way.Target, way.TypeId, {}, way.IsMine}, true,
                         way.FromBunker)
            .TotalMinutes();
    }
    static constexpr auto Raid = MapObjectTypeId::RaidLocation;
};

TEST_F(UnitTravelTest, TakesAsLongAsTheSlowestNeedWithinLimits) {
    // 1200 cells / 10 are 120 minutes. One tank among the soldiers slows all of them down: 1200 /
    // 4 = 300.
    EXPECT_EQ(Time(1200), 120);
    EXPECT_EQ(Time(1200, {}, Troops::From(1, 5)->AddTroops(2, 1)), 300);
    // 3 cells would take 0.3 minutes and are raised to one. 15000 cells would take 1500 and are
    // cut to a day.
    EXPECT_EQ(Time(3), 1);
    EXPECT_EQ(Time(15000), 24 * 60);
    // Units from the bunker need five minutes more. There is an upper limit.
    EXPECT_EQ(Time(3, {.FromBunker = true}), 6);
    // The limit also covers the time for the bunker, which isn't added on top of the 24 hours.
    EXPECT_EQ(Time(15000, {.FromBunker = true}), 24 * 60);
    EXPECT_EQ(Time(1200, {.Order = TroopsOrderId::MissileStrike}), 3);
}

TEST_F(UnitTravelTest, IsFastToFriendsAndPlaces) {
    // Without a configured boost, the march takes the shortest possible time.
    EXPECT_EQ(Time(1200, {.Target = -9}), 1);
    SetFeatures({SignInParameter<UnitSettings>("us", R"({"FastMovingBoost":2,"_dynamicMineMovingBoost":4})")});
    // 600 cells take 60 minutes, halved by the boost of 2. A long march in this group ends at 60
    // minutes instead of a day: 1200 / 2 = 600 is cut to 60, even from the bunker.
    EXPECT_EQ(Time(600, {.Target = -9}), 30);
    EXPECT_EQ(Time(12000, {.Target = -9, .FromBunker = true}), 60);
    // The player's own places use the other boost: 60 / 4 = 15.
    EXPECT_EQ(Time(600, {.Target = 9, .IsMine = true}), 15);
    // A friend is reached faster only with reinforcements. The same order to a stranger, or an
    // attack on the friend, takes the full hour.
    EXPECT_EQ(Time(600, {.Order = TroopsOrderId::Reinforcement, .Target = 7}), 30);
    EXPECT_EQ(Time(600, {.Order = TroopsOrderId::Reinforcement, .Target = 9}), 60);
    EXPECT_EQ(Time(600, {.Order = TroopsOrderId::Attack, .Target = 7}), 60);
}

TEST_F(UnitTravelTest, HasItsOwnTimesToRaidLocations) {
    const auto seconds = [](int64_t id) { return Time(600, {.Target = id, .TypeId = Raid}) * 60; };
    // The distance of 600 cells would mean an hour, so these times don't come from the speed.
    EXPECT_EQ(seconds(3), 10);
    EXPECT_EQ(seconds(6), 60);
    SetFeatures({SignInParameter<UnitSettings>(
        "us", R"({"FastMovingBoost":2,"MinutesMovingToRaidLocation":7,"MinutesMovingToFirstRaidLocation":3})")});
    EXPECT_EQ(seconds(1), 3 * 60);
    // The setting for raid locations doesn't change the ten seconds to location 3.
    EXPECT_EQ(seconds(3), 10);
    EXPECT_EQ(seconds(6), 7 * 60);
    // An unknown location id gets the general raid time rather than an error.
    EXPECT_EQ(seconds(99), 7 * 60);
}

}
}
