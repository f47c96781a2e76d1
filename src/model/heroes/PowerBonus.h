#pragma once

namespace vantrel {

/// The bonus that one or several items of the hero give to troops, in percent.
struct PowerBonus {
    double DefenceBonus = 0;
    double AttackBonus = 0;
};

}
