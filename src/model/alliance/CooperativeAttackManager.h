#pragma once

#include "base/Object.h"

namespace vantrel {

/// Fetches the alliance's joint attacks when the game comes back from the background.
class CooperativeAttackManager : public Object {
public:
    void RefreshData();
};

}
