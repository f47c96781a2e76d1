#include "model/alliance/AllianceMissionCommands.h"

#include "base/Register.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"

namespace vantrel {

VANTREL_TYPE(UserAllianceMissionStateInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(MissionId, "m"),
    FIELD(State, "s"))

/// Creates the command that stores on the server what the player has already seen of a mission. The screens always pass
/// the state `OutroShown`, which means that the player has seen the result.
SetUserAllianceMissionStateCmd::SetUserAllianceMissionStateCmd(int64_t allianceId, int64_t missionId,
                                                               AllianceMissionState state)
    : GameCmd("AllianceMission.SetUserAllianceMissionState", MakeInput<UserAllianceMissionStateInput>([&](auto& input) {
                  input.AllianceId = allianceId;
                  input.MissionId = missionId;
                  input.State = state;
              })) {}

/// Stores that the player has seen the result of a mission, so that it isn't shown again.
void SetUserAllianceMissionStateCmd::OnOk() {
    auto user = WaitForUser();
    auto& missions = user.Alliance().Missions();
    const auto& input = *Request()->Dto;
    const auto mission = missions.GetUserAllianceMission(input.AllianceId, input.MissionId);
    if (!mission) return;
    mission->State = AllianceMissionState::OutroShown;
    missions.OnChanged.Enqueue();
}

}
