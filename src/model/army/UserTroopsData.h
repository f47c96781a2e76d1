#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class ConstructionObjInfo;
class Troops;
class TroopsFactory;
class TroopsTierObjLevelInfo;
class UserEditGuard;

/// Wounded troops that the hospital heals together. `ConstructionInfo` contains the time at which they are healed.
class TroopsHealing : public Object {
    VANTREL_OBJECT(TroopsHealing)
    int64_t Id = 0;
    Ref<vantrel::Troops> Troops;
    Ref<ConstructionObjInfo> ConstructionInfo;

    void Update(UserEditGuard& user, const Ref<TroopsHealing>& other);
};

/// The player's troops at home, in training and in the hospital.
class UserTroopsData : public Object {
    VANTREL_OBJECT(UserTroopsData)
    Ref<vantrel::TroopsFactory> TroopsFactory;
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Troops> MissileStorage;
    Ref<vantrel::Troops> TrapsStorage;
    int64_t NextHealingTroopsId = 1;
    List<Ref<TroopsHealing>> HealingTroops;
    Dictionary<int32_t, double> BattleExperienceByTroopsTierId;
    Dictionary<int32_t, Ref<TroopsTierObjLevelInfo>> TiersLevelInfo;

    void Update(UserEditGuard& user, const Ref<UserTroopsData>& other);
};

}
