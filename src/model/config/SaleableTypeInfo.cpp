/*
 * Registers the three types that describe what an object costs and requires, from a single
 * requirement through one level up to the whole type. `LevelInfos` isn't declared in
 * `SaleableTypeInfo` itself but inherited, and it is listed here because the registration names
 * only `Object` as the base.
 */
#include "model/config/SaleableTypeInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

// Keys need to be unique only within one type: "r" is `RequiredType` here, but
// `RequiredRaidLocationMaxWonLevel` in `SaleableLevelInfo`.
VANTREL_TYPE(RequiredObject, Object,
    FIELD(RequiredType, "r"),
    FIELD(TypeId, "t"),
    FIELD(Level, "l"),
    FIELD(Count, "c"))

VANTREL_TYPE(SaleableLevelInfo, Object,
    FIELD(Price, "p"),
    FIELD(InstantPrice, "n"),
    FIELD(ConstructionBlockPrice, "b"),
    FIELD(DustPrice, "u"),
    FIELD(ConstructionSeconds, "c"),
    FIELD(DestructionSeconds, "d"),
    FIELD(RequiredUserLevel, "l"),
    FIELD(FutureCityRequired, "f"),
    FIELD(RequiredObjects, "ro"),
    FIELD(IsAdditionalLevel, "a"),
    FIELD(RequiredRaidLocationMaxWonLevel, "r"))

VANTREL_TYPE(SaleableTypeInfo, Object,
    FIELD(LevelInfos, "lc"),
    FIELD(RequiredObjects, "ro"),
    FIELD(Limit, "l"),
    FIELD(RequiresAllExistingMaxLevel, "m"))

}
