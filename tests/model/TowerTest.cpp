#include "base/Exception.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/OccupiedUserNoteManager.h"
#include "model/player/Resources.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

/// It is the second 10,000.
class LocationQueriesTest : public PlayerFixture {
protected:
    LocationQueriesTest() {
        Configure(R"("sot":[],"td":{
            "u":[{"t":10,"u":10,"m":10,"g":5},{"t":20,"u":20,"m":20}],"c":[100,200],
            "ts":[[{"i":1},{"i":2,"p":{"g":500}},{"i":3,"p":{"g":500}}],
                  [{"i":11},{"i":12},{"i":13,"p":{"g":500}},{"i":14,"p":{"g":500}}]],
            "tf":{"0":[{"t":{"m":100},"u":60,"d":{"1":7},"r":2},{"t":{"m":200},"u":60,"r":2,"l":{"1":1}}],
                  "1":[{"t":{"m":100},"u":60}]},
            "s":10,"w":[0.1,0.5],"z":0.2},
            "smd":{"t":[{"i":1,"r":0},{"i":41}]})");
        AppModel::ServerTime().SetUtcNow(Second(10'000));
        SignIn(R"({"t":10000000,"wd":{"u":[
            {"i":1,"o":5,"t":-7,"ss":{},"pt":{"o":3,"t":{"t":{"1":10}}}}]}})");
    }

    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }
    static Ref<Location> Make(const std::string& gameData) {
        return JsonMain::FromJsonStr<Location>(String(R"({"i":7,"g":{)" + gameData + "}}"));
    }
    static Ref<LocationTowerData> Tower(const char* json) { return JsonMain::FromJsonStr<LocationTowerData>(json); }
    static Ref<Resources> Each(double amount) { return Resources::FromTUM(amount, amount, amount); }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(LocationQueriesTest, ATowerTakesWhatItsNextLevelLacks) {
    const auto tower = Tower(R"({"l":1})");
    EXPECT_TRUE(tower->AddResources(*Each(4))->Equals(*Each(4)));
    EXPECT_FALSE(tower->IsFullResourcesStorage());
    EXPECT_TRUE(tower->AddResources(*Each(40))->Equals(*Each(6)));
    EXPECT_TRUE(tower->IsFullResourcesStorage());
    EXPECT_TRUE(tower->AddResources(*Each(1))->IsEmpty());
    tower->StartUpgrade(Second(10'000));
    EXPECT_EQ(tower->UpgradeFinishTime, Second(10'100));
    EXPECT_TRUE(tower->Resources->IsEmpty());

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
    const auto tower = Tower(R"({"l":1,"s":[{"i":1,"b":1},{"i":2,"b":1,"uid":8},{"i":3,"b":0}]})");
    tower->FinishUpgrade();
    EXPECT_EQ(JsonMain::ToJsonStr(tower->UnitSlots),
              R"([{"i":11,"b":1},{"i":12,"b":1,"uid":8},{"i":13,"b":1},{"i":14,"b":0}])");
}

TEST_F(LocationQueriesTest, TellsHowFarUpgradesAre) {
    const auto user = AppModel::ReadUser();
    const auto& locations = user.Locations();
    const auto running = Make(R"("td":{"l":1,"us":9900000,"uf":10100000,
        "f":{"t":[{"t":1,"s":9900000,"f":10300000,"r":{"m":50}}]}})");
    EXPECT_TRUE(locations.IsTowerInProgress(*running));
    EXPECT_EQ(locations.GetTowerUpgradeProgress(*running), 0.5);
    EXPECT_EQ(locations.GetTowerUpgradeLeftTime(*running), TimeSpan::FromSeconds(100));
    const auto artillery = LocationWrapperReadOnly::GetFortification(*running, TowerFortificationTypeId::Artillery);
    EXPECT_EQ(locations.GetFortificationUpgradeProgress(*artillery), 0.25);
    EXPECT_TRUE(locations.IsAnyFortificationInProgress(*running));
    EXPECT_FALSE(locations.IsForticationInProgress(*running, TowerFortificationTypeId::Infantry));
    EXPECT_EQ(locations.GetFortificationResourcesSendings(*running, TowerFortificationTypeId::Artillery), 10);

    const auto over =
        Make(R"("td":{"l":1,"us":9800000,"uf":9900000,"f":{"t":[{"t":1,"l":1,"s":9800000,"f":9900000}]}})");
    EXPECT_FALSE(locations.IsTowerInProgress(*over));
    EXPECT_EQ(locations.GetTowerUpgradeProgress(*over), 2);
    EXPECT_EQ(locations.GetTowerUpgradeLeftTime(*over), TimeSpan());
    const auto built = LocationWrapperReadOnly::GetFortification(*over, TowerFortificationTypeId::Artillery);
    EXPECT_EQ(locations.GetFortificationUpgradeProgress(*built), 0);
    EXPECT_EQ(locations.GetFortificationUpgradeLeftTime(*built), TimeSpan::FromSeconds(-100));
    EXPECT_EQ(locations.GetFortificationResourcesSendings(*over, TowerFortificationTypeId::Artillery), 20);

    EXPECT_THROW(locations.GetTowerUpgradeProgress(*Make(R"("td":{"l":1})")), InvalidOperationException);
    EXPECT_THROW(locations.IsTowerInProgress(*Make("")), ArgumentNullException);
}

TEST_F(LocationQueriesTest, FortificationsNeedTheTowerAndEachOther) {
    const auto may = [](const char* tower) {
        return LocationWrapperReadOnly::IsImplementedRequiredConditions(*Make(tower),
                                                                        TowerFortificationTypeId::Infantry);
    };
    EXPECT_FALSE(may(R"("td":{"l":1})"));
    EXPECT_TRUE(may(R"("td":{"l":2})"));
    EXPECT_FALSE(may(R"("td":{"l":2,"f":{"t":[{"t":0,"l":1}]}})"));
    EXPECT_TRUE(may(R"("td":{"l":2,"f":{"t":[{"t":0,"l":1},{"t":1,"l":1}]}})"));
    EXPECT_FALSE(may(R"("td":{"l":9,"f":{"t":[{"t":0,"l":2}]}})"));
}

TEST_F(LocationQueriesTest, AntigenGetsLostOnTheWay) {
    const auto lost = &LocationWrapperReadOnly::GetAntigenTransferPenalty;
    EXPECT_EQ(lost(100, 9, 3, 3), 10);
    EXPECT_EQ(lost(100, 10, 3, 1), 50);
    EXPECT_EQ(lost(100, 5, 1, 2), 100 * (0.1 + 0.2));
    EXPECT_EQ(lost(100, 10, 1, 5), 100);
    EXPECT_EQ(lost(100, 20, 3, 3), 100);
}

TEST_F(LocationQueriesTest, AMineGathersUntilItIsFull) {
    // 10 an hour for 10 days, from the start of time on; collected last at second 0.
    const auto mine = Make(R"("md":{"t":1,"r":2400,"f":0,"l":10,"b":20,"d":3,"s":0})");
    using Mines = LocationWrapperReadOnly;
    AppModel::ServerTime().SetUtcNow(Second(3600));
    EXPECT_EQ(Mines::GetMineResourceCollected(*mine), 10);
    EXPECT_EQ(Mines::GetMineResourceBufferFilledPercent(*mine), 50);
    EXPECT_EQ(Mines::GetMineLeftMaxCollectionTime(*mine), TimeSpan::FromHours(1));
    EXPECT_EQ(Mines::GetMineLeftNextCollectionTime(*mine), TimeSpan::FromHours(2));
    AppModel::ServerTime().SetUtcNow(Second(11 * 86'400));
    EXPECT_EQ(Mines::GetMineResourceCollected(*mine), 20);
    EXPECT_EQ(Mines::GetMineRemainingResources(*mine), 0);
    EXPECT_EQ(Mines::GetLeftMineStopTime(*mine), TimeSpan::FromDays(-1));
    EXPECT_EQ(Mines::GetMineHoursAfterLastCollection(*mine), 240);
    EXPECT_EQ(Mines::GetMineCollectionPeriodHours(*Make(R"("md":{"t":41,"b":20})")), 24);
}

TEST_F(LocationQueriesTest, TroopsEmptyADynamicMine) {
    const auto user = AppModel::ReadUser();
    const auto& locations = user.Locations();
    const auto mine = Make(R"("o":5,"d":2800000,"md":{"t":1001,"e":{"r":0.5,"s":100}})");
    EXPECT_TRUE(LocationWrapperReadOnly::CheckDynamicMine(*mine));
    EXPECT_TRUE(locations.GetOccupiedDynamicMineUnit(*mine));
    Ref<Resources> collected;
    bool exhausted = false;
    // Less than one piece is left: nothing to wait for.
    EXPECT_EQ(locations.GetDynamicMineCollectionStopTime(*mine, collected, exhausted), Second(2800));
    EXPECT_FALSE(exhausted);
    mine->GameData->OccupantUserId = 6;
    EXPECT_EQ(locations.GetDynamicMineCollectionStopTime(*mine, collected, exhausted), std::nullopt);
    EXPECT_EQ(locations.GetDynamicMineCollectedResources(*mine), 0);
    mine->GameData->Finalized = true;
    EXPECT_EQ(LocationWrapperReadOnly::GetDynamicMineSpped(*mine), 0);
}

TEST_F(LocationQueriesTest, OccupiedPlayersWhoStayAwayGiveLess) {
    using Notes = OccupiedUserNoteManager;
    SetFeatures({R"(occ:{"h":1000})"});
    EXPECT_EQ(Notes::GetCollectingResourcesPerHour(20, 1), 200);
    EXPECT_EQ(Notes::GetCollectingResourcesPerHour(200, 0.5), 500);
    const std::pair<double, double> factors[] = {{2.9, 1}, {3, 0.75}, {4.5, 0.375}, {10, 0.25}};
    for (const auto& [days, factor] : factors) {
        AppModel::ServerTime().SetUtcNow(Second(0).AddDays(days));
        EXPECT_EQ(Notes::GetCollectingFactor(Second(0)), factor) << days;
    }
    OccupiedUserNote note;
    note.Level = 1;
    EXPECT_EQ(Notes::GetRobberyValue(note), 0);
    note.LastVisitDate = Second(0);
    EXPECT_EQ(Notes::GetRobberyValue(note), 26);
}

}
}
