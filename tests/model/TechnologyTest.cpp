/*
 * Checks what researched technologies and the buildings around them give the player: bonuses,
 * limits, abilities, the future city and the defence centre. The configuration lists what every
 * level offers, the signed-in state says which levels are reached, and the wrappers combine the
 * two. Some values add up over the levels while others come from the reached level alone, so the
 * numbers are chosen to make a mix-up visible. The last two tests also run commands and compare
 * either the resulting state or the error message.
 */
#include "base/Number.h"
#include "base/text/Format.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitLimits.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/DefenseCenterCommands.h"
#include "model/economy/DefenseCenterData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/SectorSettings.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TechnologyTest = PlayerFixture;

// Technology 1 has reached level 3 and technology 2 level 1, so the 8 slots on the second level of
// technology 2 must not appear in any result.
TEST_F(TechnologyTest, AddsUpWhatTheReachedLevelsGive) {
    Configure(R"("SceneObjectTypes":[
            {"Id":1,
             "TechnologyInfo":{"LevelInfos":[
                 {"AdditionalCoopAttackSlots":1,"TroopsAttackBonus":{"7":90}},{},
                 {"AdditionalCoopAttackSlots":2,"TroopsAttackBonus":{"7":10},"TroopsBonus":{"7":5},
                  "ArmySizeLimitBonus":{"SinglePvpLimit":3,"TowerLimits":[1,2]}}]}},
            {"Id":2,
             "TechnologyInfo":{"LevelInfos":[
                 {"TroopsBonus":{"7":1},"TroopsMaxCountBonus":{"7":5},
                  "ArmySizeLimitBonus":{"SinglePvpLimit":4,"TowerLimits":[3,4,5]}},
                 {"AdditionalCoopAttackSlots":8}]}},
            {"Id":7,"SaleableInfo":{"Limit":100},"TroopsInfo":{}}])");
    SignIn(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"TypeId":1,"TechnologyInfo":{},"ConstructionInfo":{"Level":3}},
                {"TypeId":2,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& technologies = user.Technologies();
    // The attack bonus comes from the reached level: 10 from level 3, without the 90 of level 1.
    // The troop bonuses of both technologies are added to it: 10 + 5 + 1 = 16.
    EXPECT_EQ(technologies.GetTechnologiesAttackBonus(7), 16);
    // The levels of the two technologies are not added up, which would give 4.
    EXPECT_EQ(technologies.GetTroopLevel(7), 3);
    // The limit of 100 from the type grows by the 5 from technology 2.
    EXPECT_EQ(user.Troops().GetTroopsLimit(7), 105);
    // Slots add up over the levels of a technology, unlike the attack bonus: 1 + 0 + 2 = 3.
    EXPECT_EQ(technologies.GetCooperativeAdditionalSlotCount(), 3);
    for (int i = 0; i < 2; ++i) {  // Reading the limits must not change the configuration.
        const auto army = technologies.GetArmySizeLimit();
        // Limits are added across technologies, 3 + 4 = 7. A limit that no technology sets stays
        // empty instead of becoming 0.
        EXPECT_EQ(*army.SinglePvpLimit, 7);
        EXPECT_FALSE(army.SinglePveLimit);
        // Towers count from 1, so this adds the first entries: 1 + 3 = 4. The second ones give 2 +
        // 4 = 6. The third entry of technology 2 has no partner in the shorter list and is
        // dropped.
        EXPECT_EQ(*army.ForTower(1), 4);
        EXPECT_EQ(*army.AllianceCityLimit, 6);  // This is the limit of the last tower.
    }
}

TEST_F(TechnologyTest, KnowsWhichDrawingsAreNeededNext) {
    // Technology 1 needs a drawing. Technology 2 needs technology 1 and a drawing. Technology 3 needs only technology
    // 1.
    Configure(R"("SceneObjectTypes":[
            {"Id":101,"DrawingInfo":{}},{"Id":102,"DrawingInfo":{}},
            {"Id":1,"TechnologyInfo":{"LevelInfos":[{}]},
             "SaleableInfo":{"RequiredObjects":[{"TypeId":101}],"LevelInfos":[{}]}},
            {"Id":2,"TechnologyInfo":{"LevelInfos":[{}]},
             "SaleableInfo":{"RequiredObjects":[{"TypeId":1},{"TypeId":102}],"LevelInfos":[{}]}},
            {"Id":3,"TechnologyInfo":{"LevelInfos":[{}]},
             "SaleableInfo":{"RequiredObjects":[{"TypeId":1}],"LevelInfos":[{}]}}])");
    // Signs in with the given state and joins the ids of the technologies that could be learned
    // next once their drawing is found.
    const auto next = [](const char* state) {
        SignIn(state);
        return String::Join(" ",
                            AppModel::ReadUser().Technologies().GetNearestUnlearnedTechnologiesWithDrawings().Select(
                                [](const auto& type) { return ToString(type->Id); }));
    };
    // Technology 2 also needs a drawing, but it is not near yet because technology 1 is still
    // missing.
    EXPECT_EQ(next("{}"), "1");
    // The second call signs in another player, so the model is reset first. The configuration
    // stays in force.
    AppModel::Reset();
    // Technology 1 is already learned and technology 3 needs no drawing, which leaves technology
    // 2.
    EXPECT_EQ(
        next(
            R"({"TechnologyCenter":{"ResearchedTechnologies":[
                    {"TypeId":1,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})"),
        "2");
}

TEST_F(TechnologyTest, TellsHowLikelySpecialAbilitiesAre) {
    // Technology 1 gives ability 1 to troops of type 7. Technology 2 gives ability 3 to type 8 and
    // also raises the chance of ability 1 by 0.1. The factors 5 and 20 differ so that the default
    // can be told from the level's own value.
    const char* configuration =
        R"({"AllianceData":{},"KnownUsersData":{},"TroopsMap":{"Robots":[9]},
            "SceneObjectTypes":[
                {"Id":1,
                 "TechnologyInfo":{
                     "SpecialAbilityTypeIds":[1],
                     "DefaultLevelInfo":{"SuddenAttackTimeValuesByTroopsTypeId":{"7":{"Factor":5}}},
                     "LevelInfos":[
                         {"AffectedTroopsTypeIds":[7],"SuddenAttackTimeValuesByTroopsTypeId":{"7":{"Factor":20}}}]}},
                {"Id":2,
                 "TechnologyInfo":{
                     "SpecialAbilityTypeIds":[3],
                     "LevelInfos":[
                         {"AffectedTroopsTypeIds":[8],
                          "SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId":{"1":0.1}}]}}]})";
    // The configuration is set directly here, because the future city has to be switched on along
    // with it.
    StaticData::SetCurrent(FromNames<StaticData>(configuration), {.FutureCity = true});
    SignIn(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"TypeId":1,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}},
                {"TypeId":2,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto describe = [](const FutureCityWrapper::ByAbility& abilities) {
        return String::Join(" ", abilities.Select([](const auto& each) {
            return Format("{0}:{1}", static_cast<int32_t>(each.Key), each.Value);
        }));
    };
    const auto chances = [&](const FutureCityWrapper::Counts& troops) {
        return describe(user.FutureCity().GetSpecialAbilitiesProbabilities(troops, SpecialAbilityEvent::SectorRaid));
    };
    // The chance is the share of affected troops plus the bonus: 30 / 100 + 0.1 = 0.4. The bonus
    // counts although no troops of type 8 take part.
    EXPECT_EQ(chances({{7, 30}, {6, 70}}), "1:0.4");
    // All troops that count are of type 7, so 1 + 0.1 is capped at 1. Type 8 is named with a
    // quantity of 0, and its ability is listed with a chance of 0 instead of being left out.
    EXPECT_EQ(chances({{7, 10}, {8, 0}}), "1:1 3:0");
    // Without affected troops the bonus alone does not make an ability appear. A null army is
    // treated in the same way.
    EXPECT_EQ(chances({{6, 70}}), "");
    EXPECT_EQ(chances(nullptr), "");
    // The values cover every ability that the event allows, in the order of the event's list, with
    // 0 for those without a value. Ability 1 has the 20 of its level, which replaces the default
    // of 5 and is not added to it.
    EXPECT_EQ(describe(user.FutureCity().GetSpecialAbilitiesValues(SpecialAbilityEvent::SectorRaid, {{7, 1}})),
              "7:0 3:0 5:0 1:20");
    EXPECT_THROW(FutureCityWrapper::GetAvailableAbilities(SpecialAbilityEvent::Unavailable), ArgumentException);
}

TEST_F(TechnologyTest, OpensTheFutureCity) {
    Configure(
        R"("FutureCityRequiredTechnologies":[1],
           "SlotData":{"Slots":[{"Id":1,"KindId":100},{"Id":2,"KindId":100,"Layer":1},{"Id":3,"KindId":106,"Layer":1}]},
           "SceneObjectTypes":[
               {"Id":1,"TechnologyInfo":{"LevelInfos":[{}]}},
               {"Id":811,"BuildingInfo":{"LevelInfos":[{}]},"GraphicsInfo":{}},
               {"Id":814,"BuildingInfo":{"LevelInfos":[{}]},"GraphicsInfo":{}}])");
    // Each call starts a new player on a reset model, while the configuration above is kept. Try
    // returns the text of the lambda when the command succeeds and the error message when it
    // fails.
    const auto open = [](const char* state) {
        AppModel::Reset();
        SetFeatures({SignInParameter<FutureCitySettings>("fcs", R"({"Enabled":1,"RequiredUserLevel":5})")});
        SignIn(state);
        return New<ActionSteps<OpenFutureCityCmd>>()->Try([] {
            const auto user = AppModel::ReadUser();
            return Format("{0} {1} {2}", user.FutureCity().FutureCityAvailable(), user.Sector().Buildings().Count(),
                          user.ConstructionData()->UpgradedConstructionWorkersCount);
        });
    };
    // The level is checked before the technologies. This player lacks both, and the message names
    // the level.
    EXPECT_EQ(open(R"({"Account":{"Level":4}})"), "User has not reached required minimal level");
    EXPECT_EQ(open(R"({"Account":{"Level":5}})"), "User has not researched required technologies");
    // The scene starts without objects. Opening the city adds two buildings and brings the count
    // of upgraded construction workers to 1.
    EXPECT_EQ(
        open(
            R"({"Account":{"Level":5,"Resources":{}},"ConstructionData":{},"Sector":{"SectorScene":{"SceneObjects":[]}},
                "TechnologyCenter":{"ResearchedTechnologies":[
                    {"TypeId":1,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})"),
        "True 2 1");
}

TEST_F(TechnologyTest, StrengthensTheSectorInTheDefenceCentre) {
    SetFeatures({SignInParameter<DefenseCenterSettings>("defense_center_settings", R"({"Enabled":1})")});
    Configure(
        R"("SlotData":{"Slots":[{"Id":1,"KindId":12},{"Id":2,"KindId":12},{"Id":3,"KindId":12},{"Id":4,"KindId":13}]},
           "SceneObjectTypes":[
               {"Id":803,"BuildingInfo":{"LevelInfos":[{}]}},
               {"Id":20,"BuildingInfo":{"SlotKind":12,"LevelInfos":[{},{},{},{},{}]}},
               {"Id":31,"BuildingInfo":{"SlotKind":13,"LevelInfos":[{"DefenceBonusPoints":100}]}},
               {"Id":32,"BuildingInfo":{"SlotKind":13,"LevelInfos":[{"DefenceBonusPoints":200}]}},
               {"Id":33,"BuildingInfo":{"SlotKind":13,"LevelInfos":[{"DefenceBonusPoints":300}]}},
               {"Id":900,"DefenseCenterTechInfo":{"LevelInfos":[{"SectorDefenceBonus":10},{"SectorDefenceBonus":25}]},
                "SaleableInfo":{"LevelInfos":[{"Price":{"GoldMoney":3}},{"Price":{"GoldMoney":4}}]}}])");
    // The player has exactly the 3 + 4 gold that both levels of the technology cost. The one
    // turret, of type 20, is broken, and a robot of type 32 stands in the slot of kind 13.
    SignIn(
        R"({"Account":{"Resources":{"GoldMoney":7}},
            "Sector":{"SectorScene":{"SceneObjects":[
                {"Id":1,"TypeId":803,"BuildingInfo":{},"GraphicsInfo":{"SlotId":-1},"ConstructionInfo":{"Level":1}},
                {"Id":2,"TypeId":20,"BuildingInfo":{"Broken":1},"GraphicsInfo":{"SlotId":1},
                 "ConstructionInfo":{"Level":1}},
                {"Id":3,"TypeId":32,"BuildingInfo":{},"GraphicsInfo":{"SlotId":4},
                 "ConstructionInfo":{"Level":1}}]}}})");
    {
        const auto user = AppModel::ReadUser();
        const auto& center = user.DefenseCenter();
        EXPECT_EQ(center.GetPossibleTurretUpgradesCount(), 10);
        // A broken turret adds neither to the upgraded levels nor to the highest level. The sum is
        // 0 only if both are.
        EXPECT_EQ(center.GetCurrentUpgradedLevelsTurretsCount() + center.GetMaximumTurretLevel(), 0);
        // The three types for slot kind 13 act as the levels of one robot, ranked by their defence
        // points. Type 32 has the second highest step of 100, 200 and 300, so it counts as 2 of 3.
        EXPECT_EQ(center.GetPossibleRobotsUpgradesCount(), 3);
        EXPECT_EQ(center.GetCurrentUpgradedLevelsRobotsCount(), 2);
        // A hundred points make one percent, with one decimal kept. The tie at 12.25 does not
        // round up to 12.3, and a negative bonus gives 0.
        EXPECT_EQ(center.ConvertDefenceBonusToPercentage(1225), 12.2);
        EXPECT_EQ(center.ConvertDefenceBonusToPercentage(-50), 0);
    }
    // The model is not reset between purchases, so gold and levels carry over from one call to the
    // next and the order of the calls matters.
    const auto buy = [](int32_t level) {
        return New<ActionSteps<BuyDefenseCenterTechCmd>>(900, level)->Try([] {
            const auto user = AppModel::ReadUser();
            return Format("{0} points, {1} gold", user.DefenseCenter().GetDefenseCenterBonus(),
                          user.Resources().Raw()->GoldMoney);
        });
    };
    EXPECT_EQ(buy(1), "10 points, 4 gold");
    // The bonus of level 2 replaces that of level 1, so the result is 25 and not 35. The 200
    // points of the robot are not part of this number.
    EXPECT_EQ(buy(2), "25 points, 0 gold");
    AppModel::EditUser().Resources().Subtract(*Resources::FromGoldMoney(1));
    // Level 2 has already been bought, but the command reports the missing gold.
    EXPECT_EQ(buy(2), "Not enough resources");
}

}
}
