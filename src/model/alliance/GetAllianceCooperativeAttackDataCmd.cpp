#include "model/alliance/GetAllianceCooperativeAttackDataCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(GetAllianceCooperativeAttackDataInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(KnownAllianceDataRevision, "r"))

/// Creates the request for the alliance's joint attacks. The server only sends them if they have changed since the
/// revision that the client knows. `segmentId` says which part of the game server stores the alliance.
GetAllianceCooperativeAttackDataCmd::GetAllianceCooperativeAttackDataCmd(int64_t allianceId, int32_t segmentId,
                                                                         int64_t knownAllianceDataRevision)
    : GameCmd("GetAllianceCooperativeAttackData", MakeInput<GetAllianceCooperativeAttackDataInput>([&](auto& input) {
                  input.AllianceId = allianceId;
                  input.KnownAllianceDataRevision = knownAllianceDataRevision;
              })),
      _allianceId(allianceId) {
    Request()->SetSegment(segmentId);
}

/// Stores the joint attacks of the alliance if they are newer than those that the client has. Then loads the public
/// data of the attacked locations that aren't cached, and of their occupants.
void GetAllianceCooperativeAttackDataCmd::OnOk(const Ref<AllianceCooperativeAttackData>& received) {
    HashSet<int64_t> unknownLocationIds;
    EditAlliance(_allianceId, [&](UserEditGuard& user) {
        auto& attacks = user.Alliance().CooperativeAttack();
        if (received && received->Revision > attacks.AllianceCooperativeAttackDataRevision())
            attacks.UpdateAllianceCooperativeAttackData(user, received);
        // A target with a negative id is a location. All other targets are bases of players, so skip them.
        const auto targetLocationIds = attacks.GetAllianceCooperativeAttacks()
                                           .Where([](const auto& attack) { return attack->TargetSectorId < 0; })
                                           .Select([](const auto& attack) { return -attack->TargetSectorId; });
        AppModel::LocationNotes().GetUnknown(unknownLocationIds, targetLocationIds);
    });
    if (unknownLocationIds)
        New<GetNotesCmd>(List<int64_t>::New(), List<int64_t>::New(), unknownLocationIds.ToList(),
                         /*withOccupants=*/true)
            ->DisableErrorPopup()
            ->Execute();
}

/// Removes the joint attacks if the server says that the player can't see them. The player gets no error message then.
void GetAllianceCooperativeAttackDataCmd::OnError(const Ref<vantrel::FaultDto>& faultDto) {
    if (!faultDto || faultDto->Code != static_cast<int32_t>(ErrorCode::CooperativeAttack_CooperativeAttacksForbidden))
        return GameCmd::OnError(faultDto);
    EditAlliance(_allianceId, [](UserEditGuard& user) {
        user.Alliance().CooperativeAttack().UpdateAllianceCooperativeAttackData(user, nullptr);
    });
}

}
