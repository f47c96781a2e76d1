#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BuildingLevelInfo;
class RequiredObject;
class SceneObject;
class TroopsTierObjLevelInfo;
class TroopsTierTypeLevelInfo;
enum class TroopsKindId : int32_t;

/// The levels of troops. Troops that rise in level together are a tier. A tier gains experience in battles. Its
/// next level requires experience, time and level-up points. The player gets these points with each player level.
class TroopsLevelWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using TierLevels = Dictionary<int32_t, Ref<TroopsTierObjLevelInfo>>;

    const UserEvent<> OnChanged{"TroopsLevelWrapper.OnChanged"};

    /// Returns the level and experience of each tier of troops. Returns null if the player has no tier data yet.
    TierLevels GetTierLevels() const;
    // GetLevelInfo() and GetLevelInfoByTroopsId() return the level of a group of troops (tier). They return null if the
    // tier was never upgraded, or if the troops belong to no tier.
    Ref<TroopsTierObjLevelInfo> GetLevelInfo(int32_t troopsTierId) const;
    Ref<TroopsTierObjLevelInfo> GetLevelInfoByTroopsId(int32_t troopsTypeId) const;
    /// Returns the requirements of this level, or null if the level doesn't exist.
    static Ref<const TroopsTierTypeLevelInfo> GetTierTypeLevelInfo(int32_t troopsTierId, int32_t level);
    double GetTroopsTierExperience(int32_t troopsTierId) const;
    static bool IsTroopsUpgradable(int32_t troopsTypeId);
    static bool IsTroopUpdateInProgress(const Ref<TroopsTierObjLevelInfo>& levelInfo);

    /// Returns how many level-up points the player has left. If this number isn't stored yet, assumes that the player
    /// hasn't used any points.
    int32_t LevelUpPoints() const;
    /// Returns how many points a player has received in total up to this level.
    static int32_t GetTotalLevelUpPointsOnLevel(int32_t level);

    // Checks of what the player still needs to raise a tier to a level. A null `level` means that the tier has already
    // reached the highest level, so nothing is missing.
    bool IsRequirementsMet(const Ref<const TroopsTierTypeLevelInfo>& level, int32_t tierId) const;
    bool IsTroopCanUpgradeRightNow(int32_t nextLevel, int32_t troopTypeId) const;
    /// Returns the buildings and technologies that the player still needs for this level, or null if nothing is
    /// missing.
    List<Ref<const RequiredObject>> GetMissingRequiredObjects(const Ref<const TroopsTierTypeLevelInfo>& level) const;
    double GetMissingBattleExperience(const Ref<const TroopsTierTypeLevelInfo>& level, int32_t tierId) const;
    int32_t GetMissingLevelUpPoints(const Ref<const TroopsTierTypeLevelInfo>& level) const;
    /// Returns the groups of troops (tiers) that have enough experience for the next level or have reached the last
    /// one. Returns null if there is no experience at all.
    List<int32_t> GetXpReadyTierIds() const;

    /// Returns the troops that gain more experience from this level of a building, or null if there are none.
    /// `includeMutants` also includes mutants, which are a stronger form of regular troops.
    static List<int32_t> GetAffectedTroops(const BuildingLevelInfo& level, bool includeMutants);
    static List<int32_t> GetAffectedTroops(const SceneObject& building, bool includeMutants);
    /// Returns the type of the building in which this group of troops (tier) is upgraded, or -1 if the tier is unknown.
    static int32_t GetUpgradeTroopsBuildingId(int32_t troopsTierId);
    static int32_t GetMaxUpgradePoints(int32_t troopsTierId);
    /// The player gets upgrade points for each level of a tier, and uses them to improve the attack or the defence of
    /// its troops. Some tiers accept only one of the two. Returns true if this tier accepts points of this kind.
    static bool TakesPointsOf(TroopsKindId kind, int32_t troopsTierId);

    void AddLevelUpPoints(int32_t points);
    /// Takes level-up points from the player. If the player has fewer than `points`, takes all of them.
    void RemoveLevelUpPoints(int32_t points);
    void InitLevelUpPointsIfNeeded();

    /// Adds experience to a tier of troops. A negative value removes experience.
    void AddBattleExperience(int32_t tierId, double experience);
    /// Returns the level of this group of troops (tier). Creates its data with level 1 if the tier was never upgraded.
    Ref<TroopsTierObjLevelInfo> GetOrInitLevelInfo(int32_t troopsTierId);
};

}
