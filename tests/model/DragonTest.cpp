/*
 * Runs the rules of the player's dragon on the client, from the research and activation of
 * abilities to hits, monsters and prices in gold, and compares the results as short texts. A test
 * puts a dragon into the signed-in player with `Have`, then calls the dragon's wrapper or runs a
 * command through `ActionSteps`. There, `Try` gives the refusal or the state after the change and
 * leaves the player as before, while `Change` keeps its effect and `Accept` then applies the
 * server's output. The time stands still, so remaining seconds and daily limits are exact.
 */
#include "base/text/Format.h"
#include "model/army/TroopsWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/Hit.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/HeroSettings.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

// These are the ids of the ability types in the constructor's JSON, so both must change together.
// `Slots` is the ability that hides `Money`.
constexpr int32_t Money = 1, Soldiers = 2, Slots = 3;

/// The time is 100,000 seconds after the epoch. The dragon has the ability `Money` at level 1. The ability `Soldiers`
/// needs `Money` at level 2.
class DragonTest : public PlayerFixture {
protected:
    // An entry of `LevelInfos` belongs to the level one above its index: the second entry of
    // `Money` is the price and the bonus of level 2. `Have` comes last because it edits the player
    // that `SignIn` has loaded.
    DragonTest() {
        Configure(R"("SceneObjectTypes":[{"Id":91,"TroopsInfo":{}}],
            "DragonAbilitiesData":{"AbilityTypes":[
                {"Id":1,"EffectTypeId":17,"GroupId":1,"HidesByAbilityId":3,
                 "LevelInfos":[
                     {"ActivationPrice":{"Jade":1},"Bonus":{"EffectValue":100}},
                     {"ImprovementSeconds":100,
                      "ImprovementPrice":{"DragonPoints":10,"DragonResources":{"Jade":2},"Resources":{"Money":30}},
                      "ActivationPrice":{"Jade":1},"Bonus":{"EffectValue":200}},
                     {"ImprovementSeconds":1,"ImprovementPrice":{"DragonPoints":900}}]},
                {"Id":2,"EffectTypeId":16,"GroupId":2,"RequiredAbilities":[{"AbilityTypeId":1,"RequiredLevel":2}],
                 "LevelInfos":[
                     {"ImprovementSeconds":100,"ImprovementPrice":{"DragonPoints":10},"ActivationPrice":{"Ruby":1},
                      "Bonus":{"Troops":{"CountByType":{"91":5}}}}]},
                {"Id":3,"EffectTypeId":1,"GroupId":4,
                 "LevelInfos":[{"ImprovementSeconds":100,"ImprovementPrice":{"DragonPoints":10}}]}]})");
        Features("");
        AppModel::ServerTime().SetUtcNow(Second(100'000));
        SignIn(
            R"({"NormalizationTime":100000000,"Account":{"Resources":{"Money":100,"GoldMoney":300}},
                "TroopsData":{"Troops":{}},"ConstructionData":{},"Sector":{"SectorScene":{}},"WorldData":{},
                "AllianceData":{}})");
        Have(
            R"({"DragonPoints":50,"MaxActiveAbilities":2,"Resources":{"Jade":5,"Ruby":5},
                "Abilities":[{"TypeId":1,"ConstructionInfo":{"Level":1}}]})");
    }
    // `more` lands inside the JSON object, before its closing brace, so it must be empty or start
    // with a comma.
    static void Features(const std::string& more) {
        SetFeatures({SignInParameter<DragonSettings>("ds", R"({"Enabled":true)" + more + "}")});
    }
    // Replaces the whole dragon, so nothing from an earlier call remains, and "null" takes the
    // dragon away. The JSON needs `Resources` if `State` is going to read it, because `State`
    // doesn't check for null.
    static void Have(const char* dragon) {
        AppModel::EditUser().RawGameData()->DragonData = FromNames<UserDragonData>(dragon);
    }
    // The times in the JSON are milliseconds, so 100000000 there is `Second(100'000)` here.
    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }

    /// Returns the player's resources and the abilities: their levels, and the remaining seconds of their research.
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& data = user.Dragon().Data();
        const auto& resources = *user.Resources().Raw();
        const auto abilities = data.Abilities.Select([&](const auto& each) {
            // The remaining time counts from the time of the player's state, not from the clock.
            // For example, " 1^1+100" is ability 1 at level 1 with 100 seconds of research left.
            // Without a research, the part after the level is missing.
            const auto finish = ConstructionObjInfo::FinishTimeOf(*each);
            return Format(" {0}^{1}{2}", each->TypeId, each->Level(),
                          finish ? Format("+{0}", (*finish - user.Normalization().Time()).TotalSeconds()) : "");
        });
        return Format("{0} points, {1} jade, {2} money, {3} gold:{4}", data.DragonPoints, data.Resources->Jade,
                      resources.Money, resources.GoldMoney, String::Join("", abilities));
    }
    // The change isn't kept, so several calls in a row all start from the dragon of the last
    // `Have`.
    static String Improve(int32_t typeId, bool instant = false) {
        return New<ActionSteps<ImproveAbilityCmd>>(typeId, instant)->Try(&State);
    }
    static String Save(const List<int32_t>& ids) {
        return New<ActionSteps<SaveAbilitiesCmd>>(ids)->Try([] {
            const auto selected = AppModel::ReadUser().Dragon().SelectedAbilities();
            return Format("{0} chosen", selected ? selected.Count() : 0);
        });
    }

    // Members are initialized before the constructor's body runs, so this clock is already in use
    // when the body sets the server time. `usingClock` takes `clock` and must stay below it.
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(DragonTest, ComesWithItsFirstChange) {
    Features(R"(,"FirstFightHitListTemplate":[{"Damage":10}])");
    Have("null");
    {
        auto user = AppModel::EditUser();
        // Without a dragon, even an empty price can't be paid.
        EXPECT_FALSE(user.Dragon().IsEnough(*New<DragonResources>()));
        EXPECT_FALSE(user.Dragon().HasData());
        // `Edit` creates the missing data, with six hits and the list of hits from the settings.
        // Reading alone doesn't create it, as `HasData` shows just before.
        user.Dragon().Edit();
        EXPECT_EQ(user.Dragon().Data().HitsCount, 6);
        EXPECT_TRUE(user.Dragon().TryMakeHit());
    }
    Have("null");
    // The dragon has a copy of the hits, so the template in the settings hasn't changed.
    EXPECT_FALSE(AppModel::EditUser().Dragon().Edit().MonsterHitsList[0]->Used);
}

TEST_F(DragonTest, LearnsOneLevelAfterTheOther) {
    // Level 2 costs 10 points, 2 jade and 30 money: 50 - 10 = 40, 5 - 2 = 3 and 100 - 30 = 70. The
    // price is paid at once, but the level stays 1 until the 100 seconds are over.
    EXPECT_EQ(Improve(Money), "40 points, 3 jade, 70 money, 300 gold: 1^1+100");
    // A new ability enters the list at level 0 when its research starts.
    EXPECT_EQ(Improve(Slots), "40 points, 5 jade, 100 money, 300 gold: 1^1 3^0+100");
    EXPECT_EQ(Improve(Soldiers), "Required ability missing");
    EXPECT_EQ(Improve(9), "Invalid ability type");
    EXPECT_EQ(Improve(Money, true), "InstantImprovement is disabled");
    EXPECT_TRUE(AppModel::ReadUser().Dragon().CanResearchAbilityNow());

    // `Money` now has the level that `Soldiers` requires. Its own level 3 costs 900 points, more
    // than the 50 here, and `Slots` is at its maximum because it has just one entry in
    // `LevelInfos`.
    Have(
        R"({"DragonPoints":50,"Resources":{},
            "Abilities":[{"TypeId":1,"ConstructionInfo":{"Level":2}},{"TypeId":3,"ConstructionInfo":{"Level":1}}]})");
    EXPECT_EQ(Improve(Soldiers), "40 points, 0 jade, 100 money, 300 gold: 1^2 3^1 2^0+100");
    EXPECT_EQ(Improve(Money), "Not enough dragon points to improve Ability");
    EXPECT_EQ(Improve(Slots), "Ability maximum level reached");

    Features(R"(,"InstantImprovementEnabled":true)");
    Have(
        R"({"DragonPoints":50,"Resources":{},
            "Abilities":[
                {"TypeId":1,
                 "ConstructionInfo":{
                     "Level":1,"ConstructionStartTime":99990000,"ConstructionFinishTime":100010000}}]})");
    // The research of `Money` ends in 10 seconds and blocks that of another ability too.
    EXPECT_EQ(Improve(Slots), "Ability improvement already in progress");
    EXPECT_FALSE(AppModel::ReadUser().Dragon().CanResearchAbilityNow());
}

// The three researches started 30, 30 and 60 seconds ago. Exactly 60 seconds is already too late.
TEST_F(DragonTest, ResearchIsCancelledOnlyInItsFirstMinute) {
    const auto cancel = [](int32_t typeId) { return New<ActionSteps<CancelImproveAbilityCmd>>(typeId)->Try(&State); };
    Have(
        R"({"Resources":{},
            "Abilities":[
                {"TypeId":1,
                 "ConstructionInfo":{"Level":1,"ConstructionStartTime":99970000,"ConstructionFinishTime":100010000}},
                {"TypeId":3,"ConstructionInfo":{"ConstructionStartTime":99970000,"ConstructionFinishTime":100010000}},
                {"TypeId":2,
                 "ConstructionInfo":{
                     "Level":1,"ConstructionStartTime":99940000,"ConstructionFinishTime":100010000}}]})");
    // The ability keeps level 1 and only loses its research. Nothing of the price comes back:
    // points and jade stay at 0, and money at 100.
    EXPECT_EQ(cancel(Money), "0 points, 0 jade, 100 money, 300 gold: 1^1 3^0+10 2^1+10");
    EXPECT_EQ(cancel(Soldiers), "Cancellation period is over");
    // The cancelled ability was new, so it disappears.
    const auto slots = New<ActionSteps<CancelImproveAbilityCmd>>(Slots);
    EXPECT_EQ(slots->Refusal(), "");
    // Unlike `Try`, this keeps the cancellation, so the last call finds no such ability.
    slots->Change();
    EXPECT_EQ(State(), "0 points, 0 jade, 100 money, 300 gold: 1^1+10 2^1+10");
    EXPECT_EQ(cancel(Slots), "Object not found");
}

// The last activation ended at second 5, on the first day of the epoch. Now is second 100,000, on
// the second day, which starts at second 86,400. So the count of 100 is out of date.
TEST_F(DragonTest, ChosenAbilitiesWorkForAnHour) {
    Have(
        R"({"MaxActiveAbilities":2,"Resources":{"Jade":5,"Ruby":5},
            "Abilities":[{"TypeId":1,"ConstructionInfo":{"Level":2}},{"TypeId":2,"ConstructionInfo":{"Level":1}}],
            "SelectedAbilitiesLevelById":{"1":1,"2":2},"TodayActivationCount":100,"ActivationFinishTime":5000})");
    EXPECT_EQ(Save({Money}), "1 chosen");
    // The dragon allows two active abilities. The third one isn't even researched, but the limit
    // is what gets reported.
    EXPECT_EQ(Save({1, 2, 3}), "Active abilities limit reached");

    const auto state = [] {
        const auto user = AppModel::ReadUser();
        const auto& data = user.Dragon().Data();
        return Format("{0} jade, {1} ruby, {2} money, {3} troops, {4} today", data.Resources->Jade,
                      data.Resources->Ruby, user.Resources().Raw()->Money, user.Troops().TroopsCount(),
                      data.TodayActivationCount);
    };
    // The bonus follows the researched level, not the level saved with the selection. `Money` was
    // saved at level 1 but is at level 2, so it adds 200 to the 100 money. `Soldiers` was saved at
    // level 2 but is at level 1, which gives 5 troops. They cost one jade and one ruby.
    const auto activate = New<ActionSteps<ActivateAbilitiesCmd>>();
    // The activations of yesterday don't count.
    EXPECT_EQ(activate->Try(state), "4 jade, 4 ruby, 300 money, 5 troops, 1 today");
    activate->Change();
    {
        auto user = AppModel::EditUser();
        // The activation has also corrected the saved level from 1 to 2.
        EXPECT_EQ(user.Dragon().Data().SelectedAbilitiesLevelById[Money], 2);
        // The server's answer differs from what the client expected.
        const auto output = New<ActivateAbilitiesOutput>();
        // This replaces the expected bonus and isn't added to it: 100 + 50 = 150 money, not 350.
        // The output contains no troops, so the 5 expected ones are taken back.
        output->Resources = Resources::FromMoney(50);
        output->Effects = {FromNames<EffectItem>(
            R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":29,"ActiveState":{"Until":200000000,"Power":100}})")};
        activate->Accept(user, output);
    }
    EXPECT_EQ(state(), "4 jade, 4 ruby, 150 money, 0 troops, 1 today");
    EXPECT_EQ(activate->Refusal(), "User can not activate abilities while ability expiration time did not pass");

    // This activation ended 10 seconds ago, on the same day, so its count is still valid and the
    // daily limit applies.
    Have(R"({"Resources":{},"TodayActivationCount":100,"ActivationFinishTime":99990000})");
    EXPECT_EQ(activate->Refusal(), "User can not activate ability more than 100 times per day");
}

TEST_F(DragonTest, ABetterAbilityTakesThePlaceOfTheChosenOne) {
    Have(
        R"({"ActivationFinishTime":200000000,"Resources":{},
            "Abilities":[{"TypeId":1,"ConstructionInfo":{"Level":1}},{"TypeId":3,"ConstructionInfo":{"Level":1}}],
            "SelectedAbilitiesLevelById":{"1":1}})");
    auto user = AppModel::EditUser();
    user.Dragon().UpdateSelectedAbilities();
    // The selected abilities can't change while they are active.
    EXPECT_EQ(user.Dragon().SelectedAbilities().First(), Money);
    // Once no activation is running, the update replaces `Money` with `Slots`, the researched
    // ability that hides it.
    user.Dragon().Edit().ActivationFinishTime.reset();
    user.Dragon().UpdateSelectedAbilities();
    EXPECT_EQ(user.Dragon().SelectedAbilities().First(), Slots);
    EXPECT_EQ(user.Dragon().GetActivatableAbilities(false).Count(), 1);
    EXPECT_EQ(user.Dragon().GetActivatableAbilities(true).Count(), 0);
}

TEST_F(DragonTest, EffectsSpeedUpWhatRuns) {
    Have(
        R"({"Abilities":[
                {"TypeId":1,
                 "ConstructionInfo":{"Level":1,"ConstructionStartTime":100000000,"ConstructionFinishTime":100100000}}],
            "HitsRefreshTime":100100000})");
    auto user = AppModel::EditUser();
    // Both effects last until second 200,000, so they are active now. The first speeds up only the
    // research, the second only the refresh of the hits.
    for (const char* effect :
         {R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":27,"ActiveState":{"Id":1,"Until":200000000,"Power":25}})",
          R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":29,"ActiveState":{"Id":2,"Until":200000000,"Power":100}})"})
        user.Effect().AddOrMergeEffect(FromNames<EffectItem>(effect));
    // Both have 100 seconds left. A power of 25 divides this by 1.25, which gives 80, and a power
    // of 100 divides it by 2, which gives 50.
    user.Dragon().UpdateAbilitiesAcceleration(Second(100'000));
    user.Dragon().UpdateHitsRefreshTime(Second(100'000));
    EXPECT_EQ(user.Dragon().Data().Abilities[0]->ConstructionInfo->ConstructionFinishTime, Second(100'080));
    EXPECT_EQ(user.Dragon().Data().HitsRefreshTime, Second(100'050));
}

TEST_F(DragonTest, HitsAreToldToTheServerOnce) {
    Have(R"({"HitsCount":2,"MonsterHitsList":[{"Damage":10,"Points":2},{"Damage":30,"Points":5},{"Damage":9}]})");
    const auto health = [] { return AppModel::ReadUser().Dragon().GetCurrentMonsterHealth(); };
    const auto told = [] {
        const auto request = New<RequestDto>();
        AppModel::ServerRequestResponse().InitRequestDto(*request);
        return request;
    };
    // The health is the sum of the damage of the unused hits: 10 + 30 + 9 = 49.
    EXPECT_EQ(health(), 49);
    EXPECT_TRUE(AppModel::EditUser().Dragon().TryMakeHit());
    EXPECT_EQ(health(), 39);
    EXPECT_EQ(AppModel::ReadUser().Dragon().Data().DragonPoints, 2);
    // Filling a request also takes the count of new hits, so the next request has none to tell.
    const auto request = told();
    EXPECT_EQ(request->DragonHitsMade, 1);
    EXPECT_FALSE(told()->DragonHitsMade);
    {
        auto user = AppModel::EditUser();
        // The hit of the failed request counts as untold again, and the next request must contain
        // it.
        AppModel::ServerRequestResponse().UndoRequestDto(request);  // The request has failed.
        EXPECT_TRUE(user.Dragon().TryMakeHit());
        EXPECT_FALSE(user.Dragon().TryMakeHit());  // There are no more hits.
        user.Dragon().Edit().HitsCount = 2;        // This is a refresh that doesn't contain the two hits.
        for (const auto& hit : user.Dragon().Edit().MonsterHitsList) hit->Used = false;
        // Makes the two untold hits again on the refreshed list, which leaves 49 - 10 - 30 = 9
        // health. Otherwise the refresh would bring them back to the player.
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
    // `Have` replaces the dragon before each refresh, so no case depends on the one before.
    const auto refresh = [&](const char* dragon) {
        Have(dragon);
        return New<ActionSteps<DragonRefreshMonsterCmd>>()->Try(state);
    };
    // All hits in the list are used, so the monster is dead. The player gets points, and the fight
    // is counted. The last refresh, at second 99,000, was on the same day, so the count goes on
    // from 7 to 8.
    EXPECT_EQ(
        refresh(
            R"({"MonsterMaxHealth":100,"HitsCount":3,"MonsterHitsList":[{"Used":1}],"TodayFightsCount":7,
                "LastRefreshTime":99000000})"),
        "75 points, 3 hits, 8 today");
    // After 100 fights on one day, a killed monster gives no points, and the count stays.
    EXPECT_EQ(
        refresh(
            R"({"MonsterMaxHealth":100,"HitsCount":3,"MonsterHitsList":[{"Used":1}],"TodayFightsCount":100,
                "LastRefreshTime":99000000})"),
        "0 points, 3 hits, 100 today");
    // The last refresh, at second 9,000, was on the day before. The count starts again at 1, and
    // the points are paid again.
    EXPECT_EQ(
        refresh(
            R"({"MonsterMaxHealth":100,"HitsCount":3,"MonsterHitsList":[{"Used":1}],"TodayFightsCount":100,
                "LastRefreshTime":9000000})"),
        "75 points, 3 hits, 1 today");
    // The monster is still alive, so there are no points and no new fight. But the refresh time of
    // the hits has come, which fills them up to 6.
    EXPECT_EQ(
        refresh(R"({"MonsterMaxHealth":100,"MonsterHitsList":[{}],"TodayFightsCount":7,"HitsRefreshTime":100000000})"),
        "0 points, 6 hits, 7 today");
    // With a living monster and no refresh time, nothing changes.
    EXPECT_EQ(refresh(R"({"MonsterMaxHealth":100,"MonsterHitsList":[{}],"TodayFightsCount":7})"),
              "0 points, 0 hits, 7 today");
}

TEST_F(DragonTest, NewNamesAndHitsCostGold) {
    const auto rename = [](const char* name) {
        return New<ActionSteps<DragonRenameCmd>>(name)->Try([] {
            return Format("{0}, {1} gold", AppModel::ReadUser().Dragon().Data().DragonName,
                          AppModel::ReadUser().Resources().Raw()->GoldMoney);
        });
    };
    // The first name is free, and later ones cost 50 gold. `Try` doesn't keep the rename, so the
    // test must set `RenameCount` itself.
    EXPECT_EQ(rename("Smoke"), "Smoke, 300 gold");
    EXPECT_EQ(rename(""), "Invalid dragon name");
    AppModel::EditUser().Dragon().Edit().RenameCount = 1;
    EXPECT_EQ(rename("Smoke"), "Smoke, 250 gold");

    // The renames weren't kept either, so the player still has 300 gold, and the six hits cost all
    // of it.
    const auto buyHits = New<ActionSteps<DragonBuyHitsCmd>>();
    EXPECT_EQ(buyHits->Try([] {
        return Format("{0} hits, {1} gold", AppModel::ReadUser().Dragon().Data().HitsCount,
                      AppModel::ReadUser().Resources().Raw()->GoldMoney);
    }),
              "6 hits, 0 gold");
    // Hits can't be bought while one is left.
    AppModel::EditUser().Dragon().Edit().HitsCount = 1;
    EXPECT_NE(buyHits->Refusal(), "");
}

}
}
