#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/dragon/DragonBonusContexts.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Ability;
class AbilityImprovementPrice;
class AbilityType;
class RequiredAbility;

/// A row for an ability that must be researched first.
class DragonAbilityRequiredItemContext : public Context {
    VANTREL_OBJECT(DragonAbilityRequiredItemContext)
    IntProperty EffectTypeId, Level;
    StringProperty Name;

    void Set(const Ref<const RequiredAbility>& required);
    void OnOpenRequired();

private:
    int32_t _typeId = 0;
};

/// The screen of one of the dragon's abilities. Shows its bonus and has buttons to research it.
class DragonAbilityInfoContext : public FormContext<DragonAbilityInfoState> {
    VANTREL_OBJECT(DragonAbilityInfoContext)
public:
    IntProperty EffectTypeId;
    IntProperty Level, MaxLevel;
    StringProperty Description;
    BoolProperty IsDeveloped;
    Child<DragonBonusSelectionListItemContext> CurrentBonus, NextBonus;
    Child<ContextList<DragonAbilityRequiredItemContext>> RequiredObjects;

    // Members that are shown before the research begins.
    BoolProperty IsAvailable, ShowInstantUpgradeControl;
    Child<ResourcesContext> ResourcesPrice, ResourcesInstantPrice;
    Child<DragonResourcesContext> DragonResourcesPrice, DragonResourcesInstantPrice;
    StringProperty ConstructionSeconds;

    // Members that are shown while the ability is being researched.
    Child<JobContext> Job;
    BoolProperty ShowCancel;

    void OnBuyClick();
    void OnBuyInstantlyClick();
    void OnCancelClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Leave();
    void ShowBonuses(const UserReadGuard& user, const AbilityType& type);
    void ShowPrice(const UserReadGuard& user, const AbilityType& type);

    int32_t _lastLevel = 0;
};

}
