#include "base/Exception.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserPrize.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

class ExperienceTest : public PlayerFixture {
protected:
    /// Each level from the second one on brings as much gold as its number.
    ExperienceTest() {
        Configure(
            R"("nul":5,"nud":3,"ld":{"p":[0,100,250,500],"a":{"2":{"r":{"g":2}},"3":{"r":{"g":3}}},"t":7,"td":8,"tu":9,
            "bf":10,"bfu":11},"sot":[
            {"i":200,"bi":{"g":0},"si":{"lc":[{},{},{}]}},
            {"i":201,"bi":{"g":0,"l":true},"si":{"lc":[{},{}]}},
            {"i":202,"bi":{"g":2,"k":0},"si":{"lc":[{"p":{"g":1234}}]}},
            {"i":203,"bi":{"g":4,"k":9},"gi":{"sx":2,"sy":3},"si":{"lc":[{"p":{"g":5}},{"p":{"m":5}}]}},
            {"i":300,"ci":{},"si":{"lc":[{},{}]}},
            {"i":301,"ci":{},"si":{"lc":[{}],"ro":[{"r":1,"t":400}]}},
            {"i":400,"dc":{"p":2}}])");
        SetFeatures({""});
    }
    static void Start(const char* more = "") {
        SignIn((std::string(R"({"a":{"l":1,"x":90,"r":{"g":0}},"ad":{})") + more + "}").c_str());
    }
};

TEST_F(ExperienceTest, LevelsComeWithTheirPrizesAndGoWithThem) {
    Start();
    auto user = AppModel::EditUser();
    auto& experience = user.Experience();
    Watch("changed", experience.OnChanged);
    Watch("level", experience.OnLevelChanged);
    const auto& account = *user.RawGameData()->Account;
    EXPECT_EQ(experience.GetNeededExperience(), 10);

    // Prizes are shown as far as the stores took them.
    user.Resources().ResourcesLimit = Resources::FromMoney(50);
    const auto prize = New<UserPrize>();
    prize->Resources = Resources::FromMoney(80);
    const auto undo = experience.AddPoints(200, true);
    user.Resources().Add(*Resources::FromMoney(50));
    EXPECT_EQ(experience.OldRoom.Limit(*prize)->Resources->Money, 50);
    EXPECT_THAT(Raised(), ElementsAre("level", "changed"));
    EXPECT_EQ(account.Level, 3);
    EXPECT_EQ(experience.OldLevel, 1);
    EXPECT_EQ(account.Resources->GoldMoney, 5);

    experience.RemovePoints(*undo, true);
    EXPECT_EQ(account.Level, 1);
    EXPECT_EQ(account.Experience, 90);
    EXPECT_EQ(account.Resources->GoldMoney, 0);
    EXPECT_FALSE(experience.OldLevel);

    experience.AddPoints(-5, true);
    EXPECT_EQ(account.Experience, 90);
    const auto most = experience.AddPoints(100'000, false);
    EXPECT_EQ(account.Level, 4);
    EXPECT_EQ(experience.GetNeededExperience(), 0);
    experience.RemovePoints(*most, false);
    EXPECT_EQ(account.Level, 1);
}

TEST_F(ExperienceTest, ABonusCountsInWholePointsAndGoesWithThem) {
    Start(R"(,"ef":{"s":[{"t":42,"a":{"d":5000,"v":10}}]})");
    auto user = AppModel::EditUser();
    const auto added = user.Experience().AddPoints(15, false);
    EXPECT_EQ(user.Experience().Experience(), 106);
    user.RawGameData()->NormalizationTime = DateTime::FromUnixMilliseconds(5000);
    user.Experience().RemovePoints(*added, false);
    EXPECT_EQ(user.Experience().Experience(), 90);
}

TEST_F(ExperienceTest, ObjectsAreWorthPointsByTheirKind) {
    Start();
    const auto user = AppModel::ReadUser();
    const struct {
        const char* Object;
        int32_t Points;
        int32_t PointsOfNext;
    } cases[] = {
        {R"({"t":200,"bi":{},"c":{"l":1}})", 10, 11}, {R"({"t":200,"bi":{},"c":{"l":3}})", 11, 0},
        {R"({"t":201,"bi":{},"c":{"l":1}})", 0, 0},   {R"({"t":202,"bi":{},"c":{"l":1}})", 246, 0},
        {R"({"t":203,"bi":{},"c":{"l":1}})", 6, 0},   {R"({"t":300,"tci":{},"c":{"l":1}})", 7, 9},
        {R"({"t":301,"tci":{},"c":{"l":1}})", 8, 0},
    };
    for (const auto& each : cases) {
        const auto object = JsonMain::FromJsonStr<SceneObject>(each.Object);
        EXPECT_EQ(user.Experience().GetPoints(object, false), each.Points) << each.Object;
        EXPECT_EQ(user.Experience().GetPoints(object, true), each.PointsOfNext) << each.Object;
    }
    const auto drawing = JsonMain::FromJsonStr<SceneObject>(R"({"t":400,"d":{"p":[0,0]}})");
    EXPECT_THROW(user.Experience().GetPoints(drawing, false), InvalidOperationException);
}

}
}
