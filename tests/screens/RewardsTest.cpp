/*
 * Checks how a prize becomes the icons that the reward screens show, when a tournament brings a
 * reward, how one of several rewards is chosen, and whether a prize fits into the player's stores.
 * Several tests fill a UserPrize and pass it through TrophyDataFactory, whose result Show turns
 * into one line of text for comparison. The factory is given the signed-in user, and what an item
 * shows comes from the fixture's configuration, so the ids in the tests must match it, except
 * where a missing item is the point.
 */
#include "model/army/Troops.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/EffectItem.h"
#include "model/market/UserPrizeOrder.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestBonuses.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/SelectableBonusSlot.h"
#include "model/sector/TemporarySkin.h"
#include "screens/features/OpenedFeatures.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemContext.h"
#include "screens/rewards/TrophyKinds.h"
#include "screens/tournaments/TournamentHelper.h"
#include "screens/tournaments/TournamentRewardHelper.h"
#include "services/text/LocalizerWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class RewardsTest : public PlayerFixture {
protected:
    RewardsTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        // A missing text must throw, because the test of names and descriptions looks for
        // exceptions only and could otherwise pass without the texts.
        english->SetNotFoundPolicy(New<LocalizationPolicyThrowException>());
        Localizer::Init(english);
        Configure(R"("SceneObjectTypes":[],
            "BlackMarketData":{"Items":[
                {"Id":303,"BoostData":{"TimeSeconds":600,"ApplicableForLayer":-1}},
                {"Id":404,"ChestData":{"GemLevelFrom":3,"GemLevelTo":5,"GemCount":2}},
                {"Id":700,"BoostData":{"TimeFactor":0.75,"ApplicableForLayer":-1}},
                {"Id":2090,"ResourcesData":{"Resources":{"Money":1500}}},
                {"Id":8000,"ResourceConsumptionData":{"Resources":{"Money":25},"DurationSeconds":86400}},
                {"Id":11100,"EffectData":{"TypeId":1,"TimeSeconds":28800}},
                {"Id":11710,"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":200}},
                {"Id":11711,"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":100}},
                {"Id":11713,"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":50}},
                {"Id":22101,"EffectData":{"TypeId":125,"TimeSeconds":3600,"Power":100}},
                {"Id":2091,"ResourcesData":{"Resources":{}}},
                {"Id":8001,"ResourceConsumptionData":{"DurationSeconds":86400}},
                {"Id":5100,"TemporarySkinData":{"SkinTemplateId":11,"SkinTypeId":4000}}]})");
        SignIn(R"({"Revision":1,"Account":{"Level":5},"AllianceData":{"AllianceId":7}})");
    }
    ~RewardsTest() override { Localizer::Init(nullptr); }

    static Ref<UserPrize> Items(std::initializer_list<int32_t> ids) {
        const auto prize = New<UserPrize>();
        prize->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
        for (const auto id : ids) prize->BlackMarketItems.Add(id, 2);
        return prize;
    }
    // Each icon is written as type, bottom, top and extra value with a space after it, and an
    // empty value still leaves its colon. Two of item 303, with 600 seconds, become
    // "TimeBoost:2:10m: ".
    static std::string Show(const Ref<const UserPrize>& prize, const TrophyConfiguration& configuration = {}) {
        std::string text;
        for (const auto& trophy : TrophyDataFactory::Get(AppModel::ReadUser(), prize, configuration))
            text += Format("{0}:{1}:{2}:{3} ", trophy->TrophyType, trophy->BottomValue, trophy->TopValue,
                           trophy->ExtraValue)
                        .View();
        return text;
    }
};

TEST_F(RewardsTest, EachItemIsOneIconThatTellsWhatItDoes) {
    // The values come from the configured data: 28800 seconds are 8h, and a TimeFactor of 0.75
    // differs from 1 by a quarter, shown as +25%. For the army effects, a Power of 100 means no
    // change, so 200 gives +100% and 50 gives -50%, but for 22101 the Power of 100 is the gain
    // itself. Item 99999 is not configured and gets no icon.
    EXPECT_EQ(Show(Items({303, 404, 700, 2090, 8000, 11100, 11710, 11711, 11713, 22101, 99999})),
              "GemChest:2:: TroopsBoost:2::+25% TimeBoost:2:10m: ResourcePack:2:1,500: Shields:2:8h: "
              "ConsumptionReduce:2:1d:-25% FakeArmy:2:1h:+100% FakeArmy:2:1h:0% ShrinkArmy:2:1h:0% "
              "ShrinkArmy:2:1h:-50% BunkerTroopsCapacity:2:1h:+100% ");
    const auto chest = TrophyDataFactory::Get(AppModel::ReadUser(), Items({404}))[0];
    EXPECT_EQ(chest->AdditionalInformation,
              "Possible contents:\n2 gems, level 3-5\nLevel 3: 33%\nLevel 4: 33%\nLevel 5: 33%");
    // The Power of 20 is positive, so the minus sign comes from the kind of effect.
    const auto lowerUpkeep = FromNames<EffectItem>(R"({"TypeId":1016,"ActiveState":{"Power":20}})");
    EXPECT_EQ(TrophyDataFactory::GetStrength(*lowerUpkeep), "-20%");
}

TEST_F(RewardsTest, APartWithoutItsDataHidesNoOther) {
    // The resources of 2091 are empty, 8001 has none, and neither 5100 nor the empty skin leads to
    // an icon here. Experience and 303 must still appear in spite of the parts around them.
    const auto prize = Items({2091, 8001, 5100, 303});
    prize->TemporarySkins = {New<TemporarySkin>()};
    prize->Experience = 5;
    EXPECT_EQ(Show(prize), "Experience:5:: TimeBoost:2:10m: ");
}

TEST_F(RewardsTest, NamesFitTheAmount) {
    const auto prize = New<UserPrize>();
    prize->SkillPoints = 1;
    prize->VipPoints = 2;
    prize->DragonResources = New<DragonResources>();
    prize->DragonResources->Ruby = 1;
    const auto names = TrophyDataFactory::Get(AppModel::ReadUser(), prize).Select(&TrophyItemData::Name);
    EXPECT_EQ(String::Join(", ", names), "Skill point, VIP points, Ruby");
}

TEST_F(RewardsTest, AfterATournamentTheOwnPlaceOrAVictoryCanBringAReward) {
    struct Case {
        const char* prizes;
        const char* standing;
        QuestStateId state;
        bool hasReward;
    };
    constexpr auto Completed = QuestStateId::Completed, InProgress = QuestStateId::InProgress;
    // Leagues and groups are counted from 1: league 2 means the second entry here, and league 1
    // the empty first one. Positions are counted from 0, so position 2 gets the prize for place 3,
    // and position 3 gets nothing.
    constexpr auto OfLeagues = R"("TournamentUserRatingToBonuses":[{},{"Items":{"3":[{"SkillPoints":1}]}}])",
                   OfGroups = R"("TournamentGroupRatingBonuses":[{"Bonuses":{"Items":{"3":[{"SkillPoints":1}]}}}])",
                   OfAll = R"("TournamentSuperleagueBonuses":{"Items":{"3":[{"SkillPoints":1}]}})";
    // The opponent has no points in these texts. The 3 points therefore win, and without them the
    // result is a draw, which brings nothing. An alliance without an opponent is treated as the
    // winner. The victory of alliance 8 doesn't count, because the player signed in as a member of
    // 7.
    constexpr auto Won = R"("AllianceId":7,"CompetitorAllianceData":{"CompetitorAllianceId":9},
                            "AllianceOverallPoints":3)",
                   WonByOthers = R"("AllianceId":8,"CompetitorAllianceData":{"CompetitorAllianceId":9},
                                    "AllianceOverallPoints":3)",
                   Drawn = R"("AllianceId":7,"CompetitorAllianceData":{"CompetitorAllianceId":9})",
                   WithoutOpponent = R"("AllianceId":7)";
    // A quest in progress brings nothing, even with a winning standing. With UserRequiredPoints
    // the player also needs points of their own, which the Won standing lacks.
    for (const auto& [prizes, standing, state, hasReward] : std::initializer_list<Case>{
             {OfLeagues, R"("UserLeague":2,"UserRatingPosition":2)", Completed, true},
             {OfLeagues, R"("UserLeague":2,"UserRatingPosition":2)", InProgress, false},
             {OfLeagues, R"("UserLeague":2,"UserRatingPosition":3)", Completed, false},
             {OfLeagues, R"("UserLeague":1,"UserRatingPosition":2)", Completed, false},
             {OfGroups, R"("UserGroup":1,"UserRatingPosition":2)", Completed, true},
             {OfGroups, R"("UserGroup":1,"UserRatingPosition":3)", Completed, false},
             {OfAll, R"("SuperLeagueRatingPosition":2)", Completed, true},
             {OfAll, R"("UserRatingPosition":2)", Completed, false},
             {"", Won, Completed, true},
             {"", Won, InProgress, false},
             {R"("UserRequiredPoints":1)", Won, Completed, false},
             {"", Drawn, Completed, false},
             {"", WonByOthers, Completed, false},
             {"", WithoutOpponent, Completed, true}}) {
        TournamentInfo tournament(AppModel::ReadUser(), New<QuestState>());
        tournament.State->StateId = state;
        tournament.State->StaticBonuses = New<UserPrize>();
        // The constants hold only the members of a JSON object, so an empty one becomes {}. The
        // joined string is a temporary that lives until the whole statement ends, which keeps
        // c_str() valid during the call.
        tournament.Quest = FromNames<Quest>(("{" + std::string(prizes) + "}").c_str());
        tournament.Standing = FromNames<QuestCompletionTournament>(("{" + std::string(standing) + "}").c_str());
        EXPECT_EQ(TournamentRewardHelper::HasReward(AppModel::ReadUser(), tournament), hasReward)
            << prizes << " " << standing;
    }
}

TEST_F(RewardsTest, OffersAndQuestsHaveTheirOwnOrder) {
    const auto prize = Items({303, 404, 11100});
    const auto weights = New<QuestBonusesWeights>();
    // Item 303 has no weight and goes last. The others are sorted from the small weight to the
    // large one, 5 before 7.
    weights->BlackMarketItems = {{404, 5}, {11100, 7}};
    prize->Weights = weights;
    EXPECT_EQ(Show(prize), "GemChest:2:: Shields:2:8h: TimeBoost:2:10m: ");
    const auto order = New<UserPrizeOrder>();
    // The weights are still set, but the order now decides. Among these items the larger number
    // comes first, so 303 with 6 moves ahead of 404 with 0.
    order->BlackMarketItemsOrder = {{404, 0}, {303, 6}};
    prize->Order = order;
    EXPECT_EQ(Show(prize), "TimeBoost:2:10m: Shields:2:8h: GemChest:2:: ");

    // Gold comes first and items last. The gems of the dragon stay together.
    prize->Resources = Resources::FromGoldMoney(5);
    prize->DragonResources = New<DragonResources>();
    prize->DragonResources->Jade = prize->DragonResources->Opal = 1;
    order->ResourcesGoldOrder = 0;
    // The numbers 1 and 9 lie on both sides of the 6 of item 303. Gems sorted one by one would be
    // separated by it.
    order->DragonResourcesOpalOrder = 1;
    order->DragonResourcesJadeOrder = 9;
    EXPECT_EQ(Show(prize),
              "Resources:5:: TimeBoost:2:10m: Shields:2:8h: DragonResources:1:: DragonResources:1:: GemChest:2:: ");
}

TEST_F(RewardsTest, ScreensChooseWhatTheySeeAndHow) {
    const auto prize = Items({303});
    prize->Resources = Resources::FromMoney(2'500'000)->Add(*Resources::FromGoldMoney(5));
    prize->Experience = 900;
    EXPECT_EQ(Show(prize, {.ValueFormatRequired = true, .FormatForCount = "+{0}"}),
              "Experience:+900:: Resources:+5:: TimeBoost:+2:10m: Resources:+2.5M:: ");
    // A count equal to the threshold is already hidden, so the 2 of the time boost disappears. The
    // gold goes with ExcludeBonusCrystals, and Experience with the filter.
    EXPECT_EQ(Show(prize, {.Mode = TrophyMode::Rating,
                           .ExcludeBonusCrystals = true,
                           .CountVisibilityThreshold = 2,
                           .Excludes = [](TrophyTypes type, auto&&...) { return type == TrophyTypes::Experience; }}),
              "TimeBoost::: Resources:2.5M:: ");
    EXPECT_EQ(Show(nullptr), "");
}

TEST_F(RewardsTest, EveryKindIsNamedAndDescribed) {
    for (const auto& kind : TrophyKind::All()) {
        if (!*kind.Description) continue;
        EXPECT_NO_THROW(Localized(kind.DescriptionKey(-1), 1, 2)) << kind.Description;
    }
    // Each effect needs two texts, one found by its name and one by its number. A new member of
    // the enum fails here until both exist.
    for (const auto& effect : EnumTableOf<EffectTypeId>().members)
        for (const auto& key : {Format("controls-EffectType-{0}", effect.name),
                                Format("trophyItems-description-effect-{0}", effect.value)})
            EXPECT_NO_THROW(Localized(key)) << key.View();
    for (const auto& member : EnumTableOf<OpenedFeatureKindId>().members) {
        using enum OpenedFeatureKindId;
        const OpenedFeature feature{.Kind = OpenedFeatureKindId(member.value)};
        // These three kinds are not checked, so a missing text for them wouldn't show up here.
        if (feature.Kind == SceneObject || feature.Kind == ExternalBuilding || feature.Kind == WisdomLevel) continue;
        EXPECT_NO_THROW(feature.Name()) << member.name.View();
        EXPECT_NO_THROW(feature.Description()) << member.name.View();
    }

    const auto prize = New<UserPrize>();
    prize->SkillPoints = prize->VipPoints = prize->ConstructionWorkers = prize->ConstructionBlocks =
        prize->LevelUpPoints = 1;
    prize->DragonPoints = prize->Dust = prize->ExternalBuildingScrews = 1;
    prize->Resources = New<Resources>(1, 1, 1, 1, 1, 1, 1, 1, 1);
    // Each amount gives an icon of its own: 5 + 3 single fields and 9 resources make 17.
    EXPECT_EQ(TrophyDataFactory::Get(AppModel::ReadUser(), prize).Count(), 17);
}

TEST_F(RewardsTest, ThePlayerChoosesOneOfSeveralRewards) {
    const auto holder = New<SelectableTrophyItemsHolder>();
    for (const int32_t id : {7, 8, 8}) {
        const auto state = New<SelectableTrophyData>();
        state->InnerTrophyData = New<TrophyItemData>();
        state->SelectableId = id;
        holder->States.Add(state);
    }
    const auto group = New<SelectableTrophyItemGroupContext>();
    group->Set(holder);
    EXPECT_TRUE(group->IsSelectable());
    const auto& options = *group->SelectableTrophyGroups;
    // The click goes to a position, but the choice is stored as an id. Both rewards with the id 8
    // are therefore selected.
    options[1]->OnClick();
    EXPECT_EQ(group->SelectedBonus(), 8);
    EXPECT_TRUE(group->HasSelectedBonus);
    for (const int32_t i : {0, 1, 2}) {
        EXPECT_EQ(options[i]->IsSelected, i > 0);
        EXPECT_EQ(options[i]->ShowOrLabel, i == 1);  // The last two rewards belong together.
    }

    // Only the reward with the id 7 remains. A single reward leaves nothing to choose, and the
    // earlier choice of 8 is dropped.
    holder->States = holder->States.Take(1);
    group->Set(holder);
    EXPECT_FALSE(group->IsSelectable());
    EXPECT_FALSE(options[0]->IsSelectable);
    EXPECT_FALSE(group->SelectedBonus());  // The selected reward is gone.

    group->Set(New<SelectableTrophyItemsHolder>());
    EXPECT_FALSE(group->IsSelectable());
}

TEST_F(RewardsTest, ThePlayerCanChooseWhatHasNoIcon) {
    const auto slot = New<SelectableBonusSlot>();
    slot->Bonuses = List<Ref<UserPrize>>::New();
    for (const int32_t item : {303, 99999}) {
        slot->Bonuses.Add(Items({item}));
        // The id of the bonus becomes the id of the choice. Unlike in a plain list of icons, the
        // unknown item 99999 keeps its place and gets a general name, so that it can still be
        // picked.
        slot->Bonuses.Last()->BonusesId = item;
    }
    const auto quest = New<QuestState>();
    quest->SelectableBonuses = List{slot};
    const auto choices = TrophyDataFactory::GetSelectable(AppModel::ReadUser(), quest);
    ASSERT_EQ(choices.Count(), 1);
    ASSERT_EQ(choices[0]->States.Count(), 2);
    EXPECT_EQ(choices[0]->States[1]->SelectableId, 99999);
    EXPECT_EQ(choices[0]->States[1]->InnerTrophyData->Name, "Reward");
}

TEST_F(RewardsTest, OnlyASmallPartOfAResourceIsLostWithoutAQuestion) {
    Refresh(R"({"Revision":2,"Account":{"Level":5,"Resources":{}}})");
    constexpr double Limit = 80'000;
    {
        auto user = AppModel::EditUser();
        // Money is the resource that this test limits. The clone is changed so that the value
        // behind HugeExceptGoldMoney stays as it is.
        const auto limit = Resources::HugeExceptGoldMoney()->Clone();
        limit->Money = Limit;
        user.Resources().ResourcesLimit = limit;
    }
    // With room for 1000, losing 100 of 1100 is accepted and losing 500 of 1500 is not. With room
    // for 30000, losing 2000 passes but 2100 doesn't, although that is a smaller share than 100 of
    // 1100, so the share alone can't decide. Gold in the prize doesn't change the result.
    const struct {
        double room, money, gold;
        bool fits;
    } cases[] = {{1000, 1000, 0, true},    {1000, 1100, 0, true},       {1000, 1100, 200, true},
                 {1000, 1500, 0, false},   {1000, 1500, 2000, false},   {0, 100, 0, false},
                 {30'000, 32'000, 0, true}, {30'000, 32'100, 0, false}};
    for (const auto& each : cases) {
        // The stock is the limit less the room, such as 80000 - 1000 = 79000.
        AppModel::EditUser().Resources().Raw()->Set(*Resources::FromTUM(0, 0, Limit - each.room));
        const auto prize = New<UserPrize>();
        prize->Resources = Resources::Add(*Resources::FromMoney(each.money), *Resources::FromGoldMoney(each.gold));
        EXPECT_EQ(ResourcesCapacityHelper::HasRoom(AppModel::ReadUser(), prize), each.fits)
            << each.money << " credits and " << each.gold << " gold, room for " << each.room;
    }
}

}
}
