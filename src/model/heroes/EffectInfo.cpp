/*
 * Registers the effect configuration types with a short key for each field, and defines equality
 * and hashing for periodic actions.
 */
#include "model/heroes/EffectInfo.h"

#include "base/Equality.h"
#include "base/Register.h"
#include "model/army/Troops.h"

namespace vantrel {

VANTREL_TYPE(EffectPeriodicActionTroops, Object,
    FIELD(ActionTypeId, "a"),
    FIELD(Troops, "t"))

VANTREL_TYPE(EffectPeriodicActionInfo, Object,
    FIELD(Period, "p"),
    FIELD(TroopsAction, "t"))

VANTREL_TYPE(EffectInfo, Object,
    FIELD(TypeId, "e"),
    FIELD(TimeSeconds, "d"),
    FIELD(Power, "p"),
    FIELD(AutoRemove, "r"),
    FIELD(TargetType, "t"),
    FIELD(PeriodicAction, "a"),
    FIELD(ActivationInRowLimit, "c"),
    FIELD(EffectSource, "o"),
    FIELD(ParallelUsage, "m"),
    FIELD(RequiredMinUserLevel, "i"))

bool EffectPeriodicActionInfo::Equals(const Object& other) const {
    // The cast below needs this exact type check. An object of a derived class is unequal too.
    if (&other.GetType() != &ThisType) return false;
    const auto& info = static_cast<const EffectPeriodicActionInfo&>(other);
    return Period == info.Period && TroopsAction == info.TroopsAction;
}

int32_t EffectPeriodicActionInfo::GetHashCode() const {
    // Hashes the two fields that Equals() compares. `*` binds tighter than `^`, so only the hash
    // of the period is multiplied.
    return static_cast<int32_t>(HashOf(Period.Ticks()) * 397 ^ HashOf(TroopsAction));
}

}
