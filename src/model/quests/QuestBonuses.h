/*
 * Defines the data for quest bonuses, which is one received item or three tables of int64_t
 * weights keyed by int32_t.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

// The fixed underlying type makes these enums complete here, so the class below can hold them by
// value without their enumerators.
enum class InventoryItemGroup : int32_t;
enum class InventoryItemRareness : int32_t;
enum class InventoryItemTier : int32_t;

/// Describes an inventory item that the player will receive.
class InventoryItemQuestBonus : public Object {
    VANTREL_OBJECT(InventoryItemQuestBonus)
    InventoryItemTier Tier{};
    InventoryItemRareness Rareness{};
    InventoryItemGroup Group{};
    bool IsSealed = false;
    int32_t Level = 0;
};

class QuestBonusesWeights : public Object {
    VANTREL_OBJECT(QuestBonusesWeights)
    Dictionary<int32_t, int64_t> Other = Dictionary<int32_t, int64_t>::New();
    Dictionary<int32_t, int64_t> Troops = Dictionary<int32_t, int64_t>::New();
    Dictionary<int32_t, int64_t> BlackMarketItems = Dictionary<int32_t, int64_t>::New();
};

}
