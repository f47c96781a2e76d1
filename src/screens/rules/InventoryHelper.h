#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class SceneObject;
class UserReadGuard;
enum class InventoryItemRareness : int32_t;
enum class InventoryItemTier : int32_t;

/// What players read of the items of their hero.
class InventoryHelper {
public:
    static String GetRarenessText(InventoryItemRareness rareness);
    /// "" without one.
    static String GetTierTypeText(std::optional<InventoryItemTier> tier);
    /// "Infantry, Artillery": each kind once, of which there are two groups each.
    static String GetTroopsText(const List<int32_t>& groups);
    /// "Infantry: +3% attack"; for another level what it would do then.
    static String GetBonusText(const SceneObject& item, std::optional<int32_t> level = {});
    static String GetPictureName(const SceneObject& item);
    /// How long turning it to dust would take.
    static TimeSpan GetPowderTime(const UserReadGuard& user, SceneObject& item);
};

}
