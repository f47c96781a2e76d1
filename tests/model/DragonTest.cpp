#include "base/text/Format.h"
#include "model/commands/RequestResponseManager.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/Hit.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

constexpr int32_t Money = 1, Soldiers = 2, Slots = 3;

/// It is the second 100,000. The dragon knows how to make money, at its first level. Its soldiers need the second.
class DragonTest : public PlayerFixture {
protected:
    DragonTest() {
        Configure(R"("sot":[{"i":91,"ti":{}}],"at":{"s":[
            {"i":1,"e":17,"g":1,"h":3,"l":[{"a":{"j":1},"b":{"v":100}},
                {"s":100,"i":{"p":10,"d":{"j":2},"r":{"m":30}},"a":{"j":1},"b":{"v":200}},{"s":1,"i":{"p":900}}]},
            {"i":2,"e":16,"g":2,"r":[{"i":1,"l":2}],"l":[{"s":100,"i":{"p":10},"a":{"r":1},"b":{"t":{"t":{"91":5}}}}]},
            {"i":3,"e":1,"g":4,"l":[{"s":100,"i":{"p":10}}]}]})");
        Features("");
        AppModel::ServerTime().SetUtcNow(Second(100'000));
        SignIn(R"({"t":100000000,"a":{"r":{"m":100,"g":300}},"td":{"r":{}},"ad":{},"sd":{"s":{}},"wd":{},"aa":{}})");
        Have(R"({"p":50,"m":2,"d":{"j":5,"r":5},"a":[{"t":1,"c":{"l":1}}]})");
    }
    static void Features(const std::string& more) { SetFeatures({String(R"(ds:{"e":true)" + more + "}")}); }
    static void Have(const char* dragon) {
        AppModel::EditUser().RawGameData()->DragonData = JsonMain::FromJsonStr<UserDragonData>(String(dragon));
    }
    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }

    /// What the player can spend, the abilities with their levels and how long their research takes, and what is
    /// chosen.
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& data = user.Dragon().Data();
        const auto& resources = *user.Resources().Raw();
        const auto abilities = data.Abilities.Select([&](const auto& each) {
            const auto finish = ConstructionObjInfo::FinishTimeOf(*each);
            return Format(" {0}^{1}{2}", each->TypeId, each->Level(),
                          finish ? Format("+{0}", (*finish - user.Normalization().Time()).TotalSeconds()) : "");
        });
        return Format("{0} points, {1} jade, {2} money, {3} gold:{4}", data.DragonPoints, data.Resources->Jade,
                      resources.Money, resources.GoldMoney, String::Join("", abilities));
    }
    static String Improve(int32_t typeId, bool instant = false) {
        return New<ActionSteps<ImproveAbilityCmd>>(typeId, instant)->Try(&State);
    }
    static String Save(const List<int32_t>& ids) {
        return New<ActionSteps<SaveAbilitiesCmd>>(ids)->Try([] {
            const auto selected = AppModel::ReadUser().Dragon().SelectedAbilities();
            return Format("{0} chosen", selected ? selected.Count() : 0);
        });
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(DragonTest, ComesWithItsFirstChange) {
    Features(R"(,"c":[{"d":10}])");
    Have("null");
    {
        auto user = AppModel::EditUser();
        EXPECT_FALSE(user.Dragon().IsEnough(*New<DragonResources>()));
        EXPECT_FALSE(user.Dragon().HasData());
        user.Dragon().Edit();
        EXPECT_EQ(user.Dragon().Data().HitsCount, 6);
        EXPECT_TRUE(user.Dragon().TryMakeHit());
    }
    Have("null");
    EXPECT_FALSE(AppModel::EditUser().Dragon().Edit().MonsterHitsList[0]->Used);  // not the settings' own
}

TEST_F(DragonTest, LearnsOneLevelAfterTheOther) {
    EXPECT_EQ(Improve(Money), "40 points, 3 jade, 70 money, 300 gold: 1^1+100");
    EXPECT_EQ(Improve(Slots), "40 points, 5 jade, 100 money, 300 gold: 1^1 3^0+100");
    EXPECT_EQ(Improve(Soldiers), "Required ability missing");
    EXPECT_EQ(Improve(9), "Invalid ability type");
    EXPECT_EQ(Improve(Money, true), "InstantImprovement is disabled");
    EXPECT_TRUE(AppModel::ReadUser().Dragon().CanResearchAbilityNow());

    Have(R"({"p":50,"d":{},"a":[{"t":1,"c":{"l":2}},{"t":3,"c":{"l":1}}]})");
    EXPECT_EQ(Improve(Soldiers), "40 points, 0 jade, 100 money, 300 gold: 1^2 3^1 2^0+100");
    EXPECT_EQ(Improve(Money), "Not enough dragon points to improve Ability");
    EXPECT_EQ(Improve(Slots), "Ability maximum level reached");

    Features(R"(,"ii":true)");
    Have(R"({"p":50,"d":{},"a":[{"t":1,"c":{"l":1,"s":99990000,"f":100010000}}]})");
    EXPECT_EQ(Improve(Slots), "Ability improvement already in progress");
    EXPECT_FALSE(AppModel::ReadUser().Dragon().CanResearchAbilityNow());
}

TEST_F(DragonTest, ResearchIsCancelledOnlyInItsFirstMinute) {
    const auto cancel = [](int32_t typeId) { return New<ActionSteps<CancelImproveAbilityCmd>>(typeId)->Try(&State); };
    Have(R"({"d":{},"a":[{"t":1,"c":{"l":1,"s":99970000,"f":100010000}},{"t":3,"c":{"s":99970000,"f":100010000}},
                        {"t":2,"c":{"l":1,"s":99940000,"f":100010000}}]})");
    EXPECT_EQ(cancel(Money), "0 points, 0 jade, 100 money, 300 gold: 1^1 3^0+10 2^1+10");
    EXPECT_EQ(cancel(Soldiers), "Cancellation period is over");
    // What was new is gone.
    const auto slots = New<ActionSteps<CancelImproveAbilityCmd>>(Slots);
    EXPECT_EQ(slots->Refusal(), "");
    slots->Change();
    EXPECT_EQ(State(), "0 points, 0 jade, 100 money, 300 gold: 1^1+10 2^1+10");
    EXPECT_EQ(cancel(Slots), "Object not found");
}

TEST_F(DragonTest, ChosenAbilitiesWorkForAnHour) {
    Have(
        R"({"m":2,"d":{"j":5,"r":5},"a":[{"t":1,"c":{"l":2}},{"t":2,"c":{"l":1}}],"q":{"1":1,"2":2},"c":100,"t":5000})");
    EXPECT_EQ(Save({Money}), "1 chosen");
    EXPECT_EQ(Save({1, 2, 3}), "Active abilities limit reached");

    const auto state = [] {
        const auto user = AppModel::ReadUser();
        const auto& data = user.Dragon().Data();
        return Format("{0} jade, {1} ruby, {2} money, {3} troops, {4} today", data.Resources->Jade,
                      data.Resources->Ruby, user.Resources().Raw()->Money, user.Troops().TroopsCount(),
                      data.TodayActivationCount);
    };
    const auto activate = New<ActionSteps<ActivateAbilitiesCmd>>();
    EXPECT_EQ(activate->Try(state), "4 jade, 4 ruby, 300 money, 5 troops, 1 today");  // the others were yesterday
    activate->Change();
    {
        auto user = AppModel::EditUser();
        EXPECT_EQ(user.Dragon().Data().SelectedAbilitiesLevelById[Money], 2);
        const auto output = New<ActivateAbilitiesOutput>();  // the server gives something else
        output->Resources = Resources::FromMoney(50);
        output->Effects = {JsonMain::FromJsonStr<EffectItem>(R"({"o":5,"z":5,"t":29,"a":{"d":200000000,"v":100}})")};
        activate->Edit(user, output);
    }
    EXPECT_EQ(state(), "4 jade, 4 ruby, 150 money, 0 troops, 1 today");
    EXPECT_EQ(activate->Refusal(), "User can not activate abilities while ability expiration time did not pass");

    Have(R"({"d":{},"c":100,"t":99990000})");
    EXPECT_EQ(activate->Refusal(), "User can not activate ability more than 100 times per day");
}

TEST_F(DragonTest, ABetterAbilityTakesThePlaceOfTheChosenOne) {
    Have(R"({"t":200000000,"d":{},"a":[{"t":1,"c":{"l":1}},{"t":3,"c":{"l":1}}],"q":{"1":1}})");
    auto user = AppModel::EditUser();
    user.Dragon().UpdateSelectedAbilities();
    EXPECT_EQ(user.Dragon().SelectedAbilities().First(), Money);  // while it works
    user.Dragon().Edit().ActivationFinishTime.reset();
    user.Dragon().UpdateSelectedAbilities();
    EXPECT_EQ(user.Dragon().SelectedAbilities().First(), Slots);
    EXPECT_EQ(user.Dragon().GetActivableAbilities(false).Count(), 1);
    EXPECT_EQ(user.Dragon().GetActivableAbilities(true).Count(), 0);
}

TEST_F(DragonTest, EffectsSpeedUpWhatRuns) {
    Have(R"({"a":[{"t":1,"c":{"l":1,"s":100000000,"f":100100000}}],"j":100100000})");
    auto user = AppModel::EditUser();
    for (const char* effect : {R"({"o":5,"z":5,"t":27,"a":{"i":1,"d":200000000,"v":25}})",
                               R"({"o":5,"z":5,"t":29,"a":{"i":2,"d":200000000,"v":100}})"})
        user.Effect().AddOrMergeEffect(JsonMain::FromJsonStr<EffectItem>(String(effect)));
    user.Dragon().UpdateAbilitiesAcceleration(Second(100'000));
    user.Dragon().UpdateHitsRefreshTime(Second(100'000));
    EXPECT_EQ(user.Dragon().Data().Abilities[0]->ConstructionInfo->ConstructionFinishTime, Second(100'080));
    EXPECT_EQ(user.Dragon().Data().HitsRefreshTime, Second(100'050));
}

TEST_F(DragonTest, HitsAreToldToTheServerOnce) {
    Have(R"({"h":2,"o":[{"d":10,"p":2},{"d":30,"p":5},{"d":9}]})");
    const auto health = [] { return AppModel::ReadUser().Dragon().GetCurrentMonsterHealth(); };
    const auto told = [] {
        const auto request = New<RequestDto>();
        AppModel::ServerRequestResponse().InitRequestDto(*request);
        return request;
    };
    EXPECT_EQ(health(), 49);
    EXPECT_TRUE(AppModel::EditUser().Dragon().TryMakeHit());
    EXPECT_EQ(health(), 39);
    EXPECT_EQ(AppModel::ReadUser().Dragon().Data().DragonPoints, 2);
    const auto request = told();
    EXPECT_EQ(request->DragonHitsMade, 1);
    EXPECT_FALSE(told()->DragonHitsMade);
    {
        auto user = AppModel::EditUser();
        user.Dragon().UndoPurgeHits(1);
        EXPECT_TRUE(user.Dragon().TryMakeHit());
        EXPECT_FALSE(user.Dragon().TryMakeHit());  // there are no more
        user.Dragon().Edit().HitsCount = 2;        // a refresh, without those two
        for (const auto& hit : user.Dragon().Edit().MonsterHitsList) hit->Used = false;
        user.Dragon().ApplyHits();
    }
    EXPECT_EQ(health(), 9);
    EXPECT_EQ(told()->DragonHitsMade, 2);
}

TEST_F(DragonTest, FightsANewMonsterAfterEachThatItKilled) {
    const auto state = [] {
        const auto& data = AppModel::ReadUser().Dragon().Data();
        return Format("{0} points, {1} hits, {2} today", data.DragonPoints, data.HitsCount, data.TodayFightsCount);
    };
    const auto refresh = [&](const char* dragon) {
        Have(dragon);
        return New<ActionSteps<DragonRefreshMonsterCmd>>()->Try(state);
    };
    EXPECT_EQ(refresh(R"({"g":100,"h":3,"o":[{"u":1}],"f":7,"e":99000000})"), "75 points, 3 hits, 8 today");
    EXPECT_EQ(refresh(R"({"g":100,"h":3,"o":[{"u":1}],"f":100,"e":99000000})"), "0 points, 3 hits, 100 today");
    EXPECT_EQ(refresh(R"({"g":100,"h":3,"o":[{"u":1}],"f":100,"e":9000000})"), "75 points, 3 hits, 1 today");
    EXPECT_EQ(refresh(R"({"g":100,"o":[{}],"f":7,"j":100000000})"), "0 points, 6 hits, 7 today");
    EXPECT_EQ(refresh(R"({"g":100,"o":[{}],"f":7})"), "0 points, 0 hits, 7 today");
}

TEST_F(DragonTest, NewNamesAndHitsCostGold) {
    const auto rename = [](const char* name) {
        return New<ActionSteps<DragonRenameCmd>>(name)->Try([] {
            return Format("{0}, {1} gold", AppModel::ReadUser().Dragon().Data().DragonName,
                          AppModel::ReadUser().Resources().Raw()->GoldMoney);
        });
    };
    EXPECT_EQ(rename("Smoke"), "Smoke, 300 gold");
    EXPECT_EQ(rename(""), "Invalid dragon name");
    AppModel::EditUser().Dragon().Edit().RenameCount = 1;
    EXPECT_EQ(rename("Smoke"), "Smoke, 250 gold");

    const auto buyHits = New<ActionSteps<DragonBuyHitsCmd>>();
    EXPECT_EQ(buyHits->Try([] {
        return Format("{0} hits, {1} gold", AppModel::ReadUser().Dragon().Data().HitsCount,
                      AppModel::ReadUser().Resources().Raw()->GoldMoney);
    }),
              "6 hits, 0 gold");
    AppModel::EditUser().Dragon().Edit().HitsCount = 1;
    EXPECT_NE(buyHits->Refusal(), "");
}

}
}
