#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The kinds of letters and reports.
VANTREL_ENUM(MessageTypeId, int32_t, UserMessage = 10, BattleResult = 20, ReinforcementArrived = 21,
             TroopsSentBack = 22, ResourcesArrived = 30, TechnologyResearched = 40, DrawingPartResearched = 41,
             DrawingPartArrived = 42, ClanInvited = 50, ClanAccepted = 51, ClanDeclined = 52, ClanCancelled = 53,
             AllianceInvited = 60, AllianceRequestAccepted = 61, AllianceRequestDeclined = 62, AllianceRemoved = 63,
             AllianceRankChanged = 64, AllianceAchievementCompleted = 65, AllianceGlobalMessage = 66,
             AllianceMemberAdded = 67, AllianceMemberRankChanged = 68, AllianceMemberDeleted = 69,
             RaidLocationAdded = 70, WeeklyRatingWinners = 80, WeeklyLoyaltyWinners = 81,
             AllianceDiplomaticStateOffered = 90, AllianceDiplomaticStateChanged = 91,
             AllianceDiplomaticStateCancelled = 92, AllianceDiplomaticStateTermination = 93,
             AllianceDiplomaticStateTerminationCancelled = 94, AllianceDiplomaticStateTerminationConfirmed = 95,
             AllianceDiplomaticStateTerminated = 96, AllianceDiplomaticEventStateTerminated = 97, VipStatusSet = 100,
             GlobalMissionRating = 110, PvPRating = 120, ElderPlayerReturned = 121, AllianceAcceptedHelpMessage = 130,
             VipContinuationSucceeded = 131, VipContinuationFailed = 132, ChatBan = 133, RemovedRoadOverlap = 134,
             TeleportationSucceeded = 140, TeleportationFailed = 141, TeleportationTargetHasMoved = 142,
             TeleportationTargetIsInactive = 143, TournamentFinish = 150, DynamicMineResourcesArrived = 160,
             DynamicMineTargetMineCantBeAttacked = 161, AllianceCityCreationResult = 170,
             AllianceCityUpgradeStart = 171, AllianceCityTechnologyUpgradeStart = 172,
             AllianceCityTeleportationResult = 180, AllianceCityBuyResourcesResult = 190,
             AllianceCityUnitsMoveBack = 195, AggressiveDepositRefund = 200, AllianceCitiesEnabled = 210,
             AllianceCityDeleted = 215, UserUnderNoviceProtection = 220, ExternalSlotNotFound = 230,
             ExternalSlotNotActive = 231, ExternalSlotTargetHasMoved = 232, ExternalBuildingNotFound = 233,
             ExternalBuildingIsBroken = 234, GeneralsLimitViolation = 240, InactiveAllianceDeleted = 250,
             DemotionInactiveLeader = 251, SubstituteDemotionInactiveLeader = 252, CooperativeAttackNotFound = 400,
             CooperativeAttackSlotIsTaken = 401, CooperativeAttackLimitOverflow = 402,
             CooperativeAttackSupportedWasExcluded = 403, CooperativeAttackIsArrivedToSlot = 404,
             CooperativeAttackTroopsWereRevoked = 405, CooperativeAttackUnitWasLate = 406,
             CooperativeAttackCancelled = 407, CooperativeAttackTroopsWereRevokedPermissions = 408,
             CooperativeAttackSlotOpeningFailed = 409, CooperativeAttackSlotOpeningAndTakingFailed = 410,
             ReturnNonAllianceReinforcements = 500, VipOfferTake = 510)

}
