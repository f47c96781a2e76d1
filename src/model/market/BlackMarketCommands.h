#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class BlackMarketItem;
class GachaChestItem;
class Resources;
class SceneObject;
class UserBmiData;
class UserGeneralInfo;
class UserPrize;

/// The end time of a production boost, as the server has calculated it.
class MiningBoostActivationResult : public Object {
    VANTREL_OBJECT(MiningBoostActivationResult)
    std::optional<DateTime> Until;
};

class ChestActivationResult : public Object {
    VANTREL_OBJECT(ChestActivationResult)
    List<Ref<SceneObject>> Gems;
};

class GeneralScrollActivationResult : public Object {
    VANTREL_OBJECT(GeneralScrollActivationResult)
    Ref<UserGeneralInfo> GeneralInfo;
};

class GachaChestActivationResult : public Object {
    VANTREL_OBJECT(GachaChestActivationResult)
    List<Ref<GachaChestItem>> OpenedChests;
};

class ActivateResult : public Object {
    VANTREL_OBJECT(ActivateResult)
    Ref<vantrel::MiningBoostActivationResult> MiningBoostActivationResult;
    Ref<vantrel::ChestActivationResult> ChestActivationResult;
};

class BuyBlackMarketItemInput : public Object {
    VANTREL_OBJECT(BuyBlackMarketItemInput)
    int32_t TypeId = 0;
    bool Activate = false;
    int32_t Count = 0;
};

class BuyBlackMarketItemOutput : public Object {
    VANTREL_OBJECT(BuyBlackMarketItemOutput)
    Ref<Resources> Price;
    Ref<vantrel::ActivateResult> ActivateResult;
};

/// Buys black market items. The player keeps them or, if `activate` is true, uses them at once. The server decides
/// whether the player can pay.
class BuyBlackMarketItemCmd
    : public UserEditCmd<BuyBlackMarketItemCmd, BuyBlackMarketItemInput, BuyBlackMarketItemOutput> {
public:
    BuyBlackMarketItemCmd(int32_t typeId, bool activate, int32_t count);

    /// Suppresses the notification about the purchase. Call this if the next command uses the item.
    Ref<BuyBlackMarketItemCmd> ForUse() {
        _isForUse = true;
        return Ref(this);
    }

    /// Throws if the purchase would exceed the item's purchase limit.
    static void EnsurePurchaseLimit(const UserReadGuard& user, const BlackMarketItem& item, int32_t count);

protected:
    using Input = Ref<BuyBlackMarketItemInput>;
    using Output = Ref<BuyBlackMarketItemOutput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Output& output) override;
    void Finish(UserEditGuard& user, const Input& input, const Output& output) override;

private:
    void ValidateInventoryChest(const UserReadGuard& user, int32_t count);
    void GiveInventoryChests(UserEditGuard& user, int32_t count);

    Ref<const BlackMarketItem> _item;
    Payment _payment;
    bool _isForUse = false;
    // Only set if the item is an inventory chest. Such a chest contains sealed items and the keys that open them.
    Ref<const BlackMarketItem> _inventoryKey;
    List<int32_t> _inventorySlots;  // the slots in the player's storage where the sealed items will be
};

class ActivateBlackMarketItemInput : public Object {
    VANTREL_OBJECT(ActivateBlackMarketItemInput)
    int32_t TypeId = 0;
    bool ActivateAll = false;
    std::optional<int32_t> Count;
};

/// Results of the activation that only the server knows.
class ActivateBlackMarketItemOutput : public Object {
    VANTREL_OBJECT(ActivateBlackMarketItemOutput)
    std::optional<int32_t> Count;  // how many items were used
    Ref<vantrel::MiningBoostActivationResult> MiningBoostActivationResult;
    Ref<vantrel::ChestActivationResult> ChestActivationResult;
    Ref<UserPrize> StaticBonusPackActivationResult;
    Ref<vantrel::GeneralScrollActivationResult> GeneralScrollActivationResult;
    Ref<vantrel::GachaChestActivationResult> GachaChestActivationResult;
    Ref<UserPrize> SubscriptionBonusActivationResult;
};

/// Uses black market items that the player has.
class ActivateBlackMarketItemCmd
    : public UserEditCmd<ActivateBlackMarketItemCmd, ActivateBlackMarketItemInput, ActivateBlackMarketItemOutput> {
public:
    /// An empty `count` uses all items of the type. This is allowed only for gem chests.
    ActivateBlackMarketItemCmd(int32_t typeId, std::optional<int32_t> count);

protected:
    using Input = Ref<ActivateBlackMarketItemInput>;
    using Output = Ref<ActivateBlackMarketItemOutput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Output& output) override;
    void Finish(UserEditGuard& user, const Input& input, const Output& output) override;

private:
    Ref<const BlackMarketItem> _item;
    int32_t _countToUse = 0;
    RewardRoom _freeStorageBefore;  // before the items were used
    List<Ref<UserBmiData>> _removedItems;
};

class RemoveAllExpiredItemsOutput : public Object {
    VANTREL_OBJECT(RemoveAllExpiredItemsOutput)
    List<Ref<UserBmiData>> RemovedItems;
};

class RemoveAllExpiredItemsCmd : public UserEditCmd<RemoveAllExpiredItemsCmd, Void, RemoveAllExpiredItemsOutput> {
public:
    RemoveAllExpiredItemsCmd() : UserEditCmd("BlackMarket.RemoveAllExpiredItems") {}

protected:
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<RemoveAllExpiredItemsOutput>& output) override;

private:
    List<Ref<UserBmiData>> _removed;
};

}
