#pragma once

#include <optional>

#include "viewmodel/Context.h"

namespace vantrel {

class TechnologyLevelInfo;
enum class ResourceTypeId : int32_t;

/// One thing that a level of a technology gives, as the player reads it.
struct TechnologyBonus {
    String Name;
    String Value;
    /// What it is an amount of, where that stands for its name.
    std::optional<ResourceTypeId> Resource;
    /// What the level before gives of it, where that is something else.
    String Before = "";
};

/// A level of a technology.
struct TechnologyLevel {
    int32_t TypeId = 0;
    int32_t Level = 0;
    /// Null for none.
    Ref<const TechnologyLevelInfo> Info;
    bool IsCurrent = false;
    /// A bonus to attack or defence that is 0 is left out.
    bool HidesZeroBonus = false;
    /// How large an army may be at dynamic mines, emitters and the alliance's city is left out.
    bool HidesSpecialTargets = false;
    /// What joint attacks learn at this level, and keep, is left out.
    bool HidesWhatIsNew = false;
};

/// All that the level gives. Empty for a level without anything.
List<TechnologyBonus> GetTechnologyBonuses(const TechnologyLevel& level);

class TechnologyBonusContext : public SimpleContext {
    VANTREL_OBJECT(TechnologyBonusContext)
    BoolProperty IsResource;
    IntProperty ResourceType;
    StringProperty BonusName, Bonus, Before;

    void Set(const TechnologyBonus& bonus);
};

}
