#pragma once

#include <cstdint>

#include "services/game/GameCmd.h"

namespace vantrel {

class Location;

class CollectMineResourcesInput : public Object {
    VANTREL_OBJECT(CollectMineResourcesInput)
    int64_t LocationId = 0;
};
/// Collects the resources that the player's mine has produced. The player has them after the next refresh of the
/// player's state.
class CollectMineResourcesCmd : public GameCmd<CollectMineResourcesCmd, CollectMineResourcesInput, int32_t> {
public:
    explicit CollectMineResourcesCmd(const Location& location);

protected:
    void OnOk(const int32_t& output) override;
};

}
