#pragma once

#include "base/Object.h"

namespace vantrel {

/// One hit of the dragon in a fight against a monster. The server sends all hits before the fight, so the client knows
/// the damage of a hit without asking the server.
class Hit : public Object {
    VANTREL_OBJECT(Hit)
    bool Used = false;
    double Damage = 0;
    double Points = 0;
};

}
