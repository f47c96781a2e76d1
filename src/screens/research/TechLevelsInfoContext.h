#pragma once

#include "model/player/UserRef.h"
#include "screens/research/TechnologyBonuses.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObject;

/// A row with the bonuses of one level of a technology.
class TechLevelInfoItemContext : public Context {
    VANTREL_OBJECT(TechLevelInfoItemContext)
    BoolProperty IsCurrentLevel;
    StringProperty Level;
    Child<ContextList<TechnologyBonusContext>> Bonuses;

    /// Shows the bonuses of `level`. If a bonus has changed, also shows its value at `previousLevel`.
    void Set(const TechnologyLevel& level, TechnologyLevel previousLevel = {});
};

/// Parameters of the screen that lists the bonuses of all levels of a technology.
class TechLevelsInfoState : public StateFor<FormType::TechLevelsInfoForm> {
public:
    UserRef<SceneObject> SceneObjectRef;

    TechLevelsInfoState() = default;
    explicit TechLevelsInfoState(UserRef<SceneObject> technology) : SceneObjectRef(std::move(technology)) {}
};

/// The screen with the bonuses of all levels of a technology.
class TechLevelsInfoContext : public FormContext<TechLevelsInfoState> {
    VANTREL_OBJECT(TechLevelsInfoContext)
    StringProperty BonusName;
    Child<ContextList<TechLevelInfoItemContext>> Levels;
    StringProperty Description;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
