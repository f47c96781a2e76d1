/*
 * Checks how skills are improved and how their points are given back, by comparing short texts
 * that describe the player's state. Improve and Discard try a command and return either the state
 * it would lead to or the reason for its refusal. Such a try leaves the state as it was, so the
 * expectations in a test don't build on each other. Only Change, or an edit through Data, has a
 * lasting effect on what follows.
 */
#include "base/text/Format.h"
#include "model/heroes/SkillCommands.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// The numbers must match the TypeId values in the two JSON texts below.
constexpr int32_t Speed = 1, Robbery = 2;

/// The time is 1000 seconds after the epoch. The player has level 2 of the skill `Speed`. `Robbery` needs its last
/// level, which is 3.
class SkillsTest : public PlayerFixture {
protected:
    SkillsTest() {
        Configure(
            R"("SceneObjectTypes":[],"SkillTreeData":[{"TypeId":1,"Y":5},{"TypeId":2,"Y":9}],
               "BlackMarketData":{"Items":[{"Id":1500}]},
               "SkillData":{
                   "SkillTypes":[
                       {"Id":1,"EffectTypeId":1,
                        "LevelInfos":[{"ImprovementSeconds":10},{"ImprovementSeconds":20},{"ImprovementSeconds":30}]},
                       {"Id":2,"EffectTypeId":10,"RequiredSkills":[{"SkillTypeId":1,"RequiredLevel":3}],
                        "LevelInfos":[{"ImprovementSeconds":10,"EffectValue":1}]}],
                   "PointsDiscardPriceByAttempt":[{"GoldMoney":10},{"GoldMoney":30}],
                   "SkillPointsPerLevel":{"10":1,"20":2}})");
        // The starting values return in the expected texts: 50 gold, 2 points, and one item 1500,
        // which can pay for giving points back.
        SignIn(
            R"({"NormalizationTime":1000000,"Account":{"Level":7,"Resources":{"GoldMoney":50}},"ConstructionData":{},
                "TroopsData":{"Troops":{}},"Sector":{"SectorScene":{}},"WorldData":{},"RaidData":{"MaxWonLevel":4},
                "BlackMarketData":{"BoxesItems":{"1500":{"Count":1}}},
                "SkillData":{"SkillPoints":2,"Skills":[{"TypeId":1,"ConstructionInfo":{"Level":2}}]}})");
    }

    /// Returns the skills with their levels, the remaining time of their research, and the points for new levels.
    static String State() {
        const auto user = AppModel::ReadUser();
        // Each skill ends with a space, so "1^2+30 | 1 points" means skill 1 at level 2 with 30
        // seconds left. Without a finish time, the part from the plus sign is left out.
        const auto skills = user.Skills().Get().Select([&](const auto& skill) {
            const auto finish = ConstructionObjInfo::FinishTimeOf(*skill);
            return Format("{0}^{1}{2} ", skill->TypeId, skill->Level(),
                          finish ? Format("+{0}", (*finish - user.Normalization().Time()).TotalSeconds()) : "");
        });
        return Format("{0}| {1} points, {2} gold, {3} items", String::Join("", skills), user.Skills().Points(),
                      user.Resources().Raw()->GoldMoney, user.BlackMarket().GetItemsCount(1500));
    }
    static String Improve(int32_t typeId) { return New<ActionSteps<ImproveSkillCmd>>(typeId)->Try(&State); }
    template <class TCmd>
    static String Discard(int32_t typeId, int32_t points) {
        auto pointsByType = Dictionary<int32_t, int32_t>::New();
        pointsByType.Add(typeId, points);
        return New<ActionSteps<TCmd>>(pointsByType)->Try(&State);
    }
    // Gives direct access for setting up a case, past the rules that the commands check. If the
    // player has no skill data yet, it is created here.
    static UserSkillData& Data() { return AppModel::EditUser().Skills().Edit(); }
};

TEST_F(SkillsTest, BeginWithThePointsEarnedBefore) {
    AppModel::EditUser().RawGameData()->SkillData = nullptr;
    // Reading doesn't create the missing data, so no points are shown until Data is called on the
    // next line.
    EXPECT_EQ(State(), "| 0 points, 50 gold, 1 items");
    EXPECT_EQ(Data().SkillPoints, 3 + 8);
}

TEST_F(SkillsTest, AreResearchedOneAtATime) {
    // Going from level 2 to 3 takes the third entry's 30 seconds and one of the two points.
    EXPECT_EQ(Improve(Speed), "1^2+30 | 1 points, 50 gold, 1 items");
    EXPECT_EQ(Improve(Robbery), "Required skill missing");
    EXPECT_EQ(Improve(9), "Invalid skill type");
    EXPECT_EQ(AppModel::ReadUser().Skills().GetFirstShownRow(), 3);
    Data().Skills[0]->ConstructionInfo->Level = 3;
    // A new skill is listed with level 0 while its first level is being researched.
    EXPECT_EQ(Improve(Robbery), "1^3 2^0+10 | 1 points, 50 gold, 1 items");
    EXPECT_EQ(Improve(Speed), "Skill maximum level reached");
    // This one stays, so a skill is now really in progress. Speed has its highest level too, but
    // the refusal names the research, which shows that this is checked first.
    New<ActionSteps<ImproveSkillCmd>>(Robbery)->Change();
    EXPECT_EQ(Improve(Speed), "Skill improvement already in progress");
    // The lack of points is reported even before the running research.
    Data().SkillPoints = 0;
    EXPECT_EQ(Improve(Speed), "Not enough skill points to improve skill");
    // A cancelled skill of level 0 is treated like an unknown one.
    Data().SkillPoints = 1;
    // The point given back above is needed here, as the refusal would otherwise be about points.
    // Skills[1] is Robbery, which Change has added.
    Data().Skills[1]->ConstructionInfo->Finish();
    Data().Skills[0]->ConstructionInfo->Level = 2;
    EXPECT_EQ(Improve(Robbery), "Required skill missing");
}

TEST_F(SkillsTest, GivePointsBack) {
    // Two levels become two points, 2 + 2 = 4, and the first discard costs 10 gold.
    EXPECT_EQ(Discard<DiscardPointsCmd>(Speed, 2), "1^0 | 4 points, 40 gold, 1 items");
    // The item replaces the payment.
    EXPECT_EQ(Discard<DiscardPointsByItemCmd>(Speed, 1), "1^1 | 3 points, 50 gold, 1 items");
    // Only two prices are configured, so the eighth discard costs the last one, 30 gold. With the
    // count at 0 the item was kept, but now it is used up.
    Data().PointDiscardsCount = 7;
    EXPECT_EQ(Discard<DiscardPointsCmd>(Speed, 1), "1^1 | 3 points, 20 gold, 1 items");
    EXPECT_EQ(Discard<DiscardPointsByItemCmd>(Speed, 1), "1^1 | 3 points, 50 gold, 0 items");
    // Speed has only two levels to give back, and none of these refused tries costs anything.
    EXPECT_EQ(Discard<DiscardPointsCmd>(Speed, 3), "Wrong points amount to discard passed");
    EXPECT_EQ(Discard<DiscardPointsCmd>(Speed, 0), "Zero or negative points to discard sent");
    EXPECT_EQ(Discard<DiscardPointsCmd>(Robbery, 1), "Skill 2 not found");
    New<ActionSteps<ImproveSkillCmd>>(Speed)->Change();
    EXPECT_EQ(Discard<DiscardPointsCmd>(Speed, 1), "Could not discard points from improving skill");
}

TEST_F(SkillsTest, OnlyTheItemThatTheServerTookIsGone) {
    // The client guesses whether the item is used up, and the server's answer decides. With no
    // earlier discards the client keeps the item, so the second case must remove it afterwards.
    // The third expects it to be there although a discard came before.
    const struct {
        int32_t Discards;
        const char* Answer;
        int32_t Left;
    } cases[] = {{0, "{}", 1},
                 {0, R"({"RemovedItem":{"TypeId":1500}})", 0},
                 {1, "{}", 1},
                 {1, R"({"RemovedItem":{"TypeId":1500}})", 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Discards);
        SCOPED_TRACE(each.Answer);
        Data().PointDiscardsCount = each.Discards;
        auto points = Dictionary<int32_t, int32_t>::New();
        points.Add(Speed, 1);
        // The discard of the round before has lowered the level, so it is set again.
        Data().Skills[0]->ConstructionInfo->Level = 2;
        const auto discard = New<ActionSteps<DiscardPointsByItemCmd>>(points);
        EXPECT_EQ(discard->Refusal(), "");
        // Change applies the client's own guess, and Accept then corrects it by the answer. They
        // must run in this order, as the final count depends on both.
        discard->Change();
        auto user = AppModel::EditUser();
        discard->Accept(user, discard->Request()->Value,
                      FromNames<DiscardPointsByItemOutput>(each.Answer));
        EXPECT_EQ(user.BlackMarket().GetItemsCount(1500), each.Left);
        // A used item is put back, so that the next case begins with one again.
        if (!each.Left) user.BlackMarket().UndoRemoveItem({New<UserBmiData>(1500, std::nullopt)});
    }
}

}
}
