#include "session/refresh/ServerNotificationsManager.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UserWorldData.h"
#include "model/messages/ServerNotification.h"
#include "net/ServerTimeManager.h"
#include "support/GameServerFixture.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

/// A member of an alliance with a city of level 3 at revision 10, and a tower at revision 5.
class AllianceNoticesTest : public PlayerFixture {
protected:
    AllianceNoticesTest() {
        AppModel::ServerTime().SetUtcNow(DateTime(2027, 1, 15));
        Configure(R"("sot":[],"acd":{"c":[],"t":[{"i":1,"c":[{},{},{}]}]})");
        SetFeatures({"alliance_city_enabled"});
        SignIn(R"({"t":1000,"aa":{"i":7,"r":10}})");
        auto user = AppModel::EditUser();
        user.Alliance().Initialize(JsonMain::FromJsonStr<Alliance>(
            R"({"i":7,"d":{"t":{"t":[11]},"i":{"i":9,"s":{"c":100},"d":{"2":1}}}})"));
        user.Alliance().City().UpdateCity(
            JsonMain::FromJsonStr<Location>(R"({"i":9,"g":{"r":10,"cd":{"l":3,"e":3}}})"));
        user.Locations().CachedLocations =
            JsonMain::FromJsonStr<List<Ref<Location>>>(R"([{"i":11,"g":{"r":5,"td":{"l":1}}}])");
    }

    static void Process(const char* notices, TimeSpan age = TimeSpan()) {
        const auto read = JsonMain::FromJsonStr<List<Ref<ServerNotification>>>(notices);
        for (const auto& notice : read) notice->NotificationTime = AppModel::ServerTime().UtcNow() - age;
        AppModel::ServerNotifications().ProcessNotifications(read);
    }
};

TEST_F(AllianceNoticesTest, TheCityGoesOnNoticeByNotice) {
    const auto level = [] { return AppModel::ReadUser().Alliance().City().Level(); };
    const auto revision = [] { return AppModel::EditUser().Alliance().City().Revision(); };
    Process(R"([{"r":11,"n":[{"t":5,"d":{"l":4}}]}])", TimeSpan::FromSeconds(16));
    EXPECT_EQ(level(), 3);
    Process(R"([{"r":12,"n":[{"t":3,"d":{"i":1,"t":1,"l":2}}]},{"r":11,"n":[{"t":5,"d":{"l":4}}]}])");
    EXPECT_EQ(level(), 4);
    EXPECT_EQ(revision(), 12);
    EXPECT_TRUE(AppModel::ReadUser().Alliance().City().Technology().HasActiveTechnology(1, 2));
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().EnemyDowngrades().Count(), 0);

    // As old as the city: only what needn't be newer counts.
    Process(R"([{"r":12,"n":[{"t":9,"d":{"l":1,"d":1,"r":{"c":1}}},{"t":101,"d":{"e":8,"l":2}}]}])");
    EXPECT_EQ(level(), 4);
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().EnemyDowngrades()[2], 1);

    // One is missing in between, so that the city has to be loaded.
    Process(R"([{"r":14,"n":[{"t":5,"d":{"l":5}}]}])");
    EXPECT_EQ(level(), 4);
    EXPECT_EQ(revision(), 12);
}

TEST_F(AllianceNoticesTest, ATowersNoticeLeavesTheCityAlone) {
    Process(R"([{"i":11,"r":11,"n":[{"t":300,"d":{"l":2,"s":1000,"f":2000}},{"t":311,"d":{"t":1,"l":3}}]},
                {"i":12,"r":11,"n":[{"t":301,"d":{"l":9}}]}])");
    auto user = AppModel::EditUser();
    EXPECT_EQ(user.Alliance().City().Revision(), 10);
    auto& tower = *user.Locations().CachedLocations[0]->GameData->TowerData;
    EXPECT_EQ(tower.Level, 2);
    EXPECT_TRUE(tower.UpgradeFinishTime);
    EXPECT_EQ(tower.GetFortification(TowerFortificationTypeId::Artillery)->Level, 3);

    Process(R"([{"i":11,"r":12,"n":[{"t":301,"d":{}}]}])");
    EXPECT_EQ(tower.Level, 2);
    EXPECT_FALSE(tower.UpgradeFinishTime);
}

class LocationNoticesTest : public GameServerFixture {
};

TEST_F(LocationNoticesTest, ALocationIsFetchedWhenTheServerSaysSo) {
    SignIn();
    {
        auto user = AppModel::EditUser();
        auto& world = user.RawGameData()->WorldData;
        if (!world) world = New<UserWorldData>();
        if (!world->Units) world->Units = List<Ref<Unit>>::New();
        const auto unit = JsonMain::FromJsonStr<Unit>(R"({"pt":{"o":3}})");
        unit->OwnerUserId = AppModel::UserId();
        unit->SetTargetLocationId(2001);
        unit->StayInSector();
        world->Units.Add(unit);
    }
    auto notice = New<ServerNotification>();
    notice->Type = UserNotificationType::RefreshLocation;
    notice->LocationId = 2001;
    notice->NotificationTime = AppModel::ServerTime().UtcNow();
    AppModel::ServerNotifications().ProcessNotifications({notice, notice});
    for (int i = 0; i < 500 && AppModel::ReadUser().Locations().CachedLocations.Count() == 0; ++i) usleep(10'000);
    {
        auto user = AppModel::EditUser();
        ASSERT_EQ(user.Locations().CachedLocations.Count(), 1);
        EXPECT_EQ(user.Locations().CachedLocations[0]->GameData->Name, "Old Shaft");
        // The troops have left.
        user.RawGameData()->WorldData->Units.Clear();
        user.Locations().UpdateOnFullUserRefresh();
        EXPECT_EQ(user.Locations().CachedLocations.Count(), 0);
    }
}

}
}
