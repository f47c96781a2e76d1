#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class EffectItem;

/// The player's timed effects.
class EffectData : public Object {
    VANTREL_OBJECT(EffectData)
    List<Ref<EffectItem>> EffectItems;
    int64_t NextObjectId = 0;
};

}
