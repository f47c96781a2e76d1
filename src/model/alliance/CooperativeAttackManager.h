#pragma once

#include "base/Object.h"

namespace vantrel {

/// Loads the alliance's joint attacks again when the player returns to the game, because they may have changed while
/// the game was in the background.
class CooperativeAttackManager : public Object {
public:
    void RefreshData();
};

}
