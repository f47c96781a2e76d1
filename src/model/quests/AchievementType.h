/*
 * Describes achievements as configuration that doesn't depend on a player. A type combines its id,
 * kind and texts with levels handled by LeveledTypeInfo, and each level pairs a points threshold
 * with its prizes. The player's progress is kept in Achievement objects, which find their type by
 * TypeId.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;
class Resources;
class Troops;

// AchievementsWrapper::GetPoints() casts these numbers to StatsTypeId, except for InvitationSent,
// FriendsRegistered and FriendsReached15. TitaniteMining therefore reads statistic 10, and a new
// value needs a statistic with the same number or its own case there. No name has the number 31,
// so GetPoints() returns 0 for it.
VANTREL_ENUM(AchievementTypeId, int32_t, RatingTop10 = 0, RatingWin = 1, SectorsLiberation = 2, ReinforcementsSent = 3,
             FunctionalBuildings = 4, FunctionalBuildingsUpgrade = 5, DecorBuildings = 6, DefensiveBuildings = 7,
             ResourcesMining = 8, MoneyMining = 9, TitaniteMining = 10, UraniumMining = 11, TechnologiesLearning = 12,
             TechnologiesUpgrading = 13, InfantryTroopsTraining = 14, ArmouredTroopsTraining = 15,
             ArtilleryTroopsTraining = 16, AerospaceTroopsTraining = 17, AttackingTroopsTraining = 18,
             DefensiveTroopsTraining = 19, SuccessfulIntelligence = 20, InvitedFriends = 21, ClanMembers = 22,
             OwnOffersAccepted = 23, TitaniteTreasureBoxes = 24, UraniumTreasureBoxes = 25, MoneyTreasureBoxes = 26,
             CyborgsCreated = 27, InvitationSent = 28, FriendsRegistered = 29, FriendsReached15 = 30, SectorAttack = 32)

VANTREL_ENUM(AchievementKindId, int32_t, Battle = 0, Vantrel = 1, Peaceful = 2, Building = 3, Gathering = 4,
             Resource = 5, Invitation = 6)

class AchievementTypeLevelInfo : public Object {
    VANTREL_OBJECT(AchievementTypeLevelInfo)
    double Value = 0;  // total number of points for this level
    Ref<const Troops> TroopsPrize;
    // The namespace is needed because the member has the same name as its class.
    Ref<const vantrel::Resources> Resources;
    int32_t SkillPoints = 0;
    double GoldMoneyPrize = 0;
    int32_t ConstructionBlockPrize = 0;
    Dictionary<int32_t, int32_t> BlackMarketItemsPrize;
    int32_t VipPoints = 0;
    int32_t RobberyCounter = 0;
};

class AchievementType : public Object, public LeveledTypeInfo<AchievementTypeLevelInfo> {
    VANTREL_OBJECT(AchievementType)
    AchievementTypeId TypeId{};
    AchievementKindId KindId{};
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
};

}
