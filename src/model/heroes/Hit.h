#pragma once

#include "base/Object.h"

namespace vantrel {

/// One hit of the dragon in a fight against a monster. The server decides in advance how much damage the hit does.
class Hit : public Object {
    VANTREL_OBJECT(Hit)
    bool Used = false;
    double Damage = 0;
    double Points = 0;
};

}
