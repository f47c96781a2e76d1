/*
 * Works out what a tier of troops still needs for its next level, and stores the experience and
 * level-up points that count towards it. Requirements come from the shared configuration in
 * StaticData, progress from the player's GameData(). A troops type is first mapped to its tier,
 * then the requirements of the wanted level are compared with the player's objects, experience and
 * points. The reading methods accept missing player data, while the methods that change experience
 * or levels create their dictionaries on first use but need TroopsData to exist.
 */
#include "model/army/TroopsLevelWrapper.h"

#include <algorithm>

#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(TroopsLevelWrapper)

static Ref<const TroopsTier> GetTier(int32_t tierId) { return StaticData::Current()->GetTroopsTier(tierId); }

TroopsLevelWrapper::TierLevels TroopsLevelWrapper::GetTierLevels() const {
    const auto& data = GameData().TroopsData;
    // An empty dictionary is reported as null too, so callers need only one check.
    return data && !data->TiersLevelInfo.IsNullOrEmpty() ? data->TiersLevelInfo : nullptr;
}

Ref<TroopsTierObjLevelInfo> TroopsLevelWrapper::GetLevelInfo(int32_t troopsTierId) const {
    const auto levels = GetTierLevels();
    return levels ? levels.GetValueOrDefault(troopsTierId) : nullptr;
}

Ref<TroopsTierObjLevelInfo> TroopsLevelWrapper::GetLevelInfoByTroopsId(int32_t troopsTypeId) const {
    const auto levels = GetTierLevels();
    return levels ? levels.GetValueOrDefault(StaticData::Current()->GetTroopsTierId(troopsTypeId)) : nullptr;
}

Ref<const TroopsTierTypeLevelInfo> TroopsLevelWrapper::GetTierTypeLevelInfo(int32_t troopsTierId, int32_t level) {
    const auto tier = GetTier(troopsTierId);
    return tier ? tier->GetLevelInfo(level) : nullptr;
}

double TroopsLevelWrapper::GetTroopsTierExperience(int32_t troopsTierId) const {
    const auto& data = GameData().TroopsData;
    return data && data->BattleExperienceByTroopsTierId
               ? data->BattleExperienceByTroopsTierId.GetValueOrDefault(troopsTierId)
               : 0;
}

bool TroopsLevelWrapper::IsTroopsUpgradable(int32_t troopsTypeId) {
    // Tier id 0 stands for troops that belong to no tier.
    return StaticData::Current()->GetTroopsTierId(troopsTypeId) != 0;
}

bool TroopsLevelWrapper::IsTroopUpdateInProgress(const Ref<TroopsTierObjLevelInfo>& levelInfo) {
    return levelInfo && levelInfo->ConstructionInfo && levelInfo->ConstructionInfo->IsInProgress();
}

int32_t TroopsLevelWrapper::LevelUpPoints() const {
    const auto& account = *GameData().Account;
    // A stored number wins even if it is 0. From then on, it no longer follows the player's level
    // by itself.
    return account.LevelUpPoints ? *account.LevelUpPoints : GetTotalLevelUpPointsOnLevel(account.Level);
}

/// Tiers of troops need level-up points to reach their next level. The configuration is a list: for example, the first
/// 10 player levels give 1 point each, and the next 20 levels give 2 points each.
int32_t TroopsLevelWrapper::GetTotalLevelUpPointsOnLevel(int32_t level) {
    const auto& tiers = StaticData::Current()->TroopsTiersData;
    if (!tiers || !tiers->LevelUpPointsGivenBounds) return 0;
    int32_t totalPoints = 0;
    for (const auto& [levelCount, points] : tiers->LevelUpPointsGivenBounds) {
        // With the bounds 10 x 1 and 20 x 2, level 15 takes 10 levels from the first entry and the
        // remaining 5 from the second: 10 + 10 = 20 points. The entries must stay in order, and
        // levels beyond the last one give nothing.
        const int32_t countedLevels = std::min(level, levelCount);
        totalPoints += points * countedLevels;
        level -= countedLevels;
    }
    return totalPoints;
}

bool TroopsLevelWrapper::IsRequirementsMet(const Ref<const TroopsTierTypeLevelInfo>& level, int32_t tierId) const {
    return GetMissingRequiredObjects(level).IsNullOrEmpty() && GetMissingBattleExperience(level, tierId) == 0 &&
           GetMissingLevelUpPoints(level) == 0;
}

bool TroopsLevelWrapper::IsTroopCanUpgradeRightNow(int32_t nextLevel, int32_t troopTypeId) const {
    const int32_t tierId = StaticData::Current()->GetTroopsTierId(troopTypeId);
    const auto level = GetTierTypeLevelInfo(tierId, nextLevel);
    // The null check matters: IsRequirementsMet() returns true for a null level, so a tier at its
    // highest level would otherwise seem ready to upgrade.
    return level && IsRequirementsMet(level, tierId);
}

List<Ref<const RequiredObject>> TroopsLevelWrapper::GetMissingRequiredObjects(
    const Ref<const TroopsTierTypeLevelInfo>& level) const {
    if (!level || !level->RequiredObjects) return nullptr;
    return level->RequiredObjects.Where(
        [&](const auto& required) { return !Owner().Shop().HasRequiredObject(*required); });
}

double TroopsLevelWrapper::GetMissingBattleExperience(const Ref<const TroopsTierTypeLevelInfo>& level,
                                                      int32_t tierId) const {
    if (!level) return 0;
    // If 500 is required, a tier with 320 lacks 180, and one with 700 lacks exactly 0. Callers
    // rely on this lower limit when they compare the result with 0.
    return std::max(0.0, static_cast<double>(level->BattleExperienceRequired) - GetTroopsTierExperience(tierId));
}

int32_t TroopsLevelWrapper::GetMissingLevelUpPoints(const Ref<const TroopsTierTypeLevelInfo>& level) const {
    if (!level) return 0;
    return std::max(0, level->LevelUpPointsRequired - LevelUpPoints());
}

List<int32_t> TroopsLevelWrapper::GetXpReadyTierIds() const {
    const auto& data = GameData().TroopsData;
    if (!data || data->BattleExperienceByTroopsTierId.IsNullOrEmpty()) return nullptr;
    auto readyTierIds = List<int32_t>::New();
    for (const auto& [tierId, experience] : data->BattleExperienceByTroopsTierId) {
        const auto currentLevelInfo = GetLevelInfo(tierId);
        // A tier without level data counts as level 1, the same level with which
        // GetOrInitLevelInfo() creates it.
        const int32_t currentLevel = currentLevelInfo ? currentLevelInfo->Level() : 1;
        // Null at the highest level. GetMissingBattleExperience() then returns 0.
        const auto nextLevelInfo = GetTierTypeLevelInfo(tierId, currentLevel + 1);
        // Only experience is checked here, not buildings or level-up points. The first condition
        // keeps out tiers without experience, which would otherwise be listed at their highest
        // level.
        if (experience > 0 && GetMissingBattleExperience(nextLevelInfo, tierId) == 0) readyTierIds.Add(tierId);
    }
    return readyTierIds;
}

List<int32_t> TroopsLevelWrapper::GetAffectedTroops(const BuildingLevelInfo& level, bool includeMutants) {
    if (level.BattleExperienceBonusPercents.IsNullOrEmpty()) return nullptr;
    const auto configuration = StaticData::Current();
    auto affectedTypeIds = List<int32_t>::New();
    // Only the group ids matter here; the size of each bonus is ignored.
    for (const auto& [groupId, _] : level.BattleExperienceBonusPercents)
        if (const auto troopsTypeIds = configuration->GetTierTroopsIdsByGroup(groupId))
            affectedTypeIds.AddRange(troopsTypeIds.Where([&](int32_t typeId) {
                return TroopsTypeIdExtensions::IsValid(typeId) &&
                       (includeMutants || !TroopsTypeIdExtensions::IsMutant(typeId));
            }));
    return affectedTypeIds;
}

List<int32_t> TroopsLevelWrapper::GetAffectedTroops(const SceneObject& building, bool includeMutants) {
    const auto level = building.IsBuilding() ? building.GetBuildingLevelInfo() : nullptr;
    return level ? GetAffectedTroops(*level, includeMutants) : nullptr;
}

int32_t TroopsLevelWrapper::GetUpgradeTroopsBuildingId(int32_t troopsTierId) {
    const auto tier = GetTier(troopsTierId);
    // The building depends on the group of the tier, so tiers of the same group share it.
    return tier ? StaticData::Current()->UpgradeBuildingIdByGroup()[static_cast<int32_t>(tier->GroupId)] : -1;
}

int32_t TroopsLevelWrapper::GetMaxUpgradePoints(int32_t troopsTierId) {
    const auto tier = GetTier(troopsTierId);
    // Adds up the points of all configured levels, regardless of the level that the player has
    // reached.
    return tier && tier->LevelInfos ? tier->LevelInfos.Sum(&TroopsTierTypeLevelInfo::UpgradePoints) : 0;
}

bool TroopsLevelWrapper::TakesPointsOf(TroopsKindId kind, int32_t troopsTierId) {
    if (Features()->TroopsLevels->TroopsCrossKindPointsApplyEnabled) return true;
    const auto other = kind == TroopsKindId::Attacking ? TroopsKindId::Defensive : TroopsKindId::Attacking;
    const auto tier = GetTier(troopsTierId);
    // Only a tier of the opposite kind refuses the points. For defensive points, an attacking tier
    // returns false, while tiers of kind Defensive, Recon or All return true, and so does an
    // unknown tier.
    return !tier || tier->Kind != other;
}

void TroopsLevelWrapper::InitLevelUpPointsIfNeeded() {
    // Turns the computed number into a stored one; if one is already stored, nothing changes. The
    // computed number includes the current player level. So call this before the level rises if
    // the points of the new level are added separately, or they count twice.
    GameData().Account->LevelUpPoints = LevelUpPoints();
}

void TroopsLevelWrapper::AddLevelUpPoints(int32_t points) {
    InitLevelUpPointsIfNeeded();
    *GameData().Account->LevelUpPoints += points;
}

void TroopsLevelWrapper::RemoveLevelUpPoints(int32_t points) {
    // A negative number would otherwise add points in the subtraction below.
    if (points <= 0) return;
    InitLevelUpPointsIfNeeded();
    auto& held = *GameData().Account->LevelUpPoints;
    held = std::max(0, held - points);
}

void TroopsLevelWrapper::AddBattleExperience(int32_t tierId, double experience) {
    // This is a reference, so a dictionary created below is stored in the player's data.
    auto& sums = GameData().TroopsData->BattleExperienceByTroopsTierId;
    if (!sums) sums = Dictionary<int32_t, double>::New();
    sums.GetOrAdd(tierId) += experience;
}

Ref<TroopsTierObjLevelInfo> TroopsLevelWrapper::GetOrInitLevelInfo(int32_t troopsTierId) {
    auto& levels = GameData().TroopsData->TiersLevelInfo;
    if (!levels) levels = TierLevels::New();
    // Also a reference: assigning the new object to it puts that object into the dictionary, and
    // later calls return the same one.
    auto& level = levels.GetOrAdd(troopsTierId);
    if (!level) {
        level = New<TroopsTierObjLevelInfo>();
        level->ConstructionInfo = New<ConstructionObjInfo>();
        level->ConstructionInfo->Level = 1;
    }
    return level;
}

}
