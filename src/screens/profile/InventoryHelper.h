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

/// Types of keys for chests with the hero's items. The first four are named after the chests that they open. These
/// chests contain items for 1, 2, 3 or 4 groups of troops. `AllTiersKey` opens all four kinds of chests, but only of
/// one rarity. `UniversalKey` opens all chests.
VANTREL_ENUM(InventroyKeyTypes, int32_t,
    HalvarkKey = 0, OrcsKey = 1, ThornvaleKey = 2, DragonsKey = 3, AllTiersKey = 4, UniversalKey = 5)

/// Helper functions for texts about the hero's items, and for finding the keys of chests.
class InventoryHelper {
public:
    static String GetRarenessText(InventoryItemRareness rareness);
    /// Returns the name of a tier, or "" if there is no tier.
    static String GetTierTypeText(std::optional<InventoryItemTier> tier);
    /// Returns the names of these groups, for example "Infantry, Artillery". Some groups have the same name, such as
    /// `Infantry` and `Infantry2`. Each name is returned only once.
    static String GetTroopsText(const List<int32_t>& groups);
    /// Returns a text like "Infantry: +3% attack". If `level` is set, returns the bonus at that level.
    static String GetBonusText(const SceneObject& item, std::optional<int32_t> level = {});
    /// Returns the names of the chests that a key with this `RequiredTechnology` opens. For -1, returns the names of
    /// all chests.
    static String GetChestNames(int32_t technology);
    static String GetPictureName(const SceneObject& item);
    /// Returns how long it takes to turn the item into dust.
    static TimeSpan GetPowderTime(const UserReadGuard& user, SceneObject& item);

    /// Returns the name of a chest. Chests are named after the number of troops groups whose equipment they contain.
    static String GetChestName(const SealedInventoryItemData& chest);
    using Keys = List<Ref<const BlackMarketItem>>;
    static Keys GetKeys(InventroyKeyTypes type);
    /// Returns all keys that open this chest. This includes universal keys if the game has them.
    static Keys GetKeysFor(const SealedInventoryItemData& chest);
    /// Returns the cheapest key for sale that opens this chest, or null.
    static Ref<const BlackMarketItem> FindKeyForSale(const SealedInventoryItemData& chest);
    static bool AreUniversalKeysEnabled();
};

}
