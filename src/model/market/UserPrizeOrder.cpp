/*
 * Registers the display positions of the parts of a prize under short keys. A new position needs
 * an entry here, and also one in AddMissingPositions(), which combines two orders.
 */
#include "model/market/UserPrizeOrder.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserPrizeOrder, Object,
    FIELD(ResourcesGoldOrder, "rgo"),
    FIELD(ResourcesBlackCrystalsOrder, "rbco"),
    FIELD(DragonResourcesJadeOrder, "drjo"),
    FIELD(DragonResourcesRubyOrder, "drro"),
    FIELD(DragonResourcesOpalOrder, "droo"),
    FIELD(TroopsOrder, "to"),
    FIELD(BlackMarketItemsOrder, "bio"),
    FIELD(SkillPointsOrder, "spo"),
    FIELD(VipPointsOrder, "vpo"),
    FIELD(ConstructionWorkersOrder, "cwo"),
    FIELD(EffectsOrder, "ef"),
    FIELD(InventoryItemsOrder, "in"),
    FIELD(TempSkinOrder, "ts"),
    FIELD(ResourcesTopazesOrder, "rto"))

}
