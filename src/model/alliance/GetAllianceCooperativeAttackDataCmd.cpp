#include "model/alliance/GetAllianceCooperativeAttackDataCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(GetAllianceCooperativeAttackDataInput, Object, nullptr,
    FIELD(AllianceId, "a"),
    FIELD(KnownAllianceDataRevision, "r"))

GetAllianceCooperativeAttackDataCmd::GetAllianceCooperativeAttackDataCmd(int64_t allianceId, int32_t segmentId,
                                                                         int64_t knownAllianceDataRevision)
    : GameCmd("GetAllianceCooperativeAttackData", MakeInput<GetAllianceCooperativeAttackDataInput>([&](auto& input) {
                  input.AllianceId = allianceId;
                  input.KnownAllianceDataRevision = knownAllianceDataRevision;
              })),
      _allianceId(allianceId) {
    Request()->SetSegment(segmentId);
}

void GetAllianceCooperativeAttackDataCmd::OnOk(const Ref<AllianceCooperativeAttackData>& received) {
    HashSet<int64_t> unknown;
    EditAlliance(_allianceId, [&](UserEditGuard& user) {
        auto& attacks = user.Alliance().CooperativeAttack();
        if (received && received->Revision > attacks.AllianceCooperativeAttackDataRevision())
            attacks.UpdateAlliaceCooperativeAttackData(user, received);
        const auto targets = attacks.GetAllianceCooperativeAttacks()
                                 .Where([](const auto& attack) { return attack->TargetSectorId < 0; })
                                 .Select([](const auto& attack) { return -attack->TargetSectorId; });
        AppModel::LocationNotes().GetUnknown(unknown, targets);
    });
    if (unknown)
        New<GetNotesCmd>(List<int64_t>::New(), List<int64_t>::New(), unknown.ToList(), true, true, true)->Execute();
}

void GetAllianceCooperativeAttackDataCmd::OnError(const Ref<vantrel::FaultDto>& faultDto) {
    if (!faultDto || faultDto->Code != static_cast<int32_t>(ErrorCode::CooperativeAttack_CooperativeAttacksForbidden))
        return GameCmd::OnError(faultDto);
    EditAlliance(_allianceId, [](UserEditGuard& user) {
        user.Alliance().CooperativeAttack().UpdateAlliaceCooperativeAttackData(user, nullptr);
    });
}

}
