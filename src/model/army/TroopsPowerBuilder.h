#pragma once

#include "base/Ref.h"

namespace vantrel {

class AllianceUserTroopsStats;
class Troops;

class TroopsPowerBuilder {
public:
    /// Returns the total power of the troops for each group of troops, without bonuses.
    static Ref<AllianceUserTroopsStats> CalcTroopsPowerByGroup(const Troops& troops);
};

}
