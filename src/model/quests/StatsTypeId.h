/*
 * Gives each kind of player statistic a fixed number.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/* The values are written out and run from 0 to 32 without gaps, so a new name in the middle can't
   shift the others; the next free number is 33. Since 0 is a real entry, RatingTop10, a
   zero-initialized value can't be used to mean "none". */
VANTREL_ENUM(StatsTypeId, int32_t, RatingTop10 = 0, RatingWin = 1, SectorsLiberation = 2, ReinforcementsSent = 3,
             FunctionalBuildings = 4, FunctionalBuildingsUpgrade = 5, DecorBuildings = 6, DefensiveBuildings = 7,
             ResourcesMining = 8, MoneyMining = 9, TitaniteMining = 10, UraniumMining = 11, TechnologiesLearning = 12,
             TechnologiesUpgrading = 13, InfantryTroopsTraining = 14, ArmouredTroopsTraining = 15,
             ArtilleryTroopsTraining = 16, AerospaceTroopsTraining = 17, AttackingTroopsTraining = 18,
             DefensiveTroopsTraining = 19, SuccessfulIntelligence = 20, InvitedFriends = 21, ClanMembers = 22,
             OwnOffersAccepted = 23, TitaniteTreasureBoxes = 24, UraniumTreasureBoxes = 25, MoneyTreasureBoxes = 26,
             CyborgsCreated = 27, CaravansSent = 28, DailyQuestCompleted = 29, AllianceDailyQuestCompleted = 30,
             VipDailyQuestCompleted = 31, SuccessfulAttack = 32)

}
