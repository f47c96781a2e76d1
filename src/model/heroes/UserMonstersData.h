#pragma once

#include <cstdint>

#include "base/Object.h"
#include "core/CachedList.h"
#include "model/map/MapId.h"

namespace vantrel {

class MapPos;
class UserEditGuard;
enum class MonsterTypeId : int32_t;

/// A monster on the map that only this player can see.
class UserMonster : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(UserMonster)
    int64_t Id = 0;
    int32_t Level = 0;
    double HpLeft = 0;  // 0 if the monster is dead
    Ref<MapPos> Position;
    vantrel::MonsterTypeId MonsterTypeId{};

    int64_t Key() const noexcept { return Id; }
    MapId GetMapId() const override { return MapId(Id); }
    void Update(UserEditGuard& user, const Ref<UserMonster>& other);
};

class UserMonstersData : public Object {
    VANTREL_OBJECT(UserMonstersData)
    int64_t LastMonsterId = 0;
    CachedList<UserMonster, int64_t> Monsters;
    int32_t HighestLevelKilled = 0;
    double EnergyPoints = 0;  // each attack on a monster costs some

    void Update(UserEditGuard& user, const Ref<UserMonstersData>& other);
};

}
