#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class EffectItem;
class UserEditGuard;

/// The player's timed effects.
class EffectData : public Object {
    VANTREL_OBJECT(EffectData)
    List<Ref<EffectItem>> EffectItems;
    int64_t NextObjectId = 0;

    /// Returns true if both objects describe the same effect.
    static bool Identical(const Ref<EffectItem>& current, const Ref<EffectItem>& other);
    void Update(UserEditGuard& user, const Ref<EffectData>& other);
};

}
