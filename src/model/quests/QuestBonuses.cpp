/*
 * Registers the fields of the two quest bonus classes under short keys; the key "t" stands for
 * Tier in one and Troops in the other.
 */
#include "model/quests/QuestBonuses.h"

#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/quests/InventoryItemTier.h"

namespace vantrel {

VANTREL_TYPE(InventoryItemQuestBonus, Object,
    FIELD(Tier, "t"),
    FIELD(Rareness, "r"),
    FIELD(Group, "g"),
    FIELD(IsSealed, "s"),
    FIELD(Level, "l"))

VANTREL_TYPE(QuestBonusesWeights, Object,
    FIELD(Other, "o"),
    FIELD(Troops, "t"),
    FIELD(BlackMarketItems, "i"))

}
