#include "base/Exception.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ClanWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserClanData.h"
#include "model/player/UserStatsData.h"
#include "model/quests/StatsTypeId.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

using StatsTest = PlayerFixture;

TEST_F(StatsTest, FinishedObjectsCountByTheirKind) {
    Configure(R"("sot":[{"i":102,"bi":{"g":3}},{"i":200,"bi":{"g":0}},{"i":202,"bi":{"g":2,"k":0}},
        {"i":203,"bi":{"g":4,"k":9}},{"i":122,"bi":{"g":2}},{"i":300,"ci":{}}])");
    const struct {
        const char* Object;
        int32_t UserStatsData::*Counter;
    } cases[] = {
        {R"({"t":200,"bi":{},"c":{"l":1}})", &UserStatsData::FunctionalBuildingsFinished},
        {R"({"t":200,"bi":{},"c":{"l":2}})", &UserStatsData::FunctionalBuildingsUpgraded},
        // Every player begins with the first level of a mine.
        {R"({"t":102,"bi":{},"c":{"l":2}})", &UserStatsData::FunctionalBuildingsFinished},
        {R"({"t":102,"bi":{},"c":{"l":3}})", &UserStatsData::FunctionalBuildingsUpgraded},
        {R"({"t":202,"bi":{},"c":{"l":1,"s":1,"f":9}})", &UserStatsData::DefensiveBuildingsFinished},
        {R"({"t":122,"bi":{},"c":{"l":2}})", &UserStatsData::DefensiveBuildingsFinished},
        {R"({"t":203,"bi":{},"c":{"l":1}})", &UserStatsData::DecorBuildingsFinished},
        {R"({"t":300,"tci":{},"c":{"l":1}})", &UserStatsData::TechnologiesLearned},
        {R"({"t":300,"tci":{},"c":{"l":2}})", &UserStatsData::TechnologiesUpgraded},
    };
    SignIn(R"({"pd":{}})");
    auto user = AppModel::EditUser();
    auto& data = *user.RawGameData()->StatsData;
    for (const auto& each : cases) {
        const int32_t before = data.*each.Counter;
        user.Stats().ObjectFinished(*JsonMain::FromJsonStr<SceneObject>(each.Object));
        EXPECT_EQ(data.*each.Counter, before + 1) << each.Object;
    }
    for (const char* object : {R"({"t":200,"bi":{},"c":{"l":0}})", R"({"t":200,"bi":{},"c":{"l":1,"s":1,"f":9}})"})
        EXPECT_THROW(user.Stats().ObjectFinished(*JsonMain::FromJsonStr<SceneObject>(object)),
                     InvalidOperationException);
}

TEST_F(StatsTest, TroopsCountByKindAndGroup) {
    Configure(R"("sot":[{"i":1,"ti":{"g":1,"k":0}},{"i":2,"ti":{"g":20,"k":0}},{"i":3,"ti":{"g":8,"k":1}}])");
    SignIn(R"({"pd":{"r":{"m":10,"u":5,"t":2}}})");
    auto user = AppModel::EditUser();
    auto& stats = user.Stats();
    for (const int32_t typeId : {1, 2, 3}) stats.TroopsBuilt(*StaticData::GetObjectType(typeId), 50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::AttackingTroopsTraining), 50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::InfantryTroopsTraining), 50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::DefensiveTroopsTraining), 50);
    stats.TroopsBuilt(*StaticData::GetObjectType(1), -50);
    EXPECT_EQ(stats.GetValue(StatsTypeId::InfantryTroopsTraining), 0);

    EXPECT_EQ(stats.GetValue(StatsTypeId::ResourcesMining), 17);
    stats.MinedResources(*New<Resources>(0, 3, -4, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(stats.GetValue(StatsTypeId::ResourcesMining), 20);
    EXPECT_THROW(stats.GetValue(static_cast<StatsTypeId>(33)), ArgumentOutOfRangeException);
}

TEST_F(StatsTest, WhatWasNeverMinedCountsAsNone) {
    SignIn(R"({"pd":{}})");
    auto user = AppModel::EditUser();
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::MoneyTreasureBoxes), 0);
    user.Stats().MinedResources(*New<Resources>(0, 3, 4, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::ResourcesMining), 7);
}

TEST_F(StatsTest, WhatOnlyTheServerCountsGoesOnWithItsAnswers) {
    SignIn(R"({"pd":{"j":1,"si":2,"pi":3}})");
    auto user = AppModel::EditUser();
    auto& data = *user.RawGameData()->StatsData;
    data.Update(user, JsonMain::FromJsonStr<UserStatsData>(R"({"j":5,"si":6})"));
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::SuccessfulAttack), 5);
    EXPECT_EQ(data.InvitationSent, 6);
    EXPECT_EQ(user.Stats().PowderedInventoryItems(), 3);
}

TEST_F(StatsTest, AGiftKeepsItsBonusForThreeHours) {
    SignIn(R"({"t":1800000000000,"pd":{"fg":{"t":4,"g":[{}]}}})");
    const auto user = AppModel::ReadUser();
    const auto& stats = user.Stats();
    EXPECT_EQ(stats.GetAvailableGiftsQuantity(), 6);
    EXPECT_TRUE(stats.IsBonusGiftRequest("2027-01-15T05:00:00+0000"));
    EXPECT_FALSE(stats.IsBonusGiftRequest("2027-01-15T04:59:59+0000"));
    EXPECT_TRUE(stats.IsBonusGiftRequest("2027-01-15T07:30:00+0200"));
    EXPECT_FALSE(stats.IsBonusGiftRequest("soon"));
    const auto left = StatsWrapperReadOnly::RecalculateExpiredGift(Resources(9, 101, 50, 7, 0, 0, 0, 0, 0));
    EXPECT_TRUE(left->Equals(Resources(0, 50, 25, 4, 0, 0, 0, 0, 0)));
}

TEST_F(StatsTest, AlliesAreCountedWithoutThoseWhoAreOnlyInvited) {
    SignIn(R"({"pd":{},"ld":{"m":[{"u":1,"s":0},{"u":2,"s":1}]}})");
    auto user = AppModel::EditUser();
    Watch("achievements", user.Stats().OnAchievementsChanged);
    user.Stats().UpdateClanMembers();
    user.Stats().UpdateClanMembers();
    EXPECT_EQ(user.Stats().GetValue(StatsTypeId::ClanMembers), 1);
    const auto ally = New<ClanMember>();
    ally->UserId = 2;
    user.Clan().AddMember(ally);
    EXPECT_THAT(user.Clan().GetAlliesIds(), ElementsAre(1, 2));
    EXPECT_FALSE(user.Clan().RemoveInvitation(3));
    EXPECT_EQ(user.Clan().RemoveMember(2), ally);
    EXPECT_THAT(Raised(), ElementsAre("achievements"));
}

}
}
