/*
 * Registers inventory item types and their levels under short keys. A key belongs to its type: "a"
 * is AttackBonus for a level but AffectedTroopsTypeIds for an item.
 */
#include "model/config/InventoryItemTypeInfo.h"

#include "base/Register.h"
#include "model/quests/InventoryItemTier.h"

namespace vantrel {

VANTREL_TYPE(InventoryItemLevelInfo, Object,
    FIELD(AttackBonus, "a"),
    FIELD(DefenceBonus, "d"),
    FIELD(DismantlingDustAmount, "sb"))

VANTREL_TYPE(InventoryItemTypeInfo, Object,
    FIELD(LevelInfos, "li"),
    FIELD(Rareness, "r"),
    FIELD(Group, "g"),
    FIELD(AffectedTroopsTypeIds, "a"),
    FIELD(AffectedTroopsGroups, "f"),
    FIELD(RequiredTier, "rs"),
    FIELD(RequiredRaidLocationMinLevel, "m"),
    FIELD(MinBaseAttackBonus, "ma"),
    FIELD(MaxBaseAttackBonus, "mx"),
    FIELD(MinBaseDefenceBonus, "md"),
    FIELD(MaxBaseDefenceBonus, "xd"))

}
