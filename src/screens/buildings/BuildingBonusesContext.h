#pragma once

#include "model/player/UserRef.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A bonus of a building, with its current value and the value at the next level.
class BuildingBonusContext : public SimpleContext {
    VANTREL_OBJECT(BuildingBonusContext)
    BoolProperty IsResource;
    IntProperty ResourceType;
    /// The `BuildingBonusType`, which selects the picture. Bonuses for a resource show the resource instead.
    IntProperty Kind;
    StringProperty Name, Current, Next;
    /// The name of the resource, or "" if no other row has the same `Name`.
    StringProperty ResourceName;

    struct Values {
        BuildingBonus Current;
        String Next = "";
        /// True if the row must name the resource, because another row has the same name for another resource.
        bool NamesResource = false;
    };
    void Set(const Values& values);
};

/// The list of a building's bonuses.
class BuildingBonusesContext : public SimpleContext {
    VANTREL_OBJECT(BuildingBonusesContext)
    Child<ContextList<BuildingBonusContext>> Bonuses;
    // The titles above the columns for the current and the next level. A title is "" if the building has no such level.
    StringProperty CurrentTitle, NextTitle;

    void Set(const UserReadGuard& user, const SceneObject& building);
};

/// A row for a level of a building, with its bonuses. The bonus "new troops go to the bunker automatically" is shown
/// only at the first level that has it.
class BuildingLevelContext : public SimpleContext {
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
