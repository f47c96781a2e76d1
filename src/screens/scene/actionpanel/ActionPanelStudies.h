#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// A row for a skill that the hero or the dragon is learning. The player can speed it up.
class ActionPanelStudyContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelStudyContext)
public:
    StringProperty Name;
    StringProperty LevelName;
    Child<JobContext> Job;

    /// Does nothing. `ContextList` requires this function, but the row finds its data itself.
    void Set(int32_t) {}
    virtual void OpenForm() = 0;

protected:
    /// Shows the name and the level of the skill that is being learned, and returns its job. Returns null if no skill
    /// is being learned.
    virtual Ref<BoostState> ShowStudy(const UserReadGuard& user) = 0;
    void Refresh(const UserReadGuard& user) override { Job->Set(user, ShowStudy(user)); }
};

class ActionPanelSkillContext : public ActionPanelStudyContext {
    VANTREL_OBJECT(ActionPanelSkillContext)
    void OpenForm() override;

protected:
    Ref<BoostState> ShowStudy(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
};

class ActionPanelDragonAbilitiesContext : public ActionPanelStudyContext {
    VANTREL_OBJECT(ActionPanelDragonAbilitiesContext)
public:
    /// Opens the description of the skill that is being learned.
    void OpenForm() override;
    /// Opens the screen with all skills of the dragon.
    void OpenDragonAbilities();

protected:
    Ref<BoostState> ShowStudy(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;

private:
    int32_t _typeId = 0;  // the ability that is being learned, for `OpenForm`
};

}
