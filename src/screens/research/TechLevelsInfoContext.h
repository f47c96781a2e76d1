#pragma once

#include "model/player/UserRef.h"
#include "screens/research/TechnologyBonuses.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObject;

/// A level of a technology with what it gives.
class TechLevelInfoItemContext : public SimpleContext {
    VANTREL_OBJECT(TechLevelInfoItemContext)
    BoolProperty IsCurrentLevel;
    StringProperty Level;
    Child<ContextList<TechnologyBonusContext>> Bonuses;

    /// `before` is the level that it follows, to compare with.
    void Set(const TechnologyLevel& level, TechnologyLevel before = {});
};

/// `FormType::TechLevelsInfoForm`
class TechLevelsInfoState : public Object {
public:
    UserRef<SceneObject> SceneObjectRef;

    TechLevelsInfoState() = default;
    explicit TechLevelsInfoState(UserRef<SceneObject> technology) : SceneObjectRef(std::move(technology)) {}
};

/// What each level of a technology gives.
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
