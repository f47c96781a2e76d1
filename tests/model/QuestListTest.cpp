#include "base/Number.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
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
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// Quests and the player's states of them, in wire form. Times are milliseconds; it is 1000 minutes after the epoch.
class QuestListTest : public PlayerFixture {
protected:
    QuestListTest() { AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1000)); }

    static void Open(const std::string& quests, const std::string& states, const std::string& more = "") {
        const std::string data = R"({"t":60000000,"aa":{},"qd":{"q":[)" + states + "]" + more + "}}";
        if (AppModel::IsActive()) AppModel::Stop();
        SignIn(data.c_str());
        AppModel::EditUser().Quests().Update(
            JsonMain::FromJsonStr<List<Ref<const Quest>>>(String("[" + quests + "]")));
    }
    static String Ids(const List<Ref<QuestState>>& states) {
        return String::Join(" ", states.Select([](const auto& state) { return ToString(state->QuestId); }));
    }

    const TestFolder folder;
};

TEST_F(QuestListTest, TheMainScreenShowsOneQuestForEachThingToDo) {
    SetFeatures({"story_raid_locations_enabled"});
    const std::string quests = R"({"l":1,"c":160,"a":1},{"l":2,"c":160,"a":2},{"l":3,"c":160,"a":4},
        {"l":4,"c":160,"a":5},{"l":5,"c":160,"a":6},{"l":6,"c":160,"a":7},{"l":7,"c":160,"a":8},{"l":8,"c":160,"a":9},
        {"l":9,"c":40,"a":2},{"l":10,"c":40,"a":1},{"l":11,"c":100},{"l":12,"c":100},{"l":13,"c":160,"hc":4})";
    const std::string states = R"({"l":8,"c":[{"x":{"t":32}}]},{"l":7,"c":[{"x":{"t":20}}]},{"l":6,"c":[{"p":{"i":4}}]},
        {"l":5,"c":[{"p":{"i":3}}]},{"l":4,"c":[{"p":{"i":1}}]},{"l":3,"c":[{"p":{"i":2}}]},{"l":2,"c":[{"p":{"i":5}}]},
        {"l":1,"c":[{"p":{"i":1}}]},{"l":9},{"l":10},{"l":11,"c":[{"o":{}}]},{"l":12,"c":[{"e":{}}]},
        {"l":13,"c":[{"x":{"t":3}}]})";
    Open(quests, states);
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedVantrelQuests()), "11 10 1 3 5 8 7");
}

TEST_F(QuestListTest, AchievementsShowTheirNextLevels) {
    const std::string quests =
        R"({"l":1,"c":120,"a":9},{"l":2,"c":120,"a":3},{"l":3,"c":120,"a":4},{"l":4,"c":120,"a":1},
        {"l":5,"c":120,"a":2},{"l":6,"c":120,"a":5})";
    const std::string states = R"({"l":1,"c":[{"x":{"t":0}}]},{"l":2,"c":[{"x":{"t":9}}]},{"l":3,"c":[{"x":{"t":9}}]},
        {"l":4,"c":[{"x":{"t":29}}]},{"l":5,"c":[{"x":{"t":5}}]},{"l":6,"c":[{"x":{"t":5}}]})";
    Open(quests, states);
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedAchievementQuests()), "1 2 4 5");
    Open(quests, states, R"(,"a":{})");
    EXPECT_EQ(Ids(AppModel::ReadUser().Quests().GetSortedAchievementQuests()), "1 4 2 5");
}

TEST_F(QuestListTest, ARefreshTellsWhatChanged) {
    Open(R"({"l":1,"c":80},{"l":2,"c":80},{"l":3,"c":200,"bcp":{"s":{"1":1.2341,"2":1.2344,"3":1.2346}}})",
         R"({"l":1,"s":5,"ci":4,"c":[{}]},{"l":2,"s":5,"c":[{}]},{"l":3,"s":5,"c":[{"u":{"go":1}}]})");
    const auto state = AppModel::ReadUser().Quests().GetStateByQuestId(1);
    Watch("states", AppModel::ReadUser().Quests().StatesChanged);
    Watch("state", AppModel::ReadUser().Quests().QuestStateChanged);
    const auto refresh = [&](const char* states) {
        Refresh((R"({"t":60000000,"aa":{},"qd":{"q":[)" + std::string(states) + "]}}").c_str());
        std::string told;
        for (const auto& event : Raised()) told += event + " ";
        auto user = AppModel::EditUser();
        user.Notifications().FlushSideNotifications();
        while (const auto notification = user.Notifications().Dequeue())
            told += notification.Is<QuestCompletedNotification>()                 ? "completed "
                    : notification.Is<TournamentBonusCoeffChangedNotification>() ? "coefficient "
                                                                                 : "? ";
        return told;
    };
    // The first is completed, the second has failed.
    EXPECT_EQ(refresh(R"({"l":1,"s":9,"c":[{"s":9}]},{"l":2,"s":9,"c":[{}]},{"l":3,"s":5,"c":[{"u":{"go":2}}]})"),
              "state state states completed ");
    EXPECT_EQ(state, AppModel::ReadUser().Quests().GetStateByQuestId(1));
    EXPECT_EQ(refresh(R"({"l":3,"s":5,"c":[{"u":{"go":3}}]})"), "states coefficient ");
    EXPECT_FALSE(AppModel::ReadUser().Quests().HasOpenState(1));
}

TEST_F(QuestListTest, TheStoryGoesOnWhileARewardWaits) {
    Open(R"({"l":1,"c":100},{"l":2,"c":100})",
         R"({"l":1,"s":9,"c":[{"s":9,"o":{"y":1,"p":1}}]},{"l":2,"s":5,"c":[{"o":{"y":1,"p":2}}]})");
    EXPECT_EQ(AppModel::ReadUser().Quests().RaidStoryState()->QuestId, 2);
}

TEST_F(QuestListTest, EachListHasItsQuests) {
    const std::string quests = R"({"l":1,"c":80,"a":5},{"l":2,"c":80,"a":5},{"l":3,"c":10,"a":1},{"l":4,"c":140},
        {"l":5,"c":10,"a":2},{"l":6,"c":180,"a":6},{"l":7,"c":230},{"l":8,"c":230},{"l":9,"c":10})";
    const std::string states = R"({"l":1},{"l":2},{"l":3,"c":[{"b":{"i":138,"l":3}}]},{"l":4,"s":5},
        {"l":5,"d":60000001},{"l":6,"i":220000,"m":60060000},{"l":7,"d":60000001},{"l":8,"d":60000000},{"l":9,"s":9})";
    Open(quests, states);
    const auto user = AppModel::ReadUser();
    const auto& list = user.Quests();
    EXPECT_EQ(list.GetRecommendedQuest()->QuestId, 2) << "the last of the lightest; 3 asks for too much";
    EXPECT_EQ(Ids(list.GetTemporaryQuests(false)), "5");
    EXPECT_EQ(Ids(list.GetVariaQuests()), "");
    AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1001));
    EXPECT_EQ(Ids(list.GetVariaQuests()), "6");
    AppModel::ServerTime().SetUtcNow(DateTime(1970, 1, 1).AddMinutes(1000));
    EXPECT_EQ(Ids(list.GetGiftStates()), "7");
    EXPECT_EQ(Ids(list.GetCompletedQuests()), "9");
    EXPECT_EQ(Ids(list.GetFeaturesQuests()), "1 2");
}

TEST_F(QuestListTest, QuestsOfTheDay) {
    const std::string quests = R"({"l":1,"c":140,"dk":1},{"l":2,"c":140,"dk":2},{"l":3,"c":140,"dk":3},
        {"l":4,"c":140,"dk":1},{"l":5,"c":140})";
    const std::string states = R"({"l":1,"s":0,"c":[{"l":{"d":5}}]},{"l":2,"s":9,"c":[{"l":{"d":9}}]},
        {"l":3,"s":9,"c":[{"l":{"d":1}}]},{"l":4,"s":5,"c":[{"l":{"d":30}}]},{"l":5,"s":9,"c":[{"l":{"d":3}}]})";
    Open(quests, states, R"(,"a":{"f":59400000,"r":59400000,"n":2})");
    Configure(R"("sot":[],"dd":{"r":3,"d":2,"m":2})");
    const auto user = AppModel::ReadUser();
    const auto& list = user.Quests();
    EXPECT_EQ(Ids(list.GetSortedDailyQuests()), "4 3 5 2 1");
    EXPECT_EQ(list.GetDailyQuestCountByKind(DailyQuestKind::Vip), 1);
    EXPECT_EQ(list.GetDailyQuestCountByKind(DailyQuestKind::Daily), 3);
    EXPECT_EQ(list.ClosedDailyQuestsCount(), 1) << "those of alliance and VIP are of no use";
    EXPECT_FALSE(list.IsCompletedAllDaily());

    // The last refresh was 10 minutes ago.
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 1).AddMinutes(990 + 120));
    list.DailyQuestData()->RefreshesNumber = 3;
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 2));
    list.DailyQuestData()->RefreshesNumber = 2;
    list.DailyQuestData()->LastRefreshTime = DateTime(1970, 1, 1).AddHours(23);
    EXPECT_EQ(list.GetNextDailyQuestsTime(), DateTime(1970, 1, 2)) << "sooner than after the delay";
}

TEST_F(QuestListTest, PacksShowWhatIsOpenAndWhatIsClosed) {
    SetFeatures({R"(periodic_quests_settings:{"e":1,"l":1})"});
    const std::string pack = R"(,"p":{"g":[{"g":2,"d":9,"p":[]},{"g":1,"d":5,"p":[
        {"g":1,"s":20,"q":1,"qs":{"l":1}},{"g":1,"s":10,"q":2},{"g":1,"s":10,"q":3},
        {"g":1,"s":20,"q":4,"qs":{"l":4,"c":[{"pq":{"b":3,"q":{"c":3}}}]},"sd":{"p":300023}}]}]})";
    Open(R"({"l":1})", R"({"l":2,"pg":1,"s":9},{"l":3,"pg":2})", pack);
    const auto user = AppModel::ReadUser();
    const auto& packs = user.PeriodicQuests();
    using enum PeriodicQuestGroupId;
    EXPECT_EQ(Ids(packs.GetAllPeriodicQuestStates(Daily)), "1 2");
    EXPECT_EQ(packs.GetAllGroupsCompletedQuestsCount(), 1);
    EXPECT_EQ(packs.GetFirstUnclosedGroup(), Daily);
    EXPECT_TRUE(packs.IsQuestsGroupClosed(Weekly));
    EXPECT_FALSE(packs.IsQuestsGroupClosed(Monthly));
    EXPECT_TRUE(packs.IsPerformPackExistsAndComplete(Daily));
    EXPECT_FALSE(packs.IsPerformPackExistsAndComplete(Weekly));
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
    const std::string slots = R"("sb":[{"l":[{"i":1,"e":1},{"i":2,"e":2}]},{"l":[{"i":3,"e":30}]}])";
    Open(R"({"l":1,"b":{"e":500},)" + slots + "}", R"({"l":1,)" + slots + "}");
    const auto user = AppModel::ReadUser();
    const auto state = user.Quests().GetStateByQuestId(1);
    const auto quest = user.Quests().GetQuestById(1);
    using Experience = std::pair<int64_t, int64_t>;
    const auto earned = [&](const List<int32_t>& ids) {
        return Experience(user.Quests().GetBonuses(*state, ids)->Experience,
                          QuestWrapper::GetEarnedBonuses(*quest, *state, ids)->Experience);
    };
    EXPECT_EQ(earned({2, 3}), Experience(32, 32));
    EXPECT_EQ(earned({2}), Experience(500, 2));
    EXPECT_EQ(earned({1, 2}), Experience(500, 1)) << "two of one slot";
    EXPECT_EQ(earned(nullptr), Experience(500, 500));
}

TEST_F(QuestListTest, GeneralsHaveEventsOfTwoKinds) {
    Open("", "");
    auto user = AppModel::EditUser();
    auto& events = user.GlobalEvents();
    EXPECT_EQ(events.GetActiveLevelUpGeneralsEvents().Count(), 0);
    events.UpdateGeneralsEvents(nullptr, JsonMain::FromJsonStr<List<Ref<const GlobalEvent>>>(
        R"([{"i":1,"d":{"f":60000001},"ge":{}},{"i":2,"d":{"f":60000000},"ge":{}},{"i":3,"d":{},"ge":{}},
            {"i":4,"d":{"f":60000001},"ge":{"t":1}},{"i":5,"d":{"f":60000001}}])"));
    const auto idOf = [](const auto& event) { return event->Id; };
    EXPECT_THAT(events.GetActiveLevelUpGeneralsEvents().Select(idOf), testing::ElementsAre(1));
    EXPECT_THAT(events.GetActiveRobberyGeneralsEvents().Select(idOf), testing::ElementsAre(4));
}

class TournamentTest : public QuestListTest {
protected:
    static double Points(int32_t questId, TournamentStatsType type) {
        const auto state = AppModel::ReadUserOrUseCurrent().Quests().GetStateByQuestId(questId);
        const auto& gathered = QuestWrapper::GetCompletionByTournament(*state)->GatheredUserPoints;
        const auto item = gathered ? gathered.FirstOrDefault([&](const auto& each) { return each->StatsType == type; })
                                   : nullptr;
        return item ? item->Value : -1;
    }
};

TEST_F(TournamentTest, ScoreWhatThePlayerDoes) {
    const std::string weights = R"("sw":[{"s":8,"p":2},{"s":3,"p":0.5}])";
    Open(R"({"l":1,"i":71,"c":200,)" + weights + R"(},{"l":2,"c":200,)" + weights +
             R"(},{"l":3,"c":200},{"l":4,"c":200,)" + weights + "}",
         R"({"l":1,"i":71,"c":[{"u":{}}]},{"l":2,"d":59999999,"c":[{"u":{}}]},{"l":3,"c":[{"u":{}}]},
            {"l":4,"c":[{"u":{"gl":3}}]})");
    auto user = AppModel::EditUser();
    auto& events = user.GlobalEvents();
    using enum TournamentStatsType;
    events.ExperienceGained(6);
    EXPECT_EQ(Points(1, ExperienceGained), 12);
    EXPECT_EQ(Points(2, ExperienceGained), -1) << "over";
    EXPECT_EQ(Points(3, ExperienceGained), -1) << "scores other things";
    EXPECT_EQ(Points(4, ExperienceGained), 36) << "counts three times as much";
    events.ExperienceGained(-7);
    EXPECT_EQ(Points(1, ExperienceGained), 0);

    double sum = 0;
    for (const auto& [points, scored] : {std::pair(0.6, 1.0), {5.0, 3.0}, {7.0, 4.0}}) {
        events.AddTournamentPoints(TroopsTrained, points, true);
        EXPECT_EQ(Points(1, TroopsTrained), sum += scored) << points;
    }

    events.ApplyTournamentStatistics(JsonMain::FromJsonStr<List<Ref<TournamentStatistics>>>(
        R"([{"p":71,"q":2,"s":[{"s":8,"p":100}]},{"p":71,"q":1,"s":[{"s":8,"p":1.5},{"s":13,"p":3}]}])"));
    EXPECT_EQ(Points(1, ExperienceGained), 1.5);
    EXPECT_EQ(Points(1, DragonMonsterKilled), 3);
}

TEST_F(TournamentTest, MultiplyTheirPrizes) {
    const auto coefficient = [](const char* quest, const char* tournament) {
        Open(R"({"l":1,"c":200,)" + std::string(quest) + "}", R"({"l":1,"c":[{"u":)" + std::string(tournament) + "}]}");
        const auto user = AppModel::ReadUser();
        return user.GlobalEvents().GetTournamentPointsToBonusCoeff(*user.Quests().GetStateByQuestId(1)).value_or(-1);
    };
    const char* personal = R"("bcp":{"s":{"200":3,"100":2}},"apc":[{"y":9,"s":{"1":7}}])";
    EXPECT_EQ(coefficient(personal, R"({"go":99,"ga":5})"), 1);
    EXPECT_EQ(coefficient(personal, R"({"go":100})"), 2);
    EXPECT_EQ(coefficient(personal, R"({"go":1000})"), 3);
    const char* alliances = R"("apc":[{"x":5,"y":9,"s":{"1":7}},{"x":10,"y":20,"s":{"1":8}}])";
    EXPECT_EQ(coefficient(alliances, R"({"ga":1,"amc":10})"), 8);
    EXPECT_EQ(coefficient(alliances, R"({"ga":1})"), 7) << "nobody counted the members yet";
    EXPECT_EQ(coefficient(alliances, R"({"ga":1,"amc":3})"), -1);
    EXPECT_EQ(coefficient(R"("at":1)", "{}"), -1);
}

TEST_F(TournamentTest, TheOneToShow) {
    const std::string quest = R"("c":200,"sw":[{"s":8,"p":2}]})";
    Open(R"({"l":1,)" + quest + R"(,{"l":2,)" + quest + R"(,{"l":3,)" + quest + R"(,{"l":4,)" + quest,
         R"({"l":1,"c":[{"u":{}}]},{"l":2,"d":60000003,"c":[{"u":{}}]},{"l":3,"d":60000002,"c":[{"u":{}}]},
            {"l":4,"d":60000001,"c":[]})");
    const auto user = AppModel::ReadUser();
    const auto& events = user.GlobalEvents();
    EXPECT_EQ(Ids(events.Tournaments()), "4 3 2 1");
    EXPECT_EQ(events.GetFirstTournament(TournamentStatsType::ExperienceGained, false)->QuestId, 3);
    EXPECT_EQ(events.GetFirstTournament(TournamentStatsType::ExperienceGained, true)->QuestId, 2);
    EXPECT_FALSE(events.GetFirstTournament(TournamentStatsType::PvP, false));
}

}
}
