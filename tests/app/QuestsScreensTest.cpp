/*
 * Plays the quest screens as a player would: each test builds a ScreenPlayer, enters the game,
 * taps nodes by their path and waits until the expected node, text or model state appears. Tests
 * that need special data change the user through Prepare, or post to the local server, before
 * Enter, so the first screen already shows that data. The model is reached through ReadUser and
 * EditUser, and where play goes on afterwards, the guard they return is held only in an inner
 * block, a lambda or a single expression. Rows are addressed by index, so a claim that removes or
 * moves a row changes what the following paths mean.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "engine/input/TapGuard.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "json/JsonMain.h"
#include "model/army/TroopsFactory.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/RaidLocation.h"
#include "model/map/UserRaidData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/quests/RequiredSceneObjectHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(QuestsScreensTest, ThePlayerFollowsHisQuestsAndClaimsTheirRewards) {
    ScreenPlayer player;
    player.Enter();
    player.TakePicture("MainQuests");
    player.Tap("Side/0");
    // The claim below must wait for the list to be filled. Boost on the recommended row also shows
    // that this quest is already running, not merely offered.
    player.Await("Recommended/Quest/Row/Actions/Open/Boost");
    player.TakePicture("Quests");
    player.Tap("Completed/Quests/0/Row/Actions/Claim");
    player.AwaitGone("Completed/Quests/0");

    player.Tap("Recommended/Quest/Title");
    player.Await("QuestInfoForm/Window/Footer/Go");
    player.TakePicture("QuestInfo");
    // The vanished row only proves a change on the client. The server's log must also contain the
    // CloseQuests call that the claim above caused.
    player.Await([&] { return player.server.Get("log").find("CloseQuests") != std::string::npos; });
    player.Tap("QuestInfoForm/Window/Footer/Go");
    player.AwaitGone("QuestInfoForm");

    {
        const auto user = AppModel::ReadUser();
        // The quest is fetched by prototype and its form is opened directly. The same Go button
        // must now end at the alliance's members, so its target comes from the quest and not from
        // the form.
        const auto caravans = user.Quests().GetStateByPrototype(1006);
        AppViewModel::Forms()->Open(New<QuestInfoState>(UserRef(user, caravans)));
    }
    player.Tap("QuestInfoForm/Window/Footer/Go");
    player.Await("AllianceMembersForm");
}

TEST(QuestsScreensTest, WhoHasDoneAllQuestsIsLedToTheDailyOnes) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        auto& open = data.QuestData->OpenedStates;
        // Quest 1004 is kept by its prototype, the others only if their first completion is daily.
        // So 1004 is the one ordinary quest left, and claiming it empties the ordinary list until
        // the server sends the next one.
        open = open.Where([](const auto& quest) { return quest->PrototypeId == 1004 || quest->Completions[0]->Daily; });
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    // One second of latency stretches the gap between the claim and the arrival of quest 1083. A
    // wrongly shown "all done" text would then stay long enough to be noticed.
    player.SetLatency(TimeSpan::FromSeconds(1));
    player.Tap("Completed/Quests/0/Row/Actions/Claim");
    const std::string empty = "QuestsForm/Window/Content/Empty";
    bool wasEmpty = false;
    player.Await([&] {
        // The text is looked for each time the condition is checked, and |= keeps a sighting even
        // if the text is gone again when the new quest arrives. A single look after the wait would
        // miss it.
        wasEmpty |= player.Shows(empty);
        return AppModel::ReadUser().Quests().GetStateByPrototype(1083) != nullptr;
    });
    EXPECT_FALSE(wasEmpty) << "The player reads that all quests are done, although another one is on its way";
    {
        const auto user = AppModel::EditUser();
        // The loop runs over a clone because RemoveState changes the list of opened quests during
        // the iteration.
        for (const auto& quest : user.Quests().OpenedStates().Clone())
            if (!quest->Completions[0]->Daily) user.Quests().RemoveState(*quest);
        // The event is queued once, after the loop, so its receivers find the final list with only
        // daily quests in it and not a half-emptied one.
        user.Quests().StatesChanged.Enqueue();
    }
    player.Await(empty);
    player.TakePicture("QuestsDone");
    player.Tap(empty + "/Way");
    player.Await("DailyQuestsForm/Window/Content/Quests/0");
}

/// Returns all quests of the local server, including those for beginners.
static List<Ref<QuestState>> AllQuests() {
    // A second server is started just to be asked for its data. Its "state.wire" holds the quests
    // that are open for a beginner and "quests" holds the further ones. The two lists are simply
    // joined, so the result may name a quest twice and the caller has to sort that out.
    const SandboxServer beginners({"--rate", "0", "--beginner"});
    auto states = JsonMain::FromJsonStr<User>(beginners.Get("state.wire"))->GameData->QuestData->OpenedStates;
    states.AddRange(JsonMain::FromJsonStr<List<Ref<QuestState>>>(beginners.Get("quests")));
    return states;
}

TEST(QuestsScreensTest, EachQuestLeadsSomewhere) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        auto& open = data.QuestData->OpenedStates;
        // The search runs on the growing list, so it catches quests the player already has as well
        // as repetitions within AllQuests. For each QuestId the first state wins, which keeps the
        // later lookup by QuestId unambiguous.
        for (const auto& state : AllQuests())
            if (!open.Any([&](const auto& each) { return each->QuestId == state->QuestId; })) open.Add(state);
    });
    player.Enter();
    const auto scene = MainSceneManager::Scene();
    bool hasMoved = false;
    // The handler writes to a local variable by reference. It therefore has to be unsubscribed
    // before the test returns, or a later camera move would write to a dead stack frame.
    const Action<int32_t> onMove = [&](int32_t) { hasMoved = true; };
    scene->Sector->Sector->MoveToSlotRequested.Subscribe(onMove);
    // A quest may lead to a slot in the sector, to a form, to another scene or to an alert. Any
    // one of these counts as an answer to the click.
    const auto isLed = [&] {
        return hasMoved || AppViewModel::Forms()->CurrentForm() || !scene->MainSectorActive() ||
               ScreenPlayer::Shows("AlertPopup");
    };
    const auto lead = [&](const Ref<QuestTransferBaseContext>& transfer, int32_t questId) {
        // Puts the game back to a state in which nothing counts as led, and repeats this until it
        // holds, since closing a form or changing the scene need not be finished in one frame.
        // Without it, the form opened by the previous quest would pass for the result of the next
        // one.
        player.Await([&] {
            AppViewModel::CloseAllPopups();
            AppViewModel::Forms()->Close();
            if (!scene->MainSectorActive()) scene->OpenSector(SceneLayer::Default);
            // Cleared last in each round, so that a camera move requested while the forms close or
            // the sector opens isn't taken for the quest's own.
            hasMoved = false;
            return !isLed();
        });
        {
            // The context receives the user and the quest while the read guard lives. The block
            // ends before the click, so the transfer runs without this guard being held.
            const auto user = AppModel::ReadUser();
            const auto state = user.Quests().GetStateByQuestId(questId);
            transfer->Set(user, UserRef(user, state));
        }
        transfer->ClickTransfer();
        player.Await(isLed);
    };
    // Other quests have their own screens. The quest about all tasks is shown above the list.
    const auto quests = AppModel::ReadUser().Quests().OpenedStates().Where([](const auto& state) {
        // Completions is tested first because a quest may have none, and the accesses behind it
        // would then fail. Only the first completion decides what kind of quest it is.
        return state->Completions && !state->Completions[0]->Tournament && !state->Completions[0]->Daily &&
               PeriodicQuestPrototypeId{state->PrototypeId} != PeriodicQuestPrototypeId::PerformPack;
    });
    // If the filter or the server yielded no quests, the loop below would check nothing and the
    // test would still pass. This lower bound prevents that.
    EXPECT_GT(quests.Count(), 60);
    for (const auto& quest : quests) {
        const auto name = "quest " + std::to_string(quest->QuestId);
        // Each quest is led through both contexts, with a reset in between. An exception is
        // recorded under the quest's number and the loop goes on, so one run can name several
        // quests that lead nowhere.
        EXPECT_NO_THROW(lead(New<VantrelQuestTransferContext>(), quest->QuestId)) << name;
        EXPECT_NO_THROW(lead(New<QuestTransferContext>(), quest->QuestId)) << name << ", from the quest's own screen";
    }
    scene->Sector->Sector->MoveToSlotRequested.Unsubscribe(onMove);
}

TEST(QuestsScreensTest, WhoIsLedOnWhileTheCameraArrivesIsLedThereToo) {
    ScreenPlayer player;
    player.Enter();
    const auto& sector = MainSceneManager::Scene()->Sector->Sector;
    int32_t target = 0;
    const Action<int32_t> onMove = [&](int32_t slot) { target = slot; };
    sector->MoveToSlotRequested.Subscribe(onMove);
    sector->MoveToSlot(1);
    // The request for slot 1 has to be out before the next move is asked for. Only then is the
    // camera under way when its target changes.
    player.Await([&] { return target == 1; });
    // In a slow frame, the camera arrives before it gets its next target.
    sector->MoveToSlot(2);
    // Reports the arrival at slot 1 although slot 2 is already wanted. The late report must not
    // swallow the newer target: the value goes from 1 to 2 only if a request for slot 2 is raised
    // as well.
    sector->OnSectorMoveFinished(1);
    player.Await([&] { return target == 2; });
    sector->MoveToSlotRequested.Unsubscribe(onMove);
}

TEST(QuestsScreensTest, TheRewardOfAStoryComesWithItsAnswer) {
    ScreenPlayer player;
    player.Enter();
    constexpr int32_t Signals = 44;
    {
        const auto user = AppModel::ReadUser();
        const auto story = user.Quests().GetStateByQuestId(Signals);
        // The popup gets its state directly, without a tap on the quest and without a claim. What
        // is checked is only that the story's answer stands in the popup's text.
        AppViewModel::Popups()->Open(PopupType::QuestRewardPopup, New<QuestRewardPopupState>(UserRef(user, story)));
    }
    player.Await(
        "QuestRewardPopup/Box/Warning",
        "The signals came from a hidden relay station, Commander. We shut it down, but it wasn't the only one.");
    player.TakePicture("QuestAnswer");
}

TEST(QuestsScreensTest, ThePlayerIsWarnedBeforeARewardIsLost) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) {
        for (const auto& quest : data.QuestData->OpenedStates)
            if (quest->StateId == QuestStateId::Completed) {
                // A new prize replaces the old one, so the reward consists of nothing but
                // 5,000,000 money. That is more than the stores can take, and the icon and the
                // warning checked below can only be about money.
                quest->Bonuses = New<UserPrize>();
                quest->Bonuses->Resources = Resources::FromMoney(5'000'000);
            }
    });
    player.Enter();
    // The warning compares the reward with the storage limit. The test waits until a limit is
    // there, as an empty one would say nothing about what is lost.
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    player.Await("Navigation/Quests/Done/Reward");
    const auto icon = SceneNode::Find("Navigation/Quests/Done/Prize/Picture")->Get<Image>()->ShownSprite();
    EXPECT_EQ(icon->Name(), "MoneyHeap") << "a line shows the reward of the completed quest";
    player.Await("Navigation/Quests/Next");  // The player can go on, although the stores have no room for the reward.
    player.Tap("Navigation/Quests/Done/Reward");
    player.Tap("QuestRewardPopup/Box/Ok");
    player.Await("CapacityAlertPopup/Box/Lost/Money");
    EXPECT_FALSE(player.Shows("CapacityAlertPopup/Box/Expires"));
    player.TakePicture("CapacityAlert");
    player.Tap("CapacityAlertPopup/Box/Answers/Leave");
    player.AwaitGone("CapacityAlertPopup");
    player.Await("Navigation/Quests/Next");  // The next quest is also shown if the player claims the reward later.
    // Leaving the warning has claimed nothing, so the same reward can be tapped a second time, now
    // to try the answer that leads to the stores.
    player.Tap("Navigation/Quests/Done/Reward");
    player.Tap("QuestRewardPopup/Box/Ok");
    player.Tap("CapacityAlertPopup/Box/Answers/Stores");
    player.Await("BuildingInfoForm");
    player.Tap("BuildingInfoForm/Header/Close");
    // Neither leaving nor visiting the stores may use up the reward. It's still offered after both
    // ways out of the warning.
    EXPECT_TRUE(player.Shows("Navigation/Quests/Done/Reward"));
}

TEST(QuestsScreensTest, NobodyIsToldOfARewardThatFullStoresDontTake) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    // The stores are filled on the server before the player enters, so the client starts with full
    // stores and needs no update during play.
    player.server.Post("give", R"({"Money": 9000000, "Titanite": 9000000})");
    player.Enter();
    player.Tap("Navigation/Quests/Done/Reward");
    player.Tap("QuestRewardPopup/Box/Ok");
    // This time the player accepts the loss, so the claim is carried out and the message about the
    // full storage must follow.
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");
    player.Await([] { return ScreenPlayer::Tells("", "Your storage is full"); });
}

TEST(QuestsScreensTest, WhatARewardBringsFollowsAtOnce) {
    constexpr int32_t EarnExperience = 32;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.Account->Experience = 1299;  // one point before the next level
        for (const auto& quest : data.QuestData->OpenedStates)
            if (quest->QuestId == EarnExperience) {
                // One claim sets off two things: its 15 experience lifts the account from 1299 to
                // 1314, past the next level, and also counts for this quest, which has 499 points
                // and is completed by them.
                quest->Completions[0]->Periodic->CurrentPoints = 499;
            } else if (quest->PrototypeId == 1004) {  // this quest is completed
                quest->Bonuses = New<UserPrize>();
                quest->Bonuses->Experience = 15;
            }
    });
    player.Enter();
    player.Tap("Navigation/Quests/Done/Reward");
    player.Await("QuestRewardPopup/Box/Ok");
    {
        auto user = AppModel::EditUser();
        const auto quest = user.Quests().GetStateByPrototype(1004);
        // The news about quest 1004 is queued while its reward popup is already open. It is
        // outdated as soon as the player taps Ok, and the end of the test checks that it is
        // dropped.
        user.Notifications().Enqueue(New<QuestCompletedNotification>(UserRef(user, quest)));
    }
    player.Tap("QuestRewardPopup/Box/Ok");
    // The order matters: the popup of the periodic quest lies in front and the level popup comes
    // after it. Each has five frames to appear, and PressBack closes it to make way for the next.
    for (const auto* popup : {"PeriodicQuestCompletePopup", "LevelUpPopup"}) {
        ScreenPlayer::PlayFrames(5);
        EXPECT_TRUE(player.Shows(popup)) << popup;
        ScreenPlayer::PressBack();
    }
    // The check for the outdated news sits inside the condition, so it is made at every look until
    // the reward is announced. Afterwards a short notification could already have come and gone.
    player.Await([] {
        EXPECT_FALSE(ScreenPlayer::Tells("", "Quest complete")) << "The player has already claimed the reward";
        return ScreenPlayer::Tells("", "Reward received");
    });
}

TEST(QuestsScreensTest, AQuestThatTookTooLongIsPutAway) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& quest : data.QuestData->OpenedStates)
            if (quest->PrototypeId == 1008) {  // The storage has no room for this reward.
                quest->Bonuses = New<UserPrize>();
                quest->Bonuses->Resources = Resources::FromMoney(5'000'000);
            }
    });
    player.Enter();
    const auto isThere = [] { return ScreenPlayer::Tells("QuestsForm", "Train 10 × Fury today"); };
    // False when the quest is gone and also when a fresh one of the same prototype has taken its
    // place. Waiting for !hasFailed() therefore works in both cases.
    const auto hasFailed = [] {
        const auto user = AppModel::ReadUser();
        const auto state = user.Quests().GetStateByPrototype(1008);
        return state && user.Quests().IsFailed(*state);
    };
    const auto openInfo = [] {
        const auto user = AppModel::ReadUser();
        const auto state = user.Quests().GetStateByPrototype(1008);
        AppViewModel::Forms()->Open(New<QuestInfoState>(UserRef(user, state)));
    };
    openInfo();
    player.Await("QuestInfoForm/Window/Content/Body/Rewards/0");
    // Reward and time are seen here first. Their absence after the failure would prove nothing if
    // the form had never shown them.
    EXPECT_TRUE(player.Shows("QuestInfoForm/Window/Content/Body/Time"));
    // 50 hours are enough to run past the quest's time while its form stays open, so the open form
    // itself has to change.
    player.clock->Advance(TimeSpan::FromHours(50));
    player.Await(hasFailed);
    // A failed quest shows neither a reward nor a time.
    player.Await("QuestInfoForm/Window/Footer/Claim/Caption", "OK");
    player.AwaitGone("QuestInfoForm/Window/Content/Body/Rewards/0");
    EXPECT_FALSE(player.Shows("QuestInfoForm/Window/Content/Body/Time"));
    player.TakePicture("FailedQuestInfo");
    player.Tap("QuestInfoForm/Window/Footer/Claim");
    player.Await([=] { return !hasFailed(); });
    player.AwaitGone("QuestInfoForm");
    for (int i = 0; i < 60; ++i) {  // A notification takes some time.
        Engine::Frame();
        // Putting a failed quest away must not pay its reward. The text has to stay out for all 60
        // frames, because one look right after the tap would come too early.
        ASSERT_FALSE(player.Tells("", "Reward received"));
    }

    // Second round: the quest that took the place of the first one fails too, and this time it is
    // put away from the list instead of its own form.
    player.clock->Advance(TimeSpan::FromHours(25));
    player.Await(hasFailed);
    // The main screen offers completed quests in this line. A failed one has nothing to claim and
    // must not turn up there.
    EXPECT_FALSE(player.Tells("Navigation/Quests/Done", "Train 10 × Fury today"));
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm/Window/Content");
    // Drags the list over 400 units, from 300 to 700, before the failed quest's row is looked for
    // and tapped.
    ScreenPlayer::Swipe(ScreenPlayer::Scaled({270, 300}), ScreenPlayer::Scaled({270, 700}));
    player.Await(isThere);
    player.TakePicture("FailedQuest");
    player.TapCaption("forms-questsForm-questItem-failedQuest-buttonText");
    player.Await([=] { return !hasFailed(); });
    player.Await(isThere);  // This is today's quest.
}

TEST(QuestsScreensTest, QuestsOfTheDayAreStartedAndClaimed) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::DailyQuestsForm);
    player.Await("DailyQuestsForm/Window/Content/Quests/2");
    player.TakePicture("DailyQuests");
    player.Tap("Content/Quests/1/Head/Claim");
    EXPECT_TRUE(TapGuard::Ignores(ScreenPlayer::PlaceOf("Content/Quests/0/Head/Boost")))
        << "A quick tap could be meant for a row that has just moved";
    // Three rows become two. From here on row 1 is a different quest from the one just claimed.
    player.AwaitGone("Content/Quests/2");
    // Row 0 has a Boost button, so a daily quest is already running. Starting a second one of the
    // same kind has to be refused with a message.
    player.Tap("Content/Quests/1/Head/Start");
    player.Await("AlertPopup/Box/Message", "You can only do one quest of each kind at a time.");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("DailyQuestsForm/Tabs/Alliance");
    // Alliance quests are a kind of their own, so this start succeeds although a daily quest is
    // still running.
    player.Tap("Content/Quests/0/Head/Start");
    player.Await("Content/Quests/0/Head/Boost");
    player.TakePicture("AllianceQuests");

    AppViewModel::Forms()->Open(FormType::PeriodicQuestsForm);
    player.Await("PeriodicQuestsForm/Window/Content/Quests/1");
    player.TakePicture("PeriodicQuests");
    // The server refuses the first claim, so the quest doesn't count for its group.
    player.server.Post("faults", R"([{"Method": "CloseQuests", "Code": 1, "Message": "Not now"}])");
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Claim");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    // The refused claim must leave the counter at 0 of 2. If it were raised before the server
    // agreed, the accepted claim below would count a second time.
    EXPECT_TRUE(player.Tells("PeriodicQuestsForm", "Claimed: 0 / 2"));
    // The posted list held one fault for CloseQuests and the first claim has used it up, so the
    // same tap now succeeds.
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Claim");
    // The claimed quest moves down to row 1 and is marked as done. Row 0 now holds the other
    // quest, which the item completes below.
    player.Await("PeriodicQuestsForm/Window/Content/Quests/1/Head/Done");
    EXPECT_TRUE(player.Tells("PeriodicQuestsForm", "Claimed: 1 / 2"));
    // An item completes another quest. A bought item can be used at once.
    const std::string item = "PeriodicQuestsForm/Window/Content/Item/Offer/";
    player.Await(item + "Details/Amount", "Owned: 1");
    player.Tap(item + "Buttons/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await(item + "Details/Amount", "Owned: 2");
    player.Tap(item + "Buttons/Use");
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Choice/Choose");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Claim");
    player.Tap("PeriodicQuestsForm/Tabs/Monthly");
    player.Await("PeriodicQuestsForm/Window/Content/Quests/1");

    // Another screen asks for a tab. The player finds the same tab again after looking at something else.
    AppViewModel::Forms()->Open(New<PeriodicQuestsFormState>(static_cast<int32_t>(PeriodicQuestGroupId::Monthly)));
    const std::string quests = "PeriodicQuestsForm/Window/Content/Quests";
    player.Await(quests + "/1");
    // Row 1 exists on the first tab too, so waiting for its path wouldn't tell the tabs apart. The
    // whole text of the list is kept for the comparison after the return.
    const auto monthly = player.Read(quests);
    AppViewModel::Forms()->Open(FormType::DailyQuestsForm);
    player.Tap("DailyQuestsForm/Header/Back");
    player.Await(quests + "/1");
    EXPECT_EQ(player.Read(quests), monthly);
}

TEST(QuestsScreensTest, QuestsOfTheDayComeAgainAndFeedTheDragon) {
    ScreenPlayer player;
    player.Enter();
    const auto jade = [] { return AppModel::ReadUser().Dragon().Data().Resources->Jade; };
    // Taken before the first claim, so that the jade from any of the claims below shows up as a
    // rise.
    const double before = jade();
    AppViewModel::Forms()->Open(FormType::DailyQuestsForm);
    player.Tap("Content/Quests/1/Head/Claim");
    player.AwaitGone("Content/Quests/2");
    // The time passes on the server, not on the player's clock. The open form must show the new
    // third row without being opened again.
    player.server.Post("clock", R"({"Advance": "4h1m"})");
    player.Await("Content/Quests/2");
    EXPECT_TRUE(player.Tells("DailyQuestsForm", "Clear the minefield"));
    EXPECT_FALSE(player.Tells("DailyQuestsForm", "Inspect the outposts"));  // A new quest has replaced it.
    player.Tap("Content/Quests/1/Head/Start");
    // The started quest moves from row 1 to row 0, so its Boost button is looked for there.
    player.Await("Content/Quests/0/Head/Boost");
    player.server.Post("clock", R"({"Advance": "1h1m"})");
    // Claimed from the bottom up: removing row 1 leaves the index of row 0 as it is, so the next
    // claim still finds its row.
    player.Tap("Content/Quests/1/Head/Claim");
    player.AwaitGone("Content/Quests/2");
    player.Tap("Content/Quests/0/Head/Claim");
    player.AwaitGone("Content/Quests/1");
    player.Tap("DailyQuestsForm/Header/Close");
    player.Await([&] { return jade() > before; });
}

TEST(QuestsScreensTest, TasksComeAtTheirLevelAlsoWhenTheClientReachesItFirst) {
    ScreenPlayer player({}, true);
    Prepare(player, [](UserGameData& data) {
        data.Account->Level = 4;
        data.Account->Experience = 245;
        const auto building = data.Sector->SectorScene->SceneObjects[1];
        // The construction begins at the data's own reference time and lasts ten minutes. It is
        // thus still running when the player enters, and the 11 minutes added later go past its
        // end.
        building->ConstructionInfo->ConstructionStartTime = data.NormalizationTime;
        building->ConstructionInfo->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromMinutes(10);
    });
    player.Enter();
    player.clock->Advance(TimeSpan::FromMinutes(11));
    // Nothing is tapped or given, so the step from level 4 to 5 has to come from the finished
    // building. The periodic quests must then arrive as well.
    player.Await([] { return AppModel::ReadUser().Experience().Level() == 5; });
    player.Await([] { return AppModel::ReadUser().PeriodicQuests().HasPeriodicQuests(); });
}

TEST(QuestsScreensTest, AQuestForABuildingShowsThatItIsBeingBuilt) {
    static constexpr int32_t Senate = BuildingTypeId::BuildingIdSenate;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& quest : data.QuestData->OpenedStates)
            if (quest->PrototypeId == 1001) {
                // Quest 1001 is rewritten to ask for a single senate of level 1. The player has
                // none yet, so Go has to point at a place to build it.
                const auto& wanted = quest->Completions[0]->ByBuilding;
                wanted->SotId = Senate;
                wanted->Level = wanted->CountRequired = 1;
            }
    });
    player.server.Post("give", R"({"Money": 90000, "Titanite": 90000, "Uranium": 90000})");
    player.Enter();
    player.clock->Advance(TimeSpan::FromHours(1));  // A builder is free now.
    // After the hour has passed, this popup comes up and has to be answered before the quest's
    // form can be used.
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");
    const auto open = [] {
        const auto read = AppModel::ReadUser();
        AppViewModel::Forms()->Open(New<QuestInfoState>(UserRef(read, read.Quests().GetStateByPrototype(1001))));
    };
    open();
    player.Tap("QuestInfoForm/Window/Footer/Go");
    player.Await("Marker/Pointer/Tip");
    const auto pointer = SceneNode::Find("Marker/Pointer/Tip");
    EXPECT_EQ(pointer->Layer(), pointer->Parent()->Parent()->Layer());  // Otherwise no camera would show the pointer.
    player.TakePicture("QuestPlace");
    player.TapAt(player.PlaceOf("Marker/Pointer/Tip"));
    player.Await("BuildingShopForm");
    EXPECT_FALSE(ScreenPlayer::Shows("Marker/Pointer"));
    AppViewModel::Forms()->Close();
    // The senate is bought by command for slot 10, without the shop. The quest's form can then
    // learn of it only from the user's data.
    New<BuyBuildingCmd>(StaticData::GetObjectType(Senate), 10, false, false, SceneLayer::Default)->Execute();
    player.Await([] { return AppModel::ReadUser().Sector().GetBuildingOnSlot(10) != nullptr; });
    // The form is opened anew after the building is in the sector. Boost instead of a way to the
    // shop shows that the quest has noticed the construction.
    open();
    player.Await("QuestInfoForm/Window/Content/Body/Boost");
}

TEST(QuestsScreensTest, AQuestForSeveralBuildingsLeadsToTheLastOneThatIsBuilt) {
    static constexpr int32_t Mine = BuildingTypeId::BuildingIdUraniumMine;
    ScreenPlayer player;
    int32_t slot = 0;
    Prepare(player, [&](UserGameData& data) {
        const auto mines = data.Sector->SectorScene->SceneObjects.Where(
            [](const auto& each) { return each->TypeId == Mine; });
        // The data must contain at least one uranium mine, as the index would be -1 otherwise.
        // Only this last mine is put under construction, and its slot is remembered for the
        // comparison at the end.
        const auto last = mines[mines.Count() - 1];
        slot = last->GraphicsInfo->SlotId;
        last->ConstructionInfo = New<ConstructionObjInfo>();
        last->ConstructionInfo->ConstructionStartTime = data.NormalizationTime;
        last->ConstructionInfo->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromHours(2);
        for (const auto& quest : data.QuestData->OpenedStates)
            if (quest->PrototypeId == 1001) {
                const auto& wanted = quest->Completions[0]->ByBuilding;
                wanted->SotId = Mine;
                wanted->Level = 1;
                // The quest asks for as many mines as there are. With three mines it would want
                // three, of which two stand, so the last one is what the player still has to wait
                // for.
                wanted->CountRequired = mines.Count();
            }
    });
    player.Enter();
    const auto user = AppModel::ReadUser();
    const auto found = RequiredSceneObjectHelper::GetConstructionQuestSceneObject(
        user, *user.Quests().GetStateByPrototype(1001));
    // Stops the test if the object has no graphics data, because the next line reads the slot from
    // it.
    ASSERT_TRUE(found->GraphicsInfo);
    EXPECT_EQ(found->GraphicsInfo->SlotId, slot);
}

TEST(QuestsScreensTest, AStepOfAStoryTellsWhatComesFirst) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(New<SideMissionState>(1, 1));
    player.Await("SideMissionForm/Window/Content/Attacking");
    // This button replaces the view of the attack with another one, which shows in the
    // disappearance of the Attacking node.
    player.Tap("SideMissionForm/Window/Footer/Description");
    player.AwaitGone("SideMissionForm/Window/Content/Attacking");
    // Step 2 of the same story is opened while step 1 isn't won, so it has to name the raid that
    // comes first.
    AppViewModel::Forms()->Open(New<SideMissionState>(1, 2));
    player.Await("SideMissionForm/Window/Content/Locked/Step/Card/Texts/Step",
                 "Win this raid first: Voices in the Night");
    player.TakePicture("StoryStepLocked");
    player.Tap("SideMissionForm/Window/Footer/Close");
    player.AwaitGone("SideMissionForm");
}

TEST(QuestsScreensTest, APlaceOfAStoryIsAttackedUntilItIsWon) {
    ScreenPlayer player;
    const auto look = [&](bool isWon) {
        AppViewModel::Forms()->Open(New<SideMissionState>(1, 1));
        // The facts have to be there before the button is judged. While the form is still being
        // built, the Attack button is missing too, and a place would pass as won too early.
        player.Await("SideMissionForm/Window/Content/Attacking/Card/Place/Texts/Facts");
        player.Await([=] {
            return ScreenPlayer::Shows("SideMissionForm/Window/Content/Attacking/Card/Place/Buttons/Attack") != isWon;
        });
        AppViewModel::Forms()->Close();
    };
    player.Enter();
    look(false);
    {
        const auto user = AppModel::EditUser();
        // Every story location is closed, not only the one looked at. The edit guard ends with the
        // block, before the form is opened again to read the new state.
        for (const auto& location : user.RawGameData()->RaidData->Locations.ToList())
            if (location->IsStoryLocation()) location->Closed = true;
    }
    look(true);
}

}
}
