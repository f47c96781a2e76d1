/*
 * Drives the bank, reward and VIP screens by tapping nodes by path, waiting for nodes or captions
 * and taking pictures. User data is set up either with Prepare before Enter, so that the server
 * knows it too, or through EditUser after Enter, which changes just the client's copy. Offers
 * injected the second way can be looked at but not claimed, so claims of daily prizes run in tests
 * without the fixture. Numbers in node paths count from zero. Checks that something is absent
 * follow a wait for the screen, because a node is also absent while its screen is still being
 * built.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "engine/graphics/Graphic.h"
#include "engine/nodes/SceneNode.h"
#include "model/config/StaticVipData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserDailyRewardData.h"
#include "model/market/UserLoyaltyProgramData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferData.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/market/UserVipData.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/forms/VipStates.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Offer 1 contains items, gold and troops. Offer 2 was bought. It gives a reward on each of three days.
constexpr char Offers[] = R"({"PromotionOffers":[
        {"OfferId":1,"TypeId":2,"GivenTime":60000500,"StateId":0,"VirtualCurrencyType":1,"PriceId":1,
         "GoldMoneyPrice":900,"BonusPercents":50,"_interfaceSettingsJson":"{\"b\":1,\"hs\":true}",
         "Prize":{
             "PrimaryPrize":{"Resources":{"GoldMoney":100},"BlackMarketItems":{"303":5}},
             "SecondaryPrize":{"BlackMarketItems":{"306":1,"17000":1},"Troops":{"CountByType":{"1":500}}}}},
        {"OfferId":2,"TypeId":5,"GivenTime":60000500,"StateId":9,"VirtualCurrencyType":1,"PriceId":2,
         "GoldMoneyPrice":500,"_interfaceSettingsJson":"{\"b\":1}",
         "RetentionData":{"RetentionPackageId":7,"PrizeReceivedDates":[60000500]},
         "Prizes":[
             {"PrimaryPrize":{"BlackMarketItems":{"303":5}}},{"PrimaryPrize":{"Resources":{"GoldMoney":50}}},
             {"PrimaryPrize":{"BlackMarketItems":{"303":5,"306":2}}}]}]})";

/// Returns how many 10-minute speed-ups the player owns.
int32_t CountSpeedUps() { return AppModel::ReadUser().BlackMarket().GetItemsCount(303); }

// Gives its tests a player who has entered the game and holds the two offers above. The player
// member is initialized before the constructor body runs, although it is declared below it, so
// Enter can be called there.
class BankScreensTest : public testing::Test {
protected:
    BankScreensTest() {
        player.Enter();
        auto user = AppModel::EditUser();
        // This replaces the whole offer data, so offers that came with the sign-in are gone and
        // GetOffer(1) and GetOffer(2) find these two.
        user.RawGameData()->Get<UserPromotionOfferData>() =
            FromNames<UserPromotionOfferData>(Offers);
        // The data was replaced behind the back of the promotions wrapper, so the event has to be
        // raised by hand for subscribers to learn of the new offers.
        user.Promotions().OnChanged.Enqueue();
    }
    // These values must be passed at construction, because Enter already runs in the fixture's
    // constructor. Both icon types, 1 and 2, fit the limit of 2.
    ScreenPlayer player{{"vip", "daily_reward_program_enabled",
                         SignInParameter<PromotionOfferTabSettings>(
                             "promotion_offer_tab_settings", R"({"MainSceneIcons":[1,2],"MainSceneIconsLimit":2})")}};
};

// Walks through the tabs of the bank without buying. The offer with daily rewards is in row 0,
// although it comes second in the JSON, so its More button leads to the form with the days.
TEST_F(BankScreensTest, ThePlayerSeesWhatHeCanBuyForMoney) {
    player.TakePicture("MainSceneOffers");
    player.Tap("Navigation/Shop/Gold/Buy");
    player.Await("BankForm/Pages/Shop/Content/Offers/1");
    player.TakePicture("Bank");
    player.Tap("BankForm/Pages/Shop/Content/Offers/0/More");
    player.Await("RetentionPackageForm/Window/Content/Days/2");
    player.TakePicture("BankDays");
    const std::string lastDay = "RetentionPackageForm/Window/Content/Days/2";
    // The node is looked up again on each call, so the comparison also works if the form rebuilds
    // its rows after the tap.
    const auto color = [&] { return SceneNode::Find(lastDay)->Get<Graphic>()->Color(); };
    const auto before = color();
    player.Tap(lastDay + "/Day");
    player.Await([&] { return color() != before; });  // The selected day is marked.
    player.Tap("RetentionPackageForm/Header/Back");
    player.Await("AlertPopup");  // The message says that the game now claims today's reward.
    AppViewModel::Alerts()->Close(PopupType::AlertPopup);
    // Back brought up the message first, so the test closes that message and then goes back to the
    // bank itself.
    AppViewModel::Forms()->OpenPrevious();
    player.Await("BankForm/Tabs/Packages");

    player.Tap("BankForm/Tabs/Packages");
    player.Await("BankForm/Pages/Shop/Content/Packs/2");
    player.TakePicture("BankPacks");
    // The tabs Packages and Topazes fill the same Shop page, so the content of one must not show
    // while the other is selected.
    EXPECT_FALSE(player.Shows("BankForm/Pages/Shop/Content/Topazes"));
    player.Tap("BankForm/Tabs/Topazes");
    player.Await("BankForm/Pages/Shop/Content/Topazes", "Used to heal wounded generals at once.");
    player.TakePicture("BankTopazes");
    // Seeing the offer in the bank must end in the state IsRead. The condition is polled, and a
    // moment when no user can be read counts as "not yet" instead of failing.
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.Promotions().GetOffer(1)->StateId == PromotionOfferStateId::IsRead;
    });
}

// Tries the same kind of purchase under two login settings: first without a way to pay, then on a
// server that sells for free, where the weekly limit is checked as well.
TEST_F(BankScreensTest, ThePlayerBuysForMoneyOrHearsThatHeCant) {
    auto& settings = AppModel::Settings();
    const auto trial = settings.Login();
    // The new settings take over just the two URLs. The original object stays in trial, so that it
    // can be put back unchanged below.
    settings.SetLogin(New<LoginSettings>(trial->AuthUrl, trial->BundleServiceUrl));
    AppViewModel::Forms()->Open(FormType::BankForm);
    player.Await([] { return ScreenPlayer::Shows("BankForm/Tabs/Packages"); });
    player.Tap("BankForm/Tabs/Packages");
    player.Await([] { return ScreenPlayer::Shows("BankForm/Pages/Shop/Content/Packs/0"); });
    player.Tap("BankForm/Pages/Shop/Content/Packs/0/Buy");
    player.Await([] { return ScreenPlayer::Shows("ErrorPopup"); });
    player.TakePicture("BankNoStore");
    AppViewModel::CloseAllPopups();

    settings.SetLogin(trial);  // This server sells without a store.
    int bought = 0;
    EventSubscriber subscriber;
    // The handler refers to the local counter, so bought is declared before the subscriber and
    // outlives it. The wait for exactly 1 would time out if one purchase were reported twice
    // before the check.
    subscriber.Subscribe(AppModel::Payments().OnPurchasesValidated, [&](const UserReadGuard&) { ++bought; });
    const std::string pack = "BankForm/Pages/Shop/Content/Packs/2/Buy";
    player.Tap(pack);
    player.Await([&] { return bought == 1; });
    player.Await("AlertPopup/Box/Message", "It's yours! You pay nothing on this server.");
    player.Tap("AlertPopup/Box/Answers/First");
    // The caption has to change after the purchase, but the button still accepts a tap, which
    // leads to the refusal below.
    EXPECT_FALSE(player.Shows(pack + "/Caption", "Free"));
    player.TakePicture("BankAgain");
    player.Tap(pack);
    player.Await("ErrorPopup/Box/Message", "You can only get this once a week. Come back on Monday!");
    player.TakePicture("BankBoughtThisWeek");
    EXPECT_FALSE(player.Shows("ErrorPopup/Box/Copy")) << "The support team needs no details about an everyday refusal";
    player.AwaitError("This product was bought this week");
    player.AwaitError("The server answered with status 400");
    AppViewModel::CloseAllPopups();

    player.Tap("BankForm/Tabs/Topazes");
    player.Await("BankForm/Pages/Shop/Content/Packs/1/Buy/Caption", "Free");  // It has the same price as the gold.
    player.Tap("BankForm/Tabs/Packages");
    // Seven days lead into the next week from any weekday: from a Wednesday to the next Wednesday,
    // with one Monday in between. The weekly limit is then over and the pack is free again.
    player.clock->Advance(TimeSpan::FromDays(7));
    player.Await(pack + "/Caption", "Free");
}

// Uses the server's own gift instead of the fixture's offers, because the server has to grant the
// reward.
TEST(BankTest, AGiftOfSomeDaysBeginsAtOnce) {
    ScreenPlayer player;
    player.Enter();
    const int32_t before = CountSpeedUps();
    player.Tap("Buttons/More");
    player.TapCaption("mainScene-gifts");
    player.Await("FreeRetentionPackForm/Window/Content/Pack/Days/Take");
    player.TakePicture("FreePack");
    // While the answer is delayed, both the row of the gift and the new screen could claim the reward.
    player.SetLatency(TimeSpan::FromMilliseconds(300));
    player.Tap("FreeRetentionPackForm/Window/Content/Pack/Days/Take");
    // One claim gives three speed-ups. The count is compared for equality, so a jump from before
    // to before + 6 by a double claim would not satisfy the wait.
    player.Await([&] { return CountSpeedUps() == before + 3; });
    player.Await("RetentionPackageForm/Window/Content/Days/0/Claimed");
    player.TakePicture("FreePackDays");
    EXPECT_FALSE(player.Shows("RetentionPackageForm/Window/Footer/Claim"));  // The reward is already claimed.
    // A second claim would reach the server late because of the latency. These frames give it time
    // to show up in the log before the log is searched.
    ScreenPlayer::PlayFrames(30);
    EXPECT_EQ(player.server.Get("log").find("no prize today"), std::string::npos);
}

// Here the first prize does not arrive by itself: the player presses Claim and then has to confirm
// the warning about the full stores.
TEST(BankTest, TheFirstPrizeOfAPackWaitsForRoomInTheStores) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    // Prepare runs before Enter, so the player signs in with the changed prizes. Offers without
    // daily prizes are skipped, and the others share one prize object with 9000 money.
    Prepare(player, [](UserGameData& data) {
        const auto prize = New<UserPrize>();
        prize->Resources = New<Resources>();
        prize->Resources->Money = 9000;
        for (const auto& offer : data.Get<UserPromotionOfferData>()->PromotionOffers)
            if (offer->Prizes) offer->Prizes[0]->PrimaryPrize = prize;
    });
    // The money is given before Enter, so the stores are already too full for another 9000 when
    // the gift is opened.
    player.server.Post("give", R"({"Money": 500000})");
    player.Enter();
    // The limit starts out empty. Claiming before it is known could pass without the warning that
    // this test expects.
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    AppViewModel::Forms()->Open(FormType::FreeRetentionPackForm);
    player.Tap("FreeRetentionPackForm/Window/Content/Pack/Days/Take");
    player.Tap("RetentionPackageForm/Window/Footer/Claim");
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");
    player.Await("RetentionPackageForm/Window/Content/Days/0/Claimed");
}

// Opening a pack whose first prize is untaken must not send a claim. The claim may follow only
// after a validated purchase is reported.
TEST_F(BankScreensTest, TheFirstPrizeOfAPackComesWithItsPurchaseNotWithALook) {
    const auto isTaken = [this] {
        return player.server.Get("log").find("TakeRetentionPackPrize") != std::string::npos;
    };
    // The lambda is called at once to build the state. Its edit guard is released when it returns,
    // so the user is no longer held for editing when Open runs.
    AppViewModel::Forms()->Open([] {
        const auto user = AppModel::EditUser();
        const auto offer = user.Promotions().GetOffer(2);
        // The fixture marks one day as received. An empty list makes the first prize available
        // again.
        offer->RetentionData->PrizeReceivedDates = List<DateTime>::New();
        return New<RetentionPackState>(UserRef(user, offer));
    }());
    player.Await("RetentionPackageForm/Window/Footer/Claim");
    // If merely showing the form caused a claim, it would be sent during these frames, and the
    // next check would find it in the log.
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(isTaken());
    // Only the event is raised, no product is bought. This shows that the form reacts to the event
    // itself.
    AppModel::Payments().OnPurchasesValidated.Enqueue();
    player.Await(isTaken);
    player.AwaitError("Offer 2 has no prizes for each day");  // Only the client knows this offer.
}

// Buys a plain offer first and then a pack with daily rewards, and follows the pack into its
// second day.
TEST(BankTest, ThePlayerBuysAPackWithDailyRewards) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        const auto& pack = data.Get<UserPromotionOfferData>()->PromotionOffers[0];
        pack->PriceId = 6;
        pack->Prizes[1] = pack->Prizes[0];  // three speed-ups on each of the first two days
    });
    player.Enter();
    const int32_t before = CountSpeedUps();
    player.Tap("Navigation/Shop/Gold/Buy");
    // The first offer has no daily rewards, so the player gets all of it at once.
    player.Tap("BankForm/Pages/Shop/Content/Offers/0/Price/Buy");
    player.Tap("AlertPopup/Box/Answers/First");
    // This is read without waiting, so the gold must already be there once the message about the
    // purchase has been answered.
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, 500 + 65);
    player.Tap("BankForm/Tabs/Packages");
    // The player can still buy this pack, because the offer contained another product.
    player.Await("BankForm/Pages/Shop/Content/Packs/1/Buy/Caption", "Free");
    player.Tap("BankForm/Tabs/Offers");
    // The bought offer has left the list, so row 0 is now the pack with daily rewards.
    player.Tap("BankForm/Pages/Shop/Content/Offers/0/More");
    player.Tap("RetentionPackageForm/Window/Content/Purchase/Price/Buy");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("RetentionPackageForm/Window/Content/Days/0/Claimed");
    EXPECT_EQ(CountSpeedUps(), before + 3);
    EXPECT_FALSE(player.Shows("RetentionPackageForm/Window/Footer/Claim"));
    player.clock->Advance(TimeSpan::FromHours(12));  // The next day begins.
    player.TellTime();
    player.Tap("RetentionPackageForm/Window/Footer/Claim");
    player.AwaitGone("RetentionPackageForm");
    // The second day repeats the first day's prize because Prepare copied it: 3 + 3 = 6 speed-ups
    // in total.
    EXPECT_EQ(CountSpeedUps(), before + 6);
}

TEST_F(BankScreensTest, OneOfferIsShownWithAllThatItHas) {
    AppViewModel::Forms()->Open([] {
        const auto user = AppModel::ReadUser();
        return New<PromotionPackState>(UserRef(user, user.Promotions().GetOffer(1)));
    }());
    player.Await("PromotionPackForm/Window/Content/Pack/Items/2");
    player.TakePicture("BankOffer");
    // Items/3 is the fourth entry. Tapping it opens its description, and a tap on the
    // description's box closes that again.
    player.Tap("PromotionPackForm/Window/Content/Pack/Items/3");
    player.Await("ItemDescriptionPopup/Box/Faq");
    player.TakePicture("BankScroll");
    player.Tap("ItemDescriptionPopup/Box");
    player.AwaitGone("ItemDescriptionPopup");
    AppViewModel::Popups()->Open(PopupType::PromoGiftRewardPopup, [] {
        const auto user = AppModel::ReadUser();
        return New<PromoGiftRewardState>(UserRef(user, user.Promotions().GetOffer(1)));
    }());
    player.Await("PromoGiftRewardPopup/Box/Title", "Special offer");
    player.TakePicture("BankGift");
}

TEST_F(BankScreensTest, ThePlayerFollowsHisVipStatusAndDailyPrizes) {
    {
        // The inner block ends the edit before the form opens, so the form reads finished data.
        auto user = AppModel::EditUser();
        const auto& data = user.RawGameData();
        data->VipData =
            FromNames<UserVipData>(R"({"VipPoints":320,"VipLevel":2,"VipPointsToAddNext":15,"DaysInSeries":4})");
        data->DailyRewardData = FromNames<UserDailyRewardData>(R"({"CurrentProgramType":2,"PrizeReceivedDates":[0]})");
        // The 0 in the JSON only makes room for one entry. It becomes the day before the user's
        // current time, so yesterday's prize counts as received whenever the test runs.
        data->DailyRewardData->PrizeReceivedDates[0] = data->NormalizationTime.AddDays(-1);
    }
    AppViewModel::Forms()->Open(FormType::VipStatusForm);
    player.Await("VipStatusForm/Pages/Vip/Content/Levels/3");
    player.TakePicture("Vip");
    player.Tap("VipStatusForm/Tabs/Calendar");
    player.Await("VipStatusForm/Pages/Calendar/Content/Days/4");
    player.TakePicture("DailyCalendar");
    // Meanwhile the next day begins.
    const auto day = [](int32_t number) {
        // Days count from 1 but tiles from 0, so day 5 has its button at Days/4/Claim.
        return "VipStatusForm/Pages/Calendar/Content/Days/" + std::to_string(number - 1) + "/Claim";
    };
    const int32_t today = AppModel::ReadUser().LoyaltyProgram().CurrentDay();
    EXPECT_FALSE(player.Shows(day(today + 1)));
    {
        auto user = AppModel::EditUser();
        const auto& held = user.LoyaltyProgram().LoyaltyProgramData();
        const auto next = New<UserLoyaltyProgramData>();
        // The list is cloned so that the held data stays as it was until Update applies the
        // change. Index today belongs to the following day: if today is 3, DaysWithPrize[3] is day
        // 4.
        next->DaysWithPrize = held->DaysWithPrize.Clone();
        next->DaysWithPrize[today] = true;
        next->CurrentLoyaltyProgramDay = today + 1;
        held->Update(user, next);
    }
    player.Await(day(today + 1));
    player.Await("VipStatusForm/Tabs/Calendar/Count/Value", "4");
    // A tap anywhere on the tile claims the reward. On other days, a tap on the reward's name explains the reward.
    const auto tile = "VipStatusForm/Pages/Calendar/Content/Days/" + std::to_string(today - 1);
    // The tap goes to a position on the screen, not to a node, so it hits whatever lies on top
    // there. This shows that the name does not intercept the tap on a claimable day.
    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf(tile + "/Prize/0/Name"));
    player.AwaitGone(day(today));
    player.Await("VipStatusForm/Tabs/Calendar/Count/Value", "3");
    // The check mark appears only right after the claim. When the tab is opened again, the tile
    // just says "Claimed", and waiting for that text proves the tile is filled before the mark is
    // found missing.
    EXPECT_TRUE(player.Shows(tile + "/Check"));
    player.TakePicture("DailyClaimed");
    player.Tap("VipStatusForm/Tabs/Vip");
    player.Tap("VipStatusForm/Tabs/Calendar");
    player.Await(tile + "/State", "Claimed");
    EXPECT_FALSE(player.Shows(tile + "/Check")) << "this was shown before";
    player.Tap("VipStatusForm/Tabs/Chests");
    player.Await("VipStatusForm/Pages/Chests/Content/Chests/2");
    player.TakePicture("DailyChests");
    EXPECT_FALSE(player.Tells("VipStatusForm/Pages/Chests", "Claimed")) << "the third chest comes tomorrow";

    AppViewModel::Forms()->Open(New<VipStatusExplanationState>(true));
    player.Await("Levels/1/Bonuses/2");
    player.TakePicture("VipLevels");
    // Level 3 comes from the static data, one above the player's level 2. The popup is shown
    // without raising the level in the user's data.
    AppViewModel::ModalPopups()->Open(New<VipLevelUpState>(StaticData::Current()->VipData->GetVipLevelInfo(3)));
    player.Await("VipLevelUpPopup/Box/Bonuses/3");
    player.TakePicture("VipLevelUp");
}

// Takes one subscription through its whole life: choice, purchase, gift, cancellation, renewal,
// second cancellation and immediate end.
TEST_F(BankScreensTest, ASubscriptionIsChosenAndBought) {
    AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(BankTabType::Subscriptions));
    player.Await("Subscriptions/Content/Types/Periods/1");
    player.TakePicture("BankSubscriptions");
    EXPECT_FALSE(player.Shows("Subscriptions/Content/Types/Gift"));
    // The subscription renews itself, so the player must know how to cancel it.
    EXPECT_TRUE(player.Shows("Subscriptions/Content/Types/HowToCancel"));
    player.Tap("Subscriptions/Content/Types/Types/Gold");
    player.Await("Subscriptions/Content/Types/Gift", "Plus a gift every month");
    // The gold subscription has more bonuses than the silver one.
    EXPECT_TRUE(player.Tells("Subscriptions/Content/Types/Bonuses", "8"));
    player.Await("Subscriptions/Footer/Buy/Caption", "Free instead of 9.99 USD");
    player.Tap("Subscriptions/Content/Types/Periods/1");
    // The price in the caption follows the chosen period, from 9.99 to 23.99 USD, while the
    // purchase stays free here.
    player.Await("Subscriptions/Footer/Buy/Caption", "Free instead of 23.99 USD");

    player.Tap("Subscriptions/Footer/Buy");
    player.Await("Subscriptions/Content/Types/Renewal");
    player.Await("Subscriptions/Content/Types/Insurance", "Troop insurance left: 1,000 of 1,000 gold");
    player.Tap("AlertPopup/Box/Answers/First");  // The message about the purchase appears only once.
    player.AwaitGone("Subscriptions/Footer/Buy");  // The player now has this subscription.
    player.TakePicture("BankOwnSubscription");
    AppViewModel::Forms()->Close();
    // Reopening the form discards the earlier selection, so the tab has to find the player's
    // subscription from the user's data.
    AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(BankTabType::Subscriptions));
    player.Await("Subscriptions/Content/Types/Active");
    player.AwaitGone("Subscriptions/Footer/Buy");  // The tab shows the player's subscription, not the cheapest one.
    player.Tap("Subscriptions/Content/Types/Claim");
    player.Await("SubscriptionGiftPopup");
    player.Tap("SubscriptionGiftPopup/Box/Ok");
    player.Await("Subscriptions/Content/Types/Robberies", "Extra loot: 10 of 10 plunder attempts left");

    // End works in two steps. The first confirmed use only cancels, which leaves the subscription
    // renewable. Once it is cancelled, the same button ends it immediately.
    player.Tap("Subscriptions/Content/Types/End");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("Subscriptions/Content/Types/Cancelled");
    player.Await("Subscriptions/Footer/Buy/Caption", "Renew subscription");
    player.Tap("Subscriptions/Footer/Buy");
    player.Await("AlertPopup/Box/Message");
    // Renewing shows a message of its own, not the one for a new purchase.
    EXPECT_FALSE(player.Tells("AlertPopup/Box/Message", "It's yours! You pay nothing on this server."));
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("Subscriptions/Content/Types/Cancelled");
    player.Tap("Subscriptions/Content/Types/End");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("Subscriptions/Content/Types/End/Caption", "End subscription now");
    player.Tap("Subscriptions/Content/Types/End");
    player.Await("AlertPopup/Box/Message");
    EXPECT_TRUE(player.Tells("AlertPopup/Box/Message", "89"));
    player.TakePicture("BankEndSubscription");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("AlertPopup/Box/Message", "Your subscription has ended.");
    player.AwaitGone("Subscriptions/Content/Types/Active");
}

}
}
