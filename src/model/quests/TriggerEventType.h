#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// Events after which the server may make the player an offer.
VANTREL_ENUM(TriggerEventType, int32_t, Revenge = 1, BattleFailure = 2, GoldRunningLow = 3, NegativeMoneyProduction = 4,
             OutOfWorkers = 5, JoinedAlliance = 6, OneDrawingLeftToResearch = 7, NoPurchasesBankVisit = 8,
             VipLevelUp = 9, Resurrection = 10, BuildingUpgradeToAdditionalLevel = 11, ExtractorRig = 12,
             BoostResearch = 13, DistributingSkillTree = 14, LongSessions = 15, UpgradeRSSBuildingsToLevel36 = 16,
             StarterPack = 17, Fortification = 21, BattleReportOpened = 1000, BuildingFinished = 1001,
             SkillTreeOpened = 1002, TechTreeOpened = 1004, InventoryBroke = 1005)
}
