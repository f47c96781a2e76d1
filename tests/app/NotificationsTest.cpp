/*
 * Drives the game through a scripted player and checks which banners and popups appear, in what
 * order, and what holds them back. News enters in two ways: a test queues a notification or a
 * popup itself, or it changes the player's server by mail, a new state or a later clock and lets
 * the game find out. What must exist before the game starts has to be set before Enter. To show
 * that something stays away, a test plays a fixed number of frames, or keeps looking for it while
 * it waits for a later event.
 */
#include <map>
#include <string>

#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "json/JsonMain.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "system/Preferences.h"
#include "system/System.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "engine/layout/RectTransform.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/config/StaticVipData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/UserDailyRewardData.h"
#include "model/market/UserLoyaltyProgramData.h"
#include "model/market/UserVipData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierNotifications.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "screens/controls/PopupQueue.h"
#include "screens/features/OpenedFeatures.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/VipStates.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "screens/wizard/WizardStepUIState.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Gives each test a fresh player that hasn't entered the game yet, so that a test can still
// prepare data or post mail. Tests that need special flags can't use this player, because the
// flags go into its constructor.
class NotificationsTest : public testing::Test {
protected:
    // The edit guard lives only until the end of the statement, so a caller may take its own guard
    // right afterwards.
    static void Notify(const Ref<BaseNotification>& notification) {
        AppModel::EditUser().Notifications().Enqueue(notification);
    }
    // This is static, so that lambdas without a capture can call it too.
    static bool Tells(const char* text) { return ScreenPlayer::Shows("TopNotificationPopup/Banner/Line/Text", text); }

    ScreenPlayer player;
};

TEST_F(NotificationsTest, BannersFollowOneAnother) {
    player.Enter();
    {
        // One guard serves for finding the building and for queueing the notification. The block
        // ends it before Notify takes another one.
        auto user = AppModel::EditUser();
        user.Notifications().Enqueue(
            New<BuildingFinishedNotification>(UserRef(user, user.Sector().GetBuildingOnSlot(1))));
    }
    Notify(New<GeneralEnergyRestoredNotification>());
    player.Await("TopNotificationPopup/Banner");
    // At first, taps go through the banner, because they may be meant for a button below it.
    const char* line = "TopNotificationPopup/Banner/Line";
    ScreenPlayer::PlayFrames(15);
    // Nothing at all may be hit, so the node is tested for null before its ancestors are.
    const auto tapped = Pointers::HitAt(ScreenPlayer::PlaceOf(line)).node;
    EXPECT_FALSE(tapped && tapped->IsBelow(SceneNode::Find(line)));
    player.TakePicture("Notification", true);
    // The second notification is already queued, but it mustn't replace the first banner early.
    EXPECT_FALSE(Tells("Your generals have full energy again"));
    player.Await([] { return Tells("Your generals have full energy again"); });
    player.Tap("TopNotificationPopup/Banner/Line");
    player.AwaitGone("TopNotificationPopup/Banner");

    // During a tutorial, notifications that aren't important later are dropped.
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{true});
    Notify(New<NickChangedNotification>());
    Notify(New<LoyaltyPrizeObtainedNotification>());
    player.Await([] { return !AppModel::EditUser().Notifications().Dequeue(); });
    // The player claims the reward before the notification can be shown.
    constexpr int32_t Today = 3;
    const auto isRewardTold = [] { return Tells("Your day 3 reward is ready. Tap to claim it."); };
    // Day 3 now has nothing left to claim, so the notification that was queued during the tutorial
    // has become outdated.
    AppModel::EditUser().LoyaltyProgram().SetDayPrize(Today, false);
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{false});
    // This notification serves as a marker. Banners come one after another, so once it is shown,
    // the outdated one before it has had its turn.
    Notify(New<AvatarChangedNotification>());
    player.Await([&] {
        EXPECT_FALSE(isRewardTold());
        return Tells("Portrait changed");
    });
    AppModel::EditUser().LoyaltyProgram().SetDayPrize(Today, true);
    Notify(New<LoyaltyPrizeObtainedNotification>());
    player.Await(isRewardTold);
    player.TakePicture("DailyRewardReady", true);

    // On other servers, the player gets the reward without claiming it. The notification then shows what it was.
    {
        auto user = AppModel::EditUser();
        const auto reward = New<UserDailyRewardData>();
        reward->CurrentProgramType = DailyRewardProgramType::OldLoyaltyProgram;
        // The number of received dates decides the day in the text: one date gives "Day 1 reward
        // received".
        reward->PrizeReceivedDates = List{user.Normalization().Time()};
        // Without the data of the newer program, the game has to fall back on the daily reward
        // data set below.
        user.RawGameData()->Get<UserLoyaltyProgramData>() = nullptr;
        user.RawGameData()->DailyRewardData = reward;
    }
    Notify(New<LoyaltyPrizeObtainedNotification>());
    player.Await([] { return Tells("Day 1 reward received"); });
    EXPECT_TRUE(ScreenPlayer::Shows("TopNotificationPopup/Banner/Line/Rewards/0"));

    // A popup in the queue was closed together with the one before it. The next popup must still open.
    AppViewModel::ModalPopups()->Open(New<VipLevelUpState>(StaticData::Current()->VipData->GetVipLevelInfo(3)));
    player.Await("VipLevelUpPopup");
    Notify(New<SubscriptionGiftReceivedNotification>(New<UserPrize>()));
    int frames = 0;
    // Gives the queue time to take in the gift popup behind the open one. The condition holds at
    // its sixth call.
    player.Await([&] { return ++frames > 5; });
    AppViewModel::ModalPopups()->CloseAllPopups();
    // If the queue still took the first gift popup for open, this second one would wait forever.
    Notify(New<SubscriptionGiftReceivedNotification>(New<UserPrize>()));
    player.Await("SubscriptionGiftPopup");
}

// Takes the obstacles away one by one: first the tutorial, then a popup that the player has
// opened, then a screen. After each step, it checks that the waiting popups still wait or come in
// the right order.
TEST_F(NotificationsTest, PopupsThatComeByThemselvesWaitUntilThePlayerHasChosen) {
    player.Enter();
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{true});
    AppModel::EditUser().Experience().LevelUp(2);
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(AppViewModel::ModalPopups()->OpenedPopupType());
    AppViewModel::Popups()->Open(PopupType::ChangeDragonNamePopup);
    player.Await("ChangeDragonNamePopup");
    // The tutorial no longer holds back the level popup, but the open popup still does.
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{false});
    Notify(New<SubscriptionGiftReceivedNotification>(New<UserPrize>()));
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(AppViewModel::ModalPopups()->OpenedPopupType());
    AppViewModel::Popups()->Close(PopupType::ChangeDragonNamePopup);
    player.Await("LevelUpPopup/Box");
    // The level was reached before the gift arrived, so its popup comes first.
    EXPECT_FALSE(ScreenPlayer::Shows("SubscriptionGiftPopup"));
    ScreenPlayer::PressBack();
    player.Await("OpenedFeaturePopup/Box/Ok");
    ScreenPlayer::PlayFrames(30);
    // The explanation of the new feature belongs to the level popup. The gift mustn't come between
    // them, and has to wait until the player has answered.
    EXPECT_FALSE(ScreenPlayer::Shows("SubscriptionGiftPopup"));
    player.Tap("OpenedFeaturePopup/Box/Ok");
    player.Await("SubscriptionGiftPopup");
    ScreenPlayer::PressBack();
    player.AwaitGone("SubscriptionGiftPopup");

    // Popups also wait while a screen is open. They aren't shown if the player has already seen the news.
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    // Queues three entries behind the open screen. The first has no condition and must open later.
    // The conditions of the other two return false, so they must be dropped when their turn comes.
    PopupQueue::Instance().Enqueue({FormType::MyItemsForm, New<BlackMarketState>(Categories::Skins)});
    PopupQueue::Instance().Enqueue(FormType::SettingsForm, [] { return false; });
    // Starts empty, so that a callback that never ran can be told from one that reported false.
    std::optional<bool> hasOpened;
    PopupQueue::Instance().Enqueue(
        PopupType::ChangeDragonNamePopup, PopupQueueLayerId::Popups, [] { return false; },
        [&](bool has) { hasOpened = has; });
    // The levels come 30 frames apart, so they reach the queue separately and not as a single step
    // of two levels.
    for (int i = 0; i < 2; ++i) {
        AppModel::EditUser().Experience().LevelUp(1);
        ScreenPlayer::PlayFrames(30);
    }
    EXPECT_FALSE(AppViewModel::ModalPopups()->OpenedPopupType());
    EXPECT_EQ(AppViewModel::Forms()->FormsCount(), 1);
    int32_t told = 0;
    EventSubscriber events;
    // Counts how often a level popup opens. The event may also come with a null popup or with one
    // that isn't open, and neither of these counts.
    events.Subscribe(AppViewModel::ModalPopups()->PopupChanged(), [&](const Link<IPopupState>& popup) {
        told += popup && popup->IsOpened() && popup->Type() == PopupType::LevelUpPopup;
    });
    AppViewModel::Forms()->Close();
    player.Await("LevelUpPopup/Box");
    // Closes the level popup and whatever follows it, until the queue reaches the screen behind
    // them. The Back button is only pressed while a popup is open.
    while (!ScreenPlayer::Shows("MyItemsForm")) {
        if (IsPopupOpen()) ScreenPlayer::PressBack();
        ScreenPlayer::PlayFrames(30);
    }
    EXPECT_EQ(told, 1) << "One popup must announce both levels";
    // An empty optional doesn't equal false, so this also fails if the queue never reported that
    // it had dropped the popup.
    EXPECT_EQ(hasOpened, false);
    AppViewModel::Forms()->Close();
    player.AwaitGone("MyItemsForm");

    // A battle report doesn't open by itself if the player has already read it.
    AppModel::EditUser().Experience().LevelUp(1);
    player.Await("LevelUpPopup/Box");
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002,
        "AttackerUserId": 1001, "DefenderUserId": 1002, "AttackerTroopsOrder": 6, "AttackerWon": true}})");
    // Returns null if no unread battle report is left. It takes a read guard, but the loop below
    // passes it an edit guard.
    const auto findReport = [](const UserReadGuard& user) {
        return user.Messages().Repository().Messages().FirstOrDefault(
            [](const auto& message) { return message->HasBattleResultData() && !message->Header->IsRead; });
    };
    player.Await([&] { return findReport(AppModel::ReadUser()) != nullptr; });
    ScreenPlayer::PlayFrames(30);
    {
        // Marking a report as read hides it from the next search, so the loop ends after the last
        // one.
        auto user = AppModel::EditUser();
        while (const auto report = findReport(user)) user.Messages().MarkMessageAsRead(report, false);
    }
    // Closes whatever is open and plays on five times, so that a report still in the queue would
    // get its chance to open.
    for (int i = 0; i < 5; ++i) {
        if (IsPopupOpen()) ScreenPlayer::PressBack();
        ScreenPlayer::PlayFrames(30);
    }
    EXPECT_FALSE(ScreenPlayer::Shows("BattleResultForm"));
}

// The banner may appear over the screen, but the report itself must wait until the screen is
// closed.
TEST_F(NotificationsTest, AReportWaitsForAScreenThatHasOpenedByItself) {
    player.Enter();
    PopupQueue::Instance().Enqueue({FormType::MyItemsForm, New<BlackMarketState>(Categories::Skins)});
    player.Await("MyItemsForm");
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002,
        "AttackerUserId": 1001, "DefenderUserId": 1002, "AttackerTroopsOrder": 2, "AttackerWon": true}})");
    player.Await([] { return Tells("Victory! Read the battle report."); });
    EXPECT_FALSE(ScreenPlayer::Shows("BattleResultForm"));
    AppViewModel::Forms()->Close();
    player.Await("BattleResultForm");
}

TEST_F(NotificationsTest, ThePlayerIsToldWhatWasAttackedWhileTheGameWasClosed) {
    // The last visit was an hour ago. So the report from two hours ago is old, and the one from a
    // minute ago is news.
    Prepare(player, [](UserGameData& data) { data.CommonData->LastSignInTime = data.NormalizationTime.AddHours(-1); });
    // The player has helped an ally to win twice, and the first time was before the last visit.
    for (const std::string time : {"now-2h", "now-1m"})
        player.server.Post("mail", R"({"TypeId": "BattleResult", "Time": ")" + time + R"(", "BattleResult":
            {"SectorUserId": 1003, "AttackerUserId": 1002, "DefenderUserId": 1003, "AttackerTroopsOrder": 2,
             "AttackerWon": true, "Supporters": [{"i": 1001}]}})");
    // Here the player is the defender, but the battle took place away from the base, so the banner
    // speaks of troops on the map.
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": -2003,
        "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 3, "AttackerWon": true}})");
    // In the report about a tower, the tower itself is the defender.
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": -2005,
        "AttackerUserId": 1003, "DefenderUserId": -2005, "AttackerTroopsOrder": 1, "AttackerWon": true}})");
    // The player has also lost a battle, and a shield has stopped another attack.
    for (const std::string losses : {R"({"CountByType": {"1": 5}})", "{}"})
        player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002,
            "AttackerUserId": 1001, "DefenderUserId": 1002, "AttackerTroopsOrder": 1, "TroopsLosses": )" +
                                       losses + "}}");
    player.Enter();
    const std::string stopped = "Your troops turned back without a fight. Read the report.";
    std::map<std::string, int> told{{"Defeat! Your troops on the map were attacked", 0},
                                    {"Defeat! Your tower was attacked", 0},
                                    {"Victory! Read the battle report.", 0},
                                    {"Defeat! Read the battle report.", 0},
                                    {stopped, 0}};
    player.Await([&] {  // counts the frames in which each banner is shown
        bool isAllTold = true;
        // The addition must stand to the left of the && operator. On the right, it would be
        // skipped after the first text that hasn't been shown yet, and the frames of later texts
        // would be lost.
        for (auto& [text, frames] : told) isAllTold = (frames += Tells(text.c_str())) && isAllTold;
        // Also waits until the last banner has gone, because its frames wouldn't be fully counted
        // otherwise.
        return isAllTold && !ScreenPlayer::Shows("TopNotificationPopup");
    });
    // A frame lasts about 34 milliseconds, and the integer division gives 88. So at least 89
    // frames are needed, which is slightly more than three seconds.
    EXPECT_GT(told[stopped], 3000 / 34) << "The player needs more than three seconds for a long text";
}

/// A report from before the start of the game doesn't open when a letter arrives.
TEST_F(NotificationsTest, AnOldReportDoesntOpenWithALetter) {
    player.server.Post("mail", R"({"TypeId": "BattleResult", "Time": "now-1m", "BattleResult": {"SectorUserId": 1001,
        "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 6, "AttackerWon": true}})");
    player.Enter();
    // The letter is posted after the start, so it arrives as new mail, while the report was
    // already there.
    player.server.Post("mail", R"({"UserIdFrom": 1002, "Time": "now-1d", "Text": "Hello"})");
    // The dialog exists only after the letter has arrived. The frames below would prove nothing if
    // they were played before that.
    player.Await([] { return AppModel::ReadUser().Messages().Repository().GetDialog(1002) != nullptr; });
    ScreenPlayer::PlayFrames(60);
    EXPECT_FALSE(ScreenPlayer::Shows("BattleResultForm"));
}

// Does the same for an attack on the base itself, with a flag that has to be set when the player
// is created.
TEST(ExternalMailTest, ThePlayerIsToldWhatWasAttackedWhileTheGameWasClosed) {
    ScreenPlayer player({"external_messages"});
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001,
        "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 1, "AttackerWon": false}})");
    player.Enter();
    player.Await("TopNotificationPopup/Banner/Line/Text", "Victory! Your base was attacked. Read the report.");
}

/// The notification about the end of the training waits until the player leaves the training page.
TEST(ClaimedTroopsTest, TroopsThatThePlayerHasAlreadyTakenAreCountedOnce) {
    ScreenPlayer player({"claimed_troops_orders_2_enabled"});
    Prepare(player, [](UserGameData& data) {
        // The order has one pending part, which is finished ten seconds after the start. So the
        // training ends while the player is looking at the queue.
        const auto& order = data.TroopsData->TroopsFactory->Orders[0];
        order->PendingCount = 1;
        order->ConstructionInfo->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromSeconds(10);
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    player.Tap("UnitShopForm/Tabs/Queue");
    const auto isInTraining = [](const auto& order) { return order->PendingCount > 0; };
    // Waits for the end of the training. Before that, there would be nothing to take.
    player.Await([&] { return !AppModel::ReadUser().Troops().Factory().GetOrdersInProgress().Any(isInTraining); });
    player.Tap("UnitShopForm/Pages/Queue/Content/Queues/1/Buttons/Take");
    player.AwaitGone("UnitShopForm/Pages/Queue/Content/Queues/1");
    AppViewModel::Forms()->Close();
    player.Await([&] {
        const char* text = "TopNotificationPopup/Banner/Line/Text";
        // Looks for this text at every call, because it might be visible for only a few frames. It
        // would mean that the troops already taken were left out of the count, which must be 20.
        EXPECT_FALSE(player.Shows(text, "Training complete: Trooper × 0"));
        // The troops also complete a task.
        const char* ok = "PeriodicQuestCompletePopup/Box/Answers/Ok";
        if (player.Shows(ok)) player.Tap(ok);
        return player.Shows(text, "Training complete: Trooper × 20");
    });
}

// Starts the game twice after the end of the shield. The banner must come after the first start
// and stay away after the second.
TEST_F(NotificationsTest, ThePlayerIsToldOnceThatAShieldHasEndedWhileTheGameWasClosed) {
    Prepare(player, [](UserGameData& data) {
        const auto shield = FromNames<EffectItem>(
            R"({"OwnerUserId":1001,"TargetUserId":1001,"TypeId":1,"ActiveState":{"Id":7,"StateOrderId":100}})");
        shield->ActiveState->BlackMarketItemTypeId = BlackMarketItemId::EffectUserFullProtection8H;
        // The shield has one hour left, and the clock is advanced by two while the game is closed.
        // So it ended an hour before the next start.
        shield->ActiveState->Until = data.NormalizationTime.AddHours(1);
        data.EffectData->EffectItems.Add(shield);
    });
    player.Enter();
    player.Quit();
    player.server.Post("clock", R"({"Advance": "2h"})");
    const auto isTold = [] {
        if (IsPopupOpen()) ScreenPlayer::PressBack();  // banners wait until popups about completed quests are closed
        return Tells("Expired: 8-hour shield");
    };
    player.Start();
    player.Await(isTold);
    player.Quit();
    player.Start();
    // The frames below only count from the moment when the main scene is there, since no banner
    // could be expected earlier.
    player.AwaitScene(SceneId::Main);
    for (int i = 0; i < 200; ++i) {
        ScreenPlayer::PlayFrames(1);
        // Stops at the first banner instead of reporting a failure for each remaining frame. The
        // call also closes popups that would hold the banner back and so hide a mistake.
        ASSERT_FALSE(isTold());
    }
}

// A banner checks again whether it is still true when its turn comes, and not only when it is
// queued.
TEST_F(NotificationsTest, TheEndOfAShieldIsNoNewsAfterThePlayerHasANewOne) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BlackMarketForm);
    player.Await("BlackMarketForm");
    const auto shield = StaticData::Current()->BlackMarketData->GetType(11100);
    Notify(New<EffectExpiredNotification>(shield));  // The banner waits until the player leaves the market.
    ItemPurchase::BuyAndUse(shield);
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // The new shield must be active before the player leaves the market. Otherwise the banner
    // could rightly appear.
    player.Await(
        [] { return AppModel::ReadUser().Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserFullProtection); });
    AppViewModel::Forms()->Close();
    for (int i = 0; i < 200; ++i) {
        ScreenPlayer::PlayFrames(1);
        ASSERT_FALSE(Tells("Expired: 8-hour shield"));
    }
}

TEST_F(NotificationsTest, ReportsAreAnnouncedTruly) {
    player.Enter();
    // The player's own troops have reached an ally. Another notification has already announced this.
    player.server.Post("mail", R"({"TypeId": "ReinforcementArrived", "UserIdFrom": 1001, "UserIdTo": 1002})");
    // A shield has stopped the scouts.
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001,
        "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 4, "AttackerWon": false}})");
    // The report about the scouts was posted last. While the test waits for its banner, it makes
    // sure that the reinforcements aren't announced before it.
    player.Await([] {
        EXPECT_FALSE(Tells("Reinforcements have arrived"));
        return Tells("Enemy scouts have reached your base. Read the report.");
    });
    player.TakePicture("ScoutsNotification", true);
    player.AwaitGone("TopNotificationPopup");

    // News about missiles wait until the player leaves the chat.
    AppViewModel::Forms()->Open(FormType::ChatForm);
    player.Await("ChatForm");
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001,
        "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 6, "AttackerWon": true}})");
    // Three seconds are enough for the report to arrive, so a missing banner means that it is
    // being held back.
    ScreenPlayer::PlayFrames(90);
    EXPECT_FALSE(ScreenPlayer::Shows("TopNotificationPopup"));
    AppViewModel::Forms()->Close();
    player.Await([] { return Tells("Enemies fired missiles at you. Read the report."); });
}

// The notification about the troops is queued first but has to wait for the base. The gift behind
// it can open over a screen, so it must overtake the other one, which then has to appear when the
// screen is closed.
TEST_F(NotificationsTest, WhatWaitsForTheBaseHoldsBackNoPopupOverAScreen) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    const int32_t tier = StaticData::Current()->GetTroopsTierId(/*troopsTypeId=*/1);
    // Points that haven't been used yet keep the popup about the troops up to date. Without them,
    // it would be dropped as outdated.
    AppModel::EditUser().TroopsLevels().GetOrInitLevelInfo(tier)->UnappliedPoints = 2;
    Notify(New<TroopsTierUpgradeFinishedNotification>(tier));
    Notify(New<SubscriptionGiftReceivedNotification>(New<UserPrize>()));
    player.Await("SubscriptionGiftPopup");
    ScreenPlayer::PressBack();
    player.AwaitGone("SubscriptionGiftPopup");
    AppViewModel::Forms()->Close();
    player.Await("BattleExperienceActivatedPopup");
}

/// The first two popups are outdated. The player has already claimed the reward of the task, and has already used the
/// points for the promoted troops.
TEST_F(NotificationsTest, OutdatedPopupsDontOpenOrDelayOthers) {
    player.Enter();
    // This task exists only in the notification. It is never added to the user's tasks, just like
    // one whose reward has been claimed.
    const auto claimed = FromNames<QuestState>(R"({"QuestId":987654,"PeriodicQuestGroupId":1})");
    Notify(New<PeriodicQuestCompletedNotification>(UserRef(AppModel::ReadUser(), claimed)));
    // Nothing gives this tier any unused points, so there is nothing left to announce.
    Notify(New<TroopsTierUpgradeFinishedNotification>(StaticData::Current()->GetTroopsTierId(/*troopsTypeId=*/1)));
    Notify(New<SubscriptionGiftReceivedNotification>(New<UserPrize>()));
    // The gift is queued last. Its popup shows that the two before it were skipped and don't block
    // the queue.
    player.Await([] {
        EXPECT_FALSE(ScreenPlayer::Shows("PeriodicQuestCompletePopup"));
        EXPECT_FALSE(ScreenPlayer::Shows("BattleExperienceActivatedPopup"));
        return ScreenPlayer::Shows("SubscriptionGiftPopup");
    });
}

TEST_F(NotificationsTest, TroopsThatHaveLearnedEnoughAreAnnouncedWithTheirReport) {
    constexpr int32_t Soldier = 1;
    player.Enter();
    const auto tier = std::to_string(StaticData::Current()->GetTroopsTierId(Soldier));
    // The total experience after the battle is made so large that the tier surely reaches its next
    // step.
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002,
        "AttackerUserId": 1001, "DefenderUserId": 1002, "AttackerTroopsOrder": 6, "AttackerWon": true,
        "AttackerTroopsTiersInfosByUser": {"1001": [{"ExperienceTierTotalAfter": 1e9, "TierId": )" + tier + "}]}}}");
    // No code here opens the report. It must open by itself, and the popup about the troops may
    // only follow after it is closed.
    player.Tap("BattleResultForm/Header/Close");
    player.Await("BattleExperienceActivatedPopup/Box/Troops/0");
}

TEST_F(NotificationsTest, ALevelReachedWhileThePlayerWasAwayIsAnnounced) {
    // Reads the state before the game starts, because the key below is made from the player's ID,
    // registration time and level.
    const auto user = JsonMain::FromJsonStr<User>(player.server.Get("state.wire"));
    const auto server = player.server.AuthUrl();
    // The game remembers the last announced level under this key, so the key must match the game's
    // own exactly. The server's part is the address up to its last slash, so "a/b/c" gives "a/b".
    // A stored level one below the real one looks like a level reached elsewhere.
    System::Preferences().SetInt(
        Format("LastAnnouncedLevel-Local {0}.2000.{1}-{2}", server.substr(0, server.rfind('/')), user->Id,
               user->GameData->CommonData->RegistrationTime.Ticks()),
        user->GameData->Account->Level - 1);
    player.Enter();
    player.Await("LevelUpPopup/Box");
}

/// Popups that wait for the end of a screen must be shown after a restart of the game.
TEST_F(NotificationsTest, LevelsReachedJustBeforeTheGameEndedAreAnnounced) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    // Changes the state on the server while the game is running, as if the levels had been reached
    // there.
    const auto user = JsonMain::FromJsonStr<User>(player.server.Get("state.wire"));
    auto& account = *user->GameData->Account;
    const int32_t oldLevel = account.Level;
    account.Level += 8;
    // The list starts with level 1 at index 0. For example, level 13 takes its points from index
    // 12. Level and experience have to agree.
    account.Experience = StaticData::Current()->UserLevelData->PointsForLevel[account.Level - 1];
    player.server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    // The game must have taken over the new level before it is closed, or there would be no
    // waiting popup to remember.
    player.Await([&] { return AppModel::ReadUser().Experience().Level() == account.Level; });
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(IsPopupOpen());
    player.Quit();

    player.Start();
    player.Await("LevelUpPopup");
    ScreenPlayer::PressBack();
    player.AwaitGone("LevelUpPopup");
    // The new features of each level are explained in the order of the levels.
    int32_t explained = 0;
    // Starts after the old level and includes the new one. From level 5 to 13, it visits 6 to 13,
    // and skips levels without a feature to explain.
    for (int32_t level = oldLevel + 1; level <= account.Level; ++level) {
        const auto feature = OpenedFeature::GetForPopup(level);
        if (!feature) continue;
        ++explained;
        player.Await([&] {
            return ScreenPlayer::Shows("OpenedFeaturePopup") &&
                   ScreenPlayer::Tells("OpenedFeaturePopup", feature->Name().View());
        });
        player.Tap("OpenedFeaturePopup/Box/Ok");
    }
    // With a single explanation, the order wouldn't be tested at all.
    EXPECT_GT(explained, 1);
    player.Quit();
    // Starts once more, because the levels must also be remembered as announced. Nothing may open
    // this time.
    player.Start();
    player.AwaitScene(SceneId::Main);
    ScreenPlayer::PlayFrames(60);
    EXPECT_FALSE(IsPopupOpen());
}

TEST_F(NotificationsTest, NewLevelsOfVipAndOfGeneralsAreAnnounced) {
    player.Enter();
    const auto user = JsonMain::FromJsonStr<User>(player.server.Get("state.wire"));
    // Both levels rise in the same state, so the two popups are due together. They must come in
    // the order of the list below, each after the other is closed.
    ++user->GameData->VipData->VipLevel;
    ++user->GameData->GeneralsData->GeneralCollection[0]->Level;
    player.server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    for (const auto* popup : {"VipLevelUpPopup", "GeneralsActivityPopup"}) {
        player.Await(popup);
        ScreenPlayer::PressBack();
        player.AwaitGone(popup);
    }
}

TEST_F(NotificationsTest, WhatWaitsWithTheSameTextIsToldOnce) {
    player.Enter();
    int opened = 0;
    EventSubscriber events;
    events.Subscribe(AppViewModel::Notifications()->PopupChanged(),
                     [&](const Link<IPopupState>& popup) { opened += popup && popup->IsOpened(); });
    {
        // A single guard holds all four notifications together, so that the equal ones wait side
        // by side. Three equal texts and one other must give two banners.
        auto user = AppModel::EditUser();
        for (int i = 0; i < 3; ++i) user.Notifications().Enqueue(New<AvatarChangedNotification>());
        user.Notifications().Enqueue(New<NickChangedNotification>());
    }
    player.Await([] { return Tells("Portrait changed"); });
    player.Await([] { return Tells("Name changed"); });
    EXPECT_EQ(opened, 2);
}

TEST_F(NotificationsTest, BannersWaitForPopupsAndLeaveTitlesFree) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    AppViewModel::Popups()->Open(PopupType::ChangeDragonNamePopup);
    player.Await("ChangeDragonNamePopup");
    Notify(New<AvatarChangedNotification>());
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(ScreenPlayer::Shows("TopNotificationPopup"));
    AppViewModel::Popups()->CloseAllPopups();
    player.Await([] { return Tells("Portrait changed"); });
    // A notification that arrives together with a popup is shown after it.
    AppViewModel::Popups()->Open(PopupType::ChangeDragonNamePopup);
    player.Await("ChangeDragonNamePopup");
    player.AwaitGone("TopNotificationPopup");
    AppViewModel::Popups()->CloseAllPopups();
    player.Await([] { return Tells("Portrait changed"); });
    const auto banner = SceneNode::Find("TopNotificationPopup/Banner");
    // PlaceOf gives the centre on the screen, while the height is in units of the canvas, so the
    // scale converts it. With a centre at 600, a half of 40 and a scale of 2, the upper edge is at
    // 680.
    const float half = RectTransform::Of(banner.Get())->Height() / 2, scale = Canvas::Of(banner.Get())->ScaleFactor();
    EXPECT_LT(ScreenPlayer::PlaceOf("TopNotificationPopup/Banner").y + half * scale,
              ScreenPlayer::PlaceOf("QuestsForm/Header/Edge").y);

    // Some pages have a second row of tabs.
    player.AwaitGone("TopNotificationPopup");
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    const auto tabs = "GeneralsCenterForm/Pages/Collection/Content/Kinds";
    player.Await(tabs);
    Notify(New<AvatarChangedNotification>());
    player.Await([] { return Tells("Portrait changed"); });
    player.TakePicture("NotificationBelowTabs", true);
    EXPECT_LT(ScreenPlayer::PlaceOf("TopNotificationPopup/Banner").y + half * scale,
              ScreenPlayer::PlaceOf(tabs).y);
}

// A popup has two ways to open: right after a screen has closed, even if a banner is visible, or
// during a pause in which the player touches nothing and no banner is left.
TEST_F(NotificationsTest, APopupOpensWhenAScreenHasClosedOrThePlayerPauses) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    auto& queue = PopupQueue::Instance();
    queue.Enqueue(PopupType::ChangeDragonNamePopup, PopupQueueLayerId::Popups);
    Notify(New<AvatarChangedNotification>());
    player.Await([] { return Tells("Portrait changed"); });
    AppViewModel::Forms()->Close();
    // Five frames are far too few for the banner to end. So the popup opens because the screen has
    // closed.
    ScreenPlayer::PlayFrames(5);
    EXPECT_TRUE(ScreenPlayer::Shows("ChangeDragonNamePopup"));
    AppViewModel::Popups()->CloseAllPopups();
    player.Await([] { return Tells("Portrait changed"); });  // The popup has covered the banner, so it comes again.

    const auto place = ScreenPlayer::Scaled({270, 480});
    // The touch begins but doesn't end yet, so the game takes the player for active during all the
    // frames below.
    Input::ReportTouch(0, TouchPhase::Began, place);
    ScreenPlayer::PlayFrames(30);
    queue.Enqueue(PopupType::ChangeDragonNamePopup, PopupQueueLayerId::Popups);
    ScreenPlayer::PlayFrames(330);  // longer than a popup waits for banners
    EXPECT_FALSE(IsPopupOpen()) << "The player's finger is on the screen";
    // The touch ends as cancelled, so that it doesn't act as a tap on whatever lies below it.
    Input::ReportTouch(0, TouchPhase::Cancelled, place);
    Notify(New<NickChangedNotification>());
    player.Await([] { return Tells("Name changed"); });
    // This popup is more important. It must open first, because both wait for the same banner.
    queue.Enqueue(New<VipLevelUpState>(StaticData::Current()->VipData->GetVipLevelInfo(3)),
                  PopupQueueLayerId::ModalPopups);
    bool isBannerCovered = false;
    EventSubscriber events;
    // Looks at the banner at the very moment when the popup changes. A check after Await would
    // come too late to see both together.
    events.Subscribe(AppViewModel::ModalPopups()->PopupChanged(), [&](const Link<IPopupState>&) {
        isBannerCovered |= AppViewModel::Notifications()->OpenedPopupType().has_value();
    });
    player.Await("VipLevelUpPopup");
    EXPECT_FALSE(isBannerCovered);
}

TEST_F(NotificationsTest, APopupWaitsWhileTheAssistantSpeaks) {
    player.Enter();
    const auto place = ScreenPlayer::Scaled({270, 480});
    Input::ReportTouch(0, TouchPhase::Began, place);  // The popup also waits while the finger is on the screen.
    ScreenPlayer::PlayFrames(5);
    PopupQueue::Instance().Enqueue(PopupType::ChangeDragonNamePopup, PopupQueueLayerId::Popups);
    ScreenPlayer::PlayFrames(5);
    const auto speech = New<WizardStepUIState>();
    // The assistant covers the scene with a shade and waits for the player to go on. The popup
    // mustn't open over that.
    speech->ShowGirl = speech->ShowFullShade = speech->ShowNextButton = true;
    const auto assistant = New<WizardPopupManager>();
    assistant->Open(speech);
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(IsPopupOpen());
    assistant->Close();
    ScreenPlayer::PlayFrames(5);
    // The finger is still down. So it is the end of the speech that lets the popup open, and not a
    // pause of the player.
    EXPECT_TRUE(IsPopupOpen());
    Input::ReportTouch(0, TouchPhase::Cancelled, place);
}

TEST_F(NotificationsTest, PopupsWaitWhileThePlayerUsesAToolOfTheMainScene) {
    player.Enter();
    // Queues a screen while a tool is in use, checks that it waits, and expects it as soon as
    // closeTool has run. It closes the screen again, so that the next tool starts from the same
    // situation.
    const auto expectToWait = [this](const Action<>& closeTool) {
        PopupQueue::Instance().Enqueue(FormType::SettingsForm);
        ScreenPlayer::PlayFrames(30);
        EXPECT_FALSE(ScreenPlayer::Shows("SettingsForm"));
        closeTool();
        player.Await("SettingsForm");
        AppViewModel::Forms()->Close();
        player.AwaitGone("SettingsForm");
    };
    player.Tap("ActionPanel/Buttons/ResearchButton");
    player.Await("ActionPanel/Pages/Research/0");
    // A new battle report isn't dropped. It opens when the player closes the list.
    EXPECT_FALSE(PopupQueue::Instance().IsPlayerBusy());
    // A second tap on the same button closes the list.
    expectToWait([this] { player.Tap("ActionPanel/Buttons/ResearchButton"); });
    player.Tap("Buttons/Map");
    player.Await([] { return MainSceneManager::Scene()->MapActive(); });
    auto& map = MainSceneManager::Map();
    // The first call starts the tool and the second one, in expectToWait, ends it.
    map.OnGoToButtonClick();
    // Unlike the list above, the tools of the map count as being busy.
    EXPECT_TRUE(PopupQueue::Instance().IsPlayerBusy());
    expectToWait([&] { map.OnGoToButtonClick(); });
    map.CityPlaces->ShowAllianceCityPlaces.Set(true);
    EXPECT_TRUE(PopupQueue::Instance().IsPlayerBusy());
    // This tool isn't closed by itself. It ends because the player leaves the map.
    expectToWait([this] { player.Tap("Buttons/Home"); });
}

TEST_F(NotificationsTest, ThePlayerIsWarnedOfAnAttackAndOfTheEndOfTheProtection) {
    Prepare(player, [](UserGameData& data) {
        const auto now = data.NormalizationTime;
        // Three days after this registration are reached in 30 minutes. The player is still
        // protected at first, and no longer after the clock is advanced by an hour.
        data.CommonData->RegistrationTime = now.AddDays(-3).AddMinutes(30);
        const auto march = FromNames<Unit>(
            R"({"UnitId":900,"OwnerUserId":1003,"TargetUserId":1001,
                "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":5}}}})");
        march->StateMovingForward = New<UnitStateMoving>();
        march->StateMovingForward->DepartureTime = now;
        // Five hours are long enough for the march to be still on its way after that hour.
        // Otherwise its row in the list would be gone before the banner is compared with it.
        march->StateMovingForward->ArrivalTime = now.AddHours(5);
        data.WorldData->Units.Add(march);
    });
    player.Enter();
    player.Await([] { return Tells("Enemy troops are marching on your base!"); });
    player.TakePicture("HostileMarch", true);
    // The banner doesn't cover the alarm with the name of the attacker and the time of the attack.
    const auto halfHeightOf = [](const char* path) {
        const auto node = SceneNode::Find(path);
        return RectTransform::Of(node.Get())->Height() / 2 * Canvas::Of(node.Get())->ScaleFactor();
    };
    const char *banner = "TopNotificationPopup/Banner/Line", *alarm = "Buttons/Warning/Attack";
    EXPECT_LE(ScreenPlayer::PlaceOf(banner).y + halfHeightOf(banner),
              ScreenPlayer::PlaceOf(alarm).y - halfHeightOf(alarm));
    player.Tap("TopNotificationPopup/Banner/Line");
    const std::string home = "CommandCenter/Pages/Home/Content/";
    player.Tap("CommandCenter/Tabs/Home");
    player.Await(home + "Rows/0");
    // The same row must appear at the end of the test, when the protection is over.
    EXPECT_FALSE(player.Shows(home + "Shield")) << "The player is still protected";
    AppViewModel::Forms()->Close();
    player.Tap("ActionPanel/Buttons/TrackingButton");
    player.Await("ActionPanel/Pages/Tracking/0");
    player.server.Post("clock", R"({"Advance": "1h"})");
    const auto isWarned = [] {
        return Tells("Your beginner protection has ended. Other players can attack you now.");
    };
    player.Await(isWarned);
    player.TakePicture("NotificationAboveJobs", true);
    // The banner doesn't cover the list of marches.
    const char* row = "ActionPanel/Pages/Tracking/0";
    EXPECT_GE(ScreenPlayer::PlaceOf(banner).y - halfHeightOf(banner),
              ScreenPlayer::PlaceOf(row).y + halfHeightOf(row));
    // Two seconds aren't enough to read the banner. So it comes back after the player has opened a screen.
    ScreenPlayer::PlayFrames(45);
    AppViewModel::Forms()->Open(New<CommandCenterState>());
    // Waits until the banner has gone. Otherwise the next line would be satisfied by the banner
    // that was there before the screen opened.
    player.Await([&] { return !isWarned(); });
    player.Await(isWarned);
    player.Tap("CommandCenter/Tabs/Home");
    player.Await(home + "Shield/Raise");
}

}
}
