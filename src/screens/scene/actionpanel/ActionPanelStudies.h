#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// Something that the player's commander or dragon learns, and the ways to have it sooner.
class ActionPanelStudyContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelStudyContext)
public:
    StringProperty Name;
    StringProperty LevelName;
    Child<JobContext> Job;

    /// There is one for each entry of a list.
    void Set(int32_t) {}
    virtual void OpenForm() = 0;

protected:
    /// Fills in what it is called. Null when nothing is learned.
    virtual Ref<BoostState> FindStudy(const UserReadGuard& user) = 0;
    void Refresh(const UserReadGuard& user) override { Job->Set(user, FindStudy(user)); }
};

class ActionPanelSkillContext : public ActionPanelStudyContext {
    VANTREL_OBJECT(ActionPanelSkillContext)
    void OpenForm() override;

protected:
    Ref<BoostState> FindStudy(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
};

class ActionPanelDragonAbilitiesContext : public ActionPanelStudyContext {
    VANTREL_OBJECT(ActionPanelDragonAbilitiesContext)
public:
    /// About what is learned.
    void OpenForm() override;
    /// To all that it can learn.
    void OpenDragonAbilities();

protected:
    Ref<BoostState> FindStudy(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;

private:
    int32_t _typeId = 0;
};

}
