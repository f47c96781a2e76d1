#include "model/army/UserTroopsData.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(TroopsHealing, Object,
    FIELD(Id, "i"),
    FIELD(Troops, "t"),
    FIELD(ConstructionInfo, "c"))

VANTREL_TYPE(UserTroopsData, Object,
    FIELD(TroopsFactory, "f"),
    FIELD(Troops, "r"),
    FIELD(MissileStorage, "m"),
    FIELD(TrapsStorage, "y"),
    FIELD(NextHealingTroopsId, "i"),
    FIELD(HealingTroops, "h"),
    FIELD(BattleExperienceByTroopsTierId, "x"),
    FIELD(TiersLevelInfo, "v"))

void TroopsHealing::Update(UserEditGuard& user, const Ref<TroopsHealing>& other) {
    Id = other->Id;
    Troops = other->Troops;
    UpdatableUtils::Update(user, ConstructionInfo, other->ConstructionInfo);
}

/// Replaces the current numbers of troops by those that the server has sent. Returns false if there was no difference,
/// so the screens need no update.
static bool Replace(Ref<Troops>& current, const Ref<Troops>& received) {
    const bool areEqual = current && received ? current->Equals(*received) : current == received;
    if (areEqual) return false;
    current = received;
    return true;
}

/// Updates the player's troops from a newer version that the server has sent. Notifies the screens if the troops at
/// home or the traps have changed.
void UserTroopsData::Update(UserEditGuard& user, const Ref<UserTroopsData>& other) {
    UpdatableUtils::Update(user, TroopsFactory, other->TroopsFactory);
    const bool hasTroopsChanged = Replace(Troops, other->Troops);
    const bool hasTrapsChanged = Replace(TrapsStorage, other->TrapsStorage);
    if (hasTrapsChanged || hasTroopsChanged) user.Troops().OnTroopsChanged.Enqueue();
    MissileStorage = other->MissileStorage;
    NextHealingTroopsId = other->NextHealingTroopsId;
    BattleExperienceByTroopsTierId = other->BattleExperienceByTroopsTierId;
    UpdatableUtils::UpdateAll(user, HealingTroops, other->HealingTroops, &TroopsHealing::Id);
    UpdatableUtils::UpdateAll(user, TiersLevelInfo, other->TiersLevelInfo);
    user.TroopsLevels().OnChanged.Enqueue();
}

}
