/*
 * Checks two rules for generals without a server. The first maps a target, a type of general and
 * an order to the way the general is used, and throws for combinations that make no sense. The
 * second adds experience, which can raise a general through several levels at once and pay a
 * reward at the last one.
 */
#include "base/Exception.h"
#include "model/army/TroopsOrderId.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

TEST(GeneralsTest, AreUsedAccordingToTheirTypes) {
    using enum GeneralTypeId;
    constexpr auto Place = MapObjectTypeId::UserOrLocation;
    const struct {
        MapObjectTypeId Target;
        GeneralTypeId TypeId;
        TroopsOrderId Order;
        GeneralUsageType Usage;
    } cases[] = {
        {Place, RobberyGeneral, TroopsOrderId::Robbery, GeneralUsageType::SectorAttack},
        {Place, DynamicMineDefenceGeneral1, TroopsOrderId::Attack, GeneralUsageType::DynamicMineDefence},
        {Place, SpyAttackDefenceGeneral1, TroopsOrderId::Reinforcement, GeneralUsageType::IntelligenceDefence},
        {MapObjectTypeId::RaidLocation, RaidLocationAttack, TroopsOrderId::Attack,
         GeneralUsageType::RaidLocationAttack},
        {MapObjectTypeId::GeneralMonster, RobberyGeneral, TroopsOrderId::None, GeneralUsageType::Monster},
    };
    for (const auto& each : cases)
        EXPECT_EQ(GeneralsWrapper::GetUsageType(each.Target, each.TypeId, each.Order), each.Usage);
    // An attack general has no use in a reinforcement or on the way back, so the lookup throws
    // instead of returning a default.
    EXPECT_THROW(GeneralsWrapper::GetUsageType(Place, SectorAttackGeneral1, TroopsOrderId::Reinforcement),
                 ArgumentException);
    EXPECT_THROW(GeneralsWrapper::GetUsageType(Place, SectorAttackGeneral1, TroopsOrderId::Return), ArgumentException);
}

using GeneralsExperienceTest = PlayerFixture;

// A general starts each case at level 1 with 50 experience. Adding 200 makes 250; level 2 costs
// 100, so 150 are left. Adding 5000 stops at level 3, because level 4 needs an awakening: the
// surplus is lost and the 7 topazes are paid. An awakened general with 300 more has 350 - 100 -
// 200 = 50 left at level 3 and gets no reward, since that isn't its last level.
TEST_F(GeneralsExperienceTest, LeadsThroughTheLevelsToTheReward) {
    Configure(
        R"("SceneObjectTypes":[],
           "GeneralsData":{
               "GeneralTypeInfos":{"1001":{"SkillTypes":[]}},"GeneralsTypesGroups":{"1001":1},
               "RankInfos":{"1":{"MaxLevelReward":{"Topazes":7}}},
               "Power":{"1":{"1":{"1":{
                   "1":{"GeneralExperienceNeededForNextLevel":100},"2":{"GeneralExperienceNeededForNextLevel":200},
                   "3":{"GeneralExperienceNeededForNextLevel":400},
                   "4":{"GeneralExperienceNeededForNextLevel":800,"NeedsAwakening":1}}}}}})");
    // The reward in topazes has a switch of its own besides the one for generals.
    SetFeatures({"generals_enabled", "topazes_on_grl_lvlup"});
    SignIn(R"({"Account":{"Resources":{}}})");
    const struct {
        int32_t Awakening;
        double Experience;
        int32_t Level;
        double Left, Topazes;
    } cases[] = {{0, 49, 1, 99, 0}, {0, 50, 2, 0, 0}, {0, 200, 2, 150, 0}, {0, 5000, 3, 0, 7}, {1, 300, 3, 50, 0}};
    for (const auto& each : cases) {
        auto user = AppModel::EditUser();
        // Fresh resources for each case keep the topazes of an earlier one out of the comparison.
        user.RawGameData()->Account->Resources = New<Resources>();
        UserGeneralInfo general;
        general.TypeId = GeneralTypeId::SectorAttackGeneral1;
        general.Rarity = GeneralRarity::FirstRarity;
        general.Rank = GeneralRank::OneStar;
        general.AwakeningLevel = each.Awakening;
        general.Level = 1;
        general.Experience = 50;
        // The result is set only if a reward was paid, and not for each new level.
        EXPECT_EQ(!!user.Generals().AddExperience(general, each.Experience), each.Topazes > 0);
        EXPECT_EQ(general.Level, each.Level);
        EXPECT_EQ(general.Experience, each.Left);
        EXPECT_EQ(user.RawGameData()->Account->Resources->Topazes, each.Topazes);
    }
}

}
}
