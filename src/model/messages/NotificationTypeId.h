#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The kinds of notifications that the player can receive outside the game.
VANTREL_ENUM(NotificationTypeId, int32_t, Other = 0, SectorReconSuccessful = 1, SectorRaidSuccessful = 2,
             EnemyIsComing = 3, ReinforcementArrived = 4, SomeoneHasSentHisCaravansToYou = 5, MessageReceived = 6,
             YouHaveBeenAcceptedToTheAlliance = 7, YouHaveBeenRemovedFromAlliance = 8, DragonsArrived = 9,
             AllianceMemberAdded = 10, AllianceMemberRankChanged = 11, AllianceAchievementCompleted = 12,
             TowerReconSuccessful = 13, TowerAttackRepulsed = 14, TowerAttackSuccessful = 15,
             FriendAcceptGameInvitation = 16, FriendSendYouGift = 17, AllianceMissionStarted = 18,
             AllianceMissionNewStep = 19, TroopsArrivedToSector = 20, BonusWillExpireIn5Hours = 21,
             DragonHitsEnabled = 30, BuildingFinished = 100, ResearchFinished = 101, SkillFinished = 102,
             TroopsFinished = 103, DailyQuestFinished = 104, ResourcesConversionFinished = 105,
             RobberyAvailable = 106, DailyQuestsRefresh = 107, BankPackageExpired = 108,
             LoyaltyProgramExpired = 109, AddedNewRaidLocations = 110, UnitArrived = 111,
             CaravansCameToRecipient = 112, UnitReturned = 113, AvailableChestAward = 114, GiftsAvailable = 115,
             ResourceConsumptionBoostExpired = 116, ResourceBoostExpired = 117, UserEffectExpired = 118,
             InventoryItemDismantled = 119, InventoryItemUpgraded = 120, DragonExpired = 121, AbilityFinished = 122,
             BuildingAvailable = 123, ExternalBuildingFinished = 124, ExternalBuildingDeployed = 125,
             ExternalBuildingRevived = 126, TroopsTierFinished = 127, NoviceProtection = 200, Virality = 201,
             TournamentStarted = 300, MultiplierActivated = 301, TournamentClosed = 302, GlobalEventStarted = 303,
             GlobalEventExpiring = 304)

/// The groups of notifications on the settings screen. The configuration assigns the types to the groups.
VANTREL_ENUM(NotificationSettingsGroup, int32_t, Sector = 0, Alliance = 1, MessagesAndCaravans = 2,
             Reinforcement = 3, Attacks = 4, Towers = 5, Virality = 6)

}
