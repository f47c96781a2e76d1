/*
 * Feeds finished objects, trained troops, mined resources and server answers into the player's
 * statistics and reads the counters back. Each test signs in with a small JSON state and then
 * works through the user object, whose wrappers write to the same StatsData that the tests inspect
 * directly. Configure comes before SignIn where a test needs object types, because the counters
 * are chosen by the type's group and kind.
 */
#include "base/Exception.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ClanWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserClanData.h"
#include "model/player/UserStatsData.h"
#include "model/quests/StatsTypeId.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

using StatsTest = PlayerFixture;

// The object's group and type choose the counter, and its level decides between finished and
// upgraded. Types 102 and 122 count as finished at level 2, where type 200 already counts as
// upgraded.
TEST_F(StatsTest, FinishedObjectsCountByTheirKind) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":102,"BuildingInfo":{"GroupId":3}},{"Id":200,"BuildingInfo":{"GroupId":0}},
               {"Id":202,"BuildingInfo":{"GroupId":2,"DefensiveKind":0}},
               {"Id":203,"BuildingInfo":{"GroupId":4,"DefensiveKind":9}},{"Id":122,"BuildingInfo":{"GroupId":2}},
               {"Id":300,"TechnologyInfo":{}}])");
    const struct {
        const char* Object;
        // A pointer to member lets each row name the counter that it expects to rise.
        int32_t UserStatsData::*Counter;
    } cases[] = {
        {R"({"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})",
         &UserStatsData::FunctionalBuildingsFinished},
        {R"({"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":2}})",
         &UserStatsData::FunctionalBuildingsUpgraded},
        // Every player begins with the first level of a mine.
        {R"({"TypeId":102,"BuildingInfo":{},"ConstructionInfo":{"Level":2}})",
         &UserStatsData::FunctionalBuildingsFinished},
        {R"({"TypeId":102,"BuildingInfo":{},"ConstructionInfo":{"Level":3}})",
         &UserStatsData::FunctionalBuildingsUpgraded},
        {R"({"TypeId":202,"BuildingInfo":{},
            "ConstructionInfo":{"Level":1,"ConstructionStartTime":1,"ConstructionFinishTime":9}})",
         &UserStatsData::DefensiveBuildingsFinished},
        {R"({"TypeId":122,"BuildingInfo":{},"ConstructionInfo":{"Level":2}})",
         &UserStatsData::DefensiveBuildingsFinished},
        {R"({"TypeId":203,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", &UserStatsData::DecorBuildingsFinished},
        {R"({"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}})", &UserStatsData::TechnologiesLearned},
        {R"({"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":2}})", &UserStatsData::TechnologiesUpgraded},
    };
    SignIn(R"({"StatsData":{}})");
    auto user = AppModel::EditUser();
    auto& data = *user.RawGameData()->StatsData;
    for (const auto& each : cases) {
        // Several rows raise the same counter, so the check is for a growth of one and not for a
        // fixed value.
        const int32_t before = data.*each.Counter;
        user.Stats().ObjectFinished(*FromNames<SceneObject>(each.Object));
        EXPECT_EQ(data.*each.Counter, before + 1) << each.Object;
    }
    // Level 0 is refused, and so is a type 200 object with a construction still running. The type
    // 202 object above is accepted with the same construction times.
    for (
        const char* object :
        {R"({"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":0}})",
         R"({"TypeId":200,"BuildingInfo":{},
             "ConstructionInfo":{"Level":1,"ConstructionStartTime":1,"ConstructionFinishTime":9}})"})
        EXPECT_THROW(user.Stats().ObjectFinished(*FromNames<SceneObject>(object)),
                     InvalidOperationException);
}

TEST_F(StatsTest, TroopsCountByKindAndGroup) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"GroupId":1,"KindId":0}},{"Id":2,"TroopsInfo":{"GroupId":20,"KindId":0}},
               {"Id":3,"TroopsInfo":{"GroupId":8,"KindId":1}}])");
    SignIn(R"({"StatsData":{"MinedResources":{"Money":10,"Uranium":5,"Titanite":2}}})");
    auto user = AppModel::EditUser();
    auto& stats = user.Stats();
    for (const int32_t typeId : {1, 2, 3}) stats.TroopsBuilt(*StaticData::GetObjectType(typeId), 50);
    // Types 1 and 2 share kind 0 but differ in group. No total reaches 100, so none of those
    // checked here takes in both.
    EXPECT_EQ(stats.GetValue(StatsTypeId::AttackingTroopsTraining), 50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::InfantryTroopsTraining), 50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::DefensiveTroopsTraining), 50);
    // A negative quantity takes troops back out of the total: 50 - 50 = 0.
    stats.TroopsBuilt(*StaticData::GetObjectType(1), -50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::InfantryTroopsTraining), 0);

    // The mining total is the sum over the kinds of resources: 10 + 5 + 2 = 17.
    EXPECT_EQ(stats.GetValue(StatsTypeId::ResourcesMining), 17);
    // Negative amounts are skipped for each resource separately. The 3 is added and the -4 is not,
    // which gives 20 and not 16.
    stats.MinedResources(*New<Resources>(0, 3, -4, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(stats.GetValue(StatsTypeId::ResourcesMining), 20);
    // A value without a counter throws instead of reading as 0.
    EXPECT_THROW(stats.GetValue(static_cast<StatsTypeId>(33)), ArgumentOutOfRangeException);
}

TEST_F(StatsTest, WhatWasNeverMinedCountsAsNone) {
    SignIn(R"({"StatsData":{}})");
    auto user = AppModel::EditUser();
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::MoneyTreasureBoxes), 0);
    // The state has no MinedResources, so the first mined amounts must also work without an
    // earlier total: 3 + 4 = 7.
    user.Stats().MinedResources(*New<Resources>(0, 3, 4, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::ResourcesMining), 7);
}

TEST_F(StatsTest, WhatOnlyTheServerCountsGoesOnWithItsAnswers) {
    SignIn(R"({"StatsData":{"SuccessfulAttackCount":1,"InvitationSent":2,"DismantledInventoryItems":3}})");
    auto user = AppModel::EditUser();
    auto& data = *user.RawGameData()->StatsData;
    // The answer replaces the counters for attacks and invitations. It says nothing of dismantled
    // items, and the player's own count of 3 must survive the update.
    data.Update(user, FromNames<UserStatsData>(R"({"SuccessfulAttackCount":5,"InvitationSent":6})"));
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::SuccessfulAttack), 5);
    EXPECT_EQ(data.InvitationSent, 6);
    EXPECT_EQ(user.Stats().DismantledInventoryItems(), 3);
}

TEST_F(StatsTest, AGiftKeepsItsBonusForThreeHours) {
    // The game time is 2027-01-15 08:00:00 UTC, so the bonus window reaches back to 05:00:00.
    SignIn(R"({"NormalizationTime":1800000000000,"StatsData":{"FreeGifts":{"AcceptedToday":4,"Gifts":[{}]}}})");
    const auto user = AppModel::ReadUser();
    const auto& stats = user.Stats();
    EXPECT_EQ(stats.GetAvailableGiftsQuantity(), 6);
    // The bound is inclusive: exactly three hours still earns the bonus, and one second more does
    // not.
    EXPECT_TRUE(stats.IsBonusGiftRequest("2027-01-15T05:00:00+0000"));
    EXPECT_FALSE(stats.IsBonusGiftRequest("2027-01-15T04:59:59+0000"));
    // The offset is taken into account, so this is 05:30 UTC and inside the window. Without it the
    // test would not tell a local time from a UTC one.
    EXPECT_TRUE(stats.IsBonusGiftRequest("2027-01-15T07:30:00+0200"));
    // A time that cannot be parsed gives no bonus and does not throw.
    EXPECT_FALSE(stats.IsBonusGiftRequest("soon"));
    // An expired gift loses its first amount and keeps half of the others. Halves round to the
    // even number: 101 gives 50.5 and then 50, while 7 gives 3.5 and then 4.
    const auto left = StatsWrapper::RecalculateExpiredGift(Resources(9, 101, 50, 7, 0, 0, 0, 0, 0));
    EXPECT_TRUE(left->Equals(Resources(0, 50, 25, 4, 0, 0, 0, 0, 0)));
}

TEST_F(StatsTest, AlliesAreCountedWithoutThoseWhoAreOnlyInvited) {
    SignIn(R"({"StatsData":{},"ClanData":{"Members":[{"UserId":1,"State":0},{"UserId":2,"State":1}]}})");
    auto user = AppModel::EditUser();
    Watch("achievements", user.Stats().OnAchievementsChanged);
    user.Stats().UpdateClanMembers();
    // The second call finds the same number of members and must not raise the event again, which
    // the single entry at the end of the test confirms.
    user.Stats().UpdateClanMembers();
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::ClanMembers), 1);
    const auto ally = New<ClanMember>();
    ally->UserId = 2;
    user.Clan().AddMember(ally);
    // User 2 was already listed as invited. Adding the member must not leave the id in the list
    // twice.
    EXPECT_THAT(user.Clan().GetAlliesIds(), ElementsAre(1, 2));
    EXPECT_FALSE(user.Clan().RemoveInvitation(3));
    // The very object that was added comes back, not the entry of the earlier invitation.
    EXPECT_EQ(user.Clan().RemoveMember(2), ally);
    EXPECT_THAT(Raised(), ElementsAre("achievements"));
}

}
}
