/*
 * Tests where a player's items lie, which slots are open and how the storage arranges what it
 * holds. A test first calls Start, mostly with items that Item writes as JSON, and then reads or
 * edits the inventory through the AppModel. Each item carries a slot id, while the storage keeps
 * an arrangement of its own that Move changes and Refresh brings in line with the inventory. After
 * editing items or slots directly, a test therefore refreshes the storage before reading it
 * through Stored.
 */
#include "model/config/InventoryItemTypeInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/quests/InventoryItemTier.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// Swords can be worn in the slots 1 and 2. The slots 3 to 6 are the storage, and the player must buy 5 and 6. The
/// slots 7 and 8 hold dropped items for 10 seconds. The time is 20 seconds after the epoch.
class InventoryTest : public PlayerFixture {
protected:
    InventoryTest() {
        // Both types belong to group 0, but type 11 raises the attack and type 12 the defence.
        // Only type 11 lists troop groups, which lets a test recognise it while its type is
        // hidden.
        Configure(
            R"("InventoryData":{"InventorySlots":[
                   {"Id":1,"Kind":0,"InventoryItemGroups":[0]},{"Id":2,"Kind":0,"InventoryItemGroups":[0]},
                   {"Id":3,"Kind":1},{"Id":4,"Kind":1},{"Id":5,"Kind":1,"Price":{"Money":100}},
                   {"Id":6,"Kind":1,"Price":{"Money":50}},{"Id":7,"Kind":2},{"Id":8,"Kind":2}]},
               "SceneObjectTypes":[
                   {"Id":11,
                    "InventoryItemInfo":{
                        "Group":0,"Rareness":2,"MinBaseAttackBonus":1,"RequiredTier":1058,"AffectedTroopsGroups":[0,4]},
                    "SaleableInfo":{"LevelInfos":[{},{}]}},
                   {"Id":12,"InventoryItemInfo":{"Group":0,"Rareness":1,"MinBaseDefenceBonus":1},
                    "SaleableInfo":{"LevelInfos":[{},{}]}}])");
        SetFeatures({"inventory_keep_dropped_item_sec:10", "inventory_purchase_storage_slot_count:2"});
    }
    // The items are the inside of a JSON object, so they are joined by commas, and an empty string
    // gives a player without items. Slots 5 and 6 start locked.
    static void Start(const std::string& items) {
        SignIn(
            (R"({"NormalizationTime":20000,"Account":{"Level":5},
                "InventoryData":{"NextInventoryItemId":50,"LastUnlockedSlotId":4,"InventoryItemsById":{)" +
             items +
             R"(},
                "InventorySlotsById":{
                    "1":{"Id":1},"2":{"Id":2},"3":{"Id":3},"4":{"Id":4},"5":{"Id":5,"Locked":1},"6":{"Id":6,"Locked":1},
                    "7":{"Id":7},"8":{"Id":8}}}})")
                .c_str());
    }
    // The issue time is in milliseconds, like NormalizationTime. The tests set it only for dropped
    // items, whose age matters.
    static std::string Item(int32_t id, int32_t typeId, int32_t slotId, int32_t issueTime = 0) {
        const auto text = [](int32_t number) { return std::to_string(number); };
        return "\"" + text(id) + R"(":{"ConstructionInfo":{"Level":0},"Id":)" + text(id) + R"(,"TypeId":)" +
               text(typeId) + R"(,"InventoryItemInfo":{"SlotId":)" + text(slotId) + R"(,"IssueTime":)" +
               text(issueTime) + "}}";
    }
    /// Returns the ids of the items in the storage. An empty slot gives 0.
    static std::vector<int64_t> Stored(StorageWrapper& storage) {
        std::vector<int64_t> ids;
        // Locked slots do not come up here, so the length of the result changes with UnlockSlots.
        for (const auto& slot : storage.Slots()) ids.push_back(slot->Item ? slot->Item->Id : 0);
        return ids;
    }
};

TEST_F(InventoryTest, WhatWasDroppedExpiresButTakesUpItsSlot) {
    // At 20000 ms item 1 is exactly 10000 ms old and has expired, while item 2 is 9999 ms old and
    // still there.
    Start(Item(1, 11, 7, 10000) + "," + Item(2, 11, 8, 10001));
    const auto user = AppModel::ReadUser();
    const auto& inventory = user.Inventory();
    EXPECT_FALSE(inventory.GetInventoryItemBySlotId(7));
    EXPECT_FALSE(inventory.IsSlotFree(7));
    EXPECT_EQ(inventory.GetInventoryItemBySlotId(8)->Id, 2);
    EXPECT_EQ(inventory.GetTemporaryItemQuantity(), 1);
}

TEST_F(InventoryTest, SlotsAreFoundForItems) {
    Start(Item(1, 11, 1) + "," + Item(2, 12, 2) + "," + Item(3, 12, 3));
    auto user = AppModel::EditUser();
    auto& inventory = user.Inventory();
    EXPECT_FALSE(inventory.GetActiveSlot(3));
    EXPECT_EQ(inventory.GetSameGroupActiveItemId(*inventory.GetInventoryItem(3)), 2);  // Item 2 helps the defence too.
    EXPECT_EQ(inventory.GetFreeStorageSlotId(), 4);
    // Slot 3 is taken, 4 is excluded, and 5 and 6 are locked, so nothing remains.
    EXPECT_FALSE(inventory.GetNextUnlockedStorageSlotExcept({4}));
    EXPECT_EQ(inventory.GetStorageItemQuantity(), 1);

    // Slot 5 costs 100 and slot 6 costs 50. Once both are unlocked there is no price at all,
    // rather than a price of zero.
    EXPECT_EQ(inventory.GetLockedSlotsPrice()->Money, 150);
    inventory.UnlockSlots(2);
    EXPECT_FALSE(inventory.GetLockedSlotsPrice());
    EXPECT_EQ(inventory.GetNextUnlockedStorageSlotExcept({4})->Id, 5);
}

TEST_F(InventoryTest, AChestHidesWhatIsInIt) {
    Start("");
    auto user = AppModel::EditUser();
    auto& inventory = user.Inventory();
    const auto before = inventory.GetGivenItemCounts();
    const int64_t id = inventory.GiveInventoryChestItem(InventoryItemTier::Tier1, InventoryItemRareness::Rare, 3);
    // The id comes from NextInventoryItemId.
    EXPECT_EQ(id, 50);
    // The item itself shows type 0. Its sealed data has two troop groups, which matches type 11,
    // as type 12 lists none.
    EXPECT_EQ(inventory.GetInventoryItem(id)->TypeId, 0);
    EXPECT_EQ(inventory.GetSealedDataById(id)->AffectedTroopsGroups.Count(), 2);
    EXPECT_EQ(inventory.GetGivenItemCounts().Today, 1);
    // Removing the item and restoring the counts together undo the gift, so the next item gets the
    // id 50 again and not 51.
    EXPECT_TRUE(inventory.TryRemoveInventoryItem(id, true));
    inventory.SetGivenItemCounts(before);
    EXPECT_EQ(inventory.GiveInventoryChestItem(InventoryItemTier::Tier1, InventoryItemRareness::Rare, 3), id);
}

TEST_F(InventoryTest, StorageKeepsTheOrderOfThePlayer) {
    Start(Item(1, 11, 3) + "," + Item(2, 12, 1));
    auto user = AppModel::EditUser();
    auto& inventory = user.Inventory();
    auto& storage = inventory.Storage();
    EXPECT_EQ(Stored(storage), (std::vector<int64_t>{1, 0}));
    // Move takes the id of an item and then that of a slot, and its effect shows without a
    // Refresh.
    storage.Move(1, 4);
    EXPECT_EQ(Stored(storage), (std::vector<int64_t>{0, 1}));

    inventory.GetInventoryItem(2)->InventoryItemInfo->SlotId = 4;  // The player has put the other item into this slot.
    // Item 1 keeps slot 4, where the player moved it, so item 2 appears in the free slot 3
    // although its SlotId says 4.
    storage.Refresh();
    EXPECT_EQ(Stored(storage), (std::vector<int64_t>{2, 1}));
    // Item 1 is now worn and leaves the storage, while item 2 stays where it was shown. The third
    // entry is the newly unlocked slot 5.
    inventory.GetInventoryItem(1)->InventoryItemInfo->SlotId = 1;
    inventory.UnlockSlots(1);
    storage.Refresh();
    EXPECT_EQ(Stored(storage), (std::vector<int64_t>{2, 0, 0}));

    storage.Move(2, 5);
    inventory.UnlockSlots(-1);  // The server has refused the purchase.
    // Slot 5 is locked again, but the item moved there must not vanish with it: item 2 turns up in
    // slot 4.
    storage.Refresh();
    EXPECT_EQ(Stored(storage), (std::vector<int64_t>{0, 2}));
}

}
}
