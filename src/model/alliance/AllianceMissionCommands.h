#pragma once

#include <cstdint>

#include "services/game/GameCmd.h"

namespace vantrel {

enum class AllianceMissionState : int32_t;

class UserAllianceMissionStateInput : public Object {
    VANTREL_OBJECT(UserAllianceMissionStateInput)
    int64_t AllianceId = 0;
    int64_t MissionId = 0;
    AllianceMissionState State{};
};

/// Stores that the player has seen the result of a mission, so that it isn't shown again.
class SetUserAllianceMissionStateCmd
    : public GameCmd<SetUserAllianceMissionStateCmd, UserAllianceMissionStateInput, Void> {
public:
    SetUserAllianceMissionStateCmd(int64_t allianceId, int64_t missionId, AllianceMissionState state);

protected:
    void OnOk() override;
};

}
