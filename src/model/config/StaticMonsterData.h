/*
 * Declares the configuration of monsters: values per level, names, and the limits and prices for
 * hitting them.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;
class Resources;

/* The values start at 1, so a zero-initialized MonsterTypeId is none of these members. */
VANTREL_ENUM(MonsterTypeId, int32_t, FirstType = 1, SecondType = 2, ThirdType = 3, FourthType = 4, FifthType = 5)

class MonsterLevelInfo : public Object {
    VANTREL_OBJECT(MonsterLevelInfo)
    double MonsterHitPoints = 0;
    double GeneralExperience = 0;
};

class MonsterVisualData : public Object {
    VANTREL_OBJECT(MonsterVisualData)
    Ref<const LocalizedText> MonsterName;
};

/* The base is instantiated with MonsterLevelInfo and contributes LevelInfos, which the
   registration lists along with the fields declared here. */
class StaticMonsterData : public Object, public LeveledTypeInfo<MonsterLevelInfo> {
    VANTREL_OBJECT(StaticMonsterData)
    int32_t MaxEnergyPoints = 0;
    Ref<const Resources> EnergyRefillPrice;
    double EnergyPerHour = 0;
    int32_t MonsterHitPrice = 0;
    int32_t UnitsMovingOnMonsterLimit = 0;
    Dictionary<int32_t, Ref<const MonsterVisualData>> MonsterTypes;
};

}
