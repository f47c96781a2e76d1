/*
 * Configuration of a defence centre technology: the texts belong to the type as a whole, while the
 * bonus belongs to a level entry in the list inherited from LeveledTypeInfo.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;

/* The bonus is optional, so a level without one differs from a level with a bonus of 0. */
class DefenseCenterTechLevelInfo : public Object {
    VANTREL_OBJECT(DefenseCenterTechLevelInfo)
    std::optional<double> SectorDefenceBonus;
};

class DefenseCenterTechTypeInfo : public Object, public LeveledTypeInfo<DefenseCenterTechLevelInfo> {
    VANTREL_OBJECT(DefenseCenterTechTypeInfo)
    Ref<const LocalizedText> BonusDescription;
    Ref<const LocalizedText> UpgradeDescription;
};

}
