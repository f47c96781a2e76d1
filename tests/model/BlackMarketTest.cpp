/*
 * Checks how bought items are stored, used up, expired and announced, with a fixed clock so that
 * expiry times can be compared as text. Commands run through `ActionSteps`: `Try` shows the state
 * after a command and leaves the player as before, while calling `Change` and then `Accept` by
 * hand lets a test choose the server's answer. The client first makes its own guess, and the
 * answer then confirms or corrects it. Where a loop changes the player for good, `Refresh` with
 * `State` starts the next case afresh.
 */
#include <map>

#include "base/text/Format.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBmiData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/ShopSettings.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Lasting = 1, Expiring = 2, Limited = 3, Key = 5, Gacha = 7, Chest = 9000;

/// The time is 16:40. Of the items that expire, one has expired at 16:30. The others expire at 16:50 and 17:00.
class BlackMarketTest : public PlayerFixture {
protected:
    BlackMarketTest() {
        SetFeatures({SignInParameter<ClanPurchaseSettings>("cps", R"({"Enabled":1,"MinCountForBatchOpen":2})")});
        Configure(
            R"("SceneObjectTypes":[],
               "InventoryData":{"InventorySlots":[
                   {"Id":1,"Kind":1},{"Id":2,"Kind":1},{"Id":3,"Kind":1},{"Id":4,"Kind":1},{"Id":5,"Kind":1}]},
               "BlackMarketData":{"Items":[
                   {"Id":1,"_price":{"GoldMoney":10}},{"Id":2,"_price":{"GoldMoney":10},"LifeTime":36000000000},
                   {"Id":3,"_price":{"GoldMoney":10},"PurchaseLimit":5},
                   {"Id":9000,"_price":{"GoldMoney":10},"IsComplex":1,
                    "InventoryKeyData":{"RequiredTechnology":301,"Rareness":1,"Count":2},
                    "InventoryItemData":{"RequiredTechnology":301,"Rareness":1,"Count":3}},
                   {"Id":5,"InventoryKeyData":{"RequiredTechnology":301,"Rareness":1}},
                   {"Id":7,"LifeTime":36000000000,"GachaChestData":{}},{"Id":8,"StaticBonusPackData":{}}]})");
        SignIn(State);
    }

    // The times are milliseconds of the day: 59,400,000 / 60,000 = 990 minutes, or 16:30. The
    // dates are out of order, so the copy that expires first isn't the first in the list.
    static constexpr auto State =
        R"({"NormalizationTime":60000500,"Account":{"Level":7,"Resources":{"GoldMoney":50}},"TroopsData":{"Troops":{}},
            "Sector":{"SectorScene":{}},"WorldData":{},"CommonData":{},"ConstructionData":{},"UserClanPurchaseData":{},
            "InventoryData":{
                "NextInventoryItemId":1,
                "InventorySlotsById":{"1":{"Id":1},"2":{"Id":2},"3":{"Id":3},"4":{"Id":4},"5":{"Id":5}}},
            "BlackMarketData":{
                "PurchaseCountById":{"3":4},
                "BoxesItems":{"2":{"Count":3,"ExpiryDates":[61200000,59400000,60600000]}}}})";

    /// Returns the items with their number and expiry times: "1: 2; 2: 1 (16:50)".
    static String Items() {
        const auto user = AppModel::ReadUser();
        const auto boxes = user.BlackMarket().BoughtItems().Select([](const auto& box) {
            const auto& dates = box.Value->ExpiryDates;
            return Format("{0}: {1}", box.Key, box.Value->Count) +
                   (dates.IsNullOrEmpty() ? String() : " (" + String::Join(" ", dates.Select([](DateTime date) {
                       return Format("{0:HH:mm}", date);
                   }).OrderBy(std::identity())) + ")");
        });
        // The order is that of the texts, not of the numbers, so id 10 would come before id 2.
        return String::Join("; ", boxes.OrderBy([](const String& box) { return box; }));
    }
    static String Wealth() {
        const auto user = AppModel::ReadUser();
        return Format("{0}, {1} gold, {2} in the inventory", Items(), user.Resources().Raw()->GoldMoney,
                      user.Inventory().Items().Count());
    }
    static String Buy(int32_t typeId, int32_t count, bool activate = false) {
        return New<ActionSteps<BuyBlackMarketItemCmd>>(typeId, activate, count)->Try(&Wealth);
    }
};

TEST_F(BlackMarketTest, GivesWhatIsBought) {
    EXPECT_EQ(Buy(Lasting, 2), "1: 2; 2: 3 (16:30 16:50 17:00), 30 gold, 0 in the inventory");
    // The `LifeTime` of 36,000,000,000 ticks of 100 nanoseconds is one hour, so a copy bought at
    // 16:40 expires at 17:40.
    EXPECT_EQ(Buy(Expiring, 1), "2: 4 (16:30 16:50 17:00 17:40), 40 gold, 0 in the inventory");
    // The player has already bought 4 of at most 5, so one more is accepted and two are refused.
    EXPECT_EQ(Buy(Limited, 1), "2: 3 (16:30 16:50 17:00); 3: 1, 40 gold, 0 in the inventory");
    EXPECT_EQ(Buy(Limited, 2), "Purchase limit is reached");
    // A chest isn't stored itself: it turns into its contents at once, 2 keys with id 5 and 3
    // inventory items. Two chests would need 6 slots, but there are 5.
    EXPECT_EQ(Buy(Chest, 1), "2: 3 (16:30 16:50 17:00); 5: 2, 40 gold, 3 in the inventory");
    EXPECT_EQ(Buy(Chest, 2), "No available storage slots for inventory item");
    EXPECT_EQ(Buy(Key, 1), "Item is not for sale");
    EXPECT_EQ(Buy(Lasting, 2, true), "Cannot activate more than 1 item of non-construction data");
    EXPECT_EQ(Buy(99, 1), "Invalid item type");
}

TEST_F(BlackMarketTest, UsesCopiesThatExpireFirst) {
    const auto use = New<ActionSteps<ActivateBlackMarketItemCmd>>(Expiring, 1);
    // The 16:30 copy has already expired and is passed over, so the 16:50 copy goes. Only two
    // copies are still usable, which is why a request for 3 is refused below.
    EXPECT_EQ(use->Try(&Items), "2: 2 (16:30 17:00)");
    EXPECT_EQ(New<ActionSteps<ActivateBlackMarketItemCmd>>(Expiring, 3)->Refusal(), "Item not found");
    EXPECT_EQ(New<ActionSteps<ActivateBlackMarketItemCmd>>(Lasting, 1)->Refusal(), "Threre is no item with such id");
}

TEST_F(BlackMarketTest, TheServerSaysHowManyCopiesWereUsed) {
    // The client counts one copy as used before the answer arrives. A `Count` of 0 gives the copy
    // back, 2 takes the 17:00 copy as well, and an answer without `Count` leaves the client's
    // guess in place.
    const struct {
        const char* Answer;
        const char* Items;
    } cases[] = {{R"({"Count":1})", "2: 2 (16:30 17:00)"}, {R"({"Count":0})", "2: 3 (16:30 16:50 17:00)"},
                 {R"({"Count":2})", "2: 1 (16:30)"}, {"{}", "2: 2 (16:30 17:00)"}};
    for (const auto& each : cases) {
        const auto use = New<ActionSteps<ActivateBlackMarketItemCmd>>(Expiring, 1);
        EXPECT_EQ(use->Refusal(), "");
        use->Change();
        {
            auto user = AppModel::EditUser();
            use->Accept(user, use->Request()->Value,
                      FromNames<ActivateBlackMarketItemOutput>(each.Answer));
        }
        EXPECT_EQ(Items(), each.Items) << each.Answer;
        Refresh(State);
    }
}

TEST_F(BlackMarketTest, ExpiredCopiesGoAsTheServerSays) {
    EXPECT_EQ(New<ActionSteps<RemoveAllExpiredItemsCmd>>()->Try(&Items), "2: 2 (16:50 17:00)");
    // The client removes the 16:30 copy by itself. If the server names the 16:50 copy instead,
    // 16:30 comes back and 16:50 goes. If it names none, all three copies stay.
    const struct {
        const char* Answer;
        const char* Items;
    } cases[] = {{R"({"RemovedItems":[{"TypeId":2,"ExpiryDate":59400000}]})", "2: 2 (16:50 17:00)"},
                 {R"({"RemovedItems":[{"TypeId":2,"ExpiryDate":60600000}]})", "2: 2 (16:30 17:00)"},
                 {"{}", "2: 3 (16:30 16:50 17:00)"}};
    for (const auto& each : cases) {
        Refresh(State);
        const auto remove = New<ActionSteps<RemoveAllExpiredItemsCmd>>();
        remove->Change();
        auto user = AppModel::EditUser();
        remove->Accept(user, FromNames<RemoveAllExpiredItemsOutput>(each.Answer));
        EXPECT_EQ(Items(), each.Items) << each.Answer;
    }
}

TEST_F(BlackMarketTest, TellsWhenCopiesExpire) {
    // Settles what has expired by 16:40. `Raised` then drops the events noted so far, so that only
    // later changes count.
    AppModel::EditUser().BlackMarket().Refresh();
    Watch("items", AppModel::ReadUser().BlackMarket().ItemsChanged);
    Raised();
    const auto goOnTo = [&](int32_t minute) {
        auto user = AppModel::EditUser();
        user.RawGameData()->NormalizationTime = DateTime::FromUnixMilliseconds((16 * 60 + minute) * 60'000);
        user.BlackMarket().Refresh();
    };
    const std::vector<std::string> told = {"items"};
    // The map runs through the minutes in ascending order, so time never goes back. A copy counts
    // as expired at 16:50 exactly, and the event isn't repeated at 16:51.
    for (const auto& [minute, events] : std::map<int32_t, std::vector<std::string>>{{49, {}}, {50, told}, {51, {}}}) {
        goOnTo(minute);
        EXPECT_EQ(Raised(), events) << minute;
    }
}

TEST_F(BlackMarketTest, OpensChestsOfTheClan) {
    AppModel::EditUser().BlackMarket().ApplyItems(Gacha, 1);
    const auto expiry = DateTime::FromUnixMilliseconds(63'600'000);
    // Without arguments the command opens chests as a batch, which needs at least 2 by
    // `MinCountForBatchOpen`. Naming one chest by type and expiry avoids that minimum.
    EXPECT_EQ(New<ActionSteps<OpenGachaChestCmd>>()->Refusal(), "items count is less than min allowed for batch open");
    EXPECT_EQ(New<ActionSteps<OpenGachaChestCmd>>(Gacha, expiry)->Try(&Items), "2: 3 (16:30 16:50 17:00)");
    // `Try` has given the first chest back, so this makes two and the batch is allowed.
    AppModel::EditUser().BlackMarket().ApplyItems(Gacha, 1);
    EXPECT_EQ(New<ActionSteps<OpenGachaChestCmd>>()->Try(&Items), "2: 3 (16:30 16:50 17:00)");
}

TEST_F(BlackMarketTest, TheRefreshTellsOfNewBonusPacks) {
    // Refreshes with the given boxes and returns the number of notifications. Draining the queue
    // also lets the next call start from zero.
    const auto refresh = [](const char* boxes) {
        Refresh(
            Format(
                R"({{"NormalizationTime":60000500,"Account":{{"Level":7,"Resources":{{}}}},
                     "TroopsData":{{"Troops":{{}}}},"Sector":{{"SectorScene":{{}}}},"WorldData":{{}},"CommonData":{{}},
                     "ConstructionData":{{}},"BlackMarketData":{{"BoxesItems":{{{0}}}}}}})",
                boxes)
                .View()
                .data());
        auto user = AppModel::EditUser();
        user.Notifications().FlushSideNotifications();
        int32_t told = 0;
        while (user.Notifications().Dequeue()) ++told;
        return told;
    };
    EXPECT_EQ(refresh(R"("8":{"Count":1})"), 1);
    // Going from 1 to 3 packs gives one notification, not two. A falling count gives none, nor
    // does item 1, which has no `StaticBonusPackData`.
    EXPECT_EQ(refresh(R"("8":{"Count":3})"), 1);
    EXPECT_EQ(refresh(R"("8":{"Count":2})"), 0);
    EXPECT_EQ(refresh(R"("1":{"Count":2})"), 0);
    // The refresh doesn't contain this number, so the client keeps it.
    EXPECT_EQ(AppModel::ReadUser().BlackMarket().GetPurchasedItemsCount(Limited), 4);
}

}
}
