/*
 * Registers the fields of the reports about generals and their fights against monsters, each under
 * a short key. A key is unique only within its type: "e" is the element in GeneralStats, but the
 * experience in GeneralReward.
 */
#include "model/heroes/GeneralReports.h"

#include "base/Register.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/UserGeneralInfo.h"

namespace vantrel {

// The rarity has the key "r" and the rank has "k".
VANTREL_TYPE(GeneralStats, Object,
    FIELD(TypeId, "t"),
    FIELD(Rarity, "r"),
    FIELD(Element, "e"),
    FIELD(Rank, "k"),
    FIELD(AwakeningLevel, "a"),
    FIELD(Level, "l"))

VANTREL_TYPE(GeneralReward, Object,
    FIELD(ExperienceGained, "e"),
    FIELD(EnergyPoints, "p"),
    FIELD(ItemsById, "s"))

VANTREL_TYPE(GeneralsMonsterResult, Object,
    FIELD(General, "g"),
    FIELD(IsCrit, "c"),
    FIELD(MonsterId, "m"),
    FIELD(MonsterType, "t"),
    FIELD(MonsterLevel, "l"),
    FIELD(MonsterHpInitial, "h"),
    FIELD(MonsterHpLeft, "s"),
    FIELD(Reward, "d"))

VANTREL_TYPE(GeneralsMessageInfo, Object,
    FIELD(GeneralsLimitViolators, "u"),
    FIELD(Generals, "g"))

}
