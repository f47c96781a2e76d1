#pragma once

#include <optional>

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class BoostState;
enum class AllianceHelpRequestTypeId : int32_t;

/// Something that the player's commander or dragon learns, and the ways to have it sooner.
class ActionPanelStudyContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelStudyContext)
public:
    BoolProperty InProgress;
    StringProperty Name;
    StringProperty LevelName;
    StringProperty TimeLeft;
    FloatProperty Progress;
    IntProperty BoostType;
    StringProperty BoostText;
    /// In gold; 0 when it is free.
    IntProperty BoostCost;

    /// There is one for each entry of a list.
    void Set(int32_t) {}
    void OnBoostButtonClick();
    virtual void OpenForm() = 0;

protected:
    /// Fills in what it is called. Null when nothing is learned.
    virtual Ref<BoostState> FindStudy(const UserReadGuard& user) = 0;
    /// What the alliance can be asked for; absent for nothing.
    virtual std::optional<AllianceHelpRequestTypeId> GetHelp(const UserReadGuard& user) const { return {}; }
    virtual void AskForHelp() {}
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<BoostState> _study;
    bool _isFinishing = false;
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

protected:
    Ref<BoostState> FindStudy(const UserReadGuard& user) override;
    std::optional<AllianceHelpRequestTypeId> GetHelp(const UserReadGuard& user) const override;
    void AskForHelp() override;
    void Subscribe(const UserReadGuard& user) override;

private:
    int32_t _typeId = 0;
};

}
