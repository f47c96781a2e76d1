#pragma once

#include "base/Ref.h"

namespace vantrel {

class AllianceUserTroopsStats;
class Troops;

/// Calculates the total power of troops by group.
class TroopsPowerBuilder {
public:
    /// The result doesn't include any bonuses.
    static Ref<AllianceUserTroopsStats> CalcTroopsPowerByGroup(const Troops& troops);
};

}
