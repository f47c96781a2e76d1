/*
 * Checks the commands that call units back, shorten their way or bring them home at once for gold.
 * The fixture sets up one player with three marching units, and Do tries a command on one of them.
 * It yields either the refusal or a text with soldiers, gold, items and arrival times, so one
 * comparison shows both the wanted change and that nothing else moved. Changes made by Do don't
 * last until the next call, while those made through EditUser do.
 */
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitMoveCommands.h"
#include "model/army/UnitReturnCommands.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The time is 0:00. The player 5 has three units that left half a minute ago. Unit 1 marches to a player, unit 2 to a
/// raid location, and unit 3 returns home. Item 300 shortens the remaining time to a quarter, and item 301 by an hour.
class UnitMoveTest : public PlayerFixture {
protected:
    // The times are milliseconds since 1970, and 1772323200000 is Midnight. The departures lie
    // 30,000 ms before it. The arrivals of units 1 and 2 lie 2,400,000 ms after it, which is 40
    // minutes, and that of unit 3 lies 7,200,000 ms after it, which is 120 minutes.
    UnitMoveTest() {
        AppModel::ServerTime().SetUtcNow(Midnight);
        SetFeatures({SignInParameter<UnitSettings>("us", R"({"InstantUnitReturnPricePerHourEnabled":1})")});
        Configure(
            R"("InstantUnitReturnPricePerHour":{"GoldMoney":30},
               "SceneObjectTypes":[{"Id":1,"TroopsInfo":{"LevelInfos":[{}]}}],
               "BlackMarketData":{"Items":[
                   {"Id":10000},{"Id":300,"BoostData":{"TimeFactor":0.25}},
                   {"Id":301,"BoostData":{"TimeSeconds":3600}}]})");
        SignIn(
            R"({"NormalizationTime":1772323200000,"Account":{"Resources":{"GoldMoney":100}},
                "TroopsData":{"Troops":{"CountByType":{"1":10}}},
                "BlackMarketData":{"BoxesItems":{"10000":{"Count":1},"300":{"Count":1},"301":{"Count":2}}},
                "WorldData":{
                    "LastUnitId":3,
                    "Units":[
                        {"UnitId":1,"OwnerUserId":5,"TargetUserId":9,"TargetTypeId":0,
                         "StateMovingForward":{
                             "DepartureTime":1772323170000,"ArrivalTime":1772325600000,"UnveilTime":1772325000000},
                         "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":7}}}},
                        {"UnitId":2,"OwnerUserId":5,"TargetUserId":4,"TargetTypeId":1,
                         "StateMovingForward":{"DepartureTime":1772323170000,"ArrivalTime":1772325600000},
                         "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":7}}}},
                        {"UnitId":3,"OwnerUserId":5,"TargetUserId":9,"TargetTypeId":0,
                         "StateMovingBack":{"DepartureTime":1772323170000,"ArrivalTime":1772330400000},
                         "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":7}}}}]}})");
    }

    // Returns the refusal of the command, or the State after it. Each call starts from the same
    // data again: after unit 1 was cancelled, the next result shows it without that mark.
    template <class TCmd, class... Args>
    static String Do(int64_t unitId, Args... args) {
        // The lambda lets go of its user handle before Try runs the command.
        const auto cmd = [&] {
            const auto user = AppModel::ReadUser();
            return New<ActionSteps<TCmd>>(UserRef(user, user.Units().GetUnit(unitId)), args...);
        }();
        return cmd->Try(&State);
    }

    /// Returns the soldiers at home, the gold, the items, and the minutes until each unit arrives.
    static String State() {
        const auto user = AppModel::ReadUser();
        auto parts = List<String>{Format("{0} home, {1} gold, {2}+{3}+{4} items", user.Troops().Get()->Get(1),
                                         user.Resources().Raw()->GoldMoney, user.BlackMarket().GetItemsCount(10000),
                                         user.BlackMarket().GetItemsCount(300), user.BlackMarket().GetItemsCount(301))};
        // Sorting by id keeps the text stable whatever the order of the units in the data. Minutes
        // are counted from Midnight, not from the current server time, so moving the clock doesn't
        // change them.
        for (const auto& unit : user.Units().Get().OrderBy(&Unit::UnitId))
            parts.Add(Format("{0}: {1}{2}", unit->UnitId, (*unit->ArrivalTime() - Midnight).TotalMinutes(),
                             unit->StateMovingForward && unit->StateMovingForward->Cancelling ? " cancelled" : ""));
        return String::Join(", ", parts);
    }

    static inline const DateTime Midnight{2026, 3, 1};
};

TEST_F(UnitMoveTest, UnitsAreCalledBackInTheirFirstMinuteOrWithAnItem) {
    EXPECT_EQ(State(), "10 home, 100 gold, 1+1+2 items, 1: 40, 2: 40, 3: 120");
    // The unit left 30 seconds ago, so no item is needed. A march to a player stays in the list
    // and is only marked.
    EXPECT_EQ(Do<UnitCancelCmd>(1), "10 home, 100 gold, 1+1+2 items, 1: 40 cancelled, 2: 40, 3: 120");
    // A march to a raid location ends at once: unit 2 disappears, and its 7 soldiers join the 10
    // at home.
    EXPECT_EQ(Do<UnitCancelCmd>(2), "17 home, 100 gold, 1+1+2 items, 1: 40, 3: 120");
    EXPECT_EQ(Do<UnitCancelCmd>(3), "Could cancel moving forward unit only");
    // Now a full minute has passed since the departure, half of it before midnight.
    AppModel::ServerTime().SetUtcNow(Midnight.AddMinutes(0.5));
    EXPECT_EQ(Do<UnitCancelCmd>(1), "Cancelation period is over");
    // Item 10000 replaces the free minute and is used up by it.
    EXPECT_EQ(Do<UnitCancelCmd>(1, 10000), "10 home, 100 gold, 0+1+2 items, 1: 40 cancelled, 2: 40, 3: 120");
    EXPECT_EQ(Do<UnitCancelCmd>(1, 7), "Cannot find executer this item type");
}

// The test keeps its reference to the march after the removal, so IsCancellable can't rely on the
// unit's own state alone.
TEST_F(UnitMoveTest, AMarchThatIsGoneCantBeRecalled) {
    auto user = AppModel::EditUser();
    const auto march = user.Units().GetUnit(1);
    EXPECT_TRUE(user.Units().IsCancellable(*march));
    user.Units().Remove(march);
    EXPECT_FALSE(user.Units().IsCancellable(*march));
}

TEST_F(UnitMoveTest, ItemsAndGoldMakeWaysShorter) {
    // A quarter of the remaining 40 minutes is 10. The next line shows that this command doesn't
    // accept a returning unit.
    EXPECT_EQ(Do<ApplyMovementBoostCmd>(1, 300), "10 home, 100 gold, 1+0+2 items, 1: 10, 2: 40, 3: 120");
    EXPECT_EQ(Do<ApplyMovementBoostCmd>(3, 300), "No such unit");
    // One item takes an hour off the 120 minutes, and two items take off the whole way.
    EXPECT_EQ(Do<UnitReturnBoostCmd>(3, 301), "10 home, 100 gold, 1+1+1 items, 1: 40, 2: 40, 3: 60");
    EXPECT_EQ(Do<UnitReturnBoostCmd>(3, 301, 2), "10 home, 100 gold, 1+1+0 items, 1: 40, 2: 40, 3: 0");
    EXPECT_EQ(Do<UnitReturnBoostCmd>(3, 10000), "The item is not boost item");
    // Two remaining hours at 30 gold each cost 60, which leaves 40 of 100.
    EXPECT_EQ(Do<UnitReturnInstantlyCmd>(3), "10 home, 40 gold, 1+1+2 items, 1: 40, 2: 40, 3: 0");
    EXPECT_EQ(Do<UnitReturnInstantlyCmd>(1), "Unit not found or not moving back");
    // This change stays. It leaves 59 gold, one less than the price of 60.
    AppModel::EditUser().Resources().Subtract(*Resources::FromGoldMoney(41));
    EXPECT_EQ(Do<UnitReturnInstantlyCmd>(3), "Not enough resources to return unit");
}

}
}
