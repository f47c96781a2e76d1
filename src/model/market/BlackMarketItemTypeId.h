/*
 * Lists the kinds of black market items, so that code can compare the result of
 * BlackMarketItem::ItemTypeId() instead of testing the item's data members.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/* Each number is written out, so the order of the entries doesn't matter, but a new one needs an
   unused number. The range has a gap: 7 is followed by 9, so a loop from 0 to 49 would meet a
   value without a name. ItemsWithoutData is negative, so don't use the value as an array index
   unchecked. */
VANTREL_ENUM(BlackMarketItemTypeId, int32_t, ItemsWithoutData = -1, ResourceItems = 0, InventoryChestItems = 1,
             UpgradePackItems = 2, ResourceBoostItems = 3, ResourceConsumptionItems = 4, BoostItems = 5,
             GemChestItems = 6, GemRemovalItems = 7, VipActivatorItems = 9, VipPointItems = 10, UpdateSectorItems = 11,
             DiscardSkillItems = 12, AdditionalRobberyItems = 13, SlotActivatorItems = 14, ConstructionPointItems = 15,
             ConstructionWorkerItems = 16, InventoryKeyItems = 17, StaticBonusPackItems = 18, SectorTeleportItems = 19,
             InventoryItems = 20, CancelUnitItems = 21, ResetDailyItems = 22, EffectItems = 23,
             BluelightBonusItems = 24, AdditionalRaidLocationsItems = 25, AllianceCityTeleportItems = 26,
             ResearcherItems = 27, ItemDestroyerItems = 28, TowerBoostItems = 29, ExternalBuildingScrews = 30,
             TroopsHiringBoostItems = 31, ExternalSlotActivatorItems = 32, TroopsLevelUpPointsItems = 33,
             RedistributeTroopsTierUpgradePointsItems = 34, CooperativeAttackIncreasePowerItems = 35,
             CooperativeAttackSlotsOpener = 36, DustItems = 37, FortificationPack = 38, TemporarySkin = 39,
             GeneralScrollItems = 40, GeneralSkillImprovementItems = 41, GeneralsXpBoostItems = 42,
             GachaChestItems = 43, GeneralsEnergyRefillItems = 44, AutoCompliteSpecialQuests = 45,
             AdditionalExternalSlotsItems = 46, RefreshFutureInfestationsItems = 47, SubscriptionBonus = 48,
             GeneralUnfreezeItems = 49)

}
