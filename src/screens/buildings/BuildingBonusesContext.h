#pragma once

#include "model/player/UserRef.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// One thing that a building gives, now and with its next level.
class BuildingBonusContext : public SimpleContext {
    VANTREL_OBJECT(BuildingBonusContext)
    BoolProperty IsResource;
    IntProperty ResourceType;
    StringProperty Name, Current, Next;

    struct Values {
        BuildingBonus Current;
        String Next = "";
    };
    void Set(const Values& values);
};

/// What a building gives.
class BuildingBonusesContext : public SimpleContext {
    VANTREL_OBJECT(BuildingBonusesContext)
    Child<ContextList<BuildingBonusContext>> Bonuses;
    // Above the values; "" for none.
    StringProperty CurrentTitle, NextTitle;

    void Set(const UserReadGuard& user, const SceneObject& building);
};

/// All that a level of a building gives. What comes on top stands only where it is new.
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

/// What each level of a building gives.
class BuildingLevelsInfoContext : public FormContext<BuildingLevelsInfoState> {
    VANTREL_OBJECT(BuildingLevelsInfoContext)
    Child<ContextList<BuildingLevelContext>> Levels;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
