#pragma once

namespace vantrel {

/// What troops are stronger by.
struct PowerBonus {
    double DefenseBonus = 0;
    double AttackBonus = 0;
};

}
