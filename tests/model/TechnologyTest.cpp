#include "base/Number.h"
#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/config/UnitLimits.h"
#include "model/economy/DefenseCenterCommands.h"
#include "model/economy/DefenseCenterData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/DrawingCommands.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/sector/SectorWrapper.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TechnologyTest = PlayerFixture;

TEST_F(TechnologyTest, AddsUpWhatTheReachedLevelsGive) {
    Configure(R"("sot":[
        {"i":1,"ci":{"lc":[{"ca":1,"ab":{"7":90}},{},{"ca":2,"ab":{"7":10},"b":{"7":5},"a":{"p":3,"e":[1,2]}}]}},
        {"i":2,"ci":{"lc":[{"b":{"7":1},"a":{"p":4,"e":[3,4,5]}},{"ca":8}]}}])");
    SignIn(R"({"hd":{"tl":[{"t":1,"tci":{},"c":{"l":3}},{"t":2,"tci":{},"c":{"l":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& technologies = user.Technologies();
    EXPECT_EQ(technologies.GetTechnologiesAttackBonus(7), 16);
    EXPECT_EQ(technologies.GetTroopLevel(7), 3);
    EXPECT_EQ(technologies.GetCooperativeAdditionalSlotCount(), 3);
    for (int i = 0; i < 2; ++i) {  // the configuration stays as it is
        const auto army = technologies.GetArmySizeLimit();
        EXPECT_EQ(*army.SinglePvpLimit, 7);
        EXPECT_FALSE(army.SinglePveLimit);
        EXPECT_EQ(*army.ForEmitter(1), 4);
        EXPECT_EQ(*army.AllianceCityLimit, 6);  // that of the last emitter
    }
}

TEST_F(TechnologyTest, KnowsWhichDrawingsAreNeededNext) {
    // 1 needs a drawing, 2 needs 1 and one more, 3 needs only 1.
    Configure(R"("sot":[{"i":101,"dc":{}},{"i":102,"dc":{}},
        {"i":1,"ci":{"lc":[{}]},"si":{"ro":[{"t":101}],"lc":[{}]}},
        {"i":2,"ci":{"lc":[{}]},"si":{"ro":[{"t":1},{"t":102}],"lc":[{}]}},
        {"i":3,"ci":{"lc":[{}]},"si":{"ro":[{"t":1}],"lc":[{}]}}])");
    const auto next = [](const char* state) {
        SignIn(state);
        return String::Join(" ",
                            AppModel::ReadUser().Technologies().GetNearestUnlearnedTechnologiesWithDrawings().Select(
                                [](const auto& type) { return ToString(type->Id); }));
    };
    EXPECT_EQ(next("{}"), "1");
    AppModel::Reset();
    EXPECT_EQ(next(R"({"hd":{"tl":[{"t":1,"tci":{},"c":{"l":1}}]}})"), "2");
}

TEST_F(TechnologyTest, SellsPartsOfDrawings) {
    Configure(R"("sot":[{"i":101,"dc":{"p":2,"s":2}}])");
    SignIn(R"({"a":{"r":{}},"dd":{"d":[{"t":101,"d":{"p":[2,1]}}]}})");
    AppModel::EditUser().Resources().ResourcesPerHour = Resources::FromTUM(50, 30, 10);
    const auto sell = [](std::initializer_list<int32_t> indexes) {
        auto parts = List<Ref<DrawingPart>>::New();
        for (const int32_t index : indexes) {
            parts.Add(New<DrawingPart>());
            parts.Last()->TypeId = 101;
            parts.Last()->Part = index;
        }
        return New<ActionSteps<SellDrawingCmd>>(parts)->Try([] {
            const auto user = AppModel::ReadUser();
            const auto& parts = user.Drawings().GetDrawing(101)->DrawingInfo->DrawingParts;
            const auto& has = *user.Resources().Raw();
            return Format("{0}+{1} {2} {3} {4}", parts[0], parts[1], has.Money, has.Uranium, has.Titanite);
        });
    };
    EXPECT_EQ(sell({0, 0}), "0+1 120 120 200");
    EXPECT_EQ(sell({0, 0, 0}), "Drawing part not found");
    EXPECT_EQ(sell({1, 1}), "Drawing part not found");
}

TEST_F(TechnologyTest, TellsHowLikelySpecialAbilitiesAre) {
    const char* configuration = R"({"yd":{},"ku":{},"tmap":{"b":[9]},"sot":[
        {"i":1,"ci":{"sa":[1],"di":{"su":{"7":{"c":5}}},"lc":[{"at":[7],"su":{"7":{"c":20}}}]}},
        {"i":2,"ci":{"sa":[3],"lc":[{"at":[8],"so":{"1":0.1}}]}}]})";
    StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(configuration), {.FutureCity = true});
    SignIn(R"({"hd":{"tl":[{"t":1,"tci":{},"c":{"l":1}},{"t":2,"tci":{},"c":{"l":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto describe = [](const FutureCityWrapper::ByAbility& abilities) {
        return String::Join(" ", abilities.Select([](const auto& each) {
            return Format("{0}:{1}", static_cast<int32_t>(each.Key), each.Value);
        }));
    };
    const auto chances = [&](const FutureCityWrapper::Counts& troops) {
        return describe(user.FutureCity().GetSpecialAbilitiesProbabilities(troops, SpecialAbilityEvent::SectorRaid));
    };
    EXPECT_EQ(chances({{7, 30}, {6, 70}}), "1:0.4");
    EXPECT_EQ(chances({{7, 10}, {8, 0}}), "1:1 3:0");
    EXPECT_EQ(chances({{6, 70}}), "");
    EXPECT_EQ(chances(nullptr), "");
    EXPECT_EQ(describe(user.FutureCity().GetSpecialAbilitiesValues(SpecialAbilityEvent::SectorRaid, {{7, 1}})),
              "7:0 3:0 5:0 1:20");
    EXPECT_THROW(FutureCityWrapper::GetAvailableAbilities(SpecialAbilityEvent::Unavailable), ArgumentException);
}

TEST_F(TechnologyTest, OpensTheFutureCity) {
    Configure(R"("fcrt":[1],"tt":{"s":[{"i":1,"k":100},{"i":2,"k":100,"z":1},{"i":3,"k":106,"z":1}]},
        "sot":[{"i":1,"ci":{"lc":[{}]}},{"i":811,"bi":{"lc":[{}]},"gi":{}},{"i":814,"bi":{"lc":[{}]},"gi":{}}])");
    const auto open = [](const char* state) {
        AppModel::Reset();
        SetFeatures({R"(fcs:{"e":1,"u":5})"});
        SignIn(state);
        return New<ActionSteps<OpenFutureCityCmd>>()->Try([] {
            const auto user = AppModel::ReadUser();
            return Format("{0} {1} {2}", user.FutureCity().FutureCityAvailable(), user.Sector().Buildings().Count(),
                          user.ConstructionData()->UpgradedConstructionWorkersCount);
        });
    };
    EXPECT_EQ(open(R"({"a":{"l":4}})"), "User has not reached required minimal level");
    EXPECT_EQ(open(R"({"a":{"l":5}})"), "User has not researched required technologies");
    EXPECT_EQ(open(R"({"a":{"l":5,"r":{}},"ad":{},"sd":{"s":{"o":[]}},"hd":{"tl":[{"t":1,"tci":{},"c":{"l":1}}]}})"),
              "True 2 1");
}

TEST_F(TechnologyTest, StrengthensTheSectorInTheDefenceCentre) {
    SetFeatures({R"(defense_center_settings:{"e":1})"});
    Configure(R"("tt":{"s":[{"i":1,"k":12},{"i":2,"k":12},{"i":3,"k":12},{"i":4,"k":13}]},"sot":[
        {"i":803,"bi":{"lc":[{}]}},{"i":20,"bi":{"s":12,"lc":[{},{},{},{},{}]}},
        {"i":31,"bi":{"s":13,"lc":[{"x":100}]}},{"i":32,"bi":{"s":13,"lc":[{"x":200}]}},
        {"i":33,"bi":{"s":13,"lc":[{"x":300}]}},
        {"i":900,"di":{"lc":[{"s":10},{"s":25}]},"si":{"lc":[{"p":{"g":3}},{"p":{"g":4}}]}}])");
    SignIn(R"({"a":{"r":{"g":7}},"sd":{"s":{"o":[{"i":1,"t":803,"bi":{},"gi":{"s":-1},"c":{"l":1}},
        {"i":2,"t":20,"bi":{"b":1},"gi":{"s":1},"c":{"l":1}},{"i":3,"t":32,"bi":{},"gi":{"s":4},"c":{"l":1}}]}}})");
    {
        const auto user = AppModel::ReadUser();
        const auto& center = user.DefenseCenter();
        EXPECT_EQ(center.GetPossibleTurretUpgradesCount(), 10);
        EXPECT_EQ(center.GetCurrentUpgradedLevelsTurretsCount() + center.GetMaximumTurretLevel(), 0);
        EXPECT_EQ(center.GetPossibleRobotsUpgradesCount(), 3);
        EXPECT_EQ(center.GetCurrentUpgradedLevelsRobotsCount(), 2);
        EXPECT_EQ(center.ConvertDefenseBonusToPercentage(1225), 12.2);
        EXPECT_EQ(center.ConvertDefenseBonusToPercentage(-50), 0);
    }
    const auto buy = [](int32_t level) {
        return New<ActionSteps<BuyDefenseCenterTechCmd>>(900, level)->Try([] {
            const auto user = AppModel::ReadUser();
            return Format("{0} points, {1} gold", user.DefenseCenter().GetDefenseCenterBonus(),
                          user.Resources().Raw()->GoldMoney);
        });
    };
    EXPECT_EQ(buy(1), "10 points, 4 gold");
    EXPECT_EQ(buy(2), "25 points, 0 gold");
    AppModel::EditUser().Resources().Substract(*Resources::FromGoldMoney(1));
    EXPECT_EQ(buy(2), "Not enough resources");
}

}
}
