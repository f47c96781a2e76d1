#include "model/heroes/GemCommands.h"

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GemNotifications.h"
#include "model/heroes/GemWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "services/game/EventCategory.h"

namespace vantrel {

VANTREL_TYPE(ActivateGemInput, Object,
    FIELD(GemId, "g"),
    FIELD(SlotId, "s"))

VANTREL_TYPE(RemoveGemInput, Object,
    FIELD(GemId, "g"),
    FIELD(ItemId, "i"))

VANTREL_TYPE(BreakGemInput, Object, FIELD(GemId, "i"))
VANTREL_TYPE(BuyGemSlotInput, Object, FIELD(SlotId, "i"))
VANTREL_TYPE(UpgradeGemInput, Object, FIELD(GemIds, "g"))

VANTREL_TYPE(UpgradeGemOutput, Object,
    FIELD(Gems, "g"),
    FIELD(Price, "p"))

/// Returns the player's gem laboratory, or null if it isn't built yet.
static Ref<SceneObject> FindLab(const UserReadGuard& user) {
    return user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, /*minLevel=*/1);
}

/// The gem laboratory limits the level of the gems that the player can put into slots or create by merging. Returns
/// the highest allowed level, or an empty value if there is no limit.
static std::optional<int32_t> GetMaxGemLevel(const SceneObject& lab) {
    const auto level = lab.GetBuildingLevelInfo();
    return level ? level->GemCraftLevelLimit : std::nullopt;
}

/// Returns true if `gemLevel` isn't above the laboratory's limit.
static bool CanHandle(const SceneObject& lab, int32_t gemLevel) {
    const auto maxGemLevel = GetMaxGemLevel(lab);
    return !maxGemLevel || *maxGemLevel >= gemLevel;
}

/// Takes a gem out of its slot. If `isKept` is true, the gem moves to the storage. Otherwise, the gem is destroyed.
/// Returns a function that undoes the change, which is needed if the server refuses the command.
static Action<UserEditGuard&> RemoveFromSlot(UserEditGuard& user, int64_t gemId, bool isKept) {
    const auto gem = user.Gem().GetActive(gemId);
    const auto oldGemInfo = gem->GemInfo;
    gem->GemInfo = New<GemObjInfo>();  // contains no slot id
    user.Gem().Deactivate(gem);        // moves the gem to the storage
    if (!isKept) user.Gem().Remove(gem);
    return [=](UserEditGuard& user) {
        if (!isKept) user.Gem().Add({gem});
        gem->GemInfo = oldGemInfo;
        user.Gem().Activate(gem);
    };
}

ActivateGemCmd::ActivateGemCmd(int64_t gemId, int32_t slotId)
    : UserEditCmd("ActivateGem", MakeInput<ActivateGemInput>([&](auto& input) {
                      input.GemId = gemId;
                      input.SlotId = slotId;
                  })) {
    EventCategory = vantrel::EventCategory::Gems;
}

/// Checks if a gem can be put into this slot, where the gem makes the player's troops stronger. Two gems of one type
/// can't be in slots at the same time. Gems of high levels require a better gem laboratory.
void ActivateGemCmd::Validate(const UserReadGuard& user, const Ref<ActivateGemInput>& input) {
    const auto gem = user.Gem().Get(input->GemId);
    if (!gem) throw ClientLogicException(ErrorCode::Gem_GemNotFound, "Gem is not found");
    const auto gemsInSlots = user.Gem().ActiveGems();
    const int32_t slotCount = std::min(GemWrapper::MaxSlotsCount, user.Gem().GetUnlockedSlotsCount());
    if (gemsInSlots.Count() >= slotCount)
        throw ClientLogicException(ErrorCode::Gem_NoFreeGemSlots, "There is no free slot for active gems");
    if (gemsInSlots.Any(
            [&](const auto& each) { return each->GemInfo->SlotId == input->SlotId || each->TypeId == gem->TypeId; }))
        throw ClientLogicException(ErrorCode::Gem_CannotSetGemIntoSlot, "Can not set gem to given slot");
    const auto lab = FindLab(user);
    if (!lab) throw ClientLogicException(ErrorCode::Gem_GemLabIsNotAppropriateLevel, "Gem lab not found. Built it.");
    if (!CanHandle(*lab, gem->Level()))
        throw ClientLogicException(ErrorCode::Gem_GemLabIsNotAppropriateLevel,
                                   "Gem lab is not appropriate level for crafting such gem");
}

/// Puts the gem into the slot at once, so that the player doesn't have to wait for the server's answer. If the server
/// refuses, the gem returns to the storage.
void ActivateGemCmd::PreEdit(UserEditGuard& user, const Ref<ActivateGemInput>& input) {
    const auto gem = user.Gem().Get(input->GemId);
    const auto oldGemInfo = gem->GemInfo;
    gem->GemInfo = New<GemObjInfo>();
    gem->GemInfo->SlotId = input->SlotId;
    user.Gem().Activate(gem);
    AddUndo([=](UserEditGuard& user) {
        gem->GemInfo = oldGemInfo;
        user.Gem().Deactivate(gem);
    });
}

void ActivateGemCmd::Finish(UserEditGuard& user, const Ref<ActivateGemInput>&) {
    user.Notifications().Enqueue(New<GemActivatedNotification>());
}

RemoveGemCmd::RemoveGemCmd(int64_t gemId, int32_t itemId)
    : UserEditCmd("RemoveGem", MakeInput<RemoveGemInput>([&](auto& input) {
                      input.GemId = gemId;
                      input.ItemId = itemId;
                  })) {
    EventCategory = vantrel::EventCategory::Gems;
}

/// Checks if the player can use this item to take the gem out of its slot undamaged. Each type of item works only for
/// some levels of gems.
void RemoveGemCmd::Validate(const UserReadGuard& user, const Ref<RemoveGemInput>& input) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->ItemId);
    if (!item || !item->GemRemovalData)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item type is not correct");
    if (!user.BlackMarket().HasItems(input->ItemId))
        throw ClientLogicException(ErrorCode::Gem_ItemIsNotFound, "Item is not found");
    const auto gem = user.Gem().GetActive(input->GemId);
    if (!gem) throw ClientLogicException(ErrorCode::Gem_GemNotFound, "Gem is not found");
    if (gem->Level() < item->GemRemovalData->GemLevelFrom || gem->Level() > item->GemRemovalData->GemLevelTo)
        throw ClientLogicException(ErrorCode::Gem_InappropriateItemForSuchGem,
                                   "Can not remove such gem using such item");
}

void RemoveGemCmd::PreEdit(UserEditGuard& user, const Ref<RemoveGemInput>& input) {
    AddUndo(RemoveFromSlot(user, input->GemId, /*isKept=*/true));
    AddUndo(user.BlackMarket().UseItem(input->ItemId));
}

BreakGemCmd::BreakGemCmd(int64_t gemId)
    : UserEditCmd("BreakGem", MakeInput<BreakGemInput>([&](auto& input) { input.GemId = gemId; })) {
    EventCategory = vantrel::EventCategory::Gems;
}

void BreakGemCmd::Validate(const UserReadGuard& user, const Ref<BreakGemInput>& input) {
    if (!user.Gem().GetActive(input->GemId))
        throw ClientLogicException(ErrorCode::Gem_NoSuchActiveGem, "There is no such active gem");
}

/// Takes a gem out of its slot and destroys it. Gems of low levels can be an exception: if the server's settings allow
/// it, they return to the storage. To save other gems, the player needs an item and `RemoveGemCmd`.
void BreakGemCmd::PreEdit(UserEditGuard& user, const Ref<BreakGemInput>& input) {
    const auto& settings = *Features()->Unit;
    const bool isKept = settings.LowLevelGemsExtractEnabled &&
                        user.Gem().GetActive(input->GemId)->Level() <= settings.LowGemsExtractLevel;
    AddUndo(RemoveFromSlot(user, input->GemId, isKept));
}

BuyGemSlotCmd::BuyGemSlotCmd(int32_t slotId)
    : UserEditCmd("BuyGemSlot", MakeInput<BuyGemSlotInput>([&](auto& input) { input.SlotId = slotId; })) {
    EventCategory = vantrel::EventCategory::Gems;
}

static constexpr auto SlotItem = static_cast<int32_t>(BlackMarketItemId::SlotActivator);

/// Checks if the player can unlock this gem slot, which uses up an item. The number of slots is limited.
void BuyGemSlotCmd::Validate(const UserReadGuard& user, const Ref<BuyGemSlotInput>& input) {
    if (user.Gem().GetUnlockedSlotsCount() >= GemWrapper::MaxSlotsCount)
        throw ClientLogicException(ErrorCode::Gem_AllSlotsAreAlreadyActive, "All slots are already active");
    if (const auto slots = user.Gem().ActivatedSlots(); slots && slots.Contains(input->SlotId))
        throw ClientLogicException("This slot already activated");
    if (!user.BlackMarket().HasItems(SlotItem))
        throw ClientLogicException(ErrorCode::Gem_UserDoesNotHaveItemForGemSlotActivation,
                                   "User has no item for gem slot activation");
}

void BuyGemSlotCmd::PreEdit(UserEditGuard& user, const Ref<BuyGemSlotInput>& input) {
    AddUndo(user.BlackMarket().UseItem(SlotItem));
    user.Gem().AddSlot(input->SlotId);
    AddUndo([slotId = input->SlotId](UserEditGuard& user) { user.Gem().RemoveSlot(slotId); });
}

/// Applies the server's answer to a merge. Replaces the gems in the storage by the gems in the answer, and subtracts
/// the price of the merge from the player's resources.
static void ApplyMergeResult(UserEditGuard& user, const UpgradeGemOutput& output) {
    user.Gem().UpdateGems(user, output.Gems);
    if (output.Price) user.Resources().Subtract(*output.Price);
}

UpgradeGemCmd::UpgradeGemCmd(const List<int64_t>& gemIds)
    : UserEditCmd("UpgradeGem", MakeInput<UpgradeGemInput>([&](auto& input) { input.GemIds = gemIds; })) {
    EventCategory = vantrel::EventCategory::Gems;
}

/// Checks if two gems can be merged into one of the next level. The gems must have the same type and level, and the
/// gem laboratory must allow gems of the next level.
void UpgradeGemCmd::Validate(const UserReadGuard& user, const Ref<UpgradeGemInput>& input) {
    const auto& ids = input->GemIds;
    if (!ids || ids.Count() != GemWrapper::GemsCountToUpgrade || ids[0] == ids[1])
        throw ClientLogicException(ErrorCode::Gem_IncorrectGemsCountForUpgrade, "Gems count to upgrade is incorrect");
    if (user.Gem().Gems().IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Gem_UserDoesntHaveGems, "User doesn't have gems");
    const auto first = user.Gem().Get(ids[0]);
    if (!first) throw ClientLogicException(ErrorCode::Gem_GemNotFound, "Can't find gem");
    if (!GemWrapper::HasNextLevel(*first))
        throw ClientLogicException(ErrorCode::Gem_GemIsAlreadyOfMaxLevel, "Gem is already of max level");
    const auto second = user.Gem().Get(ids[1]);
    if (!second) throw ClientLogicException(ErrorCode::Gem_GemNotFound, "Can't find gem");
    if (second->TypeId != first->TypeId || second->Level() != first->Level())
        throw ClientLogicException(ErrorCode::Gem_InconsistentGemsTypeOrLevel,
                                   "Gems to upgrade are of different types or levels");
    const auto lab = FindLab(user);
    if (!lab || !CanHandle(*lab, first->Level() + 1))
        throw ClientLogicException(ErrorCode::Gem_GemLabIsNotAppropriateLevel,
                                   "Gem lab is not appropriate level for crafting such gem");
}

/// Merges the two gems at once, so that the player doesn't have to wait for the server's answer. If the server refuses,
/// the player gets the two old gems back.
void UpgradeGemCmd::PreEdit(UserEditGuard& user, const Ref<UpgradeGemInput>& input) {
    const auto oldGems = input->GemIds.Select([&](int64_t id) { return user.Gem().Get(id); });
    const auto mergedGem = user.Gem().Merge(oldGems[0], oldGems[1]);
    AddUndo([=](UserEditGuard& user) {
        user.Gem().Remove(mergedGem);
        user.Gem().Add(oldGems);
    });
}

void UpgradeGemCmd::Edit(UserEditGuard& user, const Ref<UpgradeGemInput>&, const Ref<UpgradeGemOutput>& output) {
    ApplyMergeResult(user, *output);
}

void UpgradeGemCmd::Finish(UserEditGuard& user, const Ref<UpgradeGemInput>&, const Ref<UpgradeGemOutput>&) {
    user.Notifications().Enqueue(New<GemCraftedNotification>());
}

UpgradeAllGemsCmd::UpgradeAllGemsCmd() : UserEditCmd("UpgradeAllGems") { EventCategory = vantrel::EventCategory::Gems; }

void UpgradeAllGemsCmd::Validate(const UserReadGuard& user) {
    if (user.Gem().Gems().IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Gem_UserDoesntHaveGems, "User doesn't have gems");
}

/// Merges all pairs of gems of the same type and level, without waiting for the server's answer. Begins with the lowest
/// level, because two merged gems can form a new pair on the next level.
void UpgradeAllGemsCmd::PreEdit(UserEditGuard& user) {
    auto oldGems = GemWrapper::GemList::New();
    oldGems.AddRange(user.Gem().Gems());
    AddUndo([oldGems](UserEditGuard& user) { user.Gem().UpdateGems(user, oldGems); });

    const auto lab = FindLab(user);
    // Merge only up to the laboratory's limit. A laboratory without a limit gives 0 here, so nothing is merged yet. The
    // player then sees the merged gems only after the server's answer.
    const int32_t maxLevel = lab ? GetMaxGemLevel(*lab).value_or(0) : 0;
    for (int32_t level = 1; level < maxLevel; ++level)
        for (const auto& gemsOfType : user.Gem().Gems().GroupBy(&SceneObject::TypeId)) {
            const auto mergeableGems = gemsOfType.Value.Where(
                [&](const auto& gem) { return gem->Level() == level && GemWrapper::HasNextLevel(*gem); });
            // Merge the first gem with the second, the third with the fourth, and so on. A single last gem remains.
            for (int32_t i = 1; i < mergeableGems.Count(); i += 2)
                user.Gem().Merge(mergeableGems[i - 1], mergeableGems[i]);
        }
}

void UpgradeAllGemsCmd::Edit(UserEditGuard& user, const Ref<UpgradeGemOutput>& output) {
    ApplyMergeResult(user, *output);
}

void UpgradeAllGemsCmd::Finish(UserEditGuard& user, const Ref<UpgradeGemOutput>&) {
    user.Notifications().Enqueue(New<GemCraftedNotification>());
}

}
