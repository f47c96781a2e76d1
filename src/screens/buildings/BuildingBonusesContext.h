#pragma once

#include "model/player/UserRef.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Says what the name of a bonus contains.
enum class BonusNaming { Bonus, Resource, BonusAndResource };

/// A bonus of a building, with its current value and the value at the next level.
class BuildingBonusContext : public Context {
    VANTREL_OBJECT(BuildingBonusContext)
    BoolProperty IsResource;
    IntProperty ResourceType;
    /// The `BuildingBonusType`, which selects the picture. Bonuses for a resource show the resource instead.
    IntProperty Kind;
    StringProperty Name, Current, Next;

    struct Values {
        BuildingBonus Current;
        String Next = "";
        BonusNaming NamedAfter = BonusNaming::Bonus;
    };
    void Set(const Values& values);
};

/// The list of a building's bonuses.
class BuildingBonusesContext : public Context {
    VANTREL_OBJECT(BuildingBonusesContext)
    Child<ContextList<BuildingBonusContext>> Bonuses;
    /// The name that all bonuses have in common. If they have different names, it says which level has these bonuses.
    /// "" if the building has its highest level and no bonuses.
    StringProperty Title;

    void Set(const UserReadGuard& user, const SceneObject& building);
};

/// A row for a level of a building, with its bonuses. The bonus "new troops go to the bunker automatically" is shown
/// only at the first level that has it.
class BuildingLevelContext : public Context {
    VANTREL_OBJECT(BuildingLevelContext)
    StringProperty Level;
    BoolProperty IsCurrentLevel;
    Child<ContextList<BuildingBonusContext>> Bonuses;

    struct Values {
        int32_t Level;
        bool IsCurrent;
        List<BuildingBonus> Bonuses;
    };
    void Set(const Values& values);
};

/// The screen with the bonuses of all levels of a building.
class BuildingLevelsInfoContext : public FormContext<BuildingLevelsInfoState> {
    VANTREL_OBJECT(BuildingLevelsInfoContext)
    Child<ContextList<BuildingLevelContext>> Levels;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
