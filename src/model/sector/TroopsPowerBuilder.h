#pragma once

#include "base/Ref.h"

namespace vantrel {

class AllianceUserTroopsStats;
class Troops;

/// Sums up troops by their groups.
class TroopsPowerBuilder {
public:
    /// Without anybody's bonuses.
    static Ref<AllianceUserTroopsStats> CalcTroopsPowerByGroup(const Troops& troops);
};

}
