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

/// The ranks of troops. Battles give a tier of troops experience, and its next level takes that, points which the
/// player gets with his own levels, and time.
class TroopsLevelWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using TierLevels = Dictionary<int32_t, Ref<TroopsTierObjLevelInfo>>;

    const UserEvent<> OnChanged{"TroopsLevelWrapper.OnChanged"};

    /// Absent for none.
    TierLevels GetTierLevels() const;
    // Null for a tier that was never upgraded, and for troops without a tier.
    Ref<TroopsTierObjLevelInfo> GetLevelInfo(int32_t troopsTierId) const;
    Ref<TroopsTierObjLevelInfo> GetLevelInfoByTroopsId(int32_t troopsTypeId) const;
    /// What reaching that level takes; null when there is no such level.
    static Ref<const TroopsTierTypeLevelInfo> GetTierTypeLevelInfo(int32_t troopsTierId, int32_t level);
    double GetTroopsTierExperience(int32_t troopsTierId) const;
    static bool IsTroopsUpgradable(int32_t troopsTypeId);
    static bool IsTroopUpdateInProgress(const Ref<TroopsTierObjLevelInfo>& levelInfo);

    /// All that have come with the player's level, as long as nobody has counted them.
    int32_t LevelUpPoints() const;
    /// All that a player of that level has ever got.
    static int32_t GetTotalLevelUpPointsOnLevel(int32_t level);

    // What is missing for a level; nothing for an absent one.
    bool IsRequirementsMet(const Ref<const TroopsTierTypeLevelInfo>& level, int32_t tierId) const;
    bool IsTroopCanUpgradeRightNow(int32_t nextLevel, int32_t troopTypeId) const;
    /// Absent for none.
    List<Ref<const RequiredObject>> GetMissingRequiredObjects(const Ref<const TroopsTierTypeLevelInfo>& level) const;
    double GetMissingBattleExperience(const Ref<const TroopsTierTypeLevelInfo>& level, int32_t tierId) const;
    int32_t GetMissingLevelUpPoints(const Ref<const TroopsTierTypeLevelInfo>& level) const;
    /// Tiers with enough experience for their next level, or at their last one; absent without any experience.
    List<int32_t> GetXpReadyTierIds() const;

    /// Troops that get more experience from a building of that level; absent for none.
    static List<int32_t> GetAffectedTroops(const BuildingLevelInfo& level, bool includeMutants);
    static List<int32_t> GetAffectedTroops(const SceneObject& building, bool includeMutants);
    /// -1 for an unknown tier.
    static int32_t GetUpgradeTroopsBuildingId(int32_t troopsTierId);
    static int32_t GetMaxUpgradePoints(int32_t troopsTierId);
    /// Of attack or of defence: troops of the other kind may take none.
    static bool TakesPointsOf(TroopsKindId kind, int32_t troopsTierId);
};

class TroopsLevelWrapper : public TroopsLevelWrapperReadOnly {
public:
    using TroopsLevelWrapperReadOnly::TroopsLevelWrapperReadOnly;

    void AddLevelUpPoints(int32_t points);
    /// As many as there are, at most.
    void RemoveLevelUpPoints(int32_t points);
    void InitLevelUpPointsIfNeeded();

    /// Below 0 to take some.
    void AddBattleExperience(int32_t tierId, double experience);
    /// At level 1 when there was none.
    Ref<TroopsTierObjLevelInfo> GetOrInitLevelInfo(int32_t troopsTierId);
};

}
