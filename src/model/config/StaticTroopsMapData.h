#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

/// Converts troop types to their regular, gold and mutant forms.
class StaticTroopsMapData : public Object {
    VANTREL_OBJECT(StaticTroopsMapData)
    Dictionary<int32_t, int32_t> ToRegular;
    Dictionary<int32_t, int32_t> ToGold;
    Dictionary<int32_t, int32_t> ToMutant;
    List<int32_t> Robots;
};

}
