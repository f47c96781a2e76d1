#pragma once

namespace vantrel {

/// A bonus for troops, in percent.
struct PowerBonus {
    double DefenseBonus = 0;
    double AttackBonus = 0;
};

}
