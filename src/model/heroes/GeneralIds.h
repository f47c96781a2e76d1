/*
 * Defines the numbers behind the types, rarities, ranks, elements and skills of generals. Other
 * code calculates with them: RaiseGeneralRankCmd uses a rank as the number of victims and adds 1
 * for the next rank, so ThreeStars needs at least 3 victims and becomes 4, FourStars.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/* Each type belongs to at most one group in GeneralExtensions, which lists its types by name. A
   new type is in no group until it is added there, like SpyAttackDefenceGeneral1 and
   RobberyGeneral. */
VANTREL_ENUM(GeneralTypeId, int32_t, SectorAttackGeneral1 = 1001, SectorDefenceGeneral1 = 2001,
             SpyAttackDefenceGeneral1 = 3001, DynamicMineAttackGeneral1 = 4001, DynamicMineDefenceGeneral1 = 5001,
             TowerAttackGeneral1 = 6001, TowerDefenceGeneral1 = 7001, AllianceCityAttackGeneral1 = 8001,
             AllianceCityDefenceGeneral1 = 9001, TitaniteUraniumGeneral1 = 10000, TitaniteMoneyGeneral1 = 11000,
             UraniumMoneyGeneral1 = 12000, RaidLocationAttack = 13000, RaidLocationDefence = 14000,
             RobberyGeneral = 15000)

VANTREL_ENUM(GeneralRarity, int32_t, FirstRarity = 1, SecondRarity = 2, ThirdRarity = 3, FourthRarity = 4,
             FifthRarity = 5)

VANTREL_ENUM(GeneralRank, int32_t, OneStar = 1, TwoStars = 2, ThreeStars = 3, FourStars = 4, FiveStars = 5,
             SixStars = 6)

VANTREL_ENUM(GeneralElement, int32_t, Rock = 1, Paper = 2, Scissors = 3)

VANTREL_ENUM(GeneralSkillTypeId, int32_t, InfantryBonus = 1, ArmoredBonus = 2, ArtileryBonus = 3, AirBonus = 4,
             SpyBonus = 5, TitaniumProduction = 6, TitaniumCapacity = 7, UraniumProduction = 8, UraniumCapacity = 9,
             MoneyProduction = 10, MoneyCapacity = 11, TitaniumRobbedBonus = 12, UraniumRobbedBonus = 13,
             MoneyRobbedBonus = 14)

}
