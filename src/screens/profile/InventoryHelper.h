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

/// By how many kinds of troops a chest is for. The last ones are of keys that open chests of all kinds.
VANTREL_ENUM(InventroyKeyTypes, int32_t,
    HalvarkKey = 0, OrcsKey = 1, ThornvaleKey = 2, DragonsKey = 3, AllTiersKey = 4, UniversalKey = 5)

/// What players read of the items of their hero, and which keys open the chests with them.
class InventoryHelper {
public:
    static String GetRarenessText(InventoryItemRareness rareness);
    /// "" without one.
    static String GetTierTypeText(std::optional<InventoryItemTier> tier);
    /// "Infantry, Artillery": each kind once, of which there are two groups each.
    static String GetTroopsText(const List<int32_t>& groups);
    /// "Infantry: +3% attack"; for another level what it would do then.
    static String GetBonusText(const SceneObject& item, std::optional<int32_t> level = {});
    /// What a key of that technology opens; -1 for all.
    static String GetChestNames(int32_t technology);
    static String GetPictureName(const SceneObject& item);
    /// How long turning it to dust would take.
    static TimeSpan GetPowderTime(const UserReadGuard& user, SceneObject& item);

    /// By the kinds of troops that it is for.
    static String GetChestName(const SealedInventoryItemData& chest);
    using Keys = List<Ref<const BlackMarketItem>>;
    /// All that there are for chests of a kind.
    static Keys GetKeys(InventroyKeyTypes type);
    /// Those that open this one, also universal ones while there are such.
    static Keys GetKeysFor(const SealedInventoryItemData& chest);
    /// The cheapest of them that is sold; null for none.
    static Ref<const BlackMarketItem> FindKeyForSale(const SealedInventoryItemData& chest);
    static bool AreUniversalKeysEnabled();
};

}
