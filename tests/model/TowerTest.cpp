/*
 * Checks the calculations about places on the map: tower storage and levels, upgrade progress,
 * conditions for fortifications, antigen losses, mines, and the yield of occupied players. Most
 * tests build a location or a tower from a piece of JSON and call the queries on it directly,
 * without commands or a server. They share the configuration and the time set by the fixture, and
 * tests about mines and absent players move that time on themselves. JSON times are in
 * milliseconds, while Second() takes seconds.
 */
#include "base/Exception.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/OccupiedUserNoteManager.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

/// The time is 10,000 seconds after the epoch.
class LocationQueriesTest : public PlayerFixture {
protected:
    LocationQueriesTest() {
        // Lists are ordered by level, starting with level 1. Infantry, key "0", needs a tower of
        // level 2 for both its levels, and for the second one also artillery, key "1", of level 1.
        Configure(R"("SceneObjectTypes":[],
            "TowerData":{
                "UpgradePrice":[
                    {"Titanite":10,"Uranium":10,"Money":10,"GoldMoney":5},{"Titanite":20,"Uranium":20,"Money":20}],
                "UpgradeSeconds":[100,200],
                "TowerUnitSlotsByLevel":[
                    [{"Id":1},{"Id":2,"Price":{"GoldMoney":500}},{"Id":3,"Price":{"GoldMoney":500}}],
                    [{"Id":11},{"Id":12},{"Id":13,"Price":{"GoldMoney":500}},{"Id":14,"Price":{"GoldMoney":500}}]],
                "FortificationLevelInfos":{
                    "0":[
                        {"Price":{"Money":100},"ConstructionSeconds":60,"DefenceTroopsBonusByGroupId":{"1":7},
                         "RequiredTowerLevel":2},
                        {"Price":{"Money":200},"ConstructionSeconds":60,"RequiredTowerLevel":2,
                         "RequiredLevelFortifications":{"1":1}}],
                    "1":[{"Price":{"Money":100},"ConstructionSeconds":60}]},
                "AntigenTransferDistanceStep":10,"AntigenTransferPenaltyForDistanceSteps":[0.1,0.5],
                "AntigenTransferPenaltyPerTowerLevel":0.2},
            "MineData":{"MineTypes":[{"TypeId":1,"ResourceType":0},{"TypeId":41}]})");
        AppModel::ServerTime().SetUtcNow(Second(10'000));
        // The target -7 is the negated id of the location that Make builds, which is how the unit
        // of player 5 gets matched with the mine there.
        SignIn(R"({"NormalizationTime":10000000,
            "WorldData":{"Units":[
                {"UnitId":1,"OwnerUserId":5,"TargetUserId":-7,"StateInTargetSector":{},
                 "TroopsPayload":{"Order":3,"Troops":{"CountByType":{"1":10}}}}]}})");
    }

    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }
    // `gameData` holds the members of GameData without the braces around them, whereas Tower takes
    // a complete object.
    static Ref<Location> Make(const std::string& gameData) {
        return FromNames<Location>(R"({"Id":7,"GameData":{)" + gameData + "}}");
    }
    static Ref<LocationTowerData> Tower(const char* json) { return FromNames<LocationTowerData>(json); }
    static Ref<Resources> Each(double amount) { return Resources::FromTUM(amount, amount, amount); }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(LocationQueriesTest, ATowerTakesWhatItsNextLevelLacks) {
    const auto tower = Tower(R"({"Level":1})");
    // AddResources returns the part that it took. The price is 10 of each, so after 4 only 6 of
    // the next 40 fit, and then nothing more.
    EXPECT_TRUE(tower->AddResources(*Each(4))->Equals(*Each(4)));
    EXPECT_FALSE(tower->IsFullResourcesStorage());
    EXPECT_TRUE(tower->AddResources(*Each(40))->Equals(*Each(6)));
    // The storage is full without the 5 gold that the price also names.
    EXPECT_TRUE(tower->IsFullResourcesStorage());
    EXPECT_TRUE(tower->AddResources(*Each(1))->IsEmpty());
    // Starting uses up the stored resources and sets the end 100 seconds after the given time.
    tower->StartUpgrade(Second(10'000));
    EXPECT_EQ(tower->UpgradeFinishTime, Second(10'100));
    EXPECT_TRUE(tower->Resources->IsEmpty());

    // One transfer more than the history keeps. New ones go to the front, so that of user 1 drops
    // out at the end and that of user 31 is at index 0.
    for (int64_t user = 1; user <= 31; ++user) {
        const auto transfer = New<ResourceTransfer>();
        transfer->UserId = user;
        tower->AddResourcesHistory(transfer);
    }
    EXPECT_EQ(tower->ResourceTransferHistory.Count(), 30);
    EXPECT_EQ(tower->ResourceTransferHistory[0]->UserId, 31);
}

TEST_F(LocationQueriesTest, AHigherTowerKeepsItsGuardsAndPaidPlaces) {
    SetFeatures({"defender_limit_enabled"});
    // At level 1 the first place is free, the second is paid for and guarded by user 8, and the
    // third is not bought.
    const auto tower = Tower(
        R"({"Level":1,
            "UnitSlots":[{"SlotId":1,"Bought":1},{"SlotId":2,"Bought":1,"UserId":8},{"SlotId":3,"Bought":0}]})");
    tower->FinishUpgrade();
    // Places get the ids of level 2 but keep their order, so user 8 stays in the second one.
    // Places 11 and 12 are free at this level, so the one place paid for earlier moves on to 13,
    // and 14 has to be bought.
    EXPECT_EQ(
        ToNames(tower->UnitSlots),
        R"([{"SlotId":11,"Bought":1},{"SlotId":12,"Bought":1,"UserId":8},{"SlotId":13,"Bought":1},)"
        R"({"SlotId":14,"Bought":0}])");
}

TEST_F(LocationQueriesTest, TellsHowFarUpgradesAre) {
    // `locations` is a reference obtained from this guard, so the guard is kept in a variable for
    // the whole test.
    const auto user = AppModel::ReadUser();
    const auto& locations = user.Locations();
    // At second 10,000, 100 of the tower's 200 seconds have passed, which is 0.5, and 100 of the
    // artillery's 400, which is 0.25.
    const auto running = Make(R"("TowerData":{
            "Level":1,"UpgradeStartTime":9900000,"UpgradeFinishTime":10100000,
            "FortificationData":{"Fortifications":[
                {"TypeId":1,"StartUpgradeTime":9900000,"FinishUpgradeTime":10300000,"Resources":{"Money":50}}]}})");
    EXPECT_TRUE(locations.IsTowerInProgress(*running));
    EXPECT_EQ(locations.GetTowerUpgradeProgress(*running), 0.5);
    EXPECT_EQ(locations.GetTowerUpgradeLeftTime(*running), TimeSpan::FromSeconds(100));
    const auto artillery = LocationWrapper::GetFortification(*running, TowerFortificationTypeId::Artillery);
    EXPECT_EQ(locations.GetFortificationUpgradeProgress(*artillery), 0.25);
    EXPECT_TRUE(locations.IsAnyFortificationInProgress(*running));
    EXPECT_FALSE(locations.IsFortificationInProgress(*running, TowerFortificationTypeId::Infantry));
    EXPECT_EQ(locations.GetFortificationResourcesSendings(*running, TowerFortificationTypeId::Artillery), 10);

    const auto over = Make(
        R"("TowerData":{
               "Level":1,"UpgradeStartTime":9800000,"UpgradeFinishTime":9900000,
               "FortificationData":{"Fortifications":[
                   {"TypeId":1,"Level":1,"StartUpgradeTime":9800000,"FinishUpgradeTime":9900000}]}})");
    EXPECT_FALSE(locations.IsTowerInProgress(*over));
    // Progress of a tower is not capped: 200 seconds since the start of a 100-second upgrade give
    // 2. Its remaining time, however, stops at zero.
    EXPECT_EQ(locations.GetTowerUpgradeProgress(*over), 2);
    EXPECT_EQ(locations.GetTowerUpgradeLeftTime(*over), TimeSpan());
    const auto built = LocationWrapper::GetFortification(*over, TowerFortificationTypeId::Artillery);
    // A fortification behaves the other way round once its time is over: progress falls to 0 and
    // the remaining time becomes negative.
    EXPECT_EQ(locations.GetFortificationUpgradeProgress(*built), 0);
    EXPECT_EQ(locations.GetFortificationUpgradeLeftTime(*built), TimeSpan::FromSeconds(-100));
    EXPECT_EQ(locations.GetFortificationResourcesSendings(*over, TowerFortificationTypeId::Artillery), 20);

    // A tower without upgrade times has no progress to tell, and a location without tower data
    // can't be asked at all. Both throw instead of returning a default, so callers have to check
    // first.
    EXPECT_THROW(locations.GetTowerUpgradeProgress(*Make(R"("TowerData":{"Level":1})")), InvalidOperationException);
    EXPECT_THROW(locations.IsTowerInProgress(*Make("")), ArgumentNullException);
}

TEST_F(LocationQueriesTest, FortificationsNeedTheTowerAndEachOther) {
    // Asks whether infantry may rise to its next level. A tower without fortification data counts
    // as having infantry of level 0.
    const auto may = [](const char* tower) {
        return LocationWrapper::AreConditionsMet(*Make(tower), TowerFortificationTypeId::Infantry);
    };
    EXPECT_FALSE(may(R"("TowerData":{"Level":1})"));
    EXPECT_TRUE(may(R"("TowerData":{"Level":2})"));
    // The next level would be the second, which needs artillery of level 1, and there is none.
    EXPECT_FALSE(may(R"("TowerData":{"Level":2,"FortificationData":{"Fortifications":[{"TypeId":0,"Level":1}]}})"));
    EXPECT_TRUE(may(
        R"("TowerData":{
               "Level":2,"FortificationData":{"Fortifications":[{"TypeId":0,"Level":1},{"TypeId":1,"Level":1}]}})"));
    // Infantry already has the last configured level, so even a tower of level 9 doesn't help.
    EXPECT_FALSE(may(R"("TowerData":{"Level":9,"FortificationData":{"Fortifications":[{"TypeId":0,"Level":2}]}})"));
}

TEST_F(LocationQueriesTest, AntigenGetsLostOnTheWay) {
    const auto lost = &LocationWrapper::GetAntigenTransferPenalty;
    // A distance of 9 lies within the first step of 10, so a tenth is lost. A distance of 10 is
    // already in the second step and costs half.
    EXPECT_EQ(lost(100, 9, 3, 3), 10);
    EXPECT_EQ(lost(100, 10, 3, 1), 50);
    // One level of difference upwards adds 0.2, while going from level 3 to 1 added nothing. The
    // expected value is written as a sum because doubles are compared exactly, and 0.1 + 0.2 is
    // not quite 0.3.
    EXPECT_EQ(lost(100, 5, 1, 2), 100 * (0.1 + 0.2));
    // Half for the distance and 0.8 for four levels would be more than everything, so the loss is
    // capped at the amount sent.
    EXPECT_EQ(lost(100, 10, 1, 5), 100);
    // A distance beyond the last configured step loses everything.
    EXPECT_EQ(lost(100, 20, 3, 3), 100);
}

TEST_F(LocationQueriesTest, AMineGathersUntilItIsFull) {
    // The mine produces 10 resources per hour, from the epoch on and for 10 days. The last collection was at second 0.
    const auto mine = Make(
        R"("MineData":{
               "TypeId":1,"ResourceTotal":2400,"TimeFound":0,"TimeToLiveDays":10,"CollectedResourceLimit":20,
               "CollectionTimeDelayHours":3,"LastCollectionTime":0})");
    using Mines = LocationWrapper;
    AppModel::ServerTime().SetUtcNow(Second(3600));
    // One hour fills half of the buffer of 20. It is full after one more hour, but the delay of
    // three hours leaves two until the next collection.
    EXPECT_EQ(Mines::GetMineResourceCollected(*mine), 10);
    EXPECT_EQ(Mines::GetMineResourceBufferFilledPercent(*mine), 50);
    EXPECT_EQ(Mines::GetMineLeftMaxCollectionTime(*mine), TimeSpan::FromHours(1));
    EXPECT_EQ(Mines::GetMineLeftNextCollectionTime(*mine), TimeSpan::FromHours(2));
    // This is one day after the mine has stopped.
    AppModel::ServerTime().SetUtcNow(Second(11 * 86'400));
    // The buffer limits the yield to 20, although the mine has produced 2,400.
    EXPECT_EQ(Mines::GetMineResourceCollected(*mine), 20);
    EXPECT_EQ(Mines::GetMineRemainingResources(*mine), 0);
    EXPECT_EQ(Mines::GetLeftMineStopTime(*mine), TimeSpan::FromDays(-1));
    // Hours count only up to the end of the mine: 10 days are 240 hours, not the 264 that have
    // passed.
    EXPECT_EQ(Mines::GetMineHoursAfterLastCollection(*mine), 240);
    EXPECT_EQ(Mines::GetMineCollectionPeriodHours(*Make(R"("MineData":{"TypeId":41,"CollectedResourceLimit":20})")),
              24);
}

TEST_F(LocationQueriesTest, TroopsEmptyADynamicMine) {
    const auto user = AppModel::ReadUser();
    const auto& locations = user.Locations();
    // Player 5 occupies the mine since second 2,800 and has a unit there.
    const auto mine = Make(
        R"("OccupantUserId":5,"OccupationStartTime":2800000,
           "MineData":{"TypeId":1001,"DynamicMineData":{"Resources":0.5,"MiningSpeed":100}})");
    EXPECT_TRUE(LocationWrapper::CheckDynamicMine(*mine));
    EXPECT_TRUE(locations.GetOccupiedDynamicMineUnit(*mine));
    Ref<Resources> collected;
    bool exhausted = false;
    // Less than one resource is left, so there is nothing to wait for.
    EXPECT_EQ(locations.GetDynamicMineCollectionStopTime(*mine, collected, exhausted), Second(2800));
    EXPECT_FALSE(exhausted);
    // Player 6 has no unit at this mine, so there is neither a stop time nor anything collected.
    mine->GameData->OccupantUserId = 6;
    EXPECT_EQ(locations.GetDynamicMineCollectionStopTime(*mine, collected, exhausted), std::nullopt);
    EXPECT_EQ(locations.GetDynamicMineCollectedResources(*mine), 0);
    // A finalized mine stands still, whatever its MiningSpeed says.
    mine->GameData->Finalized = true;
    EXPECT_EQ(LocationWrapper::GetDynamicMineSpeed(*mine), 0);
}

TEST_F(LocationQueriesTest, OccupiedPlayersWhoStayAwayGiveLess) {
    using Notes = OccupiedUserNoteManager;
    SetFeatures({SignInParameter<OccupationSettings>("occ", R"({"MaximumCollectedResourcesPerHour":1000})")});
    EXPECT_EQ(Notes::GetCollectingResourcesPerHour(20, 1), 200);
    // At 10 per level, 200 would give 2,000. The limit of 1,000 applies before the factor 0.5, as
    // the other order would give 1,000 instead of 500.
    EXPECT_EQ(Notes::GetCollectingResourcesPerHour(200, 0.5), 500);
    // The factor is whole for less than three days, drops to 0.75 at exactly three and shrinks
    // further with longer absence. These factors are exact in binary, so comparing doubles for
    // equality works.
    const std::pair<double, double> factors[] = {{2.9, 1}, {3, 0.75}, {4.5, 0.375}, {10, 0.25}};
    for (const auto& [days, factor] : factors) {
        AppModel::ServerTime().SetUtcNow(Second(0).AddDays(days));
        EXPECT_EQ(Notes::GetCollectingFactor(Second(0)), factor) << days;
    }
    OccupiedUserNote note;
    note.Level = 1;
    // Without a last visit there is nothing to take.
    EXPECT_EQ(Notes::GetRobberyValue(note), 0);
    // The loop has left the time at day 10, so this visit was ten days ago. Changing the last pair
    // above would move this check as well.
    note.LastVisitDate = Second(0);
    EXPECT_EQ(Notes::GetRobberyValue(note), 26);
}

}
}
