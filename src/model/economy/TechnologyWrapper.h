#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class LocationNote;
class SceneObject;
class SceneObjectType;
class TechnologyLevelInfo;
class TreeElement;
enum class InventoryItemTier : int32_t;
enum class TechnologyTreeId : int32_t;
struct ArmyLimits;
struct MarchLimits;

class TechnologyWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnChanged{"Technologies.OnChanged"};

    /// Those that were ever begun. Never absent.
    List<Ref<SceneObject>> Get() const;
    /// Null when it was never begun.
    Ref<SceneObject> Find(int32_t typeId) const;
    /// Or else the one for sale; null when it isn't sold.
    Ref<SceneObject> operator[](int32_t typeId) const;
    bool HasActiveTechnology(int32_t typeId, int32_t level) const;
    /// What it gives at its level; null before it has one.
    static Ref<const TechnologyLevelInfo> GetLevelInfo(const SceneObject& technology);
    /// The same of all that have one.
    List<Ref<const TechnologyLevelInfo>> GetLevelInfos() const;

    List<Ref<SceneObject>> TechnologiesInProgress() const;
    bool IsTechnologyInProgress() const { return !TechnologiesInProgress().IsNullOrEmpty(); }
    List<DateTime> GetTechnologyFinishTimes() const;
    // Null when there is none.
    Ref<SceneObject> ResearchingTechnology() const { return TechnologiesInProgress().FirstOrDefault(); }
    /// One that has a level already; the next one: one that doesn't.
    Ref<SceneObject> UpgradingTechnology() const;
    Ref<SceneObject> DiscoveringTechnology() const;
    Ref<SceneObject> GetTheFastestResearchingTecnology() const;
    /// Up to their last levels.
    bool AllTechnologiesResearched() const;

    // What the levels reached add up to.

    /// How many marches of each kind may be on their way at once.
    MarchLimits GetMovingUnitCountLimit() const;
    /// The upkeep that a march may have; 0 for any.
    ArmyLimits GetArmySizeLimit() const;
    int32_t GetCooperativeAdditionalSlotCount() const;
    /// Of a kind of bonus for troops.
    int32_t GetTroopsBonus(Dictionary<int32_t, int32_t> TechnologyLevelInfo::* bonus, int32_t troopsTypeId) const;
    int32_t GetTechnologiesAttackBonus(int32_t troopsTypeId) const;
    int32_t GetTechnologiesDefenceBonus(int32_t troopsTypeId) const;
    int32_t GetTechnologiesSpeedBonus(int32_t troopsTypeId) const;
    /// How long all troops in hospital together may take to heal.
    TimeSpan GetHospitalHealingQueueLimit() const;
    /// How much more dust items of that tier give.
    double GetDustBonusCoeff(InventoryItemTier tier) const;
    /// Of its resource, an hour; 0 for anything but a dynamic mine.
    double GetDynamicMineMiningSpeed(const Ref<const LocationNote>& note, bool withEffectBonus) const;

    /// How far the player has developed such troops; 0 for not at all.
    int32_t GetTroopLevel(int32_t troopsTypeId) const;
    static bool TechnologyRequiresDrawings(const SceneObjectType& type);
    /// All that have to be researched before.
    static List<Ref<const SceneObjectType>> GetPrecedingTechnologies(const SceneObjectType& type);
    /// Those that wait only for their own drawings.
    List<Ref<const SceneObjectType>> GetNearestUnlearnedTechnologiesWithDrawings() const;
    /// The lowest row of the tree that the player has reached, or its first element; null without any.
    Ref<const TreeElement> GetLastResearchedTechnology(TechnologyTreeId treeId) const;
};

class TechnologyWrapper : public TechnologyWrapperReadOnly {
public:
    using TechnologyWrapperReadOnly::TechnologyWrapperReadOnly;

    void Add(const Ref<SceneObject>& technology);
    void Remove(const Ref<SceneObject>& technology);
    /// A certain technology gives a mining bonus for good.
    void TrySetMiningBonus();
};

}
