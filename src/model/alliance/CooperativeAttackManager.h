#pragma once

#include "base/Object.h"

namespace vantrel {

/// Loads the alliance's joint attacks when the game returns from the background.
class CooperativeAttackManager : public Object {
public:
    void RefreshData();
};

}
