/*
 * Plays through the market and the player's own items on real screens, and checks that what they
 * show agrees with the user model behind them. Where a test needs special data, it changes it with
 * Prepare before Enter; it then opens a form by taps, by the form manager or through ItemPurchase.
 * Purchases and uses go through a server and arrive later, so Await polls the model or a screen
 * until the result is there. EXPECT is for what must hold at that very moment. Amounts are
 * compared with a value read just before the step, not with a fixed total.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "app/Differences.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "app/Translation.h"
#include "base/Clone.h"
#include "core/AppModel.h"
#include "engine/input/TapGuard.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/messages/InvitationWrapper.h"
#include "model/messages/UserInvitationData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/UserCitySkinData.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/MarketOffers.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Takes one item through its whole life: it is bought, kept, then used from the player's own
// items. An item that is bought and used in one step follows, and last a decoy that only Prepare
// can provide.
TEST(MarketScreensTest, PlayersBuyItemsAndUseThem) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {  // The player has decoys, which aren't for sale.
        constexpr int32_t Decoy = 11710;
        // The entry is added first because the next line reaches through it to set the count.
        data.BlackMarketData->BoxesItems.Add(Decoy, New<BmiBox>());
        data.BlackMarketData->BoxesItems[Decoy]->Count = 2;
    });
    player.Enter();
    player.Tap("Buttons/More");
    player.TapCaption("forms-featuresAgregator-BlackMarket");
    player.Await("BlackMarketForm/Window/Content/Sections/0/Items/0");
    player.TakePicture("Market");
    // Walks the whole catalogue, so an item added to the static data without a description fails
    // here, and its id is printed.
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        EXPECT_NE(MarketOffers::GetItem(AppModel::ReadUser(), BlackMarketItemId{item->Id})->Description, "")
            << item->Id;

    // The player buys 1,000 credits for gold, and can use them later.
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::MoneyKits));
    player.Await("Sections/0/Items/0/Details/Name", "1,000 credits");
    // Reads the model anew on each call. The read guard is a temporary that ends with the
    // statement, so it isn't held while Await lets the game run on.
    const auto credits = [] { return AppModel::ReadUser().BlackMarket().GetItemsCount(2090); };
    const auto before = credits();
    // The later check only waits for a value other than 500. It would pass on a label that isn't
    // filled in yet, so the purse must show 500 before the purchase.
    player.Await("BlackMarketForm/Purse/Gold/Value", "500");
    player.Tap("Sections/0/Items/0/Buttons/Buy");  // The price is too low for a confirmation.
    // Must follow the tap directly, while the guard still covers the button. If a second tap got
    // through, two items could be bought and the wait for exactly one more would fail.
    EXPECT_TRUE(TapGuard::Ignores(ScreenPlayer::PlaceOf("Sections/0/Items/0/Buttons/Buy"))) << "after a double-click";
    player.Await([&] { return credits() == before + 1; });
    // The count in the model and the label in the purse are separate results, so each gets its own
    // wait.
    player.Await([&] { return player.Read("BlackMarketForm/Purse/Gold/Value") != "500"; });

    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::MoneyKits));
    player.Await("MyItemsForm/Window/Content/Sections/0/Items/0/Buttons/Use");
    player.TakePicture("MyItems");
    player.Tap("MyItemsForm/Window/Content/Sections/0/Items/0/Buttons/Use");
    // One item came in and one was used, so the count is back where it began.
    player.Await([&] { return credits() == before; });

    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::ResourceAcceleration));
    player.Tap("Sections/3/Items/0/Buttons/BuyAndUse");
    // Unlike the credits above, this purchase is confirmed first. The remaining time then shows
    // that the item was also put to use.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("Sections/3/Items/0/Details/Left");  // the remaining time

    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::FakeArmy));
    player.Tap("Sections/0/Items/0/Buttons/Use");
    player.Await("Sections/0/Items/0/Details/Left");
    player.TakePicture("MarketDecoy");
}

// Follows a quantity through buying and using: five come in and three are used, so the count ends
// at before + 5 - 3 = before + 2.
TEST(MarketScreensTest, AsManyItemsAreUsedAsWereChosen) {
    ScreenPlayer player;
    player.Enter();
    const auto credits = [] { return AppModel::ReadUser().BlackMarket().GetItemsCount(2090); };
    const auto before = credits();
    ItemPurchase::Buy(StaticData::Current()->BlackMarketData->GetType(2090), nullptr, 5);
    player.Await("PurchaseConfirmationPopup");
    EXPECT_TRUE(player.Tells("PurchaseConfirmationPopup", "Buy 5 × “1,000 credits”?"));
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return credits() == before + 5; });
    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::MoneyKits));
    player.Type("Sections/0/Items/0/Details/Quantity/Choice/Number", "3");
    // Enter ends the typing before Use is tapped. If the 3 weren't taken over, the count would not
    // stop at before + 2.
    ScreenPlayer::PressEnter();
    player.TakePicture("MyItemsChosen");
    player.Tap("Sections/0/Items/0/Buttons/Use");
    player.Await([&] { return credits() == before + 2; });
    // The number is reset, so the next tap uses only one item.
    player.Await("Sections/0/Items/0/Details/Quantity/Choice/Number/Text", "1");

    // Some items have a daily limit.
    player.server.Post("give", R"({"GoldMoney": 1000})");
    // The gift reaches the model some time after the post. Buying earlier would be judged by the
    // old amount of gold. The comparison is >= because the player may have had gold already.
    player.Await([] { return AppModel::ReadUser().Resources().Raw()->GoldMoney >= 1000; });
    ItemPurchase::Buy(StaticData::Current()->BlackMarketData->GetType(606), nullptr, 5);
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // One purchase of five uses up the limit of five, and the offer's description then changes to
    // say so. The offer is built anew on each poll, because the purchase arrives later. Any of the
    // texts from Translations will do.
    player.Await([] {
        const auto texts = Translations("You have reached the purchase limit (5).");
        const auto item = MarketOffers::GetItem(AppModel::ReadUser(), BlackMarketItemId{606});
        return std::ranges::find(texts, item->Description.View()) != texts.end();
    });
}

TEST(MarketScreensTest, WhoHasNoRoomIsToldBeforeHePays) {
    // The leading minus switches a feature off. This feature is itself the one that disables the
    // limit, so the limit on incoming resources applies here and the credits don't fit.
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    player.Enter();
    player.server.Post("give", R"({"Money": 500000})");
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    // Waits until the gift has arrived, as the warning depends on the money the player holds. The
    // gold is read only after that, so that it is a sound starting point.
    player.Await([] { return AppModel::ReadUser().Resources().Raw()->Money > 50'000; });
    const auto before = gold();
    ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(2090));
    player.Await("ResourcePackBuyingPopup/Box/Answers/Buy");
    player.TakePicture("NoRoom");
    // The warning must come before the payment: the gold is untouched while the popup is open, and
    // the price of 5 is taken only after Buy.
    EXPECT_EQ(gold(), before);
    player.Tap("ResourcePackBuyingPopup/Box/Answers/Buy");
    player.Await([&] { return gold() == before - 5; });

    // Here there is nothing to decide. With full energy the item would have no effect, so an alert
    // takes the place of a purchase question.
    ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(17010));
    player.Await("AlertPopup/Box/Message", "Your generals already have full energy.");
}

// Prepare builds the obstacles, then each item is tried and must be answered with its own reason
// instead of a purchase question.
TEST(MarketScreensTest, NobodyPaysToUseWhatHeCannotUseNow) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        if (!data.InvitationData) data.InvitationData = New<UserInvitationData>();
        // Item 1600 adds to this count, as the test of upgrade items shows. With 1000 the player
        // is past what the game allows, which gives the "limit for this item" case below.
        data.InvitationData->ConstructionBlockCount = 1000;
        for (const int64_t id : {1, 2}) {  // The player already has all additional outpost slots, for a long time.
            // Each pass needs its own object. A shared one would be listed twice and end up with
            // id 2 in both places.
            const auto place = New<EffectItem>();
            place->OwnerUserId = place->TargetUserId = 1001;
            place->TypeId = EffectTypeId::AdditionalExternalSlots;
            place->ActiveState = New<EffectItemState>();
            place->ActiveState->Id = id;
            place->ActiveState->Power = 1;
            place->ActiveState->Until = data.NormalizationTime + TimeSpan::FromDays(50);
            place->ActiveState->BlackMarketItemTypeId = BlackMarketItemId::EffectAdditionalExternalSlots1C30D;
            data.EffectData->EffectItems.Add(place);
        }
        // The clone takes over the owner and the end in 50 days, so only the type and the id are
        // set. It needs an ActiveState of its own, or the id 3 would also land on the second
        // outpost slot.
        const auto shield = Clone(data.EffectData->EffectItems.Last());
        shield->TypeId = EffectTypeId::UserFullProtection;
        shield->ActiveState->Id = 3;
        data.EffectData->EffectItems.Add(shield);
    });
    player.Enter();
    const std::pair<int32_t, const char*> cases[] = {
        {11780, "You have unlocked and extended all your outpost slots."},
        {10000, "You have no marches to recall right now."},
        {1600, "You have reached the limit for this item."},
        {13000, "Your alliance has no city, or your rank doesn't allow you to move it."}};
    // The cases share one popup path. Each alert must be gone before the next item is tried, or
    // the next tap could land on the popup that is still closing.
    for (const auto& [id, reason] : cases) {
        ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(id));
        player.Await("AlertPopup/Box/Message", reason);
        player.Tap("AlertPopup/Box/Answers/First");
        player.AwaitGone("AlertPopup");
    }
    // Use is called directly, without buying. The running protection from Prepare is what makes
    // the game refuse.
    ItemPurchase::Use(StaticData::Current()->BlackMarketData->GetType(11100));
    player.Await("AlertPopup/Box/Message", "This type of shield is already active.");
}

// Covers two kinds of replacement: a stronger boost that a weaker one would push out, and one item
// that takes the place of two effects at once.
TEST(MarketScreensTest, WhoReplacesEffectsKnowsWhich) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        const auto stronger = New<ResourceMiningBoost>();
        stronger->TypeId = BoostTypeId::ResourcesTitanite;
        // Stronger than the 25% of item 204, so buying that item would be a step down, and the
        // question has to name both values.
        stronger->BoostPercentage = 50;
        stronger->Until = data.NormalizationTime + TimeSpan::FromDays(5);
        data.ConstructionData->ResourceMiningBoosts = {stronger};
    });
    player.server.Post("give", R"({"GoldMoney": 100})");
    player.Enter();
    const auto works = [](EffectTypeId type) {
        return AppModel::ReadUser().Effect().IsActiveEffectForCurrentUser(type);
    };
    const auto buy = [](int32_t id) { ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(id)); };
    buy(204);
    player.Await([] {
        return ScreenPlayer::Tells(
            "PurchaseConfirmationPopup",
            "Titanite production +50% is already active. Replace it with Titanite production +25%?");
    });
    // Cancel closes the question without a purchase, so the popup is free for the items that
    // follow.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
    // Attack and defence come from two separate items, and each must be at work before the next
    // step. The replacement question below lists both, so a missing one would change its text.
    for (const auto& [item, effect] :
         {std::pair(5010, EffectTypeId::UserAttackPowerBonus), std::pair(11511, EffectTypeId::UserDefensePowerBonus)}) {
        buy(item);
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
        player.Await([&] { return works(effect); });
    }
    buy(11616);  // This item boosts both attack and defence.
    player.Await(
        "ReplacementAlertPopup/Box/Message",
        "Attack +10% (1 day), Defence +10% (1 day) are already active. Replace all of them with Troop power "
        "+50% (7 days)?");
    player.TakePicture("EffectsReplaced");
    player.Tap("ReplacementAlertPopup/Box/Answers/Replace");
    // Two questions follow each other: first whether to replace the effects, then whether to pay.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // The new effect alone isn't enough. Without the two negated checks the test would also pass
    // if the old bonuses stayed on beside the new one.
    player.Await([&] {
        return works(EffectTypeId::UserAttackAndDefensePowerBonus) && !works(EffectTypeId::UserAttackPowerBonus) &&
               !works(EffectTypeId::UserDefensePowerBonus);
    });
}

TEST(MarketScreensTest, WhatUpgradesTakeIsThereAtOnce) {
    ScreenPlayer player;
    player.Enter();
    ItemPurchase::Buy(StaticData::Current()->BlackMarketData->GetType(2700), nullptr);
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Tap("AlertPopup/Box/Answers/First");
    constexpr auto ForBuildings = static_cast<int32_t>(BlackMarketPackType::UpgradeBuilding);
    // EXPECT instead of Await: the five items of the pack must already count when the alert has
    // been answered, without any further waiting.
    EXPECT_EQ(AppModel::ReadUser().BlackMarket().GetPackItemsCount(ForBuildings), 5);
    ItemPurchase::Buy(StaticData::Current()->BlackMarketData->GetType(1600), nullptr, 3);
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([] { return AppModel::ReadUser().Invitation().ConstructionBlocks() == 3; });
    player.TellTime();
    // The counts above come from the client alone. This comparison with the server shows that what
    // the client worked out by itself is also what the server holds.
    EXPECT_THAT(DifferencesFrom(player.server, 5), testing::IsEmpty());
}

TEST(MarketScreensTest, PacksOfFindsAreSoldOnceWhereTheServerHasThem) {
    for (const char* feature :
         {"show_building_level_details", "-inventory_chests_enabled", "-inventory_settings_enabled"}) {
        // Features are given when the player is created, so each pass needs a new one.
        ScreenPlayer player({feature});
        player.Enter();
        const auto count = [] {
            return MarketOffers::Get(AppModel::ReadUser(), Categories::Artefacts, MarketView::BuyableItems).Count();
        };
        const int32_t sold = count();
        // A feature name without a minus means that packs are on sale.
        // "show_building_level_details" begins with 's' and must give more than 0; the two names
        // that begin with '-' must give exactly 0, and their pass ends below.
        EXPECT_EQ(sold > 0, *feature != '-');
        if (sold == 0) continue;
        AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Artefacts));
        player.Await("BlackMarketForm/Window/Content/Sections/2/Items/0");
        player.TakePicture("Finds");
        player.Tap("BlackMarketForm/Window/Content/Sections/2/Items/0/Buttons/Buy");
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
        // The pack that was bought leaves the list of buyable items, so the count drops by one.
        player.Await([&] { return count() == sold - 1; });
        // Lets the game run on for a while, so that a late change on the client would still show
        // up in the comparison.
        ScreenPlayer::PlayFrames(100);
        player.TellTime();
        EXPECT_THAT(DifferencesFrom(player.server, 5), testing::IsEmpty());
    }
}

TEST(MarketScreensTest, DiscountsAreShownAboveWhatTheyLower) {
    ScreenPlayer player;
    player.Enter();
    // Builds an event that lasts three hours from `start` and lowers three types of items by
    // `percent`.
    const auto makeEvent = [](DateTime start, double percent) {
        const auto discount = New<GlobalEventStaticDiscountData>();
        using enum StaticDiscountTypeId;
        discount->TypeIds = List<int32_t>::New();
        for (const auto type : {Boosters, Gems, BuildingUpgradeItems})
            discount->TypeIds.Add(static_cast<int32_t>(type));
        discount->DiscountValue = percent;
        discount->ActiveEventText = New<LocalizedText>("Cheaper");
        const auto dates = New<EventDateFilter>();
        dates->DateFrom = start;
        dates->DateTo = start + TimeSpan::FromHours(3);
        const auto event = New<GlobalEvent>();
        event->GlobalEventStaticDiscountData = discount;
        event->DateFilter = dates;
        return event;
    };
    // The discount starts while the market is open.
    const auto start = AppModel::ServerTime().UtcNow() + TimeSpan::FromSeconds(10);
    // The first discount runs from second 10 to three hours later. The second starts four hours
    // after the first did, an hour after it ended, so the two don't overlap. They are passed in
    // reverse order, so the market has to choose by date and not by position.
    const auto first = makeEvent(start, 20), second = makeEvent(start + TimeSpan::FromHours(4), 30);
    AppModel::ReadUser().GlobalEvents().StaticDiscounts->Set(nullptr, {second, first});

    player.Tap("Buttons/More");
    player.TapCaption("forms-featuresAgregator-BlackMarket");
    player.Await("BlackMarketForm/Window/Content");
    // Holds only within the ten seconds before the discount starts. The wait that follows then
    // sees it appear in the open form.
    EXPECT_FALSE(player.Shows("BlackMarketForm/Window/Content/Discounts/0"));
    player.Await("BlackMarketForm/Window/Content/Discounts/0/Title", "Cheaper -20%");
    // The event names three types, so the entries run from 0 to 2.
    EXPECT_TRUE(player.Shows("BlackMarketForm/Window/Content/Discounts/2"));
    for (const std::string tab : {"Items", "Resources"})
        player.Await("BlackMarketForm/Tabs/" + tab + "/Discount/Mark/Value", "-20%");
    player.TakePicture("MarketDiscount");
}

TEST(MarketScreensTest, ChestsOfTheClanAreOpenedOrMissed) {
    // Static, so that the lambdas below can use it without a capture.
    static constexpr auto MissionChest = static_cast<int32_t>(BlackMarketItemId::StaticBonusPackAllianceMissionStep1);
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        const auto& chests = data.BlackMarketData->BoxesItems[MissionChest];
        chests->Count = 2;
        const DateTime now = data.NormalizationTime;
        // One date for each of the two chests: one ended an hour ago, the other is good for
        // another hour. Removing the expired one must therefore leave a count of 1.
        chests->ExpiryDates = {now - TimeSpan::FromHours(1), now + TimeSpan::FromHours(1)};
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::GachaChests));
    const std::string items = "MyItemsForm/Window/Content/Sections/1/Items/";
    player.Await(items + "6/Details/Missed/0");
    player.TakePicture("ClanChestsOwned");
    const auto expired = [] { return AppModel::ReadUser().ClanPurchase().GetExpiredGachaChests().Count(); };
    // Clears one of the missed chests, which leaves a single expired one for the end of the test.
    player.Tap(items + "5/Buttons/Use");
    player.Await([&] { return expired() == 1; });
    player.Tap(items + "0/Buttons/Use");  // This button opens all chests.
    player.Await("GachaChestActivityPopup/Box/Rewards/0");
    player.TakePicture("ClanChestsOpened");
    player.Tap("GachaChestActivityPopup/Box/Ok");
    // The first row is tapped again below, but for another purpose. The list must have shrunk by
    // then, or the tap could meet the old button that opens chests.
    player.Await([&] { return !ScreenPlayer::Shows(items + "2"); });
    player.TakePicture("ClanChestsMissed");
    player.Tap(items + "0/Buttons/Use");
    player.Await([&] { return expired() == 0; });
    // A mission's chest shows its rewards in the same popup, where the player has time to read them.
    AppViewModel::CloseAllPopups();
    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::MissionChest));
    player.TapCaption("forms-myItems-chests-remove");
    // TryReadUser may return no user, so the result is tested before use, and the next poll tries
    // again.
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.BlackMarket().GetBmiBox(MissionChest)->Count == 1;
    });
    player.Tap("MyItemsForm/Window/Content/Sections/0/Items/0/Buttons/Use");
    // Waits for the tenth reward, so the list is filled before the picture is taken and the
    // buttons are checked.
    player.Await("GachaChestActivityPopup/Box/Rewards/9");
    player.TakePicture("MissionChestOpened");
    EXPECT_FALSE(player.Shows("GachaChestActivityPopup/Box/Next"));
    player.Tap("GachaChestActivityPopup/Box/Ok");
    player.AwaitGone("GachaChestActivityPopup");
}

TEST(MarketScreensTest, ExpiredChestsAreRemovedWithoutRewards) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::GachaChests));
    // A single tap clears both expired chests here, and the popup must give their number.
    player.Tap("MyItemsForm/Window/Content/Sections/1/Items/4/Buttons/Use");
    player.Await("GachaChestActivityPopup/Box/Text", "2 expired chests were removed.");
    player.TakePicture("ExpiredChestsRemoved");
    // The popup is the one that presents rewards, so its rays and its first reward must stay
    // hidden when there is nothing to present.
    for (const std::string part : {"Stage/Rays", "Rewards/0"})
        EXPECT_FALSE(player.Shows("GachaChestActivityPopup/Box/" + part)) << part;
    player.Await([] { return AppModel::ReadUser().ClanPurchase().GetExpiredGachaChests().Count() == 0; });
}

TEST(MarketScreensTest, OffersTellOnlyWhatThePlayerCanStillHave) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // With 40% in place, 10% more just reaches the limit of 50%, while 25% more would make
        // 65%. Only the smaller boost is offered, and the next row already holds another item.
        data.ConstructionData->CaravanCapacityPercentBoost = 40;
        data.Account->Resources->BlackCrystals = 50;
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::ProtoCrystals));
    // The boosts of 10% and 25% are for sale. The limit is 50%.
    player.Await("Sections/0/Items/1/Details/Name", "Caravan capacity +10%");
    player.Await("Sections/0/Items/2/Details/Name", "Note limit +5");
    // The game always asks before it spends black crystals.
    player.Tap("Sections/0/Items/2/Buttons/Buy");
    player.Await("PurchaseConfirmationPopup/Box/Text", "Buy 1 × “Note limit +5”?");
    player.TakePicture("SpendCrystals");
    // Leaves the crystals unspent and clears the popup before another page is opened.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
    // Without a city of the future, its page shows the items that speed up any work.
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::FutureBoosts));
    player.Await([&] { return player.Tells("BlackMarketForm", "10-minute speed-up"); });
}

TEST(MarketScreensTest, PlayersBuyTroops) {
    ScreenPlayer player;
    // With 9 purchases made, the page offers 1 more, so the next one is the last of the day.
    Prepare(player, [](UserGameData& data) { data.BlackMarketData->TroopsPurchasesCount = 9; });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::InfantryTroops));
    player.Await("Sections/1/Title/Texts/Limit", "You can buy troops with gold 1 more time today.");
    player.TakePicture("MarketTroops");
    // The game only asks about the upkeep while the income is unknown, so the test waits for the income.
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesPerHour->Money > 0; });
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const auto before = gold();
    // The strongest troops come first.
    EXPECT_TRUE(ScreenPlayer::Tells("Sections/1/Items/0/Buttons/Buy", "10"));
    EXPECT_TRUE(ScreenPlayer::Tells("Sections/1/Items/1/Buttons/Buy", "5"));
    player.Type("Sections/1/Items/0/Details/Quantity/Choice/Number", "10");
    player.Tap("Sections/1/Items/0/Buttons/Buy");
    player.Await("PurchaseConfirmationPopup/Box/Answers/Ok");
    EXPECT_TRUE(ScreenPlayer::Tells("PurchaseConfirmationPopup", "10 × ")) << "The question says what is bought.";
    // A cancelled question must not use up the last purchase. If it did, the next tap would be
    // refused and no gold would be spent.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
    // Buys a single unit for 5 gold, without a question, and brings the purchases from 9 to 10.
    // The tap after it is then over the limit.
    player.Tap("Sections/1/Items/1/Buttons/Buy");
    player.Await([&] { return gold() == before - 5; });
    // The game refuses the purchase before it asks for the price.
    player.Tap("Sections/1/Items/0/Buttons/Buy");
    player.Await("AlertPopup/Box/Message", "Daily limit reached. You can buy more troops tomorrow.");
    player.Tap("AlertPopup/Box/Answers/First");
}

TEST(MarketScreensTest, TheBaseChangesItsLook) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Skins));
    // There is the skin for two days that the player has, one that lasts longer, and two permanent ones.
    player.Await("Sections/4/Items/0");
    player.Swipe({270, 300}, {270, 600});
    player.Await("Sections/4/Items/2/Details/Name", "Old harbour");
    player.TakePicture("Skins");
    player.Tap("Sections/4/Items/0/Item");
    player.Await("TemporarySkinInfoForm/Window/Content/Duration");
    player.TakePicture("SkinInfo");
    player.Tap("TemporarySkinInfoForm/Header/Back");
    // The page must be back before the next taps, since they use paths within it.
    player.Await("Sections/4/Items/0/Buttons/Use");

    const auto current = [] { return AppModel::ReadUser().Sector().SkinData()->CurrentSkinTypeId; };
    player.Tap("Sections/4/Items/2/Buttons/BuyAndUse");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return current() == 2001; });
    // One button both puts a skin on and takes it off. Tapping before the caption has changed
    // could act on its earlier meaning.
    player.Await("Sections/4/Items/2/Buttons/Use/Caption", "Remove");
    player.Tap("Sections/4/Items/2/Buttons/Use");
    // -1 stands for no skin. Reaching it first also proves that the active skin found below comes
    // from the next tap and not from this one.
    player.Await([&] { return current() == -1; });

    player.Tap("Sections/4/Items/0/Buttons/Use");
    player.Await([] { return AppModel::ReadUser().Sector().HasActiveSkin(); });
    player.Await("Sections/4/Items/0/Details/Left");
}

TEST(MarketScreensTest, PlayersFindTheirSkinsAmongTheCombatItems) {
    ScreenPlayer player;
    player.Enter();
    // Opened without a state, so no category is chosen in advance and the player has to find the
    // skins through the tab and the category's caption.
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    player.Tap("MyItemsForm/Tabs/Combat");
    player.TapCaption("forms-blackMarket-category-Skins");
    player.Tap("MyItemsForm/Window/Content/Sections/1/Items/0/Buttons/Use");
    // The number below the caption counts what is active, so the skin must show up there after its
    // use.
    player.Await("MyItemsForm/Tabs/Active/Caption", "Active\n1");
}

}
}
