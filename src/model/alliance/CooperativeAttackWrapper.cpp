#include "model/alliance/CooperativeAttackWrapper.h"

#include "model/alliance/CooperativeAttack.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/map/UserWorldData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

void CooperativeAttackWrapper::IncAttackCounter(bool update) {
    const auto configuration = StaticData::Current()->CooperativeAttackData;
    auto& data = *GameData().WorldData->CooperativeAttackData;
    if (data.AttacksAvaliable < configuration->DailyCooperativeAttacks) ++data.AttacksAvaliable;
    if (data.AttacksAvaliable >= configuration->DailyCooperativeAttacks)
        data.NextAvaliableAttackDate.reset();
    else if (update && data.NextAvaliableAttackDate)
        data.NextAvaliableAttackDate =
            data.NextAvaliableAttackDate->AddMinutes(configuration->CooperativeAttackRecoveryMinutes);
}

}
