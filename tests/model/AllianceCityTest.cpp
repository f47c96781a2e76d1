/*
 * Checks what a city gives to its alliance and how the player's view of it stays correct: bonuses
 * from technologies and tactics, the right to manage the city, its name, its place on the map and
 * the progress of missions. Start builds the configuration, the player, the alliance and the city
 * in this order, and the tests vary it with JSON fragments for the player and the alliance. The
 * expected numbers follow from the level tables in that configuration, so a change there affects
 * several tests.
 */
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/player/ResourceWrapper.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class AllianceCityTest : public PlayerFixture {
protected:
    /// Starts a game as the leader of alliance 7. The alliance's city has level 2, and both technologies have level 3.
    static void Start(const std::string& user = "", const std::string& alliance = "") {
        // The values of the levels differ so that a wrong choice shows in the result. The first
        // technology gives 1, 5 or 50 percent of attack to group 2, to which the only troop type
        // belongs. The second one strengthens group 9, which has no troops here.
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,
                    "TroopsInfo":{
                        "GroupId":2,"KindId":0,"LevelInfos":[{"BattleParameters":{"Attack":100},"Speed":10}]}}],
               "AllianceData":{"PermissionByRank":{"20":32},"TacticsData":{
                   "AllianceBuffsTotal":2,"AllianceDebuffsTotal":1,
                   "AllianceEffectTypes":[
                       {"Id":1,"ApplyingType":0,"BonusType":2,"Value":10},
                       {"Id":2,"ApplyingType":1,"BonusType":2,"Value":4},
                       {"Id":3,"ApplyingType":0,"BonusType":1,"Value":50}]}},
               "AllianceCityData":{
                   "RenamePrice":{"GoldMoney":20},
                   "TechnologyTypes":[
                       {"Id":1,
                        "LevelInfos":[
                            {"TroopsAttackBonusPercent":1,"AffectedTroopsGroupIds":[2]},
                            {"TroopsAttackBonusPercent":5,"AffectedTroopsGroupIds":[2],
                             "TroopsMovementSpeedBonusPercent":-3},
                            {"TroopsAttackBonusPercent":50,"AffectedTroopsGroupIds":[2]}]},
                       {"Id":2,
                        "LevelInfos":[
                            {"TroopsAttackBonusPercent":7,"AffectedTroopsGroupIds":[9]},
                            {"TroopsAttackBonusPercent":7,"AffectedTroopsGroupIds":[9],
                             "TroopsMovementSpeedBonusPercent":4},
                            {}]}]})");
        SetFeatures({"alliance_city_enabled"});
        // Both fragments are inserted after an existing field, so they must begin with a comma if
        // they aren't empty. The temporary string lives only until SignIn returns.
        SignIn(
            (R"({"NormalizationTime":1000,"Account":{"Resources":{"GoldMoney":50}},
                "AllianceData":{"AllianceId":7,"RankId":10)" +
             user + "}}")
                .c_str());
        AppModel::ServerTime().SetUtcNow(DateTime().AddDays(730'000));
        auto edit = AppModel::EditUser();
        edit.Alliance().Initialize(FromNames<Alliance>(
            String(R"({"Id":7,"GameData":{"AllianceCityData":{"AllianceCityId":9})" + alliance + "}}")));
        // The technologies are one level above the city on purpose, so that the limit set by the
        // city's level can be seen.
        edit.Alliance().City().UpdateCity(FromNames<Location>(
            R"({"Id":9,
                "GameData":{
                    "Name":"Old",
                    "AllianceCityData":{
                        "Level":2,
                        "TechnologyData":{"Technologies":[
                            {"TypeId":1,"ConstructionObjInfo":{"Level":3}},
                            {"TypeId":2,"ConstructionObjInfo":{"Level":3}}]}}}})"));
    }
};

// The city's level 2 caps both technologies, so the second entry of each table counts. The attack
// bonus is 5, not 50 from level 3, and the 7 for group 9 is left out. Of the speed values -3 and
// 4, the result is the higher one, not their sum of 1.
TEST_F(AllianceCityTest, ItsTechnologiesCountUpToItsLevel) {
    Start();
    {
        const auto user = AppModel::ReadUser();
        const auto type = StaticData::GetObjectType(1);
        EXPECT_EQ(user.Alliance().City().Technology().GetAttackBonuses(*type), 5);
        EXPECT_EQ(user.Alliance().City().Technology().GetSpeedBonusPercent(), 4);
        // No tactics are active here, so the troops get just the bonus of the city.
        EXPECT_EQ(user.Troops().GetAttackPowerBonus(*type), 5);
    }
    // Unlike the fixture for purchases, Start doesn't reset the model, so a second game in one
    // test needs this call. The block above has already ended the access to the old game.
    AppModel::Reset();
    // During the trial, the player gets nothing from the city's technologies.
    Start(R"(,"TrialFinishExpectedDate":99999999999999)");
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().Technology().GetAttackBonuses(*StaticData::GetObjectType(1)), 0);
}

/// If the alliance has set permissions only for single members, the ranks keep those of the configuration.
TEST_F(AllianceCityTest, CanBeManagedByTheRanksOfTheConfiguration) {
    Start("", R"(,"PermissionData":{"PermissionsByUserId":{"5":1}})");
    auto user = AppModel::EditUser();
    // Each call sets the player's rank in the model before it asks, so the result doesn't depend
    // on the rank of the call before.
    const auto canManage = [&](AllianceMemberRankId rank) {
        user.Alliance().SetUserRankId(rank);
        return user.Alliance().City().HasCityPermissions();
    };
    EXPECT_TRUE(canManage(AllianceMemberRankId::Leader));
    // The deputy has rank 20, the only one in the configuration's table. The leader needs no entry
    // there, while the invited player has neither an entry nor a special role.
    EXPECT_TRUE(canManage(AllianceMemberRankId::Deputy));
    EXPECT_FALSE(canManage(AllianceMemberRankId::Invited));
}

TEST_F(AllianceCityTest, IsRenamedForGold) {
    Start();
    const auto rename = [](const char* name) {
        // If the command is refused, Try returns the message in place of the described state.
        return New<ActionSteps<RenameCityCmd>>(name)->Try([] {
            const auto user = AppModel::ReadUser();
            return user.Alliance().City().Name() + " " + user.Resources().Raw()->ToGoldMoneyString();
        });
    };
    // The price of 20 is taken from the 50 gold of the sign-in.
    EXPECT_EQ(rename("New"), "New 30");
    // An empty name is refused with the same message as one that is too long.
    EXPECT_EQ(rename(""), "Too long alliance city name");
}

/// The map must be corrected even if the client missed the notification about the move.
TEST_F(AllianceCityTest, IsShownOnTheMapWhereItHasMoved) {
    Start();
    // The outdated note must exist before the city is updated, because the test is about
    // correcting it. The update differs from it in both position and level.
    AppModel::LocationNotes().Update(
        FromNames<LocationNote>(R"({"Id":9,"MapPos":{"X":1,"Y":1},"CityInfo":{"Level":2}})"));
    AppModel::EditUser().Alliance().City().UpdateCity(FromNames<Location>(
        R"({"Id":9,"GameData":{"MapPos":{"X":5,"Y":6},"Name":"Old","AllianceCityData":{"Level":3}}})"));
    EXPECT_EQ(MapPosStruct(AppModel::LocationNotes()[9]->MapPos), MapPosStruct(5, 6));
    EXPECT_EQ(AppModel::LocationNotes()[9]->Level(), 3);
}

TEST_F(AllianceCityTest, MissionsHaveWhatThePlayerJustDid) {
    Start(R"(,"TroopsTrainedPowerPoints":100)",
          R"(,"AchievementData":{},
             "MissionData":{
                 "CurrentMissionId":3,
                 "Missions":[
                     {"Id":1,"MissionState":9,"StatsType":1,"Value":10,"ValueByUser":{"5":4}},
                     {"Id":2,"MissionState":5,"StatsType":1,"Value":10,"ValueByUser":{"5":4}}]})");
    const auto user = AppModel::ReadUser();
    const auto& missions = user.Alliance().Missions();
    // This mission isn't the current one, so the stored 4 points stay as they are, although the
    // player has trained troops.
    EXPECT_EQ(missions.GetUserProgress(*missions.GetAllianceMission(1), 5), 4);
    const auto current = missions.GetCurrentMission();
    // The 100 power points of trained troops are turned into mission points that aren't in the
    // stored value yet. The test takes the surplus over the stored 10 instead of fixing the rate,
    // and then expects exactly this surplus for user 5.
    const double notCounted = missions.GetAllProgress(*current) - 10;
    EXPECT_GT(notCounted, 0);
    EXPECT_EQ(missions.GetUserProgress(*current, 5), 4 + notCounted);
    // A user without an entry gets 0, and the surplus isn't credited to him.
    EXPECT_EQ(missions.GetUserProgress(*current, 6), 0);
}

TEST_F(AllianceCityTest, TacticsStrengthenAndWeakenTroops) {
    // An end of 1 lies before the NormalizationTime of 1000 from Start, the other end far after
    // it.
    const auto effect = [](int32_t typeId, bool isOver = false) {
        return R"({"TypeId":)" + std::to_string(typeId) + R"(,"FromTime":0,"ToTime":)" +
               (isOver ? "1" : "99999999999999") + "}";
    };
    Start("", R"(,"TacticsData":{"PrototypeIds":[4],"ActiveEffects":[)" + effect(1) + "," + effect(2) + "," +
                  effect(3) + "," + effect(1, true) + "]}");
    const auto user = AppModel::ReadUser();
    // The first effect adds 10 and the second, with the other ApplyingType, takes 4 away. The
    // expired copy of the first would make it 16. The 50 of the third has another BonusType and
    // appears only in the query below.
    EXPECT_EQ(user.Alliance().Tactics().GetAttackBonus(*StaticData::GetObjectType(1)), 6);
    EXPECT_EQ(user.Alliance().Tactics().GetActiveBonusesValueByType(AllianceEffectBonusType::AirAttack), 50);
}

}
}
