/*
 * Checks how quests, daily quests, packs, tournaments and events for generals are filtered, sorted
 * and scored on the client. Most tests build quests and their states as JSON, load them with a
 * helper that starts a new session, and compare the ids that a list returns, in order. Static
 * quests and the player's states are separate inputs joined by the quest's id, so both must name
 * the same ids. Deadlines lie a millisecond or so from the fixed time, which shows on which side
 * of a limit a quest falls. The tournament tests share this setup and add a reader for gathered
 * points.
 */
#include "base/Number.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/ClientSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// Tests the lists of quests. The current time is 1000 minutes after the epoch, which is 60000000 in the test data.
class QuestListTest : public PlayerFixture {
protected:
    // Times in the data are milliseconds: 1000 minutes of 60000 each make 60000000. A deadline of
    // 60000001 is thus still ahead, by one millisecond.
    QuestListTest() { AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1000)); }

    // The quests and states come without their outer brackets, which are added here. The last
    // argument is put inside QuestData right after the list of states, so it must begin with a
    // comma when it isn't empty.
    static void Open(const std::string& quests, const std::string& states, const std::string& more = "") {
        const std::string data = R"({"NormalizationTime":60000000,"AllianceData":{},"QuestData":{"OpenedStates":[)" +
                                 states + "]" + more + "}}";
        // Some tests call this more than once, so a running session is stopped before the next
        // sign-in.
        if (AppModel::IsActive()) AppModel::Stop();
        SignIn(data.c_str());
        AppModel::EditUser().Quests().Update(
            FromNames<List<Ref<const Quest>>>("[" + quests + "]"));
    }
    static String Ids(const List<Ref<QuestState>>& states) {
        return String::Join(" ", states.Select([](const auto& state) { return ToString(state->QuestId); }));
    }

    const TestFolder folder;
};

TEST_F(QuestListTest, TheMainScreenShowsOneQuestForEachThingToDo) {
    SetFeatures({"story_raid_locations_enabled"});
    const std::string quests =
        R"({"Id":1,"CategoryId":160,"Weight":1},{"Id":2,"CategoryId":160,"Weight":2},
           {"Id":3,"CategoryId":160,"Weight":4},{"Id":4,"CategoryId":160,"Weight":5},
           {"Id":5,"CategoryId":160,"Weight":6},{"Id":6,"CategoryId":160,"Weight":7},
           {"Id":7,"CategoryId":160,"Weight":8},{"Id":8,"CategoryId":160,"Weight":9},
           {"Id":9,"CategoryId":40,"Weight":2},{"Id":10,"CategoryId":40,"Weight":1},{"Id":11,"CategoryId":100},
           {"Id":12,"CategoryId":100},{"Id":13,"CategoryId":160,"HideOnClient":4})";
    // The states are listed in another order than the expected one, so the result can't simply
    // repeat the data. Quest 4 gives way to quest 1, which has the same type of troops and a lower
    // weight, and quest 9 gives way to quest 10 in the same category. Quest 12 has no
    // RaidLocation, and quest 13 is hidden on the client. Quest 8 comes before quest 7 although
    // its weight is higher, so weight alone doesn't decide the order.
    const std::string states =
        R"({"QuestId":8,"Completions":[{"ByStats":{"StatsTypeId":32}}]},
           {"QuestId":7,"Completions":[{"ByStats":{"StatsTypeId":20}}]},
           {"QuestId":6,"Completions":[{"ByTroops":{"TroopsTypeId":4}}]},
           {"QuestId":5,"Completions":[{"ByTroops":{"TroopsTypeId":3}}]},
           {"QuestId":4,"Completions":[{"ByTroops":{"TroopsTypeId":1}}]},
           {"QuestId":3,"Completions":[{"ByTroops":{"TroopsTypeId":2}}]},
           {"QuestId":2,"Completions":[{"ByTroops":{"TroopsTypeId":5}}]},
           {"QuestId":1,"Completions":[{"ByTroops":{"TroopsTypeId":1}}]},{"QuestId":9},{"QuestId":10},
           {"QuestId":11,"Completions":[{"RaidLocation":{}}]},{"QuestId":12,"Completions":[{"ByServer":{}}]},
           {"QuestId":13,"Completions":[{"ByStats":{"StatsTypeId":3}}]})";
    Open(quests, states);
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedVantrelQuests()), "11 10 1 3 5 8 7");
}

TEST_F(QuestListTest, AchievementsShowTheirNextLevels) {
    const std::string quests =
        R"({"Id":1,"CategoryId":120,"Weight":9},{"Id":2,"CategoryId":120,"Weight":3},
           {"Id":3,"CategoryId":120,"Weight":4},{"Id":4,"CategoryId":120,"Weight":1},
           {"Id":5,"CategoryId":120,"Weight":2},{"Id":6,"CategoryId":120,"Weight":5})";
    const std::string states =
        R"({"QuestId":1,"Completions":[{"ByStats":{"StatsTypeId":0}}]},
           {"QuestId":2,"Completions":[{"ByStats":{"StatsTypeId":9}}]},
           {"QuestId":3,"Completions":[{"ByStats":{"StatsTypeId":9}}]},
           {"QuestId":4,"Completions":[{"ByStats":{"StatsTypeId":29}}]},
           {"QuestId":5,"Completions":[{"ByStats":{"StatsTypeId":5}}]},
           {"QuestId":6,"Completions":[{"ByStats":{"StatsTypeId":5}}]})";
    Open(quests, states);
    // One quest remains for each StatsTypeId, the one with the lowest weight: quest 2 (3) hides
    // quest 3 (4), and quest 5 (2) hides quest 6 (5). Weight doesn't order the rest, as quest 1 is
    // first with the highest, 9.
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedAchievementQuests()), "1 2 4 5");
    // The quests and states are the same as before, and only DailyData is added. That alone moves
    // quest 4 ahead of quest 2.
    Open(quests, states, R"(,"DailyData":{})");
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedAchievementQuests()), "1 4 2 5");
}

TEST_F(QuestListTest, ARefreshTellsWhatChanged) {
    // The factors differ from the fourth decimal on. Going from 1 to 2 points changes 1.2341 to
    // 1.2344, both 1.234 when rounded to three decimals, and nothing is told. Going from 2 to 3
    // points gives 1.2346, rounded to 1.235, and the player is notified.
    Open(
        R"({"Id":1,"CategoryId":80},{"Id":2,"CategoryId":80},
           {"Id":3,"CategoryId":200,"TournamentPointsToBonusFactor":{"Items":{"1":1.2341,"2":1.2344,"3":1.2346}}})",
        R"({"QuestId":1,"StateId":5,"ColorIndex":4,"Completions":[{}]},{"QuestId":2,"StateId":5,"Completions":[{}]},
           {"QuestId":3,"StateId":5,"Completions":[{"Tournament":{"OverallPoints":1}}]})");
    // Kept from before the refresh, to check later that the refresh has updated this state and not
    // put another in its place.
    const auto state = AppModel::ReadUser().Quests().GetStateByQuestId(1);
    Watch("states", AppModel::ReadUser().Quests().StatesChanged);
    Watch("state", AppModel::ReadUser().Quests().QuestStateChanged);
    // Returns the events first and the notifications after them, as one string. In the first
    // refresh quests 1 and 2 change their StateId, so "state" comes twice, and then "states" once
    // for the list. Quest 2 ends without a finished completion, so only one "completed" follows.
    // The second refresh leaves both quests out, which removes their states and raises "states"
    // alone.
    const auto refresh = [&](const char* states) {
        Refresh((R"({"NormalizationTime":60000000,"AllianceData":{},"QuestData":{"OpenedStates":[)" +
                 std::string(states) + "]}}")
                    .c_str());
        std::string told;
        for (const auto& event : Raised()) told += event + " ";
        auto user = AppModel::EditUser();
        // Notifications held aside have to be flushed before the loop, which stops at the first
        // empty result. An unexpected kind adds a question mark, so it breaks the comparison too.
        user.Notifications().FlushSideNotifications();
        while (const auto notification = user.Notifications().Dequeue())
            told += notification.Is<QuestCompletedNotification>()                 ? "completed "
                    : notification.Is<TournamentBonusFactorChangedNotification>() ? "factor "
                                                                                  : "? ";
        return told;
    };
    // Quest 1 is completed, and quest 2 has failed.
    EXPECT_EQ(
        refresh(
            R"({"QuestId":1,"StateId":9,"Completions":[{"StateId":9}]},{"QuestId":2,"StateId":9,"Completions":[{}]},
               {"QuestId":3,"StateId":5,"Completions":[{"Tournament":{"OverallPoints":2}}]})"),
        "state state states completed ");
    EXPECT_EQ(state, AppModel::ReadUser().Quests().GetStateByQuestId(1));
    EXPECT_EQ(refresh(R"({"QuestId":3,"StateId":5,"Completions":[{"Tournament":{"OverallPoints":3}}]})"),
              "states factor ");
    EXPECT_FALSE(AppModel::ReadUser().Quests().HasOpenState(1));
}

TEST_F(QuestListTest, TheStoryGoesOnWhileARewardWaits) {
    // Quest 1 is finished but still among the open states, and it is listed first. The story must
    // nevertheless point to its next step, quest 2, which is still in progress.
    Open(
        R"({"Id":1,"CategoryId":100},{"Id":2,"CategoryId":100})",
        R"({"QuestId":1,"StateId":9,"Completions":[{"StateId":9,"RaidLocation":{"StoryId":1,"StepId":1}}]},
           {"QuestId":2,"StateId":5,"Completions":[{"RaidLocation":{"StoryId":1,"StepId":2}}]})");
    EXPECT_EQ(AppModel::ReadUser().Quests().RaidStoryState()->QuestId, 2);
}

TEST_F(QuestListTest, EachListHasItsQuests) {
    const std::string quests =
        R"({"Id":1,"CategoryId":80,"Weight":5},{"Id":2,"CategoryId":80,"Weight":5},{"Id":3,"CategoryId":10,"Weight":1},
           {"Id":4,"CategoryId":140},{"Id":5,"CategoryId":10,"Weight":2},{"Id":6,"CategoryId":180,"Weight":6},
           {"Id":7,"CategoryId":230},{"Id":8,"CategoryId":230},{"Id":9,"CategoryId":10})";
    const std::string states =
        R"({"QuestId":1},{"QuestId":2},{"QuestId":3,"Completions":[{"ByBuilding":{"SotId":138,"Level":3}}]},
           {"QuestId":4,"StateId":5},{"QuestId":5,"TimeDeadline":60000001},
           {"QuestId":6,"PrototypeId":220000,"HideUntil":60060000},{"QuestId":7,"TimeDeadline":60000001},
           {"QuestId":8,"TimeDeadline":60000000},{"QuestId":9,"StateId":9})";
    Open(quests, states);
    const auto user = AppModel::ReadUser();
    const auto& list = user.Quests();
    EXPECT_EQ(list.GetRecommendedQuest()->QuestId, 2)
        << "It is the last one with the lowest weight, and quest 3 is too hard";
    // Quest 7 has the same deadline as quest 5, but its category puts it among the gifts below.
    EXPECT_EQ(Ids(list.GetTemporaryQuests(false)), "5");
    EXPECT_EQ(Ids(list.GetVariaQuests()), "");
    // Quest 6 is hidden until 60060000, which is exactly minute 1001, so it appears at that very
    // moment and not after it.
    AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1001));
    EXPECT_EQ(Ids(list.GetVariaQuests()), "6");
    // The clock must go back before the gifts are read, because the deadline of quest 7 has passed
    // by minute 1001. At minute 1000 it has one millisecond left, while the deadline of quest 8
    // equals the current time and counts as over.
    AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1000));
    EXPECT_EQ(Ids(list.GetGiftStates()), "7");
    EXPECT_EQ(Ids(list.GetCompletedQuests()), "9");
    EXPECT_EQ(Ids(list.GetQuests(QuestCategoryId::Features)), "1 2");
}

TEST_F(QuestListTest, QuestsOfTheDay) {
    const std::string quests =
        R"({"Id":1,"CategoryId":140,"DailyQuestKind":1},{"Id":2,"CategoryId":140,"DailyQuestKind":2},
           {"Id":3,"CategoryId":140,"DailyQuestKind":3},{"Id":4,"CategoryId":140,"DailyQuestKind":1},
           {"Id":5,"CategoryId":140})";
    const std::string states =
        R"({"QuestId":1,"StateId":0,"Completions":[{"Daily":{"DurationMinutes":5}}]},
           {"QuestId":2,"StateId":9,"Completions":[{"Daily":{"DurationMinutes":9}}]},
           {"QuestId":3,"StateId":9,"Completions":[{"Daily":{"DurationMinutes":1}}]},
           {"QuestId":4,"StateId":5,"Completions":[{"Daily":{"DurationMinutes":30}}]},
           {"QuestId":5,"StateId":9,"Completions":[{"Daily":{"DurationMinutes":3}}]})";
    Open(quests, states,
         R"(,"DailyData":{"FirstRefreshTime":59400000,"LastRefreshTime":59400000,"RefreshesNumber":2})");
    Configure(
        R"("SceneObjectTypes":[],
           "DailyQuestData":{"RefreshesNumberPerDay":3,"RefreshDelayHours":2,"MaximumClosedQuests":2})");
    const auto user = AppModel::ReadUser();
    const auto& list = user.Quests();
    // The quest in progress, 4, comes first. The finished ones follow by duration, with 1, 3 and 9
    // minutes for quests 3, 5 and 2, and quest 1, not yet started, is last.
    EXPECT_EQ(Ids(list.GetSortedDailyQuests()), "4 3 5 2 1");
    EXPECT_EQ(list.GetDailyQuestCountByKind(DailyQuestKind::Vip), 1);
    // Quest 5 names no kind and counts as a daily one, together with quests 1 and 4.
    EXPECT_EQ(list.GetDailyQuestCountByKind(DailyQuestKind::Daily), 3);
    EXPECT_EQ(list.UnclaimedDailyQuestsCount(), 1)
        << "Quests for alliances and VIP don't count without an alliance or VIP";
    EXPECT_FALSE(list.IsCompletedAllDaily());

    // The last refresh was 10 minutes ago.
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 1).AddMinutes(990 + 120));
    // This uses up the three refreshes allowed per day, so the next one has to wait for midnight
    // and not only for the delay of two hours.
    list.DailyQuestData()->RefreshesNumber = 3;
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 2));
    // The number goes back below the limit, so that the next result comes from the delay: 23:00
    // and two hours would be 01:00, and midnight is earlier.
    list.DailyQuestData()->RefreshesNumber = 2;
    list.DailyQuestData()->LastRefreshTime = DateTime(1970, 1, 1).AddHours(23);
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 2)) << "The next day begins before the delay ends";
}

TEST_F(QuestListTest, PacksShowWhatIsOpenAndWhatIsClosed) {
    SetFeatures({SignInParameter<PeriodicQuestSettings>("periodic_quests_settings",
                                                        R"({"Enabled":1,"MinRequiredUserLevel":1})")});
    // Group 2 stands first but has no quests, and group 3 is absent. In group 1, quest 1 carries
    // its own state, while the state of quest 2 is found among the open ones. The open state of
    // quest 3 names group 2, so it is not listed for group 1. Quest 4 has a prototype of its own
    // and all 3 of the 3 points needed, which makes it the completed pack and keeps it out of the
    // ordinary states.
    const std::string pack =
        R"(,"PeriodicData":{"Groups":[
               {"GroupId":2,"DeadLine":9,"PeriodicQuestsData":[]},
               {"GroupId":1,"DeadLine":5,
                "PeriodicQuestsData":[
                    {"GroupId":1,"QuestStateId":20,"QuestId":1,"QuestState":{"QuestId":1}},
                    {"GroupId":1,"QuestStateId":10,"QuestId":2},{"GroupId":1,"QuestStateId":10,"QuestId":3},
                    {"GroupId":1,"QuestStateId":20,"QuestId":4,
                     "QuestState":{
                         "QuestId":4,
                         "Completions":[{"Periodic":{"CurrentPoints":3,"QuestData":{"NeedCollectPoints":3}}}]},
                     "QuestStaticData":{"PrototypeId":300023}}]}]})";
    Open(R"({"Id":1})", R"({"QuestId":2,"PeriodicQuestGroupId":1,"StateId":9},{"QuestId":3,"PeriodicQuestGroupId":2})",
         pack);
    const auto user = AppModel::ReadUser();
    const auto& packs = user.PeriodicQuests();
    using enum PeriodicQuestGroupId;
    EXPECT_EQ(Ids(packs.GetAllPeriodicQuestStates(Daily)), "1 2");
    EXPECT_EQ(packs.GetAllGroupsCompletedQuestsCount(), 1);
    EXPECT_EQ(packs.GetFirstUnclosedGroup(), Daily);
    // A group that is present without quests counts as closed, but a group missing from the data
    // does not.
    EXPECT_TRUE(packs.IsQuestsGroupClosed(Weekly));
    EXPECT_FALSE(packs.IsQuestsGroupClosed(Monthly));
    EXPECT_TRUE(packs.IsPerformPackExistsAndComplete(Daily));
    EXPECT_FALSE(packs.IsPerformPackExistsAndComplete(Weekly));
    // Only quest 1 was loaded as a static quest, so the other ids of the pack are unknown. Each id
    // is wrapped in a state just to reuse the helper that prints them.
    EXPECT_EQ(Ids(packs.GetKnownQuestIds().Select([](int32_t id) {
        const auto state = New<QuestState>();
        state->QuestId = id;
        return state;
    })), "1");
    std::optional<PeriodicQuestGroupId> first;
    packs.GetFirstSpecialGroupDeadline(first);
    EXPECT_EQ(first, Daily);
}

TEST_F(QuestListTest, ChoicesCountWhenTheyAreComplete) {
    const std::string slots =
        R"("SelectableBonuses":[
               {"Bonuses":[{"BonusesId":1,"Experience":1},{"BonusesId":2,"Experience":2}]},
               {"Bonuses":[{"BonusesId":3,"Experience":30}]}])";
    Open(R"({"Id":1,"Bonuses":{"Experience":500},)" + slots + "}", R"({"QuestId":1,)" + slots + "}");
    const auto user = AppModel::ReadUser();
    const auto state = user.Quests().GetStateByQuestId(1);
    const auto quest = user.Quests().GetQuestById(1);
    using Experience = std::pair<int64_t, int64_t>;
    // Pairs the two ways of counting. With one choice in each slot, 2 and 30 make 32 both ways,
    // and the fixed 500 is replaced, not added to. With a slot left open, the first number falls
    // back to 500, while the second counts the choices made so far. Of two choices in one slot,
    // only the first counts. Without a list of choices, both give 500.
    const auto earned = [&](const List<int32_t>& ids) {
        return Experience(user.Quests().GetBonuses(*state, ids)->Experience,
                          QuestWrapper::GetEarnedBonuses(*quest, *state, ids)->Experience);
    };
    EXPECT_EQ(earned({2, 3}), Experience(32, 32));
    EXPECT_EQ(earned({2}), Experience(500, 2));
    EXPECT_EQ(earned({1, 2}), Experience(500, 1)) << "Both rewards belong to the same slot";
    EXPECT_EQ(earned(nullptr), Experience(500, 500));
}

TEST_F(QuestListTest, GeneralsHaveEventsOfTwoKinds) {
    Open("", "");
    auto user = AppModel::EditUser();
    auto& events = user.GlobalEvents();
    EXPECT_EQ(events.GetActiveLevelUpGeneralsEvents().Count(), 0);
    // Only events 1 and 4 are active, and TemplateId separates the two kinds. Event 2 ends exactly
    // now and is over, event 3 has no end date, and event 5 has no data for generals, so none of
    // them is in either list.
    events.UpdateGeneralsEvents(
        nullptr,
        FromNames<List<Ref<const GlobalEvent>>>(
            R"([{"Id":1,"DateFilter":{"DateTo":60000001},"GlobalEventGeneralsData":{}},
                {"Id":2,"DateFilter":{"DateTo":60000000},"GlobalEventGeneralsData":{}},
                {"Id":3,"DateFilter":{},"GlobalEventGeneralsData":{}},
                {"Id":4,"DateFilter":{"DateTo":60000001},"GlobalEventGeneralsData":{"TemplateId":1}},
                {"Id":5,"DateFilter":{"DateTo":60000001}}])"));
    const auto idOf = [](const auto& event) { return event->Id; };
    EXPECT_THAT(events.GetActiveLevelUpGeneralsEvents().Select(idOf), testing::ElementsAre(1));
    EXPECT_THAT(events.GetActiveRobberyGeneralsEvents().Select(idOf), testing::ElementsAre(4));
}

class TournamentTest : public QuestListTest {
protected:
    // Returns -1 when nothing was gathered for this type, which keeps that case apart from a score
    // of 0. The quest must have a state with a Tournament completion, since neither is checked
    // here.
    static double Points(int32_t questId, TournamentStatsType type) {
        const auto state = AppModel::ReadUser().Quests().GetStateByQuestId(questId);
        const auto& gathered = state->Find(&QuestCompletion::Tournament)->GatheredUserPoints;
        const auto item = gathered ? gathered.FirstOrDefault([&](const auto& each) { return each->StatsType == type; })
                                   : nullptr;
        return item ? item->Value : -1;
    }
};

TEST_F(TournamentTest, ScoreWhatThePlayerDoes) {
    // Each point of experience (type 8) counts 2, and each trained troop (type 3) counts 0.5. A
    // gain of 6 thus gives 12, or 36 for quest 4 with its factor of 3.
    const std::string weights = R"("StatisticsWeights":[{"StatsType":8,"Value":2},{"StatsType":3,"Value":0.5}])";
    Open(
        R"({"Id":1,"PrototypeId":71,"CategoryId":200,)" + weights + R"(},{"Id":2,"CategoryId":200,)" + weights +
            R"(},{"Id":3,"CategoryId":200},{"Id":4,"CategoryId":200,)" + weights + "}",
        R"({"QuestId":1,"PrototypeId":71,"Completions":[{"Tournament":{}}]},
           {"QuestId":2,"TimeDeadline":59999999,"Completions":[{"Tournament":{}}]},
           {"QuestId":3,"Completions":[{"Tournament":{}}]},
           {"QuestId":4,"Completions":[{"Tournament":{"GlobalMissionLocalFactor":3}}]})");
    auto user = AppModel::EditUser();
    auto& events = user.GlobalEvents();
    using enum TournamentStatsType;
    events.ExperienceGained(6);
    EXPECT_EQ(Points(1, ExperienceGained), 12);
    EXPECT_EQ(Points(2, ExperienceGained), -1) << "The tournament is over";
    EXPECT_EQ(Points(3, ExperienceGained), -1) << "The tournament counts other actions";
    EXPECT_EQ(Points(4, ExperienceGained), 36) << "The points must count three times";
    // Losing 7 takes away 14 from the 12 gathered, and the score stops at 0 instead of going down
    // to -2.
    events.ExperienceGained(-7);
    EXPECT_EQ(Points(1, ExperienceGained), 0);

    double sum = 0;
    // Half of 0.6, 5 and 7 is 0.3, 2.5 and 3.5, which are rounded up to 1, 3 and 4. Each gain is
    // rounded before it is added: the sum is 8, while rounding the total of 6.3 would give 7.
    for (const auto& [points, scored] : {std::pair(0.6, 1.0), {5.0, 3.0}, {7.0, 4.0}}) {
        events.AddTournamentPoints(TroopsTrained, points, true);
        EXPECT_EQ(Points(1, TroopsTrained), sum += scored) << points;
    }

    // Both entries share a PrototypeId, so the QuestId must decide which tournament gets them, and
    // the 100 must not reach quest 1. A type without a weight, 13, is still recorded.
    events.ApplyTournamentStatistics(FromNames<List<Ref<TournamentStatistics>>>(
        R"([{"PrototypeId":71,"QuestId":2,"Statistics":[{"StatsType":8,"Value":100}]},
            {"PrototypeId":71,"QuestId":1,"Statistics":[{"StatsType":8,"Value":1.5},{"StatsType":13,"Value":3}]}])"));
    EXPECT_EQ(Points(1, ExperienceGained), 1.5);
    EXPECT_EQ(Points(1, DragonMonsterKilled), 3);
}

TEST_F(TournamentTest, MultiplyTheirPrizes) {
    // Opens a new session for each case. The first argument is a list of members without braces,
    // and the second is a whole object. The result is -1 when there is no factor, which differs
    // from a factor of 1.
    const auto factor = [](const char* quest, const char* tournament) {
        Open(R"({"Id":1,"CategoryId":200,)" + std::string(quest) + "}",
             R"({"QuestId":1,"Completions":[{"Tournament":)" + std::string(tournament) + "}]}");
        const auto user = AppModel::ReadUser();
        return user.GlobalEvents().GetTournamentPointsToBonusFactor(*user.Quests().GetStateByQuestId(1)).value_or(-1);
    };
    const char* personal =
        R"("TournamentPointsToBonusFactor":{"Items":{"200":3,"100":2}},
           "TournamentAlliancePointsToBonusFactor":[{"AllianceMembersCountMax":9,"Items":{"1":7}}])";
    // The personal table wins over the one for alliances, whose 5 points would give 7. Below the
    // lowest limit, 100, the factor is 1. The limit itself is enough for 2, and points beyond the
    // last limit keep 3, though the table isn't written in rising order.
    EXPECT_EQ(factor(personal, R"({"OverallPoints":99,"AllianceOverallPoints":5})"), 1);
    EXPECT_EQ(factor(personal, R"({"OverallPoints":100})"), 2);
    EXPECT_EQ(factor(personal, R"({"OverallPoints":1000})"), 3);
    const char* alliances =
        R"("TournamentAlliancePointsToBonusFactor":[
               {"AllianceMembersCountMin":5,"AllianceMembersCountMax":9,"Items":{"1":7}},
               {"AllianceMembersCountMin":10,"AllianceMembersCountMax":20,"Items":{"1":8}}])";
    // With only the table for alliances, the number of members picks the row first: 10 falls into
    // the second one. A known number outside both rows, such as 3, gives no factor at all.
    EXPECT_EQ(factor(alliances, R"({"AllianceOverallPoints":1,"AllianceMembersCount":10})"), 8);
    EXPECT_EQ(factor(alliances, R"({"AllianceOverallPoints":1})"), 7) << "The number of members isn't known yet";
    EXPECT_EQ(factor(alliances, R"({"AllianceOverallPoints":1,"AllianceMembersCount":3})"), -1);
    EXPECT_EQ(factor(R"("TournamentForAlliances":1)", "{}"), -1);
}

TEST_F(TournamentTest, TheOneToShow) {
    // This piece closes the brace of its quest, so each use below only opens one and adds the id.
    const std::string quest = R"("CategoryId":200,"StatisticsWeights":[{"StatsType":8,"Value":2}]})";
    Open(
        R"({"Id":1,)" + quest + R"(,{"Id":2,)" + quest + R"(,{"Id":3,)" + quest + R"(,{"Id":4,)" + quest,
        R"({"QuestId":1,"Completions":[{"Tournament":{}}]},
           {"QuestId":2,"TimeDeadline":60000003,"Completions":[{"Tournament":{}}]},
           {"QuestId":3,"TimeDeadline":60000002,"Completions":[{"Tournament":{}}]},
           {"QuestId":4,"TimeDeadline":60000001,"Completions":[]})");
    const auto user = AppModel::ReadUser();
    const auto& events = user.GlobalEvents();
    // The earliest deadline comes first, and quest 1, which has none, is last.
    EXPECT_EQ(Ids(events.Tournaments()), "4 3 2 1");
    // Quest 4 ends sooner but has no Tournament completion, so quest 3 is taken. With true, the
    // choice is quest 2, whose deadline is the latest, and not quest 1 without one. No quest here
    // gives a weight to PvP, so nothing is found for it.
    EXPECT_EQ(events.GetFirstTournament(TournamentStatsType::ExperienceGained, false)->QuestId, 3);
    EXPECT_EQ(events.GetFirstTournament(TournamentStatsType::ExperienceGained, true)->QuestId, 2);
    EXPECT_FALSE(events.GetFirstTournament(TournamentStatsType::PvP, false));
}

}
}
