/*
 * Plays through the popups and pages that give the player something: new levels, chests, gifts,
 * prizes of the day, resource packs, boosts and hired workers. The tests shape the account with
 * Prepare or the server's "give" before Enter, then tap, wait for node paths and compare the model
 * or the screen with what's expected. Where full stores matter, the feature
 * "-resources_incoming_limit_disabled" is passed. Its minus switches off the feature that lifts
 * the limit, so the stores do refuse what doesn't fit. Most of those tests also wait until
 * ResourcesLimit is no longer empty before they rely on it.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "engine/input/Input.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/SessionChestWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/RewardStates.h"
#include "screens/forms/VipStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/MiniBankHelper.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(RewardScreensTest, ABoughtLevelOpensAtOnceAlsoFromTheMenu) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/More");
    player.TapCaption("mainScene-experience");
    player.Await("PurchaseLevelUpPopup/Box/Answers/Buy");
    player.TakePicture("BuyLevel");
    // No further tap follows, so the popup about the new level has to open by itself after the
    // purchase.
    player.Tap("PurchaseLevelUpPopup/Box/Answers/Buy");
    player.Await("LevelUpPopup/Box/Rewards/0");
}

TEST(RewardScreensTest, ThePlayerSeesWhatHeGets) {
    ScreenPlayer player;
    player.Enter();
    // Raises the level by two in the client's model, so the test needn't earn experience first.
    AppModel::EditUser().Experience().LevelUp(2);
    player.Await("LevelUpPopup/Box/Rewards/0");
    player.TakePicture("LevelUp");
    // The back key has the same effect as the button.
    ScreenPlayer::PressBack();
    player.Await("OpenedFeaturePopup/Box/Ok");
    player.TakePicture("OpenedFeature");
    player.Tap("OpenedFeaturePopup/Box/Ok");
    player.AwaitGone("OpenedFeaturePopup");

    AppViewModel::Popups()->Open(New<ChestRewardState>(0));
    // Index 9 is the tenth reward. Waiting for it means that the list is filled before its first
    // entry is tapped.
    player.Await("ChestRewardPopup/Box/Rewards/9");
    player.Tap("ChestRewardPopup/Box/Rewards/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    player.TakePicture("RewardDescription");
    // 300 frames stand for ten seconds here, so one second is about 30 frames. The other frame
    // counts in this test can be read the same way.
    ScreenPlayer::PlayFrames(300);
    EXPECT_TRUE(player.Shows("ItemDescriptionPopup")) << "After ten seconds, slow readers are still reading";
    // A second tap on the reward only closes the description.
    const auto tapAgain = [&](const char* reward) {
        const auto place = ScreenPlayer::PlaceOf(reward);
        Input::ReportTouch(0, TouchPhase::Began, place);
        player.AwaitGone("ItemDescriptionPopup");
        Input::ReportTouch(0, TouchPhase::Ended, place);
        ScreenPlayer::PlayFrames(10);
        EXPECT_FALSE(player.Shows("ItemDescriptionPopup"));
    };
    tapAgain("ChestRewardPopup/Box/Rewards/0");
    player.Tap("ChestRewardPopup/Box/Rewards/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    // The description closes together with the popup.
    AppViewModel::Popups()->Close(PopupType::ChestRewardPopup);
    player.AwaitGone("ItemDescriptionPopup");

    AppViewModel::Forms()->Open(FormType::PlayerLevelsInfoForm);
    player.Tap("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    player.TakePicture("FeatureDescription");
    // A tap on the description itself closes it too.
    player.Tap("ItemDescriptionPopup/Box");
    player.AwaitGone("ItemDescriptionPopup");
    // A finger that scrolls the page stays on the same icon. This isn't a tap.
    ScreenPlayer::PlayFrames(60);  // A touch right after a popup has closed is ignored.
    const auto icon = ScreenPlayer::PlaceOf("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");
    ScreenPlayer::Swipe(icon, icon + Vector2{0, 100});
    // Looks at each of ten frames instead of only the last, so a description that flashes up for a
    // moment also fails the test.
    for (int i = 0; i < 10; ++i) {
        ASSERT_FALSE(player.Shows("ItemDescriptionPopup"));
        Engine::Frame();
    }

    player.Tap("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    // AwaitGone would also succeed if the description merely ran out of time. The server time
    // taken here tells the two cases apart: it must close in less than 60 seconds.
    const auto openTime = AppModel::ServerTime().UtcNow();
    ScreenPlayer::Swipe(ScreenPlayer::Scaled({270, 300}), ScreenPlayer::Scaled({270, 600}));
    player.AwaitGone("ItemDescriptionPopup");
    const auto lifeTime = TimeSpan::FromSeconds(60);
    EXPECT_LT(AppModel::ServerTime().UtcNow() - openTime, lifeTime)
        << "The popup must close because the page has moved";

    ScreenPlayer::PlayFrames(60);
    player.Tap("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    ScreenPlayer::PlayFrames(60);
    tapAgain("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");

    // A touch outside the description closes the description, and also reaches the button under the finger.
    ScreenPlayer::PlayFrames(60);
    player.Tap("PlayerLevelsInfoForm/Window/Content/Levels/15/Items/0");
    player.Await("ItemDescriptionPopup/Box/Text");
    ScreenPlayer::PlayFrames(60);
    const auto close = ScreenPlayer::PlaceOf("PlayerLevelsInfoForm/Header/Close");
    Input::ReportTouch(0, TouchPhase::Began, close);
    player.AwaitGone("ItemDescriptionPopup");
    // The finger is lifted only after the description has gone. One and the same touch therefore
    // closes the description and presses the button that closes the form.
    Input::ReportTouch(0, TouchPhase::Ended, close);
    player.AwaitGone("PlayerLevelsInfoForm");
}

TEST(RewardScreensTest, AGiftOfTheSupportIsTakenHoweverItsPopupIsLeft) {
    constexpr int32_t ForComingBack = 270003;
    // Both ways out must pay the reward. Each pass has its own ScreenPlayer, so the second one
    // starts with an untaken gift.
    for (const char* button : {"Ok", "Cancel"}) {
        ScreenPlayer player;
        Prepare(player, [](UserGameData& data) {
            const auto gift = New<QuestState>();
            // The quest and its prototype share one number, and the lookup by prototype below
            // finds the gift with it.
            gift->QuestId = gift->PrototypeId = ForComingBack;
            gift->StateId = QuestStateId::Completed;
            gift->TimeOpened = data.NormalizationTime;
            data.QuestData->OpenedStates.Add(gift);
        });
        player.Enter();
        UserRef<QuestState> gift;
        {
            // The block keeps the read guard only for the lookup. The reference that it fills
            // outlives the guard, and the popup receives it after the guard is gone.
            const auto user = AppModel::ReadUser();
            gift.Set(user, user.Quests().GetStateByPrototype(ForComingBack));
        }
        // Reads through a new guard at each call, so the wait below sees the current amount and
        // not a copy from the start.
        const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
        const auto before = gold();
        AppViewModel::Popups()->Open(PopupType::VipQuestPopup, New<QuestRewardPopupState>(gift));
        player.Await("VipQuestPopup/Box/Cancel");
        player.TakePicture("VipQuest");
        player.Tap(std::string("VipQuestPopup/Box/") + button);
        // The literal is wrapped in a string_view so that the characters are compared. Two plain
        // pointers would be compared by address.
        if (button == std::string_view("Cancel")) {
            player.Await("AlertPopup/Box/Message", "Your reward is already on its way.");
            player.Tap("AlertPopup/Box/Answers/First");
        }
        // The gift is worth 40 gold. The wait asks for exactly that difference, so a reward paid
        // twice in one go wouldn't satisfy it.
        player.Await([&] { return gold() == before + 40; });
        player.AwaitGone("VipQuestPopup");
        EXPECT_FALSE(player.Shows("AlertPopup"));
    }
}

TEST(RewardScreensTest, OfSeveralGiftsOfTheSupportThePlayerTakesOne) {
    constexpr int32_t Choice = VipSupportQuestPrototypeId::VipOfferPrototypeId;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // The quest offers one group with two alternatives: 100 gold, or five of item 303.
        const auto offer = FromNames<QuestState>(
            R"({"SelectableBonuses":[
                    {"Bonuses":[
                         {"BonusesId":1,"Resources":{"GoldMoney":100}},
                         {"BonusesId":2,"BlackMarketItems":{"303":5}}]}]})");
        offer->QuestId = offer->PrototypeId = Choice;
        offer->StateId = QuestStateId::Completed;
        offer->TimeOpened = data.NormalizationTime;
        data.QuestData->OpenedStates.Add(offer);
    });
    player.Enter();
    UserRef<QuestState> offer;
    {
        const auto user = AppModel::ReadUser();
        offer.Set(user, user.Quests().GetStateByPrototype(Choice));
    }
    AppViewModel::Popups()->Open(PopupType::VipOfferQuestPopup, New<QuestRewardPopupState>(offer));
    player.Tap("VipOfferQuestPopup/Box/Ok");
    player.Tap("AlertPopup/Box/Answers/First");  // The player must select a gift first.
    // The path counts from 0: the first group, and in it the second alternative, the five items.
    player.Tap("VipOfferQuestPopup/Box/Choices/0/1");
    player.TakePicture("VipOffer");
    player.Tap("VipOfferQuestPopup/Box/Ok");
    player.Await([&] { return player.Shows("TopNotificationPopup/Banner/Line/Text", "Reward received"); });
}

TEST(RewardScreensTest, AChestOpensAfterAWhile) {
    ScreenPlayer player;
    player.Enter();
    player.TakePicture("ChestIcon");
    player.TapCaption("mainScene-chest");
    player.Await("SessionChestLoyaltyPopup/Box/Rewards/1");
    player.TakePicture("SessionChest");
    // The popup shows the player's resources. A tap on them does nothing.
    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf("Totals/Main/Money"));
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows("Totals/More"));
    EXPECT_TRUE(player.Shows("SessionChestLoyaltyPopup"));
    player.Tap("SessionChestLoyaltyPopup/Box/Ok");
    // TryReadUser may return nothing, so its result is tested before use. The chest counts as
    // opened once the next one is due later than the user's normalized time.
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.SessionChest().NextChestFinishTime() > user.Normalization().Time();
    });
    // The banner must come before the wait for its end makes sense. AwaitGone alone would be
    // content before the banner has appeared.
    player.Await("TopNotificationPopup");
    player.AwaitGone("TopNotificationPopup");
    player.Tap("Buttons/More");  // The chest isn't ready, so other buttons take its place beside the base.
    // The same caption now leads to the timer instead of the chest.
    player.TapCaption("mainScene-chest");
    player.Await("TimerPopup/Box/Left");
    player.TakePicture("NextChest");
}

TEST(RewardScreensTest, WhoOpensAChestIsWarnedOfFullStoresAboveIt) {
    constexpr int32_t Chest = 12001;
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) {
        // The chest is put straight into the player's items, so nothing has to be bought.
        data.BlackMarketData->BoxesItems.Set(Chest, FromNames<BmiBox>(R"({"Count":1})"));
    });
    // The credits are given before Enter, so the client loads an account whose store is already
    // full.
    player.server.Post("give", R"({"Money": 500000})");
    player.Enter();
    // The limit may still be empty right after Enter. Until it has arrived, the client can't tell
    // that a store is full.
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    AppViewModel::Popups()->Open(PopupType::BlueLightPopup, New<BlueLightState>(Chest));
    player.Tap("BlueLightPopup/Box/Ok");
    // The warning has to be usable while the chest's popup is open. Once the player accepts the
    // loss, that same popup offers the way to the items.
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");
    player.Tap("BlueLightPopup/Box/Answers/ToItems");
    // The chest contained this item.
    player.Await([] { return ScreenPlayer::Tells("MyItemsForm", "1-hour speed-up"); });
}

TEST(RewardScreensTest, ASmallLossIsReportedAfterAChestWasOpened) {
    constexpr int32_t Chest = 12000;  // contains 3,000 credits
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Set(Chest, FromNames<BmiBox>(R"({"Count":1})"));
    });
    player.Enter();
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    AppViewModel::Popups()->Open(PopupType::BlueLightPopup, New<BlueLightState>(Chest));
    player.Await("BlueLightPopup/Box/Ok");
    // Leaves room for 2,760 credits. The chest holds 3,000, so 3,000 - 2,760 = 240 are lost.
    const auto leaveRoom = [] {
        const auto user = AppModel::EditUser();
        user.Resources().Raw()->Money = user.Resources().ResourcesLimit->Money - 2760;
    };
    leaveRoom();
    // The base produces credits meanwhile, so the loss can already be a little higher.
    player.Await([] {
        constexpr const char* Warning = "BlueLightPopup/Box/Warning";
        // The text is searched for "24", which fits 240 as well as 249. Up to nine credits
        // produced in the meantime don't disturb the test.
        return ScreenPlayer::Shows(Warning) && ScreenPlayer::Tells(Warning, "24");
    });
    player.TakePicture("SmallLossOfAChest");
    // Sets the room to 2,760 once more just before the chest is opened, because the banner below
    // is compared with exactly 240 credits.
    leaveRoom();
    player.Tap("BlueLightPopup/Box/Ok");
    player.Await("BlueLightPopup/Box/Answers/ToItems");
    AppViewModel::CloseAllPopups();
    player.Await("TopNotificationPopup/Banner/Line/Text", "Not enough storage space. You lost 240 Credits.");
    player.TakePicture("SmallLoss", true);
}

TEST(RewardScreensTest, SevenRewardsForTwoLevelsLeaveTheButtonOnTheScreen) {
    ScreenPlayer player;
    // The level goes from 8 to 10 in one step, so one popup lists the rewards of both levels.
    // Index 6 below is the seventh of them.
    Prepare(player, [](UserGameData& data) { data.Account->Level = 8; });
    player.Enter();
    AppModel::EditUser().Experience().LevelUp(2);
    player.Await("LevelUpPopup/Box/Rewards/6");
    // The popup gets 30 frames to settle before the place of its button is measured.
    ScreenPlayer::PlayFrames(30);
    player.TakePicture("TwoLevelsUp");
    // Screen positions begin at 0, so a y above 0 shows that the long list hasn't pushed the
    // button over that edge.
    EXPECT_GT(ScreenPlayer::PlaceOf("LevelUpPopup/Box/Ok").y, 0);
}

TEST(RewardScreensTest, ThePlayerIsToldWhatTheStoresHadNoRoomForAtANewLevel) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) { data.Account->Level = 5; });
    player.Enter();
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    {
        // One guard covers both edits, and no frame is played between them. The store is therefore
        // exactly full when the level brings its uranium, and the whole 350 are lost.
        const auto user = AppModel::EditUser();
        user.Resources().Raw()->Uranium = user.Resources().ResourcesLimit->Uranium;
        user.Experience().LevelUp(1);
    }
    player.Await("LevelUpPopup/Box");
    // The popups of the level and of the opened feature are closed first. The banner about the
    // loss is checked after them.
    ScreenPlayer::PressBack();
    player.Tap("OpenedFeaturePopup/Box/Ok");
    const char *text = "TopNotificationPopup/Banner/Line/Text",
               *loss = "Not enough storage space. You lost 350 Uranium.";
    player.Await(text, loss);
    // The popup about a further level doesn't cover the text before the player has read it. It could only open at once
    // right after another popup has closed.
    ScreenPlayer::PlayFrames(10);
    AppModel::EditUser().Experience().LevelUp(1);
    int32_t frames = 0;
    player.Await([&] {
        // Shows yields true or false, which adds 1 or 0. The sum tells how often the text was seen
        // before the next popup opened.
        frames += player.Shows(text, loss);
        return player.Shows("LevelUpPopup/Box");
    });
    // In whole numbers, 3000 / 34 is 88, so the text must be seen at least 89 times. At about 30
    // frames a second, the player has some three seconds to read it.
    EXPECT_GT(frames, 3000 / 34);
}

TEST(RewardScreensTest, AGiftOfTheSupportWaitsForRoomInTheStores) {
    // Both buttons lead to the same warning about capacity. The only difference is the message
    // that Cancel shows before it.
    for (const char* button : {"Ok", "Cancel"}) {
        ScreenPlayer player({"-resources_incoming_limit_disabled"});
        player.server.Post("give", R"({"Money": 500000, "Titanite": 500000})");
        player.Enter();
        player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
        UserRef<QuestState> gift;
        {
            const auto user = AppModel::ReadUser();
            // Picks a completed quest from the account whose prize contains credits, as the full
            // store has to stand in its way. The prize and its resources may be null and are
            // tested before Money is read. The test depends on the account having such a quest.
            gift.Set(user, user.Quests().OpenedStates().FirstOrDefault([&](const auto& quest) {
                const auto prize = user.Quests().GetQuestById(quest->QuestId)->Bonuses;
                return quest->StateId == QuestStateId::Completed && prize && prize->Resources &&
                       prize->Resources->Money > 0;
            }));
        }
        // Copies the id while the quest is still open. The later checks can then search by number
        // and needn't resolve the reference to a quest that may be gone.
        const auto isThere = [id = gift.Get(AppModel::ReadUser())->QuestId] {
            return AppModel::ReadUser().Quests().OpenedStates().Any([&](const auto& quest) {
                return quest->QuestId == id;
            });
        };
        AppViewModel::Popups()->Open(PopupType::VipQuestPopup, New<QuestRewardPopupState>(gift));
        player.Tap(std::string("VipQuestPopup/Box/") + button);
        if (button == std::string_view("Cancel")) player.Tap("AlertPopup/Box/Answers/First");
        // This answer leads to a building page and must leave the gift untaken, which the checks
        // below confirm.
        player.Tap("CapacityAlertPopup/Box/Answers/Stores");
        player.Await("BuildingInfoForm");
        // An alert that opens late gets ten frames to show itself, otherwise its absence would
        // prove little.
        ScreenPlayer::PlayFrames(10);
        EXPECT_FALSE(player.Shows("AlertPopup"));
        EXPECT_TRUE(isThere());
        // The same reference serves for the second attempt. This time the player accepts the loss,
        // and the quest must disappear from the opened states.
        AppViewModel::Popups()->Open(PopupType::VipQuestPopup, New<QuestRewardPopupState>(gift));
        player.Tap("VipQuestPopup/Box/Ok");
        player.Tap("CapacityAlertPopup/Box/Answers/Ok");
        player.AwaitGone("VipQuestPopup");
        EXPECT_FALSE(isThere());
    }
}

TEST(RewardScreensTest, WhoWouldGetNothingOfASmallPrizeIsAskedFirst) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    player.server.Post("give", R"({"Money": 500000})");
    player.Enter();
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    AppViewModel::Forms()->Open(New<VipStatusState>(VipStatusTab::DailyLoyalty));
    player.Tap("VipStatusForm/Pages/Calendar/Content/Days/0");  // The reward is 1,000 credits.
    player.Await("CapacityAlertPopup/Box/Lost/Money");
    player.Tap("CapacityAlertPopup/Box/Answers/Stores");
    player.Await("BuildingInfoForm");
    // The page counts its days from 0 and the model from 1, so Days/0 and DayWithPrize(1) mean the
    // same day. The prize must still be there after the player has gone to the stores.
    EXPECT_TRUE(AppModel::ReadUser().LoyaltyProgram().DayWithPrize(1));
}

TEST(RewardScreensTest, NobodyIsToldOfWhatFullStoresDontTakeOfAPrize) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    player.server.Post("give", R"({"Money": 9000000})");
    player.Enter();
    player.TapCaption("mainScene-chest");
    player.Tap("SessionChestLoyaltyPopup/Box/Ok");
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");  // The storage has no room for the credits.
    // The chest holds gold, uranium and credits. The banner shows the two that have arrived.
    player.Await("TopNotificationPopup/Banner/Line/Rewards/1");
    // A third entry would be the credits. The check comes after the wait for the second entry,
    // since an unfilled banner would lack the third one as well.
    EXPECT_FALSE(ScreenPlayer::Shows("TopNotificationPopup/Banner/Line/Rewards/2"));
}

TEST(RewardScreensTest, ThePlayerBuysAndUsesWhatHelpsHim) {
    ScreenPlayer player;
    player.Enter();
    const auto power = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserAttackPowerBonus);
    AppViewModel::Popups()->Open(power);
    player.Await("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.TakePicture("BuyAndUseItem");
    player.Tap("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // The effect is active only if the item was bought and also used, so this one condition covers
    // both.
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserAttackPowerBonus);
    });
}

TEST(RewardScreensTest, ChestsOfTheClanMayHoldMoreThanAPopupShows) {
    ScreenPlayer player;
    player.Enter();
    // The chest exists only in the test and isn't fetched from the server. Its prize and the
    // dictionary of items are created by hand before anything is put into them.
    const auto chest = New<GachaChestItem>();
    chest->Reward = New<UserPrize>();
    chest->Reward->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
    // Builds a new state for each opening but passes the same chest, so items added in between
    // show up the next time.
    const auto open = [&] {
        const auto state = New<GachaChestActivityState>(GachaChestActivation::ActivateAllChests, List{chest});
        AppViewModel::Popups()->Open(state);
    };
    constexpr auto WithLongName = static_cast<int32_t>(BlackMarketItemId::GeneralXPBoost100PScroll1H);
    chest->Reward->BlackMarketItems.Set(WithLongName, 1);
    open();
    player.Await("GachaChestActivityPopup/Box/Rewards/0");
    player.TakePicture("ClanChest");
    player.Tap("GachaChestActivityPopup/Box/Ok");
    player.AwaitGone("GachaChestActivityPopup");
    // Adds one of each item in the configuration, which is more than the popup can list.
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        chest->Reward->BlackMarketItems.Set(item->Id, 1);
    open();
    player.Await("GachaChestActivityPopup/Box/More");
    player.TakePicture("ClanChests");
    // Index 15 would be the sixteenth reward. The popup stops before it and offers a button for
    // more, and the detailed form must contain it.
    EXPECT_FALSE(ScreenPlayer::Shows("GachaChestActivityPopup/Box/Rewards/15"));
    player.Tap("GachaChestActivityPopup/Box/More");
    player.Await("GachaChestDetailedInfoForm/Window/Content/Rewards/15");
    player.TakePicture("ClanChestsInDetail");
}

TEST(RewardScreensTest, WhereNobodyIsFreeThePlayerHiresSomebody) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Slot10/Marker");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Await("BuildingInfoForm");
    player.Tap("Construction/Buttons/Action");
    player.Await("ConstructionAvailabilityPopup");
    player.TakePicture("NobodyIsFree");
    player.Tap("ConstructionAvailabilityPopup/Box/Answers/Worker");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        // Nobody was free a moment ago and one worker was hired, so the expected 3 includes those
        // who are at work.
        return user && user.Workers().AvailableWorkersCount() == 3;
    });
}

TEST(RewardScreensTest, NobodyIsHiredOnceSomebodyIsFree) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Slot10/Marker");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Tap("Construction/Buttons/Action");
    player.Await("ConstructionAvailabilityPopup/Box/Workers/1");
    // Three minutes are enough for one of the constructions to end. The popup then has to close
    // without a tap, as its question has become pointless.
    player.clock->Advance(TimeSpan::FromMinutes(3));
    player.AwaitGone("ConstructionAvailabilityPopup");
    player.Tap("Construction/Buttons/Action");
    // One worker is still at the old construction and the one just freed takes the new one, which
    // makes two.
    player.Await([] { return AppModel::ReadUser().Workers().BusyWorkersCount() == 2; });
}

TEST(RewardScreensTest, WhatIsMissingCanBeBoughtOnTheWay) {
    // A static constant can be used in lambdas that capture nothing, even where it's passed by
    // reference.
    static constexpr auto Titanite1000 = static_cast<int32_t>(BlackMarketItemId::ResourceT1000);
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Add(Titanite1000, New<BmiBox>());
        // Three packs of 1,000 titanite are enough for the first shortage but not for both.
        data.BlackMarketData->BoxesItems[Titanite1000]->Count = 3;
    });
    player.Enter();
    const auto countPacks = [] { return AppModel::ReadUser().BlackMarket().GetItemsCount(Titanite1000); };
    bool isPaid = false;
    // Adds the amount to what the player owns, so the shortage is exactly that amount whatever the
    // account holds. The flag is cleared first, since both rounds share it, and the callback sets
    // it once the price can be paid.
    const auto lackTitanite = [&](double amount) {
        isPaid = false;
        const auto price = Resources::FromTitanite(AppModel::ReadUser().Resources().Raw()->Titanite + amount);
        EXPECT_TRUE(MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers,
                                                                 [&] { isPaid = true; }));
    };
    const std::string pack = "MissingResourcesAdvancedPopup/Box/Packs/0/";
    lackTitanite(1500);
    player.Tap(pack + "Use");  // One tap uses as many packs as the player needs.
    player.Await([&] { return isPaid; });
    // 1,500 titanite need two packs of 1,000, so one of the three is left.
    EXPECT_EQ(countPacks(), 1);
    player.AwaitGone("MissingResourcesAdvancedPopup");
    // The last pack covers only 1,000 of the 1,500, so 500 are still missing after its use. The
    // callback can't run until the player has bought more.
    lackTitanite(1500);
    player.Await("MissingResourcesAdvancedPopup/Box/Text",
                 "Your resource packs aren't enough for this. You still need:");
    player.Tap(pack + "Use");
    player.Await(pack + "Buy");
    EXPECT_EQ(countPacks(), 0);
    player.TakePicture("MissingResources");
    player.Tap(pack + "Buy");
    player.Await([&] { return isPaid; });
    player.AwaitGone("MissingResourcesAdvancedPopup");
}

TEST(RewardScreensTest, OneTapOpensNoPackTooMany) {
    ScreenPlayer player;
    // The account gets three packs of each kind, so both captions count out of 3.
    Prepare(player, [](UserGameData& data) {
        for (const auto item : {BlackMarketItemId::ResourceT1000, BlackMarketItemId::ResourceU1000})
            data.BlackMarketData->BoxesItems.Set(static_cast<int32_t>(item), FromNames<BmiBox>(R"({"Count":3})"));
    });
    player.Enter();
    // All packs of the server have the same size, so let the client take the uranium for 200 titanite.
    const auto small = StaticData::Current()->BlackMarketData->GetType(BlackMarketItemId::ResourceU1000);
    // Readers get the configuration as const. The cast changes the loaded object itself, so the
    // popup calculates with the new content.
    const_cast<Resources&>(*small->ResourcesData->Resources).Set(*Resources::FromTitanite(200));
    // With 2,200 missing, two packs of 1,000 leave 200, just what one small pack holds, so the
    // third large one stays closed. With 2,300, the remaining 300 are more than one small pack
    // holds, and the caption asks for all three large ones.
    for (const auto& [missing, caption] : {std::pair(2200, "Use 2 of 3"), {2300, "Use 3 of 3"}}) {
        const auto price = Resources::FromTitanite(AppModel::ReadUser().Resources().Raw()->Titanite + missing);
        EXPECT_TRUE(MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers));
        player.Await("MissingResourcesAdvancedPopup/Box/Packs/0/Use/Caption", caption);
        AppViewModel::CloseAllPopups();
        // The old popup must be gone before the next round, because both rounds read the caption
        // at the same path.
        player.AwaitGone("MissingResourcesAdvancedPopup");
    }
}

TEST(RewardScreensTest, NobodyOpensPacksThatDontFitIntoTheStorage) {
    static constexpr auto Titanite1000 = static_cast<int32_t>(BlackMarketItemId::ResourceT1000);
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Set(Titanite1000, FromNames<BmiBox>(R"({"Count":99})"));
        // The store starts empty, so the number of packs that fit depends only on the limit.
        data.Account->Resources->Titanite = 0;
    });
    player.Enter();
    const auto limit = AppModel::ReadUser().Resources().ResourcesLimit->Titanite;
    // The price lies 1,000 above the limit, so no number of packs can make it payable. The popup
    // has to say so and still let the player use what fits.
    const auto price = Resources::FromTitanite(limit + 1000);
    EXPECT_TRUE(MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers));
    player.Await("MissingResourcesAdvancedPopup/Box/Text",
                 "This costs more than your storage can hold. Upgrade it first (Warehouse). You still need:");
    player.TakePicture("PacksDontFit");
    player.Tap("MissingResourcesAdvancedPopup/Box/Packs/0/Use");
    player.Await([] { return AppModel::ReadUser().BlackMarket().GetItemsCount(Titanite1000) < 99; });
    const auto user = AppModel::ReadUser();
    const int32_t used = 99 - user.BlackMarket().GetItemsCount(Titanite1000);
    // Together, the two checks fix the number of packs. None may overflow the store, and the room
    // left must be smaller than one pack. With a limit of 5,500, for example, five packs give
    // 5,000, which is above 4,500, while a sixth would exceed the limit.
    EXPECT_LE(used * 1000, limit);
    EXPECT_GT(user.Resources().Raw()->Titanite, limit - 1000);
}

TEST(RewardScreensTest, PrizesOfTheDaysWaitForThePlayer) {
    ScreenPlayer player;
    player.Enter();
    player.Quit();
    player.Start();  // This is still the same day.
    player.TapCaption("mainScene-loyalty");
    for (const auto* day : {"Days/0", "Days/1", "Days/2"}) {
        player.Tap(day);  // A tap on the reward claims it.
        // The claim mark has to vanish before the next day is tapped, so the prizes are taken one
        // after another.
        player.AwaitGone(std::string(day) + "/Claim");
    }
    AppViewModel::Forms()->Close();
    // The navigation must be back on the screen first. While it's absent, the check that it
    // doesn't mention rewards would say nothing.
    player.Await("Navigation");
    player.Await([] { return !ScreenPlayer::Tells("Navigation", "Rewards"); });

    // On the next day, the player opens the screen without the button.
    player.Quit();
    // The clock moves while the game is closed, so the new day is noticed at the start.
    player.clock->Advance(TimeSpan::FromDays(1));
    player.Start();
    // Tests that the navigation is shown before its text is read, as the start takes a while.
    player.Await([] { return ScreenPlayer::Shows("Navigation") && ScreenPlayer::Tells("Navigation", "Rewards"); });
    AppViewModel::Forms()->Open(New<VipStatusState>(VipStatusTab::DailyLoyalty));
    player.Tap("Days/3");
    player.AwaitGone("Days/3/Claim");
    AppViewModel::Forms()->Close();
    player.Await("Navigation");
    player.Await([] { return !ScreenPlayer::Tells("Navigation", "Rewards"); });
}

TEST(RewardScreensTest, ThePlayerFindsHisWayToEverything) {
    ScreenPlayer player;
    player.Enter();
    const auto waiting = [] { return std::stoi(ScreenPlayer::Read("Buttons/More/Count")); };
    // std::stoi throws if the text isn't a number, so the counter must be on the screen before
    // it's read.
    player.Await("Buttons/More/Count");
    const int besideTheSector = waiting();
    player.Tap("Buttons/Map/Broken");  // One of the player's outposts is destroyed.
    player.Await("Ways/Outside/Broken");
    // Compares with the number noted at the base instead of a fixed one, so the test doesn't
    // depend on how many entries the account has.
    player.Await([&] { return waiting() > besideTheSector; });  // the menu has more entries on the map
    player.Tap("Buttons/More");
    player.Await("FeaturesAgregatorForm/Window/Content/Features/0");
    player.TakePicture("Features");
    player.TapCaption("mainScene-radar");
    player.Await("RaidLocationsForm");
    for (const auto& [caption, place] : {std::pair("mainScene-newSkill", "CurrentUserInfoForm/Pages/Wisdom/Content"),
                                         {"mainScene-items", "MyItemsForm/Window/Content/Sections/0"},
                                         {"mainScene-protection", "BuyAndUseItemPopup"}}) {
        // A tap on an entry leaves the menu, so it's opened again for each of the three.
        AppViewModel::Forms()->Open(FormType::FeaturesAgregatorForm);
        player.TapCaption(caption);
        player.Await(place);
    }
    // The last of the three entries opened a popup and not a form, so both are closed before the
    // next popup.
    AppViewModel::CloseAllPopups();
    AppViewModel::Forms()->Close();
    AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
    player.Await("FutureCityRequirementsPopup/Box/Requirements/1");
    player.TakePicture("FutureCity");
}

TEST(RewardScreensTest, AChestFromAMissionIsHighlighted) {
    static constexpr auto Chest = static_cast<int32_t>(BlackMarketItemId::StaticBonusPackAllianceMissionStep1);
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        auto& items = data.BlackMarketData->BoxesItems;
        // The mission's chest is kept aside before the list is cleared and then put back as the
        // only kind of item. This makes it the first item on the page and the only possible cause
        // of the mark in the menu.
        const auto chests = items[Chest];
        items.Clear();
        items.Set(Chest, chests);
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::FeaturesAgregatorForm);
    // The place of "My items" in the menu isn't fixed here, so the loop goes through the buttons
    // by number until it finds the name. A missing number ends the list. The result is then false
    // and Await tries again.
    player.Await([] {
        for (int i = 0;; ++i) {
            const auto button = "FeaturesAgregatorForm/Window/Content/Ways/Others/" + std::to_string(i);
            if (!ScreenPlayer::Shows(button)) return false;
            if (ScreenPlayer::Shows(button + "/Texts/Name", "My items")) return ScreenPlayer::Shows(button + "/News");
        }
    });
    player.TapCaption("mainScene-items");
    player.Await("MyItemsForm/Window/Content/Sections/0/Items/0/Details/Name", "Alliance chest");
}

TEST(RewardScreensTest, RaidsWaitUntilTheBaseIsOnTheMap) {
    ScreenPlayer player;
    player.Enter();
    {   // The player has raids, but no radar.
        auto user = AppModel::EditUser();
        // The radar is removed and the position on the map cleared within one block, so the guard
        // is released before the menu opens and reads the user.
        user.Sector().RemoveSceneObject(user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar));
        user.RawGameData()->MapPos = nullptr;
    }
    AppViewModel::Forms()->Open(FormType::FeaturesAgregatorForm);
    player.TapCaption("mainScene-radar");
    player.Await("AlertPopup");
    EXPECT_TRUE(player.Tells("AlertPopup", "Your base isn't on the world map yet."));
}

TEST(RewardScreensTest, AGiftWaitsAmongTheEvents) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        const auto gift = New<QuestState>();
        gift->QuestId = 48;
        gift->PrototypeId = FeatureQuestId::PromotionGiftPrototypeId;
        gift->StateId = QuestStateId::Completed;
        gift->TimeOpened = data.NormalizationTime;
        gift->TimeDeadline = data.NormalizationTime.AddDays(2);
        // The quest needs one completion that is itself completed. The list is created with a
        // single element, which the next line fills.
        gift->Completions = List{New<QuestCompletion>()};
        gift->Completions[0]->StateId = QuestCompletionStateId::Completed;
        data.QuestData->OpenedStates.Add(gift);
    });
    player.Enter();
    player.TapCaption("mainScene-giftQuest");
    // Cancel closes the popup but must not use up the gift, because it's looked for among the
    // events next.
    player.Tap("GiftRewardPopup/Box/Cancel");
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    player.Tap("TournamentSelectorForm/Window/Content/Gifts/0");
    player.Await("GiftRewardPopup/Box/Choices/0");
    player.TakePicture("GiftOfTheWeek");
    player.Tap("GiftRewardPopup/Box/Ok");
    // The entry disappears once the gift is taken, which shows that Ok, unlike Cancel, has claimed
    // it.
    player.AwaitGone("TournamentSelectorForm/Window/Content/Gifts/0");
}

}
}
