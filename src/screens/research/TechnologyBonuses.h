#pragma once

#include <optional>

#include "viewmodel/Context.h"

namespace vantrel {

class TechnologyLevelInfo;
enum class ResourceTypeId : int32_t;

/// A bonus that a technology has at a certain level, as shown to the player.
struct TechnologyBonus {
    String Name;
    String Value;
    /// The type of resource. It is shown instead of the name. Null if the bonus isn't about a resource.
    std::optional<ResourceTypeId> Resource;
    /// The value at the previous level, or "" if it is equal to the value at this level.
    String Before = "";
};

/// A level of a technology, with options for showing its bonuses.
struct TechnologyLevel {
    int32_t TypeId = 0;
    int32_t Level = 0;
    /// Null if the technology doesn't have this level.
    Ref<const TechnologyLevelInfo> Info;
    bool IsCurrent = false;
    /// Hides attack and defence bonuses that are 0.
    bool HidesZeroBonus = false;
    /// Hides how large an army can be at temporary mines, towers and alliance cities. Only the table with all levels of
    /// the technology shows these limits.
    bool HidesSpecialTargets = false;
    /// The bonus for joint attacks can also announce what this level adds, for example that more players can take part.
    /// If true, the announcement is left out.
    bool HidesWhatIsNew = false;
};

/// Returns all bonuses of the level. The list is empty if there are none.
List<TechnologyBonus> GetTechnologyBonuses(const TechnologyLevel& level);

class TechnologyBonusContext : public Context {
    VANTREL_OBJECT(TechnologyBonusContext)
    BoolProperty IsResource;
    IntProperty ResourceType;
    StringProperty BonusName, Bonus, Before;

    void Set(const TechnologyBonus& bonus);
};

}
