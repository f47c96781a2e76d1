/*
 * Checks the wisdom skills of a player: the level that follows from points, the troop bonuses of
 * active skills, and the rules for activating and buying skills. The fixture configures four
 * levels and signs in a player with gold for one skill at full price. Activate and Buy run a
 * command and return either the state as text or the message of the error. The expected texts show
 * that a successful command is undone again, so consecutive calls start from the same state.
 */
#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/heroes/WisdomCommands.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The skills 11 and 12 belong to level 1, the skill 21 to level 2, and so on. The levels 2, 3 and 4 need 100, 250 and
/// 900 points.
class WisdomTest : public PlayerFixture {
protected:
    WisdomTest() {
        Configure(
            R"("UserLevelData":{"PointsForLevel":[0]},"SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0}},{"Id":2}],
               "WisdomSkillsData":{"WisdomSkillTree":{
                   "1":{
                       "Skills":[
                           {"Id":11,
                            "ProvidedBonuses":[
                                {"Type":11,"Percents":5},{"Type":3,"Percents":3},{"Type":1,"Percents":5},
                                {"Type":1,"Percents":5}]},
                           {"Id":12,"ProvidedBonuses":[{"Type":28,"Percents":2}]}],
                       "Price":{"GoldMoney":1000}},
                   "2":{
                       "WisdomPointsToAchieve":100,
                       "Skills":[{"Id":21,"ProvidedBonuses":[{"Type":11,"Percents":7},{"Type":11,"Percents":1}]}],
                       "Price":{"GoldMoney":1000}},
                   "3":{"WisdomPointsToAchieve":250,"Skills":[{"Id":31}],"Price":{"GoldMoney":1000}},
                   "4":{"WisdomPointsToAchieve":900,"Skills":[{"Id":41}],"Price":{"GoldMoney":1000}}}})");
        SetFeatures({"wisdom_skills", "ws_discount:25"});
        SignIn(
            R"({"NormalizationTime":1000000,"Account":{"Resources":{"GoldMoney":1000}},"ConstructionData":{},
                "TroopsData":{"Troops":{}},"Sector":{"SectorScene":{}}})");
    }
    // Replaces the wisdom data as a whole, so a text without CurrentWisdomLevel puts the player
    // back on level 1 and drops earlier skills.
    static void Have(const char* wisdom) {
        AppModel::EditUser().RawGameData()->WisdomSkillsData =
            FromNames<UserWisdomSkillsData>(wisdom);
    }

    static String State() {
        const auto user = AppModel::ReadUser();
        const auto skills =
            user.Wisdom().ActiveSkills().Select([](const auto& skill) { return Format(" {0}", skill->Id); });
        return Format("Level {0}:{1}, {2} gold", user.Wisdom().Level(), String::Join("", skills),
                      user.Resources().Raw()->GoldMoney);
    }
    static String Activate(int32_t id) { return New<ActionSteps<ActivateWisdomSkillCmd>>(id)->Try(&State); }
    static String Buy(int32_t id) { return New<ActionSteps<BuyWisdomSkillCmd>>(id)->Try(&State); }
};

TEST_F(WisdomTest, LevelsFollowThePoints) {
    auto user = AppModel::EditUser();
    auto& wisdom = user.Wisdom();
    const auto state = [&] { return Format("{0} at {1}", wisdom.Level(), wisdom.Points()); };
    // AddPoints returns an action that takes the points back. 240 points reach level 2, and 260
    // pass the 250 for level 3. The actions run in reverse order, and the level falls with the
    // points.
    const auto first = wisdom.AddPoints(240);
    const auto second = wisdom.AddPoints(20);
    EXPECT_EQ(state(), "3 at 260");
    second(user);
    EXPECT_EQ(state(), "2 at 240");
    first(user);
    EXPECT_EQ(state(), "1 at 0");

    // The player keeps a level that was bought.
    wisdom.Edit().CurrentWisdomLevel = 3;
    wisdom.AddPoints(25)(user);
    EXPECT_EQ(state(), "3 at 0");
    wisdom.AddPoints(5000);
    EXPECT_EQ(state(), "4 at 5000");
}

TEST_F(WisdomTest, ActiveSkillsHelpTroops) {
    Have(R"({"ActiveWisdomSkills":[{"Id":11},{"Id":12},{"Id":21}]})");
    const auto user = AppModel::ReadUser();
    const auto& soldier = *StaticData::GetObjectType(1);
    // Skill 11 gives 5 + 3 and skill 21 gives 7 + 1. The 2 percent of skill 12 are added only in
    // the next check, where both flags are set. The entries of Type 1 count in neither.
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, false, false), 5 + 3 + 7 + 1);
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, true, true), 5 + 3 + 7 + 1 + 2);
    EXPECT_EQ(user.Wisdom().GetTroopsDefenceBonus(soldier, true, true), 0);
    EXPECT_THROW(user.Wisdom().GetTroopsAttackBonus(*StaticData::GetObjectType(2), false, false), ArgumentException);
    // A single entry gives this 5. The totals per type would be 13, 10, 3 or 2.
    EXPECT_EQ(user.Wisdom().GetBonus(WisdomSkillBonusType::ConstructionAcceleration), 5);
    SetFeatures(List<String>::New());
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, false, false), 0);
}

TEST_F(WisdomTest, OneSkillOfEachReachedLevelIsFree) {
    Have(R"({"CurrentWisdomLevel":3,"ActiveWisdomSkills":[{"Id":11}]})");
    // Skill 12 replaces 11, because a level has one free skill. The next call finds 11 active
    // again and adds 21 from level 2. Skill 31 is refused since no skill of level 2 is active.
    EXPECT_EQ(Activate(12), "Level 3: 12, 1000 gold");
    EXPECT_EQ(Activate(21), "Level 3: 11 21, 1000 gold");
    EXPECT_EQ(Activate(11), "Skill is already activated");
    EXPECT_EQ(Activate(31), "Must select any previous wisdom level skill");
    EXPECT_EQ(Activate(41), "Wisdom level is less than required for requested skill");
    EXPECT_EQ(Activate(99), "Requested skill not found");
}

TEST_F(WisdomTest, SkillsOfLaterLevelsAreBought) {
    Have(R"({"CurrentWisdomLevel":3,"ActiveWisdomSkills":[{"Id":11},{"Id":31}]})");
    // The discount of 25 percent makes the price 750, which leaves 250 gold. Level 3 has an active
    // skill, so it does not matter that level 2 has none.
    EXPECT_EQ(Buy(41), "Level 4: 11 31 41, 250 gold");
    EXPECT_EQ(Buy(21), "Skill is already available");
    EXPECT_EQ(Buy(12), "Skill is already available");
    Have(R"({"ActiveWisdomSkills":[{"Id":11}]})");
    EXPECT_EQ(Buy(21), "Second wisdom level cant be bought");
    EXPECT_EQ(Buy(31), "Must select any previous wisdom level skill");
    SetFeatures({"wisdom_skills", "ws_sell2abl_enabled"});
    // Without the discount feature the skill costs the full 1000 gold. It joins 11 in level 1
    // instead of replacing it.
    EXPECT_EQ(Buy(12), "Level 1: 11 12, 0 gold");
    EXPECT_EQ(Buy(11), "Skill is already activated");
}

}
}
