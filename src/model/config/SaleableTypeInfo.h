/*
 * Describes the price, the build time and the conditions for obtaining an object, as data without
 * logic. A `SaleableTypeInfo` holds what applies to the type as a whole and gets its list of
 * `SaleableLevelInfo` from `LeveledTypeInfo`. Requirements can appear in both places, as lists of
 * `RequiredObject`.
 */
#pragma once

#include <cstdint>
#include <limits>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class Resources;

// The values start at 1, so a value-initialized `RequiredType{}` is 0 and matches none of them.
VANTREL_ENUM(RequiredType, int32_t, SceneObject = 1, Achievement = 2, BlackMarketPackItem = 3)

class RequiredObject : public Object {
    VANTREL_OBJECT(RequiredObject)
    vantrel::RequiredType RequiredType{};
    int32_t TypeId = 0;
    int32_t Level = 0;
    int32_t Count = 0;
};

class SaleableLevelInfo : public Object {
    VANTREL_OBJECT(SaleableLevelInfo)
    Ref<const Resources> Price;
    Ref<const Resources> InstantPrice;
    int32_t ConstructionBlockPrice = 0;
    double DustPrice = 0;
    int64_t ConstructionSeconds = 0;
    int64_t DestructionSeconds = 0;
    // An optional without a value is distinct from 0 or false, so test `has_value()` before
    // reading it.
    std::optional<int32_t> RequiredUserLevel;
    std::optional<bool> FutureCityRequired;
    List<Ref<const RequiredObject>> RequiredObjects;
    bool IsAdditionalLevel = false;
    std::optional<int32_t> RequiredRaidLocationMaxWonLevel;
};

class SaleableTypeInfo : public Object, public LeveledTypeInfo<SaleableLevelInfo> {
    VANTREL_OBJECT(SaleableTypeInfo)
    static constexpr int32_t NoLimit = std::numeric_limits<int32_t>::max();
    List<Ref<const RequiredObject>> RequiredObjects;
    // The default is 2147483647, so a plain `count < Limit` check works without a special case,
    // but `Limit + 1` would overflow.
    int32_t Limit = NoLimit;  // how many objects of this type a player can own
    bool RequiresAllExistingMaxLevel = false;
};

}
