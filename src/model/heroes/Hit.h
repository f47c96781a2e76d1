#pragma once

#include "base/Object.h"

namespace vantrel {

/// One blow against the dragon's monster, prepared by the server.
class Hit : public Object {
    VANTREL_OBJECT(Hit)
    bool Used = false;
    double Damage = 0;
    double Points = 0;
};

}
