/*
 * Feeds notifications to ServerNotificationsManager and checks which of them change the alliance's
 * city, its tower or the cached locations. For the city the revision decides: a change is applied
 * when it directly follows the current revision, while old news and gaps are left out. A tower
 * follows its own revision. A notification can also carry no data and just make the client fetch a
 * location from the game server.
 */
#include "session/refresh/ServerNotificationsManager.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/messages/ServerNotification.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

/// The player's alliance has a city of level 3 with revision 10, and a tower with revision 5.
class AllianceNoticesTest : public PlayerFixture {
protected:
    AllianceNoticesTest() {
        // Process counts the age of a notification back from this time.
        AppModel::ServerTime().SetUtcNow(DateTime(2027, 1, 15));
        // Technology 1 has three levels here, which leaves room for the level 2 that the first
        // test sets.
        Configure(
            R"("SceneObjectTypes":[],
               "AllianceCityData":{"CityLevelInfos":[],"TechnologyTypes":[{"Id":1,"LevelInfos":[{},{},{}]}]})");
        SetFeatures({"alliance_city_enabled"});
        SignIn(R"({"NormalizationTime":1000,"AllianceData":{"AllianceId":7,"RankId":10}})");
        auto user = AppModel::EditUser();
        // The alliance starts with one downgrade counted under the key 2, so that a test can see
        // the count vanish and begin again.
        user.Alliance().Initialize(FromNames<Alliance>(
            R"({"Id":7,
                "GameData":{
                    "TowerData":{"OccupiedTowerIds":[11]},
                    "AllianceCityData":{"AllianceCityId":9,"Resources":{"Cash":100},"EnemyDowngrades":{"2":1}}}})"));
        // With revision 10, the next change that the city accepts is revision 11.
        user.Alliance().City().UpdateCity(FromNames<Location>(
            R"({"Id":9,"GameData":{"Revision":10,"AllianceCityData":{"Level":3,"HighestLevel":3}}})"));
        user.Locations().CachedLocations =
            FromNames<List<Ref<Location>>>(R"([{"Id":11,"GameData":{"Revision":5,"TowerData":{"Level":1}}}])");
    }

    // Stamps each notification with the server's time less the age, so by default it has only just
    // been sent.
    static void Process(const char* notices, TimeSpan age = TimeSpan()) {
        const auto read = FromNames<List<Ref<ServerNotification>>>(notices);
        for (const auto& notice : read) notice->NotificationTime = AppModel::ServerTime().UtcNow() - age;
        AppModel::ServerNotifications().ProcessNotifications(read);
    }
};

TEST_F(AllianceNoticesTest, TheCityGoesOnNoticeByNotice) {
    const auto level = [] { return AppModel::ReadUser().Alliance().City().Level(); };
    const auto revision = [] { return AppModel::EditUser().Alliance().City().Revision(); };
    // Revision 11 would be the right one after 10, but the notification is 16 seconds old and is
    // ignored because of its age.
    Process(R"([{"Revision":11,"AllianceNotifications":[{"Type":5,"Data":{"Level":4}}]}])", TimeSpan::FromSeconds(16));
    EXPECT_EQ(level(), 3);
    // The notifications arrive in the wrong order. They have to be applied by revision, 10 to 11
    // to 12. Taken as they come, 12 would look like a gap after 10.
    Process(
        R"([{"Revision":12,"AllianceNotifications":[{"Type":3,"Data":{"CityId":1,"TechId":1,"Level":2}}]},
            {"Revision":11,"AllianceNotifications":[{"Type":5,"Data":{"Level":4}}]}])");
    EXPECT_EQ(level(), 4);
    EXPECT_EQ(revision(), 12);
    EXPECT_TRUE(AppModel::ReadUser().Alliance().City().Technology().HasActiveTechnology(1, 2));
    // The downgrade from the setup is gone, so the 1 expected further down can only come from the
    // later notification.
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().EnemyDowngrades().Count(), 0);

    // Both notifications have the revision of the city. The first one is ignored, because it would have to be newer.
    Process(
        R"([{"Revision":12,
             "AllianceNotifications":[
                 {"Type":9,"Data":{"Level":1,"DowngradeTime":1,"AllianceResources":{"Cash":1}}},
                 {"Type":101,"Data":{"EnemyCityId":8,"Level":2}}]}])");
    EXPECT_EQ(level(), 4);
    // Type 101 is accepted at an equal revision, 12 against 12, and counts one downgrade under the
    // level it names, 2.
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().EnemyDowngrades()[2], 1);

    // Revision 13 is missing, so the client must load the city.
    Process(R"([{"Revision":14,"AllianceNotifications":[{"Type":5,"Data":{"Level":5}}]}])");
    EXPECT_EQ(level(), 4);
    EXPECT_EQ(revision(), 12);
}

TEST_F(AllianceNoticesTest, ATowersNoticeLeavesTheCityAlone) {
    // The city has revision 10, so a notification with revision 11 would fit it exactly. Its
    // LocationId must keep it away from the city. The tower goes from 5 to 11 in one step, so a
    // gap doesn't stop it as it stops the city. Location 12 isn't cached, and its notification
    // must do no harm.
    Process(
        R"([{"LocationId":11,"Revision":11,
             "AllianceNotifications":[
                 {"Type":300,"Data":{"Level":2,"StartTime":1000,"FinishTime":2000}},
                 {"Type":311,"Data":{"TechId":1,"Level":3}}]},
            {"LocationId":12,"Revision":11,"AllianceNotifications":[{"Type":301,"Data":{"Level":9}}]}])");
    auto user = AppModel::EditUser();
    EXPECT_EQ(user.Alliance().City().Revision(), 10);
    // This reference is used again after the next Process, which therefore has to change the same
    // tower object in place.
    auto& tower = *user.Locations().CachedLocations[0]->GameData->TowerData;
    EXPECT_EQ(tower.Level, 2);
    EXPECT_TRUE(tower.UpgradeFinishTime);
    EXPECT_EQ(tower.GetFortification(TowerFortificationTypeId::Artillery)->Level, 3);

    // The data is empty, so the level stays at 2, yet the upgrade counts as over and its finish
    // time is cleared.
    Process(R"([{"LocationId":11,"Revision":12,"AllianceNotifications":[{"Type":301,"Data":{}}]}])");
    EXPECT_EQ(tower.Level, 2);
    EXPECT_FALSE(tower.UpgradeFinishTime);
}

// Needs a game server that answers, because the notification names a location without describing
// it.
class LocationNoticesTest : public GameServerFixture {
};

TEST_F(LocationNoticesTest, ALocationIsFetchedWhenTheServerSaysSo) {
    SignIn();
    {
        // The block closes this edit before the notifications are processed and the answer is
        // awaited.
        auto user = AppModel::EditUser();
        auto& world = user.RawGameData()->WorldData;
        if (!world) world = New<UserWorldData>();
        if (!world->Units) world->Units = List<Ref<Unit>>::New();
        // A unit of the player that stays at location 2001 is the reason to keep that location in
        // the cache. Once the units are cleared at the end, UpdateOnFullUserRefresh drops it.
        const auto unit = FromNames<Unit>(R"({"TroopsPayload":{"Order":3}})");
        unit->OwnerUserId = AppModel::UserId();
        unit->SetTargetLocationId(2001);
        unit->StayInSector();
        world->Units.Add(unit);
    }
    auto notice = New<ServerNotification>();
    notice->Type = UserNotificationType::RefreshLocation;
    notice->LocationId = 2001;
    notice->NotificationTime = AppModel::ServerTime().UtcNow();
    // The same notification is passed twice, and the location must still be cached only once.
    AppModel::ServerNotifications().ProcessNotifications({notice, notice});
    Await([] { return AppModel::ReadUser().Locations().CachedLocations.Count() > 0; });
    {
        auto user = AppModel::EditUser();
        ASSERT_EQ(user.Locations().CachedLocations.Count(), 1);
        EXPECT_EQ(user.Locations().CachedLocations[0]->GameData->Name, "Old Shaft");
        // The player has no more troops there.
        user.RawGameData()->WorldData->Units.Clear();
        user.Locations().UpdateOnFullUserRefresh();
        EXPECT_EQ(user.Locations().CachedLocations.Count(), 0);
    }
}

}
}
