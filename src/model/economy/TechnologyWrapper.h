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

class TechnologyWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnChanged{"Technologies.OnChanged"};

    /// Returns the technologies that the player has ever started to research. Returns an empty list if there are none.
    List<Ref<SceneObject>> Get() const;
    /// Returns the player's technology of this type, or null if the player has never started to research it.
    Ref<SceneObject> Find(int32_t typeId) const;
    /// Returns the player's technology of this type. If the player has never started to research it, returns an object
    /// with level 0 that screens can show. Returns null if the configuration doesn't contain this type.
    Ref<SceneObject> operator[](int32_t typeId) const;
    bool HasActiveTechnology(int32_t typeId, int32_t level = 1) const;
    /// Returns the configuration of the technology's current level, for example its bonuses. Returns null if the
    /// technology isn't researched yet.
    static Ref<const TechnologyLevelInfo> GetLevelInfo(const SceneObject& technology);
    /// Returns the configuration of the current level of each researched technology.
    List<Ref<const TechnologyLevelInfo>> GetLevelInfos() const;

    List<Ref<SceneObject>> TechnologiesInProgress() const;
    bool IsTechnologyInProgress() const { return !TechnologiesInProgress().IsNullOrEmpty(); }
    List<DateTime> GetTechnologyFinishTimes() const;
    // Returns a technology that is being researched, or null if there is none.
    Ref<SceneObject> ResearchingTechnology() const { return TechnologiesInProgress().FirstOrDefault(); }
    // UpgradingTechnology() returns a technology that is researched again to reach a higher level.
    // DiscoveringTechnology() returns one that is researched for the first time. Both return null if there is none.
    Ref<SceneObject> UpgradingTechnology() const;
    Ref<SceneObject> DiscoveringTechnology() const;
    /// Returns the technology whose research ends first, or null if there is none.
    Ref<SceneObject> GetTheFastestResearchingTechnology() const;
    /// Returns true if all technologies have their highest level.
    bool AllTechnologiesResearched() const;

    // Sums of the bonuses from the player's technologies.

    /// Returns how many marches of each kind the player can have at the same time, for example attacks or caravans. 0
    /// means that there is no limit.
    MarchLimits GetMovingUnitCountLimit() const;
    /// Returns how large an army can be, depending on its target. The size of an army is its upkeep in money per hour,
    /// and not the number of its troops.
    ArmyLimits GetArmySizeLimit() const;
    int32_t GetCooperativeAdditionalSlotCount() const;
    /// Returns the total bonus that the player's technologies give to this type of troops. `bonus` selects the kind of
    /// bonus, for example for attacks.
    int32_t GetTroopsBonus(Dictionary<int32_t, int32_t> TechnologyLevelInfo::* bonus, int32_t troopsTypeId) const;
    int32_t GetTechnologiesAttackBonus(int32_t troopsTypeId) const;
    int32_t GetTechnologiesDefenceBonus(int32_t troopsTypeId) const;
    int32_t GetTechnologiesSpeedBonus(int32_t troopsTypeId) const;
    /// The hospital heals one group of troops after the other. Returns how long this queue can be. The player can't add
    /// troops that would make it longer.
    TimeSpan GetHospitalHealingQueueLimit() const;
    /// Returns the factor by which technologies increase the dust from dismantled items of this tier (`Tier1` to
    /// `Tier4`). A result of 1.1 means 10 percent more dust.
    double GetDustBonusFactor(InventoryItemTier tier) const;
    /// Returns how much the player's troops collect per hour in a dynamic mine, which is a mine with a limited amount
    /// of one resource. `withEffectBonus` says if the player's temporary effects count. Returns 0 for other locations.
    double GetDynamicMineMiningSpeed(const Ref<const LocationNote>& note, bool withEffectBonus) const;

    /// Returns the level of the technology that improves the given troops, or 0 if the player doesn't have it.
    int32_t GetTroopLevel(int32_t troopsTypeId) const;
    static bool TechnologyRequiresDrawings(const SceneObjectType& type);
    /// Returns all technologies that must be researched before this one.
    static List<Ref<const SceneObjectType>> GetPrecedingTechnologies(const SceneObjectType& type);
    /// Some technologies can only be researched with a drawing, which the player collects in parts. Returns those that
    /// the player hasn't researched yet. Leaves out a technology if the player must first research another one that
    /// needs a drawing too.
    List<Ref<const SceneObjectType>> GetNearestUnlearnedTechnologiesWithDrawings() const;
    /// Returns the technology to which the screen of this tree scrolls when it opens. This is the researched technology
    /// in the lowest row, or the first technology of the tree if none is researched. Returns null if the tree is empty.
    Ref<const TreeElement> GetLastResearchedTechnology(TechnologyTreeId treeId) const;

    void Add(const Ref<SceneObject>& technology);
    void Remove(const Ref<SceneObject>& technology);
    /// One technology permanently increases the production of the player's base. Turns this bonus on if the player has
    /// researched that technology.
    void TrySetMiningBonus();
};

}
