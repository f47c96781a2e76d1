#include "model/market/GachaChestCommands.h"

#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBmiData.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(OpenGachaChestInput, Object,
    FIELD(BmiData, "b"),
    FIELD(OpenAll, "a"))

VANTREL_TYPE(OpenExpiredGachaChestsOutput, Object,
    FIELD(ExpiredGcItems, "c"),
    FIELD(RemovedBmItems, "i"))

VANTREL_TYPE(RemoveExpiredGachaChestInput, Object,
    FIELD(ChestId, "i"),
    FIELD(RemoveAll, "a"))

/// Creates a command that opens one chest of this type. `expiryDate` selects the chest if the player has several.
OpenGachaChestCmd::OpenGachaChestCmd(int32_t typeId, std::optional<DateTime> expiryDate)
    : UserEditCmd("GachaChest.Open", MakeInput<OpenGachaChestInput>([&](auto& input) {
                      input.BmiData = New<UserBmiData>(typeId, expiryDate);
                      input.OpenAll = false;
                  })) {}

/// Creates a command that opens all chests of the player.
OpenGachaChestCmd::OpenGachaChestCmd()
    : UserEditCmd("GachaChest.Open", MakeInput<OpenGachaChestInput>([](auto& input) { input.OpenAll = true; })) {}

/// Returns true if the player has a chest that expires at this date and hasn't expired yet. `box` contains the player's
/// chests of one type. Also returns true if no date is given, because the player can then open any of these chests.
static bool HasChest(const BmiBox& box, std::optional<DateTime> expiryDate, const UserReadGuard& user) {
    if (!expiryDate) return true;
    const auto dates = box.GetActiveExpiryDates(user.Normalization().Time());
    return dates && dates.Contains(*expiryDate);
}

/// Checks that the player has this chest. If no chest is given, the player opens all chests at once, which requires a
/// minimum number of chests. Chests contain a random reward and expire after some time.
void OpenGachaChestCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& chest = input->BmiData;
    if (!chest) {
        const int32_t count = user.BlackMarket().GetItemsCount(ClanPurchaseWrapper::IsChest);
        if (count == 0 || count < Features()->ClanPurchase->MinCountForBatchOpen)
            throw ClientLogicException("items count is less than min allowed for batch open");
        return;
    }
    const auto box = user.BlackMarket().GetBmiBox(chest->TypeId);
    if (!user.BlackMarket().HasItems(chest->TypeId) || !HasChest(*box, chest->ExpiryDate, user))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item not exists");
}

/// Returns how many chests of this type the player has. Returns 0 if items of this type aren't chests.
static int32_t CountChests(const BlackMarketWrapper& market, int32_t typeId) {
    const auto item = StaticBlackMarketData::Find(typeId);
    return item && item->IsGachaChest() ? market.GetItemsCount(typeId) : 0;
}

/// The player opens the given chest, or all chests if none is given. Removes these chests from the player's items
/// before the server has answered. Edit() gives the rewards, because only the server knows them.
void OpenGachaChestCmd::PreEdit(UserEditGuard& user, const Input& input) {
    auto& market = user.BlackMarket();
    const auto& chest = input->BmiData;
    if (chest && !chest->ExpiryDate) {
        // If the player hasn't selected a certain chest of this type, open the one that expires first.
        AddUndo(market.UseItem(chest->TypeId));
        return;
    }
    if (chest) {
        market.RemoveActiveItem(*chest);
        AddUndo([chest](UserEditGuard& user) { user.BlackMarket().UndoRemoveItem({chest}); });
        return;
    }
    for (const int32_t typeId : market.BoughtItems().Keys())
        if (const int32_t count = CountChests(market, typeId); count > 0) AddUndo(market.UseItem(typeId, count));
}

void OpenGachaChestCmd::Edit(UserEditGuard& user, const Input&, const Ref<ActivateBlackMarketItemOutput>& output) {
    const auto& result = output->GachaChestActivationResult;
    if (result && result->OpenedChests)
        for (const auto& chest : result->OpenedChests) user.Shop().GivePrize(*chest->Reward);
    user.ClanPurchase().OnChanged.Enqueue();
}

void OpenExpiredGachaChestsCmd::PreEdit(UserEditGuard& user) {
    _removed = user.BlackMarket().RemoveAllExpiredItems(ClanPurchaseWrapper::IsChest);
    AddUndo([removed = _removed](UserEditGuard& user) { user.BlackMarket().UndoRemoveItem(removed); });
}

void OpenExpiredGachaChestsCmd::Edit(UserEditGuard& user, const Ref<OpenExpiredGachaChestsOutput>& output) {
    user.BlackMarket().ReconcileExpiredItems(_removed, output->RemovedBmItems);
    if (output->ExpiredGcItems) user.ClanPurchase().SetExpiredGachaChestItems(output->ExpiredGcItems);
}

/// Creates a command that removes an expired chest from the list, or all expired chests if `chestId` is empty.
RemoveExpiredGachaChestCmd::RemoveExpiredGachaChestCmd(std::optional<int32_t> chestId)
    : UserEditCmd("GachaChest.Remove", MakeInput<RemoveExpiredGachaChestInput>([&](auto& input) {
                      input.ChestId = chestId;
                      input.RemoveAll = !chestId;
                  })) {}

/// Checks if the chest with this id is in the list of expired chests, which shows what the player has missed. Without
/// an id, the player removes all chests from the list, which is always possible.
void RemoveExpiredGachaChestCmd::Validate(const UserReadGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) {
    if (!input->ChestId) return;
    const auto chests = user.ClanPurchase().GetExpiredGachaChests();
    if (!chests || !chests.Any([&](const auto& chest) { return chest->Id == *input->ChestId; }))
        throw ClientLogicException(ErrorCode::ClanPurchase_SuchGachaChestNotFound, "Such chest not found");
}

/// Removes a chest from the list of expired chests, before the server has answered. If no id is given, removes all
/// chests from the list.
void RemoveExpiredGachaChestCmd::PreEdit(UserEditGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) {
    const auto oldChests = user.ClanPurchase().GetExpiredGachaChests();
    if (!oldChests) return;
    const auto remainingChests = oldChests.Where([&](const auto& chest) {
        const bool isRemoved = !input->ChestId || chest->Id == *input->ChestId;
        return !isRemoved;
    });
    user.ClanPurchase().SetExpiredGachaChestItems(remainingChests);
    AddUndo([oldChests](UserEditGuard& user) { user.ClanPurchase().SetExpiredGachaChestItems(oldChests); });
}

}
