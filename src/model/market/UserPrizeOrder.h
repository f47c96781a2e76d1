/*
 * Stores the display positions of a prize apart from its contents. UnitedPrize::ToUserPrize()
 * combines the orders of two parts into one.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

/// The positions at which the reward screens show the parts of a prize.
class UserPrizeOrder : public Object {
    VANTREL_OBJECT(UserPrizeOrder)
    std::optional<int32_t> ResourcesGoldOrder;
    // As with the other optional positions, empty means that there is no position, while 0 is a
    // real one.
    std::optional<int32_t> ResourcesBlackCrystalsOrder;
    std::optional<int32_t> DragonResourcesJadeOrder;
    std::optional<int32_t> DragonResourcesRubyOrder;
    std::optional<int32_t> DragonResourcesOpalOrder;
    // Gives each entry its own position by id. The dictionary can be null, which counts as no
    // positions.
    Dictionary<int32_t, int32_t> TroopsOrder;
    Dictionary<int32_t, int32_t> BlackMarketItemsOrder;
    std::optional<int32_t> SkillPointsOrder;
    std::optional<int32_t> VipPointsOrder;
    std::optional<int32_t> ConstructionWorkersOrder;
    Dictionary<int32_t, int32_t> EffectsOrder;
    Dictionary<int32_t, int32_t> InventoryItemsOrder;
    std::optional<int32_t> TempSkinOrder;
    std::optional<int32_t> ResourcesTopazesOrder;
};

}
