/*
 * Registers the configuration of generals and turns three enums into lists of their integer
 * values. Cache() fills these lists from the enum tables, not from the loaded fields.
 */
#include "model/config/StaticGeneralsData.h"

#include "base/Register.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(StaticGeneralsData, Object,
    FIELD(GeneralTypeInfos, "g"),
    FIELD(GeneralsTypesGroups, "l"),
    FIELD(Power, "r"),
    FIELD(MinCollectionSize, "c"),
    FIELD(MaxActiveGeneralsCount, "a"),
    FIELD(MaxAwakeningLevel, "w"),
    FIELD(MaxFeedingVictimsCount, "v"),
    FIELD(MaxSkillPointsCanBeDistributed, "d"),
    FIELD(MaxLevelWithoutAwakening, "t"),
    FIELD(MaxScrollsOfType, "s"),
    FIELD(MaxGeneralsByUserOnTarget, "b"),
    FIELD(MaxGeneralsPerCooperativeAttackSlot, "ca"),
    FIELD(GeneralsSpeed, "m"),
    FIELD(ElementDominationFactor, "e"),
    FIELD(SkillsSharpeningByLevel, "h"),
    FIELD(RankInfos, "p"),
    FIELD(AwakeningBonusByLevel, "f"),
    FIELD(GeneralCollectionSlotPrices, "j"),
    FIELD(SlotsOpeningCount, "k"))

template <class E>
static List<int32_t> ValuesOf() {
    // Each call starts a new list, so running Cache() twice replaces the values instead of
    // appending them again.
    auto values = List<int32_t>::New();
    // The values come from the enum's member table, so a member added there shows up without a
    // change here.
    for (const auto& member : EnumTableOf<E>().members) values.Add(static_cast<int32_t>(member.value));
    return values;
}

void StaticGeneralsData::Cache() {
    _ranks = ValuesOf<GeneralRank>();
    _rarities = ValuesOf<GeneralRarity>();
    _elements = ValuesOf<GeneralElement>();
}

}
