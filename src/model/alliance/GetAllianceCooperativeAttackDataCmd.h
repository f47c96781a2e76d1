#pragma once

#include <cstdint>

#include "model/alliance/CooperativeAttack.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class GetAllianceCooperativeAttackDataInput : public Object {
    VANTREL_OBJECT(GetAllianceCooperativeAttackDataInput)
    int64_t AllianceId = 0;
    int64_t KnownAllianceDataRevision = 0;
};

/// Loads the joint attacks of the player's alliance if they have changed, and the public data of their targets.
class GetAllianceCooperativeAttackDataCmd
    : public GameCmd<GetAllianceCooperativeAttackDataCmd, GetAllianceCooperativeAttackDataInput,
                     AllianceCooperativeAttackData> {
public:
    GetAllianceCooperativeAttackDataCmd(int64_t allianceId, int32_t segmentId, int64_t knownAllianceDataRevision);

protected:
    void OnOk(const Ref<AllianceCooperativeAttackData>& received) override;
    void OnError(const Ref<vantrel::FaultDto>& faultDto) override;

private:
    const int64_t _allianceId;
};

}
