#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
class SceneObject;
class SealedInventoryItemData;
class UserReadGuard;
enum class InventoryItemRareness : int32_t;
enum class InventoryItemTier : int32_t;

/// Types of keys for the chests that contain items for the hero. There are four kinds of chests, and each of the first
/// four types of keys opens one kind. `AllTiersKey` opens all four kinds, but only chests of one rarity. `UniversalKey`
/// opens every chest.
VANTREL_ENUM(InventoryKeyTypes, int32_t,
    HalvarkKey = 0, OrcsKey = 1, ThornvaleKey = 2, DragonsKey = 3, AllTiersKey = 4, UniversalKey = 5)

/// Helper functions for texts about the hero's items, and for finding the keys of chests.
class InventoryHelper {
public:
    static String GetRarenessText(InventoryItemRareness rareness);
    /// Returns the text for the tier of an item, for example "tier 2", or "" for an item without a tier.
    static String GetTierTypeText(std::optional<InventoryItemTier> tier);
    /// Returns the names of groups of troops, for example "Infantry, Artillery". `groups` contains `TroopsGroupId`s.
    static String GetTroopsText(const List<int32_t>& groups);
    /// Returns the bonus that an item gives to troops, for example "Infantry: +3% attack". The bonus grows with the
    /// level of the item. Set `level` to get the bonus at another level than the current one.
    static String GetBonusText(const SceneObject& item, std::optional<int32_t> level = {});
    /// Returns the names of the chests that a key opens, for example "Orc chest". `technology` is the
    /// `RequiredTechnology` of the key. It is an `InventoryItemTier`, and `AllTiers` (-1) means that the key opens all
    /// kinds of chests.
    static String GetChestNames(int32_t technology);
    static String GetPictureName(const SceneObject& item);
    /// Returns how long it takes to turn the item into dust.
    static TimeSpan GetDismantlingTime(const UserReadGuard& user, SceneObject& item);

    /// Returns the name of a chest, for example "Orc chest". It depends on how many groups of troops the items in the
    /// chest help.
    static String GetChestName(const SealedInventoryItemData& chest);
    using Keys = List<Ref<const BlackMarketItem>>;
    static Keys GetKeys(InventoryKeyTypes type);
    /// Returns all keys that open this chest. This includes universal keys if the game has them.
    static Keys GetKeysFor(const SealedInventoryItemData& chest);
    /// Returns the cheapest key for sale that opens this chest, or null.
    static Ref<const BlackMarketItem> FindKeyForSale(const SealedInventoryItemData& chest);
    static bool AreUniversalKeysEnabled();
};

}
