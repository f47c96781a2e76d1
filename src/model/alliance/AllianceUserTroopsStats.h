#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class TroopsStats : public Object {
    VANTREL_OBJECT(TroopsStats)
    int64_t Count = 0;
    double Power = 0;
};

/// The number and strength of a member's troops, for example of those in a tower. The keys are values of
/// `TroopsGroupId`, such as infantry.
class AllianceUserTroopsStats : public Object {
    VANTREL_OBJECT(AllianceUserTroopsStats)
    Dictionary<int32_t, Ref<TroopsStats>> AttackPowerByGroup;
    Dictionary<int32_t, Ref<TroopsStats>> DefensivePowerByGroup;
    Dictionary<int32_t, Ref<TroopsStats>> IntelligencePowerByGroup;
    Dictionary<int32_t, Ref<TroopsStats>> AttackingIntelligencePowerByGroup;
};

}
