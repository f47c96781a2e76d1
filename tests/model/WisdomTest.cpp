#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/heroes/WisdomCommands.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The skills 11 and 12 are of the first level, 21 of the second and so on. Levels are reached at 0, 100, 250 and 900
/// points.
class WisdomTest : public PlayerFixture {
protected:
    WisdomTest() {
        Configure(R"("ld":{"p":[0]},"sot":[{"i":1,"ti":{"g":0}},{"i":2}],"ws":{"t":{
            "1":{"w":[{"i":11,"b":[{"t":11,"p":5},{"t":3,"p":3},{"t":1,"p":5},{"t":1,"p":5}]},{"i":12,"b":[{"t":28,"p":2}]}],"r":{"g":1000}},
            "2":{"p":100,"w":[{"i":21,"b":[{"t":11,"p":7},{"t":11,"p":1}]}],"r":{"g":1000}},
            "3":{"p":250,"w":[{"i":31}],"r":{"g":1000}},"4":{"p":900,"w":[{"i":41}],"r":{"g":1000}}}})");
        SetFeatures({"wisdom_skills", "ws_discount:25"});
        SignIn(R"({"t":1000000,"a":{"r":{"g":1000}},"ad":{},"td":{"r":{}},"sd":{"s":{}}})");
    }
    static void Have(const char* wisdom) {
        AppModel::EditUser().RawGameData()->WisdomSkillsData =
            JsonMain::FromJsonStr<UserWisdomSkillsData>(String(wisdom));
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
    const auto first = wisdom.AddPoints(240);
    const auto second = wisdom.AddPoints(20);
    EXPECT_EQ(state(), "3 at 260");
    second(user);
    EXPECT_EQ(state(), "2 at 240");
    first(user);
    EXPECT_EQ(state(), "1 at 0");

    // A level that was bought stays.
    wisdom.Edit().CurrentWisdomLevel = 3;
    wisdom.AddPoints(25)(user);
    EXPECT_EQ(state(), "3 at 0");
    wisdom.AddPoints(5000);
    EXPECT_EQ(state(), "4 at 5000");
}

TEST_F(WisdomTest, ActiveSkillsHelpTroops) {
    Have(R"({"s":[{"i":11},{"i":12},{"i":21}]})");
    const auto user = AppModel::ReadUser();
    const auto& soldier = *StaticData::GetObjectType(1);
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, false, false), 5 + 3 + 7 + 1);
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, true, true), 5 + 3 + 7 + 1 + 2);
    EXPECT_EQ(user.Wisdom().GetTroopsDefenceBonus(soldier, true, true), 0);
    EXPECT_THROW(user.Wisdom().GetTroopsAttackBonus(*StaticData::GetObjectType(2), false, false), ArgumentException);
    EXPECT_EQ(user.Wisdom().GetBonus(WisdomSkillBonusType::ConstructionAcceleration), 5);
    SetFeatures(List<String>::New());
    EXPECT_EQ(user.Wisdom().GetTroopsAttackBonus(soldier, false, false), 0);
}

TEST_F(WisdomTest, OneSkillOfEachReachedLevelIsFree) {
    Have(R"({"l":3,"s":[{"i":11}]})");
    EXPECT_EQ(Activate(12), "Level 3: 12, 1000 gold");
    EXPECT_EQ(Activate(21), "Level 3: 11 21, 1000 gold");
    EXPECT_EQ(Activate(11), "Skill is already activated");
    EXPECT_EQ(Activate(31), "Must select any previous wisdom level skill");
    EXPECT_EQ(Activate(41), "Wisdom level is less than required for requested skill");
    EXPECT_EQ(Activate(99), "Requested skill not found");
}

TEST_F(WisdomTest, SkillsOfLaterLevelsAreBought) {
    Have(R"({"l":3,"s":[{"i":11},{"i":31}]})");
    EXPECT_EQ(Buy(41), "Level 4: 11 31 41, 250 gold");
    EXPECT_EQ(Buy(21), "Skill is already available");
    EXPECT_EQ(Buy(12), "Skill is already available");
    Have(R"({"s":[{"i":11}]})");
    EXPECT_EQ(Buy(21), "Second wisdom level cant be bought");
    EXPECT_EQ(Buy(31), "Must select any previous wisdom level skill");
    SetFeatures({"wisdom_skills", "ws_sell2abl_enabled"});
    EXPECT_EQ(Buy(12), "Level 1: 11 12, 0 gold");
    EXPECT_EQ(Buy(11), "Skill is already activated");
}

}
}
