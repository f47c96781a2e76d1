#pragma once

#include "model/messages/RewardNotification.h"

namespace vantrel {

class BlackMarketItem;
class UserPrize;
enum class BlackMarketItemId : int32_t;

/// The player has used an item. There is a subclass for each kind of item that the game announces in its own way.
class ItemActivatedNotification : public BaseNotification {
public:
    explicit ItemActivatedNotification(const Ref<const BlackMarketItem>& item, int32_t count = 1)
        : Item(item), Count(count) {}

    const Ref<const BlackMarketItem> Item;
    const int32_t Count;  // how many items were used together
};

/// The player has used an item. This class is for all items that don't have a notification class of their own.
class BlackMarketItemActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class ResourceItemActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class GemChestActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class VipActivatorActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class StaticBonusActivatedNotification : public RewardNotification {
public:
    explicit StaticBonusActivatedNotification(const Ref<const BlackMarketItem>& item,
                                              const RewardRoom& room = {})
        : RewardNotification(room), Item(item) {}

    const Ref<const BlackMarketItem> Item;

    bool IsAllianceMissionPack() const;
};

class ResetDailyItemActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class EffectItemActivatedNotification : public ItemActivatedNotification {
public:
    using ItemActivatedNotification::ItemActivatedNotification;
};

class EffectExpiredNotification : public BaseNotification {
public:
    explicit EffectExpiredNotification(const Ref<const vantrel::BlackMarketItem>& item) : BlackMarketItem(item) {}

    const Ref<const vantrel::BlackMarketItem> BlackMarketItem;
};

/// The player has bought something on the black market. `item` is null if this isn't an item, but for example space for
/// more contacts.
class BlackMarketItemBoughtNotification : public BaseNotification {
public:
    explicit BlackMarketItemBoughtNotification(const Ref<const vantrel::BlackMarketItem>& item = nullptr)
        : BlackMarketItem(item) {}

    const Ref<const vantrel::BlackMarketItem> BlackMarketItem;
};

class BlackMarketTroopsBoughtNotification : public BaseNotification {
public:
    BlackMarketTroopsBoughtNotification(int32_t typeId, int32_t count) : TypeId(typeId), Count(count) {}

    const int32_t TypeId;
    const int32_t Count;
};

class BlackMarketDrawingBoughtNotification : public BaseNotification {
public:
    BlackMarketDrawingBoughtNotification(int32_t typeId, int32_t number) : TypeId(typeId), Number(number) {}

    const int32_t TypeId;
    const int32_t Number;  // index of the drawing's part, starting at 0
};

class BlackMarketBuildingBoughtNotification : public BaseNotification {
public:
    explicit BlackMarketBuildingBoughtNotification(int32_t typeId) : BuildingSotId(typeId) {}

    const int32_t BuildingSotId;
};

class BlackMarketSkinBoughtNotification : public BaseNotification {};

/// The player has received a bonus pack and can open it.
class StaticBonusItemReceivedNotification : public BaseNotification {
public:
    explicit StaticBonusItemReceivedNotification(BlackMarketItemId itemId) : ItemId(itemId) {}

    const BlackMarketItemId ItemId;
};

class SubscriptionGiftReceivedNotification : public BaseNotification {
public:
    explicit SubscriptionGiftReceivedNotification(const Ref<UserPrize>& prize) : Prize(prize) {}

    const Ref<UserPrize> Prize;
};

}
