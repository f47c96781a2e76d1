/*
 * Plays whole sessions of the game and checks what the main scene shows around the base, which
 * popups may open when, and what survives the end of a session. A ScreenPlayer is built first,
 * Prepare may change the starting data, and Enter starts the game. After that, steps alternate
 * between a change and a wait for a node path. Changes come from taps, from the test server, or
 * from AppModel::EditUser(), often followed by an event. Await lets the game run until its
 * condition holds, while Shows looks at the present moment, so checks for absence usually play
 * some frames first.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/Locator.h"
#include "engine/application/EngineApplication.h"
#include "engine/input/Input.h"
#include "engine/widgets/Image.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserBluelightData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferData.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/NotificationWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/BuildingStates.h"
#include "screens/mail/ReportContexts.h"
#include "screens/scene/MainSceneManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "session/login/AuthCommands.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

class MainSceneTest : public testing::Test {
protected:
    // Gives the player an effect that ends the given number of hours after his own normalized
    // time, not after the time of the machine. Fractions are allowed: 5.5 hours are shown as "5h".
    // The player's data must be loaded, so this comes after Enter().
    static void AddEffect(EffectTypeId type, double hours) {
        auto user = AppModel::EditUser();
        const auto effect = New<EffectItem>();
        effect->OwnerUserId = effect->TargetUserId = user.Id();
        effect->TypeId = type;
        effect->ActiveState = New<EffectItemState>();
        // The type also serves as the id of the state, so effects of different types can't clash.
        // Two effects of one type would share an id.
        effect->ActiveState->Id = static_cast<int64_t>(type);
        effect->ActiveState->Until = user.Normalization().Time().AddHours(hours);
        user.Effect().AddOrMergeEffect(effect);
        // Changing the list and announcing the change are separate steps. The event is enqueued
        // while the edit is still open.
        user.Effect().OnEffectsChanged.Enqueue();
    }
};

TEST_F(MainSceneTest, WhatWaitsForThePlayerStandsAroundHisSector) {
    ScreenPlayer player({"chat_rooms_enabled"});
    player.Enter();
    // The longer effect is added first on purpose. The rows must be sorted by their end, so the
    // 5.5 hours added second have to appear in row 0.
    AddEffect(EffectTypeId::UserAttackPowerBonus, 30);
    AddEffect(EffectTypeId::UserFullProtection, 5.5);
    player.Await("Effects/1");
    player.Await("Effects/0/Time", "5h");  // the effect that ends first
    player.TakePicture("MainScene");
    player.Tap("Navigation/Resources");  // shows the income and all resources
    player.Await("Resources/More/Income/Money");
    player.TakePicture("Resources");
    player.Tap("Resources/More/Others/Screws");
    player.Await(
        "ItemDescriptionPopup/Box/Text",
        "Screws: for outposts. Made in Screw Factories. You also get some by attacking other players' outposts.");
    player.TakePicture("ResourceExplained");
    // The queue gets this popup while the explanation is open, so it has to hold it back until the
    // explanation is closed and no finger is down.
    PopupQueue::Instance().Enqueue(PopupType::PurchaseLevelUpPopup, PopupQueueLayerId::Popups);
    // Directly after Enqueue() the popup would be absent in any case. These frames give it the
    // time to open wrongly.
    ScreenPlayer::PlayFrames(90);
    EXPECT_FALSE(player.Shows("PurchaseLevelUpPopup")) << "The explanation would cover a popup that opens by itself";
    const auto place = ScreenPlayer::PlaceOf("Resources/More/Others/Screws");
    // The touch is split into its beginning and its end, because the moment between them matters:
    // the finger closes the explanation, but still rests on the screen.
    Input::ReportTouch(0, TouchPhase::Began, place);
    player.AwaitGone("ItemDescriptionPopup");
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(player.Shows("PurchaseLevelUpPopup")) << "The popup would open under the finger";
    // Lifting the finger removes the last obstacle, and the waiting popup opens without another
    // call.
    Input::ReportTouch(0, TouchPhase::Ended, place);
    player.Await("PurchaseLevelUpPopup");
    ScreenPlayer::PressBack();
    player.AwaitGone("PurchaseLevelUpPopup");
    player.Tap("Resources/More/Income/Bank");
    player.Await("BankForm");
    AppViewModel::Forms()->Close();
    // The panel has stayed open behind the bank, so this tap closes it. It is then opened twice
    // more, to be closed by a tap beside it and by the back key.
    player.Tap("Navigation/Resources");
    player.AwaitGone("Resources/More");
    player.Tap("Navigation/Resources");
    player.Await("Resources/More");
    player.TapAt(player.Scaled({270, 500}));  // This tap is beside the panel.
    player.AwaitGone("Resources/More");
    player.Tap("Navigation/Resources");
    player.Await("Resources/More");
    player.PressBack();
    player.AwaitGone("Resources/More");
    player.Tap("Buttons/More");
    player.TapCaption("mainScene-protection");
    player.Await("MyItemsForm");
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::TroopsInSector));
    player.Await("CommandCenter/Pages/Home/Content/Shield/Left");
    player.TakePicture("ShieldAtHome");
    AppViewModel::Forms()->Close();

    // The chat has a page for each room.
    player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1002, "Text": "Hello from the north."})");
    // The message goes to one room only: it appears on page 0, while page 1 still says that it has
    // no messages.
    player.Await("Chat/Pages/0/Lines/0");
    EXPECT_TRUE(ScreenPlayer::Shows("Chat/Pages/1/Text", "No messages in your language yet."));
    player.TakePicture("ChatPages");
    const auto chat = ScreenPlayer::PlaceOf("Quests/Chat");
    // Swipes from the alliance's room to the previous one.
    player.Swipe(chat - Vector2{130, 0}, chat + Vector2{130, 0});
    player.TakePicture("ChatSwiped");
    player.Tap("Chat/Pages/1");
    player.Await("ChatForm/Region/Languages");
    player.Swipe({400, 700}, {200, 300});  // This movement is mainly vertical, so it only scrolls.
    EXPECT_TRUE(ScreenPlayer::Shows("ChatForm/Region/Languages"));
    // This goes 300 sideways and 0 vertically. The swipe before went 200 sideways and 400
    // vertically, and so didn't change the room.
    player.Swipe({400, 500}, {100, 500});  // Swipes to the alliance's room.
    player.AwaitGone("ChatForm/Region/Languages");
    player.Swipe({100, 500}, {400, 500});
    player.Await("ChatForm/Region/Languages");
    // The chat on the main screen shows the room that the player has selected in the large chat.
    player.Tap("ChatForm/Rooms/0");
    // This is checked before the large chat closes, so the choice must be taken over at once and
    // not on the way back.
    EXPECT_EQ(Service<MainSceneManager>()->Context()->Chat->Tab(), ChatTab::Global);
    AppViewModel::Forms()->Close();
    player.TakePicture("ChatRoomChosen");
}

TEST_F(MainSceneTest, TemporaryWorkersAreShownAsLongAsTheyStay) {
    ScreenPlayer player;
    // Prepare() runs before Enter(), so the workers are already in the data with which the game
    // starts.
    Prepare(player, [](UserGameData& data) {
        // Builds a list with one expiry date, counted from the time in the player's data. The
        // steps of 5, 10 and 15 minutes give the rows a fixed order and let one kind of worker
        // leave at a time.
        const auto in = [&](int32_t minutes) {
            return List<DateTime>{data.NormalizationTime + TimeSpan::FromMinutes(minutes)};
        };
        data.ConstructionData->AdditionalWorkersExpireDateTimes = in(5);
        data.ConstructionData->AdditionalResearchersExpireDateTimes = in(10);
        data.ConstructionData->AdditionalInventoryDestroyerExpireDateTimes = in(15);
    });
    player.Enter();
    player.Await("Effects/2");
    // Builders, researchers and technicians have their own pictures.
    const auto pictureOf = [](const char* row) {
        return SceneNode::Find(std::string(row) + "/Picture")->Get<Image>()->ShownSprite();
    };
    EXPECT_NE(pictureOf("Effects/0"), pictureOf("Effects/1"));
    EXPECT_NE(pictureOf("Effects/0"), pictureOf("Effects/2"));
    EXPECT_NE(pictureOf("Effects/1"), pictureOf("Effects/2"));
    // The list shrinks from its end, whoever leaves. After 5 minutes the builder of row 0 is gone,
    // the other two move up, and row 2 disappears. After 10 minutes this happens to row 1, and
    // after 15 minutes to row 0.
    for (const auto* last : {"Effects/2", "Effects/1", "Effects/0"}) {
        player.Await(last);
        player.clock->AdvanceMilliseconds(5 * 60'000);
        player.AwaitGone(last);
    }
}

TEST_F(MainSceneTest, ButtonsBesideTheBaseDontMoveWhenOthersChange) {
    ScreenPlayer player;
    player.Enter();
    player.Await("Side/2/Caption");
    // Reads the captions from top to bottom until a number has no button. The buttons must be
    // numbered without gaps, or the rest would be left out.
    const auto read = [] {
        std::vector<std::string> captions;
        for (int32_t i = 0; ScreenPlayer::Shows("Side/" + std::to_string(i)); ++i)
            captions.push_back(ScreenPlayer::Read("Side/" + std::to_string(i) + "/Caption"));
        return captions;
    };
    const auto before = read();
    MainSceneManager::Scene()->DailyRewards->WasOpened = true;
    {
        // The inner block ends the edit before the wait below, so that the game can run with the
        // changed data.
        auto user = AppModel::EditUser();
        auto& program = user.Get<LoyaltyProgramWrapper>();
        // The days count from 1, and the last one is included.
        for (int32_t day = 1; day <= program.LoyaltyDaysCount(); ++day) program.SetDayPrize(day, false);
    }
    player.Await([&] { return read() != before; });  // All rewards are claimed.
    const auto after = read();
    // A button may disappear or get a new neighbour, but one that stays must keep its index. If A,
    // B, C becomes A, X, C, all is well. If it becomes A, C, the test fails, because C has moved
    // from 2 to 1. The captions must differ from each other, since the search stops at the first
    // match.
    for (size_t i = 0; i < before.size(); ++i) {
        const auto place = std::ranges::find(after, before[i]);
        EXPECT_TRUE(place == after.end() || place == after.begin() + i) << before[i];
    }
}

// The session ends in three ways: the window closes, the player logs out, and the game is paused
// for long. Before each end, play() buys three items and switches the music, so the count grows by
// 3, 6 and 9, and the music goes off, on and off.
TEST_F(MainSceneTest, WhoEndsHisSessionAtOnceLosesNothing) {
    ScreenPlayer player;
    player.Enter();
    const auto count = [] { return AppModel::ReadUser().BlackMarket().GetItemsCount(401); };
    const auto hasMusic = [] { return AppModel::ReadUser().GameSettings().MusicEnabled(); };
    const auto play = [&] {
        // The latency comes first, so that the purchases are still on their way when the session
        // ends.
        player.SetLatency(TimeSpan::FromMilliseconds(300));
        for (int i = 0; i < 3; ++i) New<BuyBlackMarketItemCmd>(401, false, 1)->Execute();
        AppModel::EditUser().GameSettings().SetMusicEnabled(!hasMusic());  // The next request reports this change.
    };
    const int32_t before = count();
    EXPECT_TRUE(hasMusic());

    play();
    // The request to quit must come before Run(), because the test only continues when Run()
    // returns.
    EngineApplication::Quit();  // closes the window
    player.game->Run();
    player.SetLatency({});
    player.Quit();
    // A new start loads the player again, so the checks below compare what has been stored and not
    // what the old session remembered.
    player.Start();
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(count(), before + 3);
    EXPECT_FALSE(hasMusic());

    player.Await("Slot1/b_110");
    // The guest gets an account before he logs out. Without one, he couldn't sign in again and
    // find the same items.
    New<ConnectToGlobalIdCmd>("me@home.com", "secret12", true)->Execute();
    player.Await([] { return !AppModel::Auth().GetCurrent()->IsGuest(); });
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
    player.Tap("SettingsForm/Pages/Account/Content/Logout");
    player.Tap("AlertPopup/Box/Answers/First");
    // The purchases are made after the player has confirmed the logout, while it is still going
    // on.
    play();
    player.TakePicture("LoggingOut");
    player.Await("AuthorizationPopup/Box/Ways/Continue");
    // The network stays slow until the sign-in popup is there, so the whole logout happens under
    // the latency.
    player.SetLatency({});
    player.Tap("AuthorizationPopup/Box/Ways/Continue");
    player.Type("AuthorizationPopup/Box/Form/Password", "secret12");
    player.Tap("AuthorizationPopup/Box/Form/Answers/Enter");
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(count(), before + 6);
    EXPECT_TRUE(hasMusic());

    player.Await("Slot1/b_110");
    play();
    // The pause begins while the purchases are on their way. After 11 minutes, the game doesn't
    // simply go on but loads again.
    EngineApplication::Paused().Dispatch(true);
    player.clock->AdvanceMilliseconds(11 * 60'000);
    EngineApplication::Paused().Dispatch(false);
    player.SetLatency({});
    // The main scene is still the current one at first. Without waiting for the loading scene, the
    // next wait could end before the reload.
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(count(), before + 9);
    EXPECT_FALSE(hasMusic());
}

TEST_F(MainSceneTest, ScreensStayClosedThatThePlayerCantUseYet) {
    ScreenPlayer player;
    player.Enter();
    {
        auto user = AppModel::EditUser();
        user.Sector().RemoveSceneObject(user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar));
        // The building is removed behind the game's back, so what the player may use has to be
        // worked out again.
        user.Buying().Update(BuyingCheck::All);
    }
    const auto forms = AppViewModel::Forms();
    forms->Open(FormType::TournamentSelectorForm);
    player.Tap("AlertPopup/Box/Answers/Second");  // The message says what the player needs.
    player.AwaitGone("AlertPopup");
    EXPECT_EQ(forms->FormsCount(), 0);
    forms->Open(FormType::RadarForm);
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("BuildingShopForm");
    // Without a loaded store the bank can't open, and a message takes its place.
    AppModel::Payments().LoadStore(nullptr, nullptr);
    forms->Open(FormType::BankForm);
    player.Await("AlertPopup");
    // The one form is the building shop, which the radar's message opened. The bank hasn't been
    // added to it.
    EXPECT_EQ(forms->FormsCount(), 1);
    ScreenPlayer::PressBack();
    player.AwaitGone("AlertPopup");

    // The report about a story location opens the map, because the list of raids isn't loaded yet.
    const auto report = New<ScientificReportItemContext>();
    {
        const auto user = AppModel::ReadUser();
        // FirstOrDefault() finds nothing if no message of this type exists, so the player's
        // starting data must contain one.
        report->Set(user, user.Messages().Repository().Messages().FirstOrDefault([](const auto& message) {
            return message->Body->TypeId == MessageTypeId::RaidLocationAdded;
        }));
    }
    report->ShowDetails();
    player.Await([] { return MainSceneManager::Scene()->MapActive(); });
    EXPECT_FALSE(player.Shows("AlertPopup"));
}

TEST_F(MainSceneTest, ThePlayerIsToldWhatHeMustKnow) {
    // A delay of 0 seconds and a required level of 1 make the invitation due as soon as the player
    // has no alliance.
    ScreenPlayer player({"academy_invite_enabled", "ask_join_academy_delay_seconds:0", "ask_join_academy_user_level:1",
                         SignInParameter<PromotionOfferAutoOpenSettings>("promotion_offer_auto_open_settings",
                                                                         R"({"FirstOpenedCountLimit":1})")});
    player.Enter();
    // A player without an alliance is invited to join one.
    New<LeaveAllianceCmd>(*AppModel::ReadUser().Alliance().UserAllianceId())->Execute();
    player.Await("JoinAcademyPopup/Box/Answers/Cancel");
    player.TakePicture("JoinAcademy");
    player.Tap("JoinAcademyPopup/Box/Answers/Ok");
    player.Await("AlertPopup/Box/Message", "Welcome to your alliance");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    player.Await([] { return AppModel::ReadUser().Alliance().UserInAlliance(); });

    AppModel::EditUser().Quests().AddCompletedWizard(11);
    player.Tap("Buttons/More");
    player.TapCaption("forms-featuresAgregator-Settings");
    player.Await("SettingsForm");
    AppViewModel::Forms()->Close();
    // Nobody taps for this form. It opens by itself when the settings are closed.
    player.Await("RetentionPackageForm");

    // While the player reads a banner, the popup about a new level waits. Offers don't open before it.
    AppModel::EditUser().Notifications().Enqueue(New<NickChangedNotification>());
    AppViewModel::Forms()->Close();
    player.Await("TopNotificationPopup/Banner");
    // An event in the game triggers an offer.
    {
        // One edit raises the level and brings the offer, so both popups are due together and
        // their order is really tested.
        auto user = AppModel::EditUser();
        user.Experience().LevelUp(1);
        // This replaces the whole list of offers, so offer 1 is the only candidate. It isn't read
        // yet, which lets the wait below notice when that changes.
        user.RawGameData()->Get<UserPromotionOfferData>() = FromNames<UserPromotionOfferData>(
            R"({"PromotionOffers":[
                    {"OfferId":1,"TypeId":1,"GivenTime":60000500,"StateId":0,"VirtualCurrencyType":1,"PriceId":1,
                     "GoldMoneyPrice":900,"TriggerData":{"TriggerEventType":2},
                     "Prize":{"PrimaryPrize":{"Resources":{"GoldMoney":100},"BlackMarketItems":{"303":5}}}}]})");
        user.Promotions().OnChanged.Enqueue();
    }
    player.Await("LevelUpPopup/Box");
    EXPECT_FALSE(player.Shows("TriggerPopup"));
    ScreenPlayer::PressBack();
    player.AwaitGone("LevelUpPopup");
    // The offer gets its turn when the player returns from a form, so one is opened and closed
    // here.
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    AppViewModel::Forms()->Close();
    player.Await("TriggerPopup/Box/Offer");
    player.TakePicture("Trigger");
    player.Await([] {
        // The condition runs again and again while the game works. When the player's data can't be
        // read at that moment, it counts as not fulfilled and is tried again.
        const auto user = AppModel::TryReadUser();
        return user && user.Promotions().GetOffer(1)->StateId == PromotionOfferStateId::IsRead;
    });
    player.Tap("TriggerPopup/Box/Later");
    player.AwaitGone("TriggerPopup");

    // The server announces maintenance.
    const auto message = New<GlobalMessage>();
    message->Id = 1;
    message->Type = GlobalMessageType::ServiceMessage;
    message->ServiceText = "30";
    {
        auto user = AppModel::EditUser();
        // The end lies 20 minutes ahead of the player's time, so the message is still valid when
        // it arrives.
        message->ActiveTo = user.Normalization().Time().AddMinutes(20);
        user.Messages().UpdateServiceMessages({message});
    }
    player.Await("ServiceMessagePopup/Box/Text");
    player.TakePicture("ServiceMessage");
    player.Tap("ServiceMessagePopup/Box/Ok");
    player.AwaitGone("ServiceMessagePopup");
}

TEST_F(MainSceneTest, EachChestThatAPaymentEarnsIsShownOnce) {
    ScreenPlayer player;
    player.Enter();
    // Plays the part of the server: it replaces all the bonus data and reports a change of the
    // items. A bonus that the text leaves out is gone afterwards.
    const auto setEarned = [](const char* data) {
        auto user = AppModel::EditUser();
        user.RawGameData()->Get<UserBluelightData>() = FromNames<UserBluelightData>(data);
        user.BlackMarket().ItemsChanged.Enqueue();
    };
    const auto goOn = [] {
        ScreenPlayer::PlayFrames(60);
    };
    for (int time = 0; time < 2; ++time) {  // Both payments earn the same kind of chest.
        setEarned(R"({"BluelightByEventIds":{"1":{"EventId":1,"ObtainedBonusIds":[12000]}}})");
        player.Tap("BlueLightPopup/Box/Answers/Cancel");
        player.AwaitGone("BlueLightPopup");
        player.AwaitError("bluelight.removebonus");  // The server doesn't know this event.
        goOn();
        // The removal has failed, so bonus 12000 is still in the data. The client must remember
        // that it has shown it.
        EXPECT_FALSE(player.Shows("BlueLightPopup"));
        // An answer without the bonus ends the first payment. Only then does the same id count as
        // a new chest in the second round.
        setEarned(R"({"BluelightByEventIds":{"1":{"EventId":1}}})");
        goOn();
    }

    // If the player opens the items, the next chest is shown after the return.
    setEarned(R"({"BluelightByEventIds":{"1":{"EventId":1,"ObtainedBonusIds":[12000,12001]}}})");
    player.Await("BlueLightPopup/Box/Answers/Cancel");
    // The first chest is still on the screen when its bonus leaves the data, and 12001 remains as
    // the next one.
    setEarned(R"({"BluelightByEventIds":{"1":{"EventId":1,"ObtainedBonusIds":[12001]}}})");
    // The form opens before the popup closes, so that the next chest finds it in the way at once.
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    AppViewModel::Popups()->Close(PopupType::BlueLightPopup);
    player.AwaitGone("BlueLightPopup");
    player.AwaitError("bluelight.removebonus");
    goOn();
    EXPECT_FALSE(player.Shows("BlueLightPopup"));
    AppViewModel::Forms()->Close();
    player.Await("BlueLightPopup");
    // Nobody has tapped the second chest, so showing it is enough to request the removal of its
    // bonus.
    player.AwaitError("bluelight.removebonus");
}

}
}
