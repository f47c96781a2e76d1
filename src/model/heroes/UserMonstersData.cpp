/*
 * Registers the data of the player's monsters and merges newer versions of it. Both the list and
 * the single monster report to the same OnChanged queue: the list for added or removed monsters, a
 * monster for changed health.
 */
#include "model/heroes/UserMonstersData.h"

#include "base/Register.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/MapPos.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_RECORD(MonstersData)

VANTREL_TYPE(UserMonster, Object,
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(HpLeft, "h"),
    FIELD(Position, "p"),
    FIELD(MonsterTypeId, "t"))

VANTREL_TYPE(UserMonstersData, Object,
    FIELD(LastMonsterId, "l"),
    FIELD(Monsters, "m"),
    FIELD(HighestLevelKilled, "h"),
    FIELD(EnergyPoints, "e"))

void UserMonster::Update(UserEditGuard& user, const Ref<UserMonster>& other) {
    // Must be read before CopyMembers() overwrites HpLeft. A change from 500 to 300 notifies, but
    // a new Position with the same HpLeft doesn't.
    const bool isHurt = HpLeft != other->HpLeft;
    UpdatableUtils::CopyMembers(*this, *other);
    if (isHurt) user.Generals().Monsters().OnChanged.Enqueue();
}

void UserMonstersData::Update(UserEditGuard& user, const Ref<UserMonstersData>& other) {
    const auto changed = [](UserEditGuard& user, const auto&) { user.Generals().Monsters().OnChanged.Enqueue(); };
    LastMonsterId = other->LastMonsterId;
    UpdatableUtils::UpdateAll(user, Monsters, other->Monsters, changed, changed);
    EnergyPoints = other->EnergyPoints;
    HighestLevelKilled = other->HighestLevelKilled;
}

}
