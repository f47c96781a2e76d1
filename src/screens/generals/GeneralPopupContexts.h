#pragma once

#include "screens/forms/GeneralsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// What has become of a general.
class GeneralActivityPopupContext : public PopupContext<GeneralActivityState> {
    VANTREL_OBJECT(GeneralActivityPopupContext)
    IntProperty StateIndex;
    StringProperty Title;
    Child<GeneralItemContext> General;

protected:
    void Set() override;
};

/// One of his skills has grown.
class GeneralSkillLevelUpPopupContext : public PopupContext<GeneralSkillLevelUpState> {
    VANTREL_OBJECT(GeneralSkillLevelUpPopupContext)
    StringProperty GeneralName;
    Child<GeneralSkillContext> Skill;

protected:
    void Set() override;
};

/// Revives a general, until he is alive by himself.
class GeneralBusyPopupContext : public PopupContextRefreshable<GeneralBusyState> {
    VANTREL_OBJECT(GeneralBusyPopupContext)
    Child<GeneralItemContext> General;
    Child<ResourcesContext> Price;

    void OnRevive();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Refills the energy for monsters, until it is full by itself.
class RefreshGeneralEnergyPopupContext : public PopupContextRefreshable<RefreshGeneralEnergyState> {
    VANTREL_OBJECT(RefreshGeneralEnergyPopupContext)
    Child<ResourcesContext> Price;
    StringProperty FullRefreshTime;

    void OnRefreshClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
