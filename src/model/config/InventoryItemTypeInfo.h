/*
 * Describes inventory items: rareness, group, affected troops, requirements and base bonus ranges
 * are shared, while attack, defence and dismantling values come from the inherited level list.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

enum class InventoryItemTier : int32_t;

/* AllRareness is -1, so a value-initialised rareness is Common, not AllRareness. */
VANTREL_ENUM(InventoryItemRareness, int32_t, AllRareness = -1, Common = 0, Uncommon = 1, Rare = 2, Epic = 3)

VANTREL_ENUM(InventoryItemGroup, int32_t, Sword = 0, Helmet = 1, Shield = 2, ChestArmour = 3, Gloves = 4, Boots = 5,
             Ring = 6)

class InventoryItemLevelInfo : public Object {
    VANTREL_OBJECT(InventoryItemLevelInfo)
    double AttackBonus = 0;
    double DefenceBonus = 0;
    double DismantlingDustAmount = 0;
};

class InventoryItemTypeInfo : public Object, public LeveledTypeInfo<InventoryItemLevelInfo> {
    VANTREL_OBJECT(InventoryItemTypeInfo)
    InventoryItemRareness Rareness{};
    InventoryItemGroup Group{};
    List<int32_t> AffectedTroopsTypeIds;
    List<int32_t> AffectedTroopsGroups;
    /* Empty means that no tier is set, which differs from a tier with value 0. */
    std::optional<InventoryItemTier> RequiredTier;
    std::optional<int32_t> RequiredRaidLocationMinLevel;
    double MinBaseAttackBonus = 0;
    /* The minimum defaults to 0 but the maximum can be empty, so check it before using the range. */
    std::optional<double> MaxBaseAttackBonus;
    double MinBaseDefenceBonus = 0;
    std::optional<double> MaxBaseDefenceBonus;
};

}
