#include "model/market/BlackMarketCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GemWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(MiningBoostActivationResult, Object,
    FIELD(Until, "u"))

VANTREL_TYPE(ChestActivationResult, Object,
    FIELD(Gems, "g"))

VANTREL_TYPE(GeneralScrollActivationResult, Object,
    FIELD(GeneralInfo, "g"))

VANTREL_TYPE(GachaChestActivationResult, Object,
    FIELD(OpenedChests, "r"))

VANTREL_TYPE(ActivateResult, Object,
    FIELD(MiningBoostActivationResult, "b"),
    FIELD(ChestActivationResult, "c"))

VANTREL_TYPE(BuyBlackMarketItemInput, Object,
    FIELD(TypeId, "i"),
    FIELD(Activate, "b"),
    FIELD(Count, "c"))

VANTREL_TYPE(BuyBlackMarketItemOutput, Object,
    FIELD(Price, "p"),
    FIELD(ActivateResult, "r"))

VANTREL_TYPE(ActivateBlackMarketItemInput, Object,
    FIELD(TypeId, "i"),
    FIELD(ActivateAll, "l"),
    FIELD(Count, "c"))

VANTREL_TYPE(ActivateBlackMarketItemOutput, Object,
    FIELD(Count, "a"),
    FIELD(MiningBoostActivationResult, "b"),
    FIELD(ChestActivationResult, "c"),
    FIELD(StaticBonusPackActivationResult, "f"),
    FIELD(GeneralScrollActivationResult, "g"),
    FIELD(GachaChestActivationResult, "h"),
    FIELD(SubscriptionBonusActivationResult, "s"))

VANTREL_TYPE(RemoveAllExpiredItemsOutput, Object,
    FIELD(RemovedItems, "z"))

/// Returns the configuration of an item. Throws an error with this message if the item is unknown.
static Ref<const BlackMarketItem> FindItem(int32_t typeId, const char* message) {
    auto item = StaticBlackMarketData::Find(typeId);
    if (!item) throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, message);
    return item;
}

static void SetBoostEnd(UserEditGuard& user, const BlackMarketItem& item, DateTime end) {
    user.ConstructionData()->GetMiningBoost(BlackMarketWrapper::GetBoostType(item))->Until = end;
    user.Effect().MarkAsDirtyAdditionalEffects();
}

static void AddGems(UserEditGuard& user, const Ref<ChestActivationResult>& result) {
    if (result && result->Gems) user.Gem().Add(result->Gems);
}

/// Creates a command that buys `count` items of this type. If `activate` is true, the player also uses them at once.
BuyBlackMarketItemCmd::BuyBlackMarketItemCmd(int32_t typeId, bool activate, int32_t count)
    : UserEditCmd("BlackMarket.BuyItem", MakeInput<BuyBlackMarketItemInput>([&](auto& input) {
                      input.TypeId = typeId;
                      input.Activate = activate;
                      input.Count = count;
                  })),
      _payment(FirebaseItemCategory::BlackMarketItem, typeId) {
    EventCategory = EventCategory::Shop;
}

void BuyBlackMarketItemCmd::EnsurePurchaseLimit(const UserReadGuard& user, const BlackMarketItem& item, int32_t count) {
    if (item.PurchaseLimit >= 1 && item.PurchaseLimit < count + user.BlackMarket().GetPurchasedItemsCount(item.Id))
        throw ClientLogicException(ErrorCode::BlackMarket_PurchaseLimitIsReached, "Purchase limit is reached");
}

/// Calculates the price, and throws if the player can't buy these items. If `Activate` is true, the player uses the
/// items at once, so this must be possible too. Doesn't check if the player has enough resources, because the server
/// does this.
void BuyBlackMarketItemCmd::Validate(const UserReadGuard& user, const Input& input) {
    _item = FindItem(input->TypeId, "Invalid item type");
    const auto price = user.Shop().GetBlackMarketItemPrice(_item);
    if (!price) throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item is not for sale");
    _payment.SetPrice(price->Scale(input->Count));
    if (_item->IsInventoryChestItem()) ValidateInventoryChest(user, input->Count);
    if (input->Activate) {
        // Only one item can be bought and used in one step. Items with construction blocks (`ConstructionPoints`) are
        // the exception.
        if (!_item->ConstructionPointsData && input->Count != 1)
            throw ClientLogicException("Cannot activate more than 1 item of non-construction data");
        user.BlackMarket().ValidateItem(*_item, input->Count);
    }
    EnsurePurchaseLimit(user, *_item, input->Count);
}

/// Checks if the player can buy this number of inventory chests. Such a chest contains sealed items for the hero, and
/// the keys that open them. Each sealed item needs a free slot in the player's storage, so this function chooses the
/// slots (`_inventorySlots`), and throws if there are too few. It also finds the key that belongs to the chest
/// (`_inventoryKey`). PreEdit() then gives the player the keys and the items.
void BuyBlackMarketItemCmd::ValidateInventoryChest(const UserReadGuard& user, int32_t count) {
    if (!StaticData::Current()->InventoryData)
        throw ClientLogicException("Functionality is disabled for current application!");
    const auto& key = *_item->InventoryKeyData;
    const auto& keys = StaticData::Current()->BlackMarketData->InventoryKeyByTierAndRareness();
    const int32_t tier = key.RequiredTechnology;
    if (const auto keysOfTier = keys.GetValueOrDefault(tier))
        _inventoryKey = keysOfTier.GetValueOrDefault(static_cast<int32_t>(key.Rareness));
    if (!_inventoryKey)
        throw ClientLogicException("Inventory key with appropriate tier and rareness is not found!");
    _inventorySlots = List<int32_t>::New();
    for (int32_t i = 0; i < count * _item->InventoryItemData->Count; ++i) {
        const auto slot = user.Inventory().GetNextUnlockedStorageSlotExcept(_inventorySlots);
        if (!slot)
            throw ClientLogicException(ErrorCode::Inventory_CouldNotFindSlot,
                                       "No available storage slots for inventory item");
        _inventorySlots.Add(slot->Id);
    }
}

/// Takes the price and gives the items before the server has answered. If the server refuses the purchase, the undo
/// steps restore the old state.
void BuyBlackMarketItemCmd::PreEdit(UserEditGuard& user, const Input& input) {
    // Some items speed up the training of troops. This undo step restores the old training times.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    const auto updateOffers = [](UserEditGuard& user) {
        // The purchase can change which buildings and technologies the player can buy, so check them again. A purchase
        // doesn't change which objects have their highest level or are never for sale.
        user.Buying().Update(BuyingCheck::Requirements);
    };
    AddUndo(updateOffers);  // undo steps run backwards, so this one runs last
    AddUndo(_payment.Pay(user));
    // Count the purchases, because the player can buy only a limited number of some items.
    user.BlackMarket().IncrementResourcePacksIfNeed(*_item);
    user.BlackMarket().CountItemPurchases(_item->Id, input->Count);
    AddUndo([item = _item, count = input->Count](UserEditGuard& user) {
        user.BlackMarket().DecrementResourcePacksIfNeed(*item);
        user.BlackMarket().CountItemPurchases(item->Id, -count);
    });
    // An item with `IsComplex` is a chest that is opened at once. The player gets the keys and the sealed items in it,
    // but not the chest itself. `_inventoryKey` is null if the configuration doesn't say what the chest contains.
    if (_item->IsComplex) {
        if (_inventoryKey) GiveInventoryChests(user, input->Count);
    } else if (input->Activate) {
        if (const auto undo = user.BlackMarket().ActivateItem(*_item, input->Count)) AddUndo(undo);
    } else {
        for (int32_t i = 0; i < input->Count; ++i) AddUndo(user.BlackMarket().ApplyItem(_item));
    }
    updateOffers(user);
}

/// Gives the player the keys and the sealed items that the bought chests contain. ValidateInventoryChest() has chosen a
/// slot for each item.
void BuyBlackMarketItemCmd::GiveInventoryChests(UserEditGuard& user, int32_t count) {
    for (int32_t i = 0; i < count * _item->InventoryKeyData->Count; ++i)
        AddUndo(user.BlackMarket().ApplyItem(_inventoryKey));
    const auto& data = *_item->InventoryItemData;
    // The inventory also counts the items that the player has received, and stores the id for the next item. Removing
    // the items doesn't change these numbers, so restore them in a separate step.
    AddUndo([counts = user.Inventory().GetGivenItemCounts()](UserEditGuard& user) {
        user.Inventory().SetGivenItemCounts(counts);
    });
    // Sealed items have additional data, which is stored separately.
    for (const int32_t slotId : _inventorySlots) {
        const int64_t id = user.Inventory().GiveInventoryChestItem(
            static_cast<InventoryItemTier>(data.RequiredTechnology), data.Rareness, slotId);
        AddUndo([id](UserEditGuard& user) { user.Inventory().TryRemoveInventoryItem(id, /*removeSealedInfo=*/true); });
    }
}

/// Stores what only the server knows: when a boost ends and which gems were in a chest. Also corrects the payment if
/// the server has charged another price.
void BuyBlackMarketItemCmd::Edit(UserEditGuard& user, const Input& input, const Output& output) {
    const auto& result = output->ActivateResult;
    if (input->Activate && _item->ResourcesBoostData) {
        // If the answer contains no end time, keep the end time that the client has calculated.
        const auto& boost = result ? result->MiningBoostActivationResult : nullptr;
        if (boost && boost->Until) SetBoostEnd(user, *_item, *boost->Until);
    }
    if (input->Activate && _item->ChestData && result) AddGems(user, result->ChestActivationResult);
    _payment.Settle(user, output->Price);
}

void BuyBlackMarketItemCmd::Finish(UserEditGuard& user, const Input& input, const Output&) {
    _payment.Report();
    if (input->Activate)
        user.Notifications().Enqueue(New<BlackMarketItemActivatedNotification>(_item));
    else if (!_isForUse)
        user.Notifications().Enqueue(New<BlackMarketItemBoughtNotification>(_item));
}

ActivateBlackMarketItemCmd::ActivateBlackMarketItemCmd(int32_t typeId, std::optional<int32_t> count)
    : UserEditCmd("BlackMarket.ActivateItem", MakeInput<ActivateBlackMarketItemInput>([&](auto& input) {
                      input.TypeId = typeId;
                      input.ActivateAll = !count;
                      input.Count = count.value_or(1);
                  })) {
    EventCategory = EventCategory::Shop;
}

/// Checks if the player can use these items, which were bought or won before. The player can use all items of a type in
/// one step only if they are chests with gems.
void ActivateBlackMarketItemCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!user.BlackMarket().HasItems(input->TypeId))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindBoughtItem, "Threre is no item with such id");
    _item = FindItem(input->TypeId, "Cannot find item type");
    if (input->ActivateAll && !_item->ChestData) throw NotSupportedException("ActivateAll supported only for gems");
    const int32_t ownedCount = user.BlackMarket().GetItemsCount(input->TypeId);
    _countToUse = input->ActivateAll ? ownedCount : *input->Count;
    if (_countToUse <= 0 || ownedCount < _countToUse)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotActivateBoughtItem, "Item not found");
    user.BlackMarket().ValidateItem(*_item, _countToUse);
}

void ActivateBlackMarketItemCmd::PreEdit(UserEditGuard& user, const Input&) {
    // Some items speed up the training of troops. This undo step restores the old training times.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    // The player receives only what fits into the storage. The notification needs the free space to show this amount.
    _freeStorageBefore = RewardRoom(user);
    if (const auto undo = user.BlackMarket().ActivateItem(*_item, _countToUse)) AddUndo(undo);
    _removedItems = user.BlackMarket().RemoveActiveItem(_item->Id, _countToUse);
    AddUndo([used = _removedItems](UserEditGuard& user) { user.BlackMarket().UndoRemoveItem(used); });
}

/// Gives the player what only the server knows: the end of a boost, the content of a chest, a general or a prize.
static void GiveServerResult(UserEditGuard& user, const BlackMarketItem& item,
                             const ActivateBlackMarketItemOutput& result) {
    const auto& boost = result.MiningBoostActivationResult;
    if (item.ResourcesBoostData && boost && boost->Until) SetBoostEnd(user, item, *boost->Until);
    if (item.ChestData) AddGems(user, result.ChestActivationResult);
    const auto& scroll = result.GeneralScrollActivationResult;
    if (item.GeneralScrollData && scroll && scroll->GeneralInfo) user.Generals().Add(scroll->GeneralInfo);
    const auto& prize = result.SubscriptionBonusActivationResult;
    if (item.SubscriptionBonusData && prize) user.Shop().GivePrize(*prize);
}

/// PreEdit() has removed `_countToUse` items, but the server decides how many it really uses. For example, it uses
/// fewer if the player would exceed a limit. Corrects the number of items that the player still has. Then gives the
/// player what the server has returned, and counts the used items for quests.
void ActivateBlackMarketItemCmd::Edit(UserEditGuard& user, const Input&, const Output& output) {
    const int32_t usedCount = output->Count.value_or(_countToUse);
    if (usedCount < _countToUse) user.BlackMarket().UndoRemoveItem(_removedItems.Skip(usedCount));
    if (usedCount > _countToUse)
        user.BlackMarket().RemoveActiveItem(
            _item->Id, std::min(usedCount - _countToUse, user.BlackMarket().GetItemsCount(_item->Id)));

    GiveServerResult(user, *_item, *output);
    const auto questSource = New<ComplexSource>();
    questSource->ItemId = _item->Id;
    questSource->Count = output->Count.value_or(1);  // if the server returns no count, quests count only one item
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::UseBlackMarketItem, questSource);
    user.BlackMarket().ItemsChanged.Enqueue();
}

/// Shows the player what the used items have brought. `Bmi` means black market item. For a subscription bonus, only the
/// server knows the prize, so the notification shows what the server has returned. For a bonus pack, the notification
/// needs `_freeStorageBefore`: resources that didn't fit into the storage are lost, so they aren't shown.
void ActivateBlackMarketItemCmd::Finish(UserEditGuard& user, const Input&, const Output& output) {
    auto& notifications = user.Notifications();
    const auto& prize = output->SubscriptionBonusActivationResult;
    const auto notification = prize ? notifications.GetBmiActivationNotification(*_item, prize)
                                    : notifications.GetBmiActivationNotification(_item, _freeStorageBefore,
                                                                                 output->Count.value_or(_countToUse));
    if (notification) notifications.Enqueue(notification);
}

void RemoveAllExpiredItemsCmd::PreEdit(UserEditGuard& user) {
    _removed = user.BlackMarket().RemoveAllExpiredItems();
    AddUndo([removed = _removed](UserEditGuard& user) { user.BlackMarket().UndoRemoveItem(removed); });
}

void RemoveAllExpiredItemsCmd::Edit(UserEditGuard& user, const Ref<RemoveAllExpiredItemsOutput>& output) {
    user.BlackMarket().ReconcileExpiredItems(_removed, output->RemovedItems);
}

}
