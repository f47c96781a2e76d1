/*
 * Registers the user level configuration with its field keys and merges the prizes of a range of
 * levels into one.
 */
#include "model/config/StaticUserLevelData.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(StaticUserLevelData, Object,
    FIELD(PointsForLevel, "p"),
    FIELD(PrizesForLevel, "a"),
    FIELD(TechnologyLearnedPoints, "t"),
    FIELD(TechnologyWithDrawingsLearnedPoints, "td"),
    FIELD(TechnologyUpgradePoints, "tu"),
    FIELD(BuildingFunctionalPoints, "bf"),
    FIELD(BuildingFunctionalUpgradePoints, "bfu"),
    FIELD(AutoSelectUnitsLevelRange, "as"))

Ref<UserPrize> StaticUserLevelData::GetPrize(int32_t startLevel, int32_t endLevel) const {
    // Without any prize in the range, the caller gets this empty prize and not null.
    auto sum = New<UserPrize>();
    if (!PrizesForLevel) return sum;
    // Both ends count: 3 to 5 merges levels 3, 4 and 5. A start above the end merges nothing.
    for (int32_t level = startLevel; level <= endLevel; ++level)
        if (const auto* prize = PrizesForLevel.Find(level)) sum = sum->Merge(*prize);
    return sum;
}

}
