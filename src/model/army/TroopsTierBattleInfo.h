#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class TroopsExperience : public Object {
    VANTREL_OBJECT(TroopsExperience)
    int32_t TypeId = 0;
    double Experience = 0;
};

/// The experience that a tier has gained in a battle. A tier is a group of troops that rise in level together.
class TroopsTierBattleInfo : public Object {
    VANTREL_OBJECT(TroopsTierBattleInfo)
    int32_t TierId = 0;
    int32_t Level = 0;
    std::optional<double> Experience;
    List<Ref<vantrel::TroopsExperience>> TroopsExperience;
    std::optional<double> ExperienceTierTotalBefore;
    std::optional<double> ExperienceTierTotalAfter;
};

}
