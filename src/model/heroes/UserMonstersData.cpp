#include "model/heroes/UserMonstersData.h"

#include "base/Register.h"
#include "model/config/StaticMonsterData.h"
#include "model/map/MapPos.h"

namespace vantrel {

VANTREL_TYPE(UserMonster, Object, "Assets.Core.Model.Gameplay.Heroes.UserMonster",
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(HpLeft, "h"),
    FIELD(Position, "p"),
    FIELD(MonsterTypeId, "t"))

VANTREL_TYPE(UserMonstersData, Object, "Assets.Core.Model.Gameplay.Heroes.UserMonstersData",
    FIELD(LastMonsterId, "l"),
    FIELD(Monsters, "m"),
    FIELD(HighestLevelKilled, "h"),
    FIELD(EnergyPoints, "e"))

}
