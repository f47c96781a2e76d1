/*
 * Checks on the client side how the player's deeds are counted for quests and achievements, and
 * how quests are started, completed, claimed and renewed. The tests on the player fixture work on
 * local data alone and call the model directly. Those on the server fixture store quest states in
 * the local server, sign in, and then let commands exchange requests with it. Commands run in the
 * background there, so a test has to settle or run a command to its end before it reads what the
 * server decided. Faults posted to the server show what the client takes back, and the server's
 * log shows which requests were really sent.
 */
#include "core/GlobalEvents.h"
#include "core/MainThread.h"
#include "core/StaticEvent.h"
#include "model/army/Troops.h"
#include "model/army/UserTroopsData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/quests/AchievementsWrapper.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventCommands.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestFilters.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/ClientSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class QuestTest : public PlayerFixture {
protected:
    /// Returns the points that an action gives for a quest with this filter, or -1 if the action doesn't count.
    static int64_t Points(PeriodicQuestPrototypeId id, const char* filter, const Ref<ComplexSource>& deed) {
        const auto questFilter = FromNames<PeriodicQuestFilter>(filter);
        // A deed that the filter rejects gives no value at all, so -1 keeps "doesn't count" apart
        // from a deed worth 0 points.
        return PeriodicQuestFilters::GetPoints(id, *deed, questFilter).value_or(-1);
    }
};

TEST_F(QuestTest, PeriodicQuestsCountWhatTheirFilterAdmits) {
    // Deeds carry type ids while some filters name groups, so these settings link the two: troops
    // type 1 is in group 0, type 5 in group 4, and building type 102 in building group 3.
    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"GroupId":0}},{"Id":5,"TroopsInfo":{"GroupId":4}},
               {"Id":102,"BuildingInfo":{"GroupId":3}}])");
    // Each deed fills only the fields of its own kind. That is why the troops can serve below as a
    // deed that a building quest must reject.
    const auto troops = New<ComplexSource>();
    troops->TroopsTypeId = 1;
    troops->Count = 50;
    const auto building = New<ComplexSource>();
    building->SceneObject =
        FromNames<SceneObject>(R"({"TypeId":102,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})");
    building->Count = 1;
    const auto item = New<ComplexSource>();
    // Neither this deed nor the next one sets Count, yet both are expected to be worth 1 point,
    // while the 50 troops are worth 50.
    item->InventoryItemLevel = 3;
    const auto quest = New<ComplexSource>();
    quest->QuestCategoryId = static_cast<QuestCategoryId>(140);
    using enum PeriodicQuestPrototypeId;
    // An empty list doesn't mean the same for each filter: empty TroopsTypeIds admit the 50
    // troops, but empty BuildingGroupIds reject the building. MinItemLevel includes its own value,
    // so the item of level 3 passes 3 and fails 4. Deed is a reference to one of the locals above,
    // which therefore have to outlive the table.
    const struct {
        PeriodicQuestPrototypeId Id;
        const char* Filter;
        const Ref<ComplexSource>& Deed;
        int64_t Points;
    } cases[] = {
        {TrainTroops, R"({})", troops, 50},
        {TrainTroops, R"({"TroopsTypeIds":[]})", troops, 50},
        {TrainTroops, R"({"TroopsTypeIds":[2]})", troops, -1},
        {BuyTroops, R"({"TroopsGroupId":0})", troops, 50},
        {BuyTroops, R"({"TroopsGroupId":4})", troops, -1},
        {BuildBuilding, R"({"BuildingGroupIds":[3]})", building, 1},
        {BuildBuilding, R"({"BuildingGroupIds":[]})", building, -1},
        {BuildBuilding, R"({})", troops, -1},
        {UpgradeInventoryItem, R"({"MinItemLevel":3})", item, 1},
        {UpgradeInventoryItem, R"({"MinItemLevel":4})", item, -1},
        {UpgradeInventoryItem, R"({"MinItemTier":1058})", item, -1},
        {PerformPack, R"({"QuestCategoryIds":[140],"QuestCategoryIgnoredIds":[]})", quest, 1},
        {PerformPack, R"({"QuestCategoryIgnoredIds":[140]})", quest, -1},
        {PerformPack, R"({"PeriodicQuestGroupIds":[]})", quest, -1},
        {EarningExperience, R"({})", quest, -1},
    };
    // The rows differ mainly in their filter, so its text is printed to tell which of them failed.
    for (const auto& each : cases) EXPECT_EQ(Points(each.Id, each.Filter, each.Deed), each.Points) << each.Filter;
    // EarningExperience in the table gives no points for a deed that doesn't suit it, whereas this
    // prototype has to be refused with an exception.
    EXPECT_THROW(Points(KillDragonMonster, "{}", quest), Exception);
}

TEST_F(QuestTest, AchievementsTellHowFarThePlayerIs) {
    // Type 3 is listed twice, so its level has to be the higher one, 3 and not 1, and just one of
    // its two entries has a prize waiting. Type 4 is there to show that levels of other types
    // don't leak into the answers.
    SignIn(
        R"({"StatsData":{
                "RegisteredFriends":7,
                "Achievements":[
                    {"TypeId":3,"Level":1},{"TypeId":3,"Level":3,"IsPrizeAvailable":1},{"TypeId":4,"Level":9}]}})");
    const auto user = AppModel::ReadUser();
    const auto& achievements = user.Achievements();
    EXPECT_EQ(achievements.GetAchievementLevel(AchievementTypeId::ReinforcementsSent), 3);
    EXPECT_EQ(achievements.GetAchievementLevel(AchievementTypeId::RatingWin), 0);
    EXPECT_EQ(achievements.GetAchievementsWithPrizes(AchievementTypeId::ReinforcementsSent).Count(), 1);
    // These points come from the RegisteredFriends statistic, as the Achievements list has no
    // entry that holds a 7.
    EXPECT_EQ(achievements.GetPoints(AchievementTypeId::FriendsRegistered), 7);
    EXPECT_EQ(achievements.GetPoints(AchievementTypeId(31)), 0) << "No achievement has this number";
}

TEST_F(QuestTest, WhatWasReadStaysReadUntilTheServerKnows) {
    // The text is used twice: to sign in, and later as a refresh from a server that hasn't heard
    // yet what was read.
    const char* state =
        R"({"StatsData":{"Achievements":[{"TypeId":3,"Level":1},{"TypeId":3,"Level":2}]},
            "QuestData":{"OpenedStates":[{"QuestId":7}]}})";
    SignIn(state);
    auto user = AppModel::EditUser();
    // The flags are looked up anew at each call, so they show the data after the refresh and not
    // objects held from before it.
    const auto isRead = [&] {
        return std::pair(user.Stats().Achievements()[1]->IsRead, user.Quests().GetStateByQuestId(7)->IsRead);
    };
    user.Achievements().MarkAchievementAsRead(*user.Stats().Achievements()[1]);
    user.Quests().MarkQuestAsRead(7);
    // Purging hands the collected marks to the caller and forgets them, so a second purge straight
    // afterwards has nothing to return.
    const auto achievements = user.Achievements().PurgeReadAchievements();
    const auto quests = user.Quests().PurgeReadQuests();
    EXPECT_FALSE(user.Achievements().PurgeReadAchievements());
    EXPECT_FALSE(user.Quests().PurgeReadQuests());

    // Undoing gives the purged marks back, as is needed when they couldn't be delivered. Without
    // this step the two Apply calls below would have nothing to apply.
    user.Achievements().UndoPurgeReadAchievements(achievements);
    user.Quests().UndoPurgeReadQuests(quests);
    // The refresh brings back data without read flags, so both are false until the marks that were
    // kept are applied again.
    user.UpdateOnFullUserRefresh(FromNames<UserGameData>(state));
    EXPECT_EQ(isRead(), std::pair(false, false));
    user.Achievements().ApplyReadAchievements();
    user.Quests().ApplyReadQuests();
    EXPECT_EQ(isRead(), std::pair(true, true));
    // Both entries have type 3, so a mark has to tell levels apart too: level 2 was read, level 1
    // was not.
    EXPECT_FALSE(user.Stats().Achievements()[0]->IsRead);
}

/// The client counts the player's actions at once. When a quest seems to be completed, it asks the server.
class QuestServerTest : public GameServerFixture {
protected:
    // The states are the elements of a JSON array without its brackets, so several can be passed
    // with commas between them. They must be stored on the server before the real sign-in, because
    // that is when the client loads them.
    void SignIn(const std::string& states) {
        auto parameters = List<String>::New();
        parameters.Add(SignInParameter<PeriodicQuestSettings>("periodic_quests_settings",
                                                              R"({"Enabled":1,"MinRequiredUserLevel":1})"));
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        // This replaces the whole list of opened quests, while the rest of the stored player stays
        // as the server had it.
        player->GameData->QuestData->OpenedStates = FromNames<List<Ref<QuestState>>>("[" + states + "]");
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        GameServerFixture::SignIn(parameters);
    }
    // The quest is looked up at each call. The result is null once quest 7 has been claimed or
    // renewed, which several tests use as their check.
    static Ref<QuestState> Quest() { return AppModel::ReadUser().Quests().GetStateByQuestId(7); }
    /// Waits until running commands are finished.
    static void Settle() { Run(New<RefreshDailyQuestsCmd>()); }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    // Members are initialized in the order of their declaration and destroyed in reverse, so this
    // has to stay below the clock that it uses.
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(QuestServerTest, AreCompletedAsSoonAsTheirConditionsSeemToBeMet) {
    // The player has two uranium mines of at least level 5.
    SignIn(
        R"({"QuestId":7,"StateId":5,
            "Completions":[{"StateId":0,"ByBuilding":{"SotId":102,"Level":5,"CountRequired":2,"CountBuilt":0}}]})");
    const auto finish = [](int32_t level) {
        auto user = AppModel::EditUser();
        QuestCompletionByBuilding::TryComplete(user, 102, 3, level);
    };
    // Level 4 is below the required 5 and doesn't count. Level 5 makes it 1 of 2, so the quest
    // stays in progress. Level 6 makes it 2 of 2, and only then is there a reason to ask the
    // server.
    finish(4);
    finish(5);
    EXPECT_EQ(Quest()->Completions.First()->ByBuilding->CountBuilt, 1);
    EXPECT_EQ(Quest()->StateId, QuestStateId::InProgress);
    finish(6);
    // Reaching the count doesn't change the state by itself. The state follows from the server's
    // answer, which has to arrive first.
    Settle();
    EXPECT_EQ(Quest()->StateId, QuestStateId::Completed);
    EXPECT_TRUE(AppModel::ReadUser().Quests().IsCompleted(*Quest()));
}

TEST_F(QuestServerTest, TheArmyCountsForTheTroopsAskedForAfterIt) {
    SignIn(
        R"({"QuestId":7,"StateId":5,
            "Completions":[
                {"StateId":0,"ByTroops":{"TroopsTypeId":1,"CountRequired":1000000,"CountBuilt":-1}},
                {"StateId":0,"ByTroops":{"TroopsTypeId":1,"CountRequired":1000000}}]})");
    auto user = AppModel::EditUser();
    // The army of 80 is what the second completion has to show, not the 3 passed to the call. A
    // million are required, so neither completion gets near its end.
    user.RawGameData()->TroopsData->Troops = New<Troops>(1, 80);
    QuestCompletionByTroops::TryComplete(user, 1, 3);
    EXPECT_EQ(Quest()->Completions[1]->ByTroops->CountBuilt, 80);
}

TEST_F(QuestServerTest, OtherTroopsThanThoseAskedForDontCount) {
    SignIn(
        R"({"QuestId":7,"StateId":5,
            "Completions":[{"StateId":0,"ByTroops":{"TroopsTypeId":2,"CountRequired":10,"CountBuilt":3}}]})");
    auto user = AppModel::EditUser();
    // The quest wants type 2, so troops of type 1 leave the count at 3. One of type 2 then raises
    // it to 4, still short of the 10 required.
    QuestCompletionByTroops::TryComplete(user, 1, 1);
    EXPECT_EQ(Quest()->Completions[0]->ByTroops->CountBuilt, 3);
    QuestCompletionByTroops::TryComplete(user, 2, 1);
    EXPECT_EQ(Quest()->Completions[0]->ByTroops->CountBuilt, 4);
}

TEST_F(QuestServerTest, DeedsOnTheScreensAreTold) {
    SignIn(R"({"QuestId":7,"StateId":5,"Completions":[{"StateId":0,"ByClient":{"Code":9,"Param":4}}]})");
    const auto tell = [](int32_t param) {
        // Code and parameter must both fit. The quest asks for parameter 4, so telling 1 leaves it
        // in progress and telling 4 completes it.
        QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::OpenAdviser, param);
        Settle();
        return Quest()->StateId;
    };
    EXPECT_EQ(tell(1), QuestStateId::InProgress);
    EXPECT_EQ(tell(4), QuestStateId::Completed);
}

TEST_F(QuestServerTest, AFavouritePlayerIsADeed) {
    SignIn(R"({"QuestId":7,"StateId":5,"Completions":[{"StateId":0,"ByClient":{"Code":100,"Param":0}}]})");
    // The test doesn't report a deed itself: marking the player as a favourite has to do that, and
    // it fits the completion with code 100.
    AppModel::EditUser().KnownUsers().MarkFavoriteUser(1002, FavoriteUserTypeId::Help, "friend");
    Settle();
    EXPECT_EQ(Quest()->StateId, QuestStateId::Completed);
}

TEST_F(QuestServerTest, ExperienceCountsForPeriodicQuests) {
    SignIn(
        R"({"QuestId":7,"StateId":5,"PeriodicQuestGroupId":1,
            "Completions":[
                {"StateId":0,
                 "Periodic":{"QuestData":{"PrototypeId":300007,"NeedCollectPoints":100},"CurrentPoints":0}}]})");
    auto user = AppModel::EditUser();
    // The gain of 30 goes straight into the quest's own points, from 0 to 30 of 100. The goal
    // isn't reached, so the count can be checked without waiting for an answer.
    user.Experience().AddPoints(30, false);
    EXPECT_EQ(Quest()->Completions.First()->Periodic->CurrentPoints, 30);
}

TEST_F(QuestServerTest, TheServerIsAskedOnceForAllThatHappenedMeanwhile) {
    SignIn(
        R"({"QuestId":7,"StateId":5,"PeriodicQuestGroupId":1,
            "Completions":[
                {"StateId":0,
                 "Periodic":{"QuestData":{"PrototypeId":300007,"NeedCollectPoints":10},"CurrentPoints":0}}]})");
    {
        auto user = AppModel::EditUser();
        New<StartQuestCmd>(7)->DisableErrorPopup()->Execute();  // The other requests wait for this command.
        // The first 10 points already reach the goal of 10, so each of the 30 rounds finds the
        // quest ready to be completed. As the first request is still waiting, the others must not
        // add requests of their own.
        for (int i = 0; i < 30; ++i) user.Experience().AddPoints(10, false);
    }
    Settle();
    const auto log = server.Get("log");
    int32_t count = 0;
    // Each hit is counted and the search goes on one character behind it, until npos ends the
    // loop.
    for (size_t at = 0; (at = log.find("TryCompleteQuest", at)) != log.npos; ++at) ++count;
    EXPECT_EQ(count, 1) << log;
}

TEST_F(QuestServerTest, RewardsAreClaimedTogether) {
    SignIn(R"({"QuestId":7,"StateId":9,"Bonuses":{"Resources":{"GoldMoney":30},"Experience":20}})");
    // The full name is needed because the fixture's method Quest() hides the type of the same name
    // here.
    const auto quest = New<vantrel::Quest>();
    quest->Id = 7;
    AppModel::EditUser().Quests().Update({quest});
    // This reference is kept beyond the claim, so that the test can check later that the very same
    // object is put back.
    const auto state = Quest();
    const auto wealth = [] {
        const auto user = AppModel::ReadUser();
        return std::pair(user.Resources().Raw()->GoldMoney, user.Experience().Experience());
    };
    const auto before = wealth();
    // The reward is expected once, 30 gold and 20 experience, although the quest is added twice in
    // each claim.
    const auto rewarded = std::pair(before.first + 30, before.second + 20);

    const auto context = New<CloseQuestContext>();
    // Adding a quest books the reward and removes the quest at once, before the server has heard
    // of it. Flush then sends what was collected, and settling waits for the answer, which may
    // undo all this.
    const auto claim = [&] {
        context->AddQuest(state, nullptr);
        context->AddQuest(state, nullptr);  // The player taps twice.
        EXPECT_EQ(wealth(), rewarded);
        EXPECT_FALSE(Quest());
        context->Flush();
        Settle();
    };
    // The server refuses the first claim, so the reward must be taken back and the quest must
    // reappear.
    server.Post("faults", R"([{"Method": "CloseQuests", "Code": 5}])");
    claim();
    EXPECT_EQ(wealth(), before);
    EXPECT_EQ(Quest(), state);

    // It waits for an action that fails.
    server.Post("faults", R"([{"Method": "StartQuest", "Code": 5}])");
    {
        const auto user = AppModel::EditUser();
        New<StartQuestCmd>(7)->DisableErrorPopup()->Execute();
        context->AddQuest(state, nullptr);
    }
    context->Flush();
    Settle();  // This can fail together with the refused action.
    Settle();
    // The refused StartQuest must not drag the claim down with it: the reward stays booked and the
    // quest stays gone.
    EXPECT_EQ(wealth(), rewarded);
    EXPECT_FALSE(Quest());
}

TEST_F(QuestServerTest, ClaimsDontKeepTheNextActionWaiting) {
    SignIn(R"({"QuestId":7,"StateId":9},{"QuestId":8})");
    const auto context = New<CloseQuestContext>();
    // Flush isn't called in this test. The action that waits behind the claim has to make the
    // context send what it has collected, or quest 8 would never start.
    context->AddQuest(Quest(), nullptr);
    New<StartQuestCmd>(8)->Execute();
    MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::MaxValue());  // This reports that the action is waiting.
    Settle();
    EXPECT_EQ(AppModel::ReadUser().Quests().GetStateByQuestId(8)->StateId, QuestStateId::InProgress);
}

TEST_F(QuestServerTest, WhatWasClaimedOnItsOwnScreenIsNotClaimedAgain) {
    SignIn(R"({"QuestId":7,"StateId":9,"Bonuses":{"Resources":{"GoldMoney":30}}},{"QuestId":8})");
    const double before = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    const auto state = Quest();
    const auto context = New<CloseQuestContext>();
    // The single claim comes first, so the context receives a state that is already being closed
    // and has to leave it out of its own request.
    New<CloseQuestCmd>(state, nullptr)->Execute();
    context->AddQuest(state, nullptr);
    context->Flush();
    New<StartQuestCmd>(8)->Execute();  // This action must still work.
    Settle();
    Settle();
    // The context sends its claims as "CloseQuests", with an s at the end, so this text would
    // appear in the log if it had claimed the quest again.
    EXPECT_EQ(server.Get("log").find("CloseQuests"), std::string::npos);
    // The gold rises by 30 and not by 60, so the reward was booked for just one of the two claims.
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, before + 30);
    EXPECT_FALSE(Quest());
    EXPECT_EQ(AppModel::ReadUser().Quests().GetStateByQuestId(8)->StateId, QuestStateId::InProgress);
}

TEST_F(QuestServerTest, WhatWasClaimedIsSentBeforeTheSessionEnds) {
    SignIn(R"({"QuestId":7,"StateId":9})");
    const auto context = New<CloseQuestContext>();
    context->AddQuest(Quest(), nullptr);
    // The event is only queued here and reaches its listeners with the next line. As there is no
    // Flush, the end of the session alone has to make the context send its claim.
    StaticEvent::DispatchEnqueue(GlobalEventSessionEnding{});
    MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::MaxValue());
    Settle();
    EXPECT_NE(server.Get("log").find("CloseQuests"), std::string::npos);
}

TEST_F(QuestServerTest, TheServerIsAskedToEndThoseWhoseTimeIsOver) {
    // The local server doesn't change quests that haven't started.
    SignIn(
        R"({"QuestId":7,"StateId":0,"TimeDeadline":1,"Completions":[{"ByServer":{}}]},
           {"QuestId":8,"StateId":0,"TimeDeadline":1,"Completions":[{"ByServer":{}}]})");
    // This reference shows new attempts only while the client keeps the same state object. That is
    // why the helper below must not load a new state.
    const auto other = AppModel::ReadUser().Quests().GetStateByQuestId(8);
    // The last answer has set the server's time, so the minutes count from there.
    const auto attemptsAfter = [&](int32_t minutes) {
        clock->Advance(TimeSpan(0, minutes, 0));
        AppModel::EditUser().Quests().Refresh();
        // This waits for the end of the request without loading a new state.
        Run(New<TryCompleteQuestCmd>(QuestCompletionByClientCode::None));
        return std::pair(Quest()->Attempts, other->Attempts);
    };
    // Each refresh asks for one quest at most: first 7, then 8. Four minutes later it is too early
    // to repeat either. Six minutes after that, ten in all, quest 7 is asked for a second time.
    EXPECT_EQ(attemptsAfter(0), std::pair(1, 0));
    EXPECT_EQ(attemptsAfter(0), std::pair(1, 1));
    EXPECT_EQ(attemptsAfter(4), std::pair(1, 1));
    EXPECT_EQ(attemptsAfter(6), std::pair(2, 1));
}

TEST_F(QuestServerTest, ThePlayerStartsThoseOfTheDay) {
    SignIn(R"({"QuestId":7,"Completions":[{"Daily":{"DurationMinutes":30}}]})");
    // Running the command waits for its end, so the new state can be read straight away.
    Run(New<StartQuestCmd>(7));
    EXPECT_EQ(Quest()->StateId, QuestStateId::InProgress);
}

TEST_F(QuestServerTest, NobodyStartsAQuestThatIsRenewedMeanwhile) {
    SignIn(R"({"QuestId":7,"Completions":[{"Daily":{"DurationMinutes":30}}]})");
    // The renewal is started without waiting for it, so the start is requested while quest 7 still
    // exists. When its turn comes the quest is gone, and the command must end without sending
    // anything. In the opposite order the quest would be started.
    New<RefreshDailyQuestsCmd>()->Execute();
    Run(New<StartQuestCmd>(7));
    EXPECT_FALSE(Quest());
    EXPECT_EQ(server.Get("log").find("StartQuest"), std::string::npos);
}

TEST_F(QuestServerTest, WhatThePlayerSawIsTakenBackWhenTheServerDoesntKnow) {
    SignIn(R"({"QuestId":7})");
    const auto isCompleted = [](int32_t wizard) { return AppModel::ReadUser().Quests().IsWizardCompleted(wizard); };
    // Tells whether the server's side went well: true when the response carries no fault, which
    // includes a command that had nothing to send.
    const auto look = [](const List<int32_t>& wizards) {
        return !Run(New<AddCompletedWizardCmd>(wizards)->DisableErrorPopup())->Response()->FaultDto;
    };
    EXPECT_TRUE(look({3}));
    // With a Count of 0 the fault stays in force, so the last look at 3 can succeed only if the
    // client doesn't ask the server.
    server.Post("faults", R"([{"Method": "*Wizard", "Code": 5, "Count": 0}])");
    // Tutorial 3 was accepted before and only 4 is new, so the refusal must take back 4 and leave
    // 3 completed.
    EXPECT_FALSE(look({3, 4}));
    EXPECT_TRUE(isCompleted(3));
    EXPECT_FALSE(isCompleted(4));
    EXPECT_TRUE(look({3})) << "The client already knows this tutorial";
}

TEST_F(QuestServerTest, OneRewardComesFromTheServer) {
    SignIn(R"({"QuestId":7,"StateId":9,"Bonuses":{"Resources":{"GoldMoney":30}}})");
    const double before = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    // Both commands are made before either runs, because Quest() gives null as soon as the first
    // has closed the quest.
    const auto cmd = New<CloseQuestCmd>(Quest(), nullptr), again = New<CloseQuestCmd>(Quest(), nullptr);
    cmd->Execute();
    Run(again);
    // The first command reports the id of the quest that it closed.
    EXPECT_EQ(cmd->EventValue(), 7);
    EXPECT_EQ(server.Get("log").find("No such quest"), std::string::npos) << "The second tap must not cause an error";
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, before + 30);
    EXPECT_FALSE(Quest());
}

TEST_F(QuestServerTest, AnnouncedOnesMayDependOnTheAlliance) {
    SignIn("");
    // At this point no event depends on the alliance, so there is nothing to refresh. The same
    // call returns true at the end, once an event with teaser data is known.
    EXPECT_FALSE(AppModel::EditUser().GlobalEvents().TryRefreshUpcomingGlobalEvents());
    Run(New<RefreshUpcomingGlobalEventsCmd>());
    auto user = AppModel::EditUser();
    const auto& announced = user.GlobalEvents().UpcomingGlobalEventQuests();
    // An assertion that stops the test is needed here, as First() on the next line relies on the
    // list not being empty.
    ASSERT_GT(announced.Count(), 0);
    EXPECT_TRUE(GlobalEventsWrapper::GetGlobalEventQuest(*announced.First()));
    const auto war = New<GlobalEvent>();
    war->TeaserData = New<GlobalEventTeaserData>();
    user.GlobalEvents().Update(List<Ref<const GlobalEvent>>{war});
    EXPECT_TRUE(user.GlobalEvents().TryRefreshUpcomingGlobalEvents());
}

TEST_F(QuestServerTest, PacksAreRenewedWhenTheirTimeIsOver) {
    SignIn(R"({"QuestId":7,"StateId":5})");
    // Without a group this gives the default DateTime, which lies before any real time. A missing
    // group thus fails the comparisons instead of dereferencing null.
    const auto deadline = [] {
        const auto group = AppModel::ReadUser().PeriodicQuests().GetGroupData(PeriodicQuestGroupId::Daily);
        return group ? group->DeadLine : DateTime();
    };
    AppModel::EditUser().PeriodicQuests().Refresh();
    Settle();
    const DateTime first = deadline();
    EXPECT_GT(first, AppModel::ServerTime().UtcNow());
    // The pack still has time left, so this refresh must not fetch a new one, and the deadline
    // stays the same.
    AppModel::EditUser().PeriodicQuests().Refresh();
    Settle();
    EXPECT_EQ(deadline(), first);

    // After a refusal, the client waits before it asks again.
    const auto left = static_cast<int32_t>((first - AppModel::ServerTime().UtcNow()).TotalSeconds());
    // The server's clock is moved past the deadline, and the Settle that follows brings the new
    // time to the client. The 10 extra seconds make up for the fraction lost when the seconds were
    // cast to an integer.
    server.Post("clock", R"({"Advance": ")" + std::to_string(left + 10) + R"(s"})");
    Settle();
    server.Post("faults", R"([{"Method": "PeriodicQuestManager.Refresh", "Code": 5}])");
    // The first round is refused and uses up the fault. If the second round asked again it would
    // succeed and move the deadline, so an unchanged deadline shows that the client is waiting.
    for (int32_t tick = 0; tick < 2; ++tick) {
        AppModel::EditUser().PeriodicQuests().Refresh();
        Settle();
        EXPECT_EQ(deadline(), first);
    }
    // Six minutes are enough to end the waiting time, and the next refresh gets a new pack.
    clock->Advance(TimeSpan(0, 6, 0));
    AppModel::EditUser().PeriodicQuests().Refresh();
    Settle();
    EXPECT_GT(deadline(), first);
}

}
}
