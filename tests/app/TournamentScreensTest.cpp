/*
 * Drives the tournament screens from end to end. Each test owns a ScreenPlayer, taps nodes by
 * their scene path and waits until a node or text appears, so a step begins only when the one
 * before it has shown its effect. Tests that need a finished tournament or special points change
 * the user data with Prepare before Enter, so the game starts with them. Others edit the model
 * after Enter, post orders to the test server or move the clock forward. Indices in the paths
 * count from 0.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "base/Clone.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingOutput.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/quests/UserQuestData.h"
#include "net/QuietRequest.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/TournamentStates.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Visits two entries of the selector in turn: entry 2, which is still running and has a rating,
// and entry 0, which has ended and offers a reward.
TEST(TournamentScreensTest, ThePlayerFollowsATournamentAndTakesWhatAnotherBrought) {
    ScreenPlayer player;
    // A link has started the game. Its screen opens as the first one after the start.
    Drawing::Use(player.drawing);
    // The link must be in the options before Start runs, so this test builds the game itself where
    // the others call Enter.
    player.game = std::make_unique<Game>(
        Options{.Server = player.Address(), .Link = "zq25://?t=1&f=7"});
    player.game->Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.Tap("Intro/Buttons/NewGame");
    player.AwaitScene(SceneId::Main);
    // The test has tapped nothing that would open this form. It can only be here because of the
    // link, which is what this wait proves.
    player.Await("TournamentSelectorForm/Window/Content/Tournaments/2");
    player.TakePicture("Events");
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/2/Name");
    player.Await("TournamentForm/Pages/Info/Content/Running/Ways/1");
    player.TakePicture("Tournament");
    player.Tap("TournamentForm/Tabs/Players");
    player.Await("TournamentForm/Pages/Players/Content/Rating/1");
    // The rank in the text counts from 1, while the rows of the rating count from 0. Rank 2
    // therefore goes with the row Rating/1 awaited above.
    player.Await("Players/Content/Standing/Place", "Your rank: 2");
    player.TakePicture("TournamentRating");

    player.Tap("TournamentForm/Header/Back");
    player.Await("TournamentSelectorForm/Window/Content/Tournaments/0");
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/0/Name");
    player.Await("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0");
    // This reward offers a choice. Its second option is picked here, before Claim is tapped.
    player.Tap("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0/1/Select");
    player.TakePicture("TournamentEnd");
    player.Tap("TournamentForm/Pages/Info/Footer/Claim");
    // Both halves are needed. The log shows that the request to close the quest has reached the
    // server, and the missing form shows that the screen has reacted to the claim. Either of them
    // may come first, so one condition polls for both.
    player.Await([&] {
        return player.server.Get("log").find("CloseQuest") != std::string::npos && !player.Shows("TournamentForm");
    });
    player.Await("TournamentSelectorForm/Window/Content/Tournaments/0");
}

// A claim that would overflow the storage must stop at a warning. The player first leaves through
// the warning to look at the store building, then comes back, claims again and accepts the loss.
TEST(TournamentScreensTest, ThePlayerIsWarnedBeforeAPrizeIsLost) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    player.server.Post("give", R"({"Uranium": 9000000})");  // The storage has no room for so much.
    // The loop picks the state by its prototype. If the test data held no opened state with
    // 200001, nothing would be changed and the test would fail later, at the wait for the reward
    // mark.
    Prepare(player, [](UserGameData& data) {
        for (const auto& state : data.QuestData->OpenedStates)
            if (state->PrototypeId == 200001) {
                state->StateId = QuestStateId::Completed;
                auto& standing = *state->Completions[0]->Tournament;
                standing.GatheredUserPoints[0]->Value = 175;
                // Positions count from 0, so 1 is the second place. It is this value, and not the
                // 175 points above, that earns the reward.
                standing.UserRatingPosition = 1;
            }
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    // The player has too few points for a reward, but gets one for the second place.
    player.Await("TournamentSelectorForm/Window/Content/Tournaments/1/Marks/Reward", "Reward earned");
    player.TakePicture("EventsWithRewards");
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/0/Name");
    player.Tap("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0/1/Select");  // This reward is uranium.
    player.Tap("TournamentForm/Pages/Info/Footer/Claim");
    // Waiting for the popup comes before the look at the log. Without it the next check could pass
    // merely because the tap had not been handled yet.
    player.Await("CapacityAlertPopup/Box/Lost/Uranium");
    // Nothing may be sent while the question is open. A CloseQuest in the log at this point would
    // mean that the prize was taken before the player agreed to lose part of it.
    EXPECT_EQ(player.server.Get("log").find("CloseQuest"), std::string::npos);
    player.Tap("CapacityAlertPopup/Box/Answers/Stores");
    player.Await("BuildingInfoForm/Header/Back");
    EXPECT_TRUE(player.Tells("BuildingInfoForm/Header", "Warehouse"));  // The bank stores only credits.
    player.Tap("BuildingInfoForm/Header/Back");
    // The option is selected afresh after the visit to the building, so the second claim does not
    // depend on the form having kept the earlier choice.
    player.Tap("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0/1/Select");
    player.Tap("TournamentForm/Pages/Info/Footer/Claim");
    // This answer accepts the loss. The claim then goes through and the tournament form closes,
    // which the first attempt had not done.
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");
    player.AwaitGone("TournamentForm");
}

TEST(TournamentScreensTest, AllThatTheEndOfATournamentBringsIsShown) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& state : data.QuestData->OpenedStates)
            if (state->PrototypeId == 200001) {
                // Overwrites the value of an entry that is already there, so the test data must
                // hold at least one completion with one gathered entry for this prototype.
                state->Completions[0]->Tournament->GatheredUserPoints[0]->Value = 3000;
                state->StateId = QuestStateId::Completed;
            }
    });
    player.Enter();
    {
        // The braces end the life of the edit guard before the test goes on to the screens.
        auto user = AppModel::EditUser();
        // The quest is copied, changed and handed back through Update. The stored object is left
        // as it is, and the model learns of the new version under the same Id.
        const auto quest = Clone(user.Quests().GetQuestById(40));
        quest->TournamentComplexity = TournamentComplexity::High;
        user.Quests().Update({quest});
    }
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    // The form is opened after the update, so the mark has to show the complexity set above: High
    // reads as "Hard".
    player.Await("TournamentSelectorForm/Window/Content/Tournaments/1/Marks/Complexity", "Hard");
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/1/Name");
    // Each word gets a wait of its own, in any place below the End node. The lambda copies the
    // pointer, so it does not refer to the loop variable.
    for (const char* part : {"Experience", "Credits"})
        player.Await([=] { return ScreenPlayer::Tells("TournamentForm/Pages/Info/Content/End", part); });
    // The next tournament has already begun when the notification arrives.
    player.Tap("TournamentForm/Pages/Info/Footer/Claim");
    player.Await([] { return ScreenPlayer::Tells("", "6,000"); });
}

TEST(TournamentScreensTest, MembersWhoJoinedTooLateReadWhyTheyGetNoReward) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // The date is set relative to the time of the data, so the test gives the same result on
        // any day. With data from 12:00 the trial ends at 10:00, two hours earlier.
        data.AllianceData->TrialFinishExpectedDate = data.NormalizationTime - TimeSpan::FromHours(2);
    });
    player.Enter();
    {
        // The tournament that has just ended was one for alliances.
        auto user = AppModel::EditUser();
        // The prototype 200002 links this quest to the state looked up below, so both numbers must
        // change together. TournamentForAlliances and the bonuses give the end page alliance
        // rewards to speak of, which this player then does not get.
        const auto quest = FromNames<Quest>(R"({"Id":41,"PrototypeId":200002,"CategoryId":"Tournament",
            "Name":{"Value":"Shoulder to Shoulder"},"TournamentForAlliances":true,"UserRequiredPoints":20,
            "StatisticsWeights":[{"StatsType":1,"Value":1}],
            "TournamentAlliancePointsBonuses":[{"Items":{"500":[{"SkillPoints":1}]}}]})");
        // Update has to come before OpenTournament, so that the form finds the new quest when it
        // is built.
        user.Quests().Update({quest});
        OpenTournament(UserRef(user, user.Quests().GetStateByPrototype(200002)));
    }
    player.Await("TournamentForm/Pages/Info/Content/End/Completed/Text",
                 "You joined your alliance too late to get its rewards.");
    // The rules are awaited only after this tap, which unfolds them.
    player.Tap("TournamentForm/Pages/Info/Content/Head/More");
    player.Await("TournamentForm/Pages/Info/Content/Rules", "Alliance members earn points together.");
    player.TakePicture("TournamentJoinedTooLate");
}

// Walks through the players' and alliances' ratings, then reaches the player's own rating in two
// ways: by the button in the footer and directly, with a player and a period given.
TEST(TournamentScreensTest, RatingsShowTheBestAndThePlayerHimself) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::RatingsForm);
    player.Await("RatingsForm/Pages/Players/Content/Rating/3");
    player.TakePicture("Ratings");
    player.Tap("RatingsForm/Tabs/Alliances");
    player.Await("RatingsForm/Pages/Alliances/Content/Rating/List/0");
    player.TakePicture("AllianceRatings");
    player.Tap("RatingsForm/Tabs/Players");
    player.Tap("RatingsForm/Pages/Players/Footer/Mine");
    player.Await("OwnRatingForm/Window/Content/Ratings/3");
    player.TakePicture("OwnRating");
    // This player was the best defender last week.
    AppViewModel::Forms()->Open(New<OwnRatingState>(1002, RatingPeriod::LastWeek));
    player.Await("OwnRatingForm/Window/Content/Ratings/1/Rewards/0");
    player.TakePicture("RatingPrizes");
}

// Covers two kinds of alliance tournament in one run. The first half follows the flags: effects,
// flags of others, search and rating. The second half opens entry 1 of the selector and goes
// through the tabs of a duel between alliances.
TEST(TournamentScreensTest, AlliancesFightForFlagsAndAgainstEachOther) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/3/Name");
    player.Await("FlagsTournamentForm/Pages/Info/Content/Running/Way");
    player.TakePicture("Flags");
    // Each swipe covers 500 units, so four of them move the page by up to 2000. The same four
    // strokes in the other direction follow after the picture, to bring the page back before Go is
    // tapped.
    for (int i = 0; i < 4; ++i) player.Swipe({270, 200}, {270, 700});
    player.Await(
        [&] { return player.Tells("FlagsTournamentForm/Pages/Info", "Debuff for other alliances: Influence"); });
    player.TakePicture("FlagsEffects");
    for (int i = 0; i < 4; ++i) player.Swipe({270, 700}, {270, 200});
    player.Tap("FlagsTournamentForm/Pages/Info/Content/Running/Way/Head/Go");
    player.Await("FlagsTournamentForm/Pages/Flags/Content/Others/0");
    player.TakePicture("FlagsOfOthers");
    // Opens the list of leagues. The next tap opens the list of orders, and that must close this
    // one: the test waits until the league choice has gone. Only one of the two lists may be open
    // at a time.
    player.Tap("FlagsTournamentForm/Pages/Flags/Content/Choice/League/Chosen");
    player.Tap("FlagsTournamentForm/Pages/Flags/Content/Choice/Order/Chosen");
    player.AwaitGone("FlagsTournamentForm/Pages/Flags/Content/Choice/League/Choice");
    player.Tap("FlagsTournamentForm/Pages/Flags/Content/Choice/Order/Chosen");
    // A name that matches nothing leads to an alert, which has to be answered before the screen
    // can be used again.
    player.Type("FlagsTournamentForm/Pages/Flags/Content/Choice/Search/Name", "Nobody of that name");
    player.Tap("FlagsTournamentForm/Pages/Flags/Content/Choice/Search/Find");
    player.Tap("AlertPopup/Box/Answers/First");
    // The screen has emptied the field. A tap on the magnifying glass begins the next search.
    player.Tap("FlagsTournamentForm/Pages/Flags/Content/Choice/Search/Find");
    // The text is reported straight to the input, because the tap above has already started the
    // typing. Type, used for the first search, takes the path of the field instead.
    Input::ReportText("Iron");
    player.Await([&] { return player.Tells("FlagsTournamentForm/Pages/Flags/Content/Choice/Search/Name", "Iron"); });
    player.Tap("FlagsTournamentForm/Tabs/Rating");
    const std::string rating = "FlagsTournamentForm/Pages/Rating/Content/Rating/";
    player.Await(rating + "Rating/1");
    player.TakePicture("FlagsRating");
    // The lower-case "iron" must find "Iron Harvest", so the search ignores case. When row 1 has
    // gone, the list has shrunk to the match in row 0.
    player.Type(rating + "Search/Name", "iron");
    player.Tap(rating + "Search/Find");
    player.AwaitGone(rating + "Rating/1");
    EXPECT_TRUE(player.Tells(rating + "Rating/0", "Iron Harvest"));
    player.Tap(rating + "Own");  // The button also works after a search.
    player.Await([&] { return player.Tells(rating + "Rating/0", "Northern Watch"); });
    AppViewModel::Forms()->Open(FormType::AnotherClanFlagsForm, New<AllianceFormState>(501));
    player.Await("AnotherClanFlagsForm/Window/Content/List/0");
    player.TakePicture("FlagsHeld");

    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/1/Name");
    player.Await("CvcTournamentForm/Pages/Info/Content/Duel");
    player.TakePicture("WarInfo");
    // The screen shows the rules at once, and the points as soon as the server answers again.
    player.server.Post("faults", R"([{"Method": "Rating.GetAllianceUsersTournamentRating", "Code": 7, "Count": 2}])");
    player.Tap("CvcTournamentForm/Tabs/Duel");
    player.Await("CvcTournamentForm/Pages/Duel/Content/Objectives/0");
    player.Await("CvcTournamentForm/Pages/Duel/Content/Rounds/4");
    // This check is made at once, without waiting. It means something only because the objectives
    // and rounds are already on the page; before that the points would be missing in any case.
    EXPECT_FALSE(player.Shows("CvcTournamentForm/Pages/Duel/Content/Duel/Own/Points"));
    // The next attempt comes after a pause. Moving the test clock by just that pause brings it on
    // without a real delay.
    player.clock->Advance(QuietRequest::ShortPause);
    player.Await("CvcTournamentForm/Pages/Duel/Content/Duel/Own/Points");
    player.TakePicture("WarRound");
    player.Tap("CvcTournamentForm/Tabs/Rewards");
    player.Tap("CvcTournamentForm/Pages/Rewards/Content/Kinds/Own");
    player.Await("CvcTournamentForm/Pages/Rewards/Content/Own/Milestones/1");
    player.TakePicture("WarRewards");
    player.Tap("CvcTournamentForm/Pages/Rewards/Content/Kinds/Tournament");
    player.TakePicture("WarPrizes");
    player.Tap("CvcTournamentForm/Tabs/Ranking");
    player.Await("CvcTournamentForm/Pages/Ranking/Content/Ranking/0");
    player.TakePicture("WarRanking");
}

TEST(TournamentScreensTest, TheEndOfAWarBringsItsRewards) {
    ScreenPlayer player;
    // As a constexpr integer, this can be read inside the lambda below without a capture.
    constexpr int32_t War = 200004;
    Prepare(player, [](UserGameData& data) {
        for (const auto& state : data.QuestData->OpenedStates)
            if (state->PrototypeId == War) {
                state->StateId = QuestStateId::Completed;
                auto& standing = *state->Completions[0]->Tournament;
                standing.AllianceOverallPoints = 150;
                // Replaces the whole list by one entry, so it does not matter what was gathered
                // before. Its 150 agrees with the overall points of the alliance above, as if one
                // member had earned them all.
                standing.GatheredUserPoints = FromNames<List<Ref<TournamentStatisticsItem>>>(R"([{"Value":150}])");
            }
    });
    player.Enter();
    {
        const auto user = AppModel::ReadUser();
        OpenTournament(UserRef(user, user.Quests().GetStateByPrototype(War)));
    }
    const std::string page = "CvcTournamentForm/Pages/Rewards/";
    // No tab has been tapped since the tournament was opened. A finished war with an unclaimed
    // round therefore opens on its rewards page.
    player.Await(page + "Footer/Round/Claim");
    player.TakePicture("WarEnd");
    player.Tap(page + "Content/Kinds/Own");
    // The Claim button belongs to the round rewards only. It must go while the player's own
    // rewards are shown, and it is tapped again only after a return to Round.
    player.AwaitGone(page + "Footer/Round/Claim");
    player.TakePicture("WarEndOwn");
    player.Tap(page + "Content/Kinds/Round");
    player.Tap(page + "Footer/Round/Claim");
    player.AwaitGone("CvcTournamentForm");
}

TEST(TournamentScreensTest, AnAnnouncedTournamentBeginsAndRewardsWhatAnAllianceDoesTogether) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    player.Await("TournamentSelectorForm/Window/Content/Teasers/0");
    player.TakePicture("EventsAnnounced");
    player.Tap("TournamentSelectorForm/Window/Content/Teasers/0/Name");
    player.Await("TournamentTeaserForm/Window/Content/Description");
    player.TakePicture("TournamentAnnounced");
    // Thirteen hours take the clock past the announced start. The teaser form must then close by
    // itself, as nobody taps its back button.
    player.clock->Advance(TimeSpan::FromHours(13));
    player.TellTime();
    player.AwaitGone("TournamentTeaserForm");

    constexpr int32_t Together = 200005;
    const auto open = [&] {
        // Each call takes a new read guard and gives it up when it returns, so the waiting below
        // never holds one between two polls.
        const auto find = [] { return AppModel::ReadUser().Quests().GetStateByPrototype(Together); };
        // The state does not exist until the announced tournament has begun, so opening it has to
        // wait for the lookup to succeed.
        player.Await([&] { return static_cast<bool>(find()); });
        OpenTournament(UserRef(AppModel::ReadUser(), find()));
        player.Await("TournamentForm/Pages/Info/Content");
    };
    open();
    player.TakePicture("TournamentTogether");
    player.Tap("TournamentForm/Pages/Info/Content/Head/More");
    player.Await(
        "TournamentForm/Pages/Info/Content/Rules",
        "Alliance members earn points together. Earn at least 20 points yourself to get the alliance rewards.");
    // Together with the 13 hours above, the clock now stands 33 hours after the start of the test.
    player.clock->Advance(TimeSpan::FromHours(20));
    player.TellTime();
    player.Tap("TournamentForm/Tabs/Players");
    player.Await("TournamentForm/Pages/Players/Content/Rating/0");
    player.TakePicture("TournamentGroup");
    player.Tap("TournamentForm/Pages/Players/Content/Groups/Super");
    player.Await("TournamentForm/Pages/Players/Content/Rating/2");
    player.TakePicture("TournamentSuperLeague");
    player.Tap("TournamentForm/Tabs/Alliances");
    player.Await("TournamentForm/Pages/Alliances/Content/Rating/Rating/1");
    player.TakePicture("TournamentAlliances");
    player.Tap("TournamentForm/Tabs/Members");
    player.Await("TournamentForm/Pages/Members/Content/Rating/1");
    player.TakePicture("TournamentMembers");
}

// The ranking stays open while the round ends. The row of the leader must change from "Winning
// this round" to one more victory without being opened again.
TEST(TournamentScreensTest, WhoWatchesTheEndOfARoundSeesItsVictory) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& state : data.QuestData->OpenedStates)
            if (state->PrototypeId == 200004) {
                const auto points = New<TournamentStatisticsItem>();
                points->StatsType = TournamentStatsType::PvP;
                points->Value = 5000;
                // Drops whatever was gathered and leaves one PvP entry of 5000, so the player's
                // points in this round rest on a single known number.
                state->Completions[0]->Tournament->GatheredUserPoints = List<Ref<TournamentStatisticsItem>>{points};
            }
    });
    player.Enter();
    {
        const auto user = AppModel::ReadUser();
        OpenTournament(UserRef(user, user.Quests().GetStateByPrototype(200004)));
    }
    player.Tap("CvcTournamentForm/Tabs/Ranking");
    const std::string best = "CvcTournamentForm/Pages/Ranking/Content/Ranking/0";
    // Shows is asked first, and && stops there when the row is missing. Tells is thus reached only
    // for a row that is on the screen, even while the list is being rebuilt.
    const auto tells = [&](const char* text) { return ScreenPlayer::Shows(best) && ScreenPlayer::Tells(best, text); };
    player.Await([&] { return tells("Winning this round"); });
    EXPECT_TRUE(tells("Victories: 1"));
    player.clock->Advance(TimeSpan::FromHours(18));
    player.Await([&] { return tells("Victories: 2"); });
    // Checked only after the second victory has appeared. Until then the old text could still
    // rightly be there.
    EXPECT_FALSE(tells("Winning this round"));
}

}
}
