#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class AllianceCityTest : public PlayerFixture {
protected:
    /// A leader of alliance 7, whose city is at level 2 and has both technologies at level 3.
    static void Start(const std::string& user = "", const std::string& alliance = "") {
        Configure(R"("sot":[{"i":1,"ti":{"g":2,"k":0,"lc":[{"b":{"a":100},"s":10,"ap":3}]}}],
            "yd":{"ae":{"b":2,"d":1,"t":[{"i":1,"a":0,"t":2,"v":10},{"i":2,"a":1,"t":2,"v":4},{"i":3,"a":0,"t":1,"v":50}]}},
            "acd":{"p":{"g":20},"t":[
            {"i":1,"c":[{"a":1,"g":[2]},{"a":5,"g":[2],"m":-3},{"a":50,"g":[2]}]},
            {"i":2,"c":[{"a":7,"g":[9]},{"a":7,"g":[9],"m":4},{}]}]})");
        SetFeatures({"alliance_city_enabled"});
        SignIn((R"({"t":1000,"a":{"r":{"g":50}},"aa":{"i":7,"r":10)" + user + "}}").c_str());
        AppModel::ServerTime().SetUtcNow(DateTime().AddDays(730'000));
        auto edit = AppModel::EditUser();
        edit.Alliance().Initialize(JsonMain::FromJsonStr<Alliance>(
            String(R"({"i":7,"d":{"i":{"i":9})" + alliance + "}}")));
        edit.Alliance().City().UpdateCity(JsonMain::FromJsonStr<Location>(
            R"({"i":9,"g":{"n":"Old","cd":{"l":2,"td":{"t":[{"i":1,"c":{"l":3}},{"i":2,"c":{"l":3}}]}}}})"));
    }
};

TEST_F(AllianceCityTest, ItsTechnologiesCountUpToItsLevel) {
    Start();
    {
        const auto user = AppModel::ReadUser();
        const auto type = StaticData::GetObjectType(1);
        EXPECT_EQ(user.Alliance().City().Technology().GetAttackBonuses(*type), 5);
        EXPECT_EQ(user.Alliance().City().Technology().GetSpeedBonusPercent(), 4);
        EXPECT_EQ(user.Troops().GetAttackPowerBonus(*type), 5);
    }
    AppModel::Reset();
    Start(R"(,"tf":99999999999999)");
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().Technology().GetAttackBonuses(*StaticData::GetObjectType(1)), 0);
}

TEST_F(AllianceCityTest, IsRenamedForGold) {
    Start();
    const auto rename = [](const char* name) {
        return New<ActionSteps<RenameCityCmd>>(name)->Try([] {
            const auto user = AppModel::ReadUser();
            return user.Alliance().City().Name() + " " + user.Resources().Raw()->ToGoldMoneyString();
        });
    };
    EXPECT_EQ(rename("New"), "New 30");
    EXPECT_EQ(rename(""), "Too long alliance city name");
}

/// Also when its members have missed being told.
TEST_F(AllianceCityTest, IsShownOnTheMapWhereItHasMoved) {
    Start();
    AppModel::LocationNotes().Update(JsonMain::FromJsonStr<LocationNote>(R"({"i":9,"m":{"x":1,"y":1},"l":{"l":2}})"));
    AppModel::EditUser().Alliance().City().UpdateCity(
        JsonMain::FromJsonStr<Location>(R"({"i":9,"g":{"m":{"x":5,"y":6},"n":"Old","cd":{"l":3}}})"));
    EXPECT_EQ(MapPosStruct(AppModel::LocationNotes()[9]->MapPos), MapPosStruct(5, 6));
    EXPECT_EQ(AppModel::LocationNotes()[9]->Level(), 3);
}

TEST_F(AllianceCityTest, MissionsHaveWhatThePlayerJustDid) {
    Start(R"(,"at":100)", R"(,"h":{"ti":{"5":40}},"k":{"c":3,"m":[
        {"i":1,"a":9,"s":1,"v":10,"u":{"5":4}},{"i":2,"a":5,"s":1,"v":10,"u":{"5":4}}]})");
    const auto user = AppModel::ReadUser();
    const auto& missions = user.Alliance().Missions();
    EXPECT_EQ(missions.GetUserProgress(*missions.GetAllianceMission(1), 5), 4);
    const auto current = missions.GetCurrentMission();
    const double notCounted = missions.GetAllProgress(*current) - 10;
    EXPECT_GT(notCounted, 0);
    EXPECT_EQ(missions.GetUserProgress(*current, 5), 4 + notCounted);
    EXPECT_EQ(missions.GetUserProgress(*current, 6), 0);
}

TEST_F(AllianceCityTest, TacticsStrengthenAndWeakenTroops) {
    const auto effect = [](int32_t typeId, bool isOver = false) {
        return R"({"e":)" + std::to_string(typeId) + R"(,"f":0,"d":)" + (isOver ? "1" : "99999999999999") + "}";
    };
    Start("", R"(,"td":{"p":[4],"e":[)" + effect(1) + "," + effect(2) + "," + effect(3) + "," + effect(1, true) + "]}");
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(user.Alliance().Tactics().GetAttackBonus(*StaticData::GetObjectType(1)), 6);
    EXPECT_EQ(user.Alliance().Tactics().GetActiveBonusesValueByType(AllianceEffectBonusType::AirAttack), 50);
}

}
}
