#pragma once

#include "model/player/UserRef.h"
#include "screens/dragon/DragonBonusContexts.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Ability;
class AbilityImprovementPrice;
class AbilityType;
class RequiredAbility;

/// An ability that has to be researched before.
class DragonAbilityRequiredItemContext : public SimpleContext {
    VANTREL_OBJECT(DragonAbilityRequiredItemContext)
    IntProperty AbilityId, Level;
    StringProperty Name;

    void Set(const Ref<const RequiredAbility>& required);
    void OnOpenRequired();
};

/// What an ability of the dragon gives, and the buttons to research it.
class DragonAbilityInfoContext : public FormContext<DragonAbilityInfoState> {
    VANTREL_OBJECT(DragonAbilityInfoContext)
public:
    IntProperty AbilityId, TreeNumber;
    IntProperty Level, MaxLevel;
    StringProperty Description;
    BoolProperty IsDeveloped;
    Child<DragonBonusSelectionListItemContext> CurrentBonus, NextBonus;
    Child<ContextList<DragonAbilityRequiredItemContext>> RequiredObjects;

    // To research it.
    BoolProperty IsAvailable, ShowInstantUpgradeControl;
    Child<ResourcesContext> ResourcesPrice, ResourcesInstantPrice;
    Child<DragonResourcesContext> DragonResourcesPrice, DragonResourcesInstantPrice;
    StringProperty ConstructionSeconds;

    // While it is researched.
    BoolProperty InProgress, ShowCancel;
    StringProperty DevelopTime;
    /// From 0 to 1.
    FloatProperty StartValue;
    StringProperty BoostText;
    BoolProperty GoldMoneyBoost;
    IntProperty BoostCost, BoostType;

    void OnBuyClick();
    void OnBuyInstantlyClick();
    void OnBoostClick();
    void OnCancelClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Leave();
    void ShowBonuses(const UserReadGuard& user, const AbilityType& type);
    void ShowPrice(const UserReadGuard& user, const AbilityType& type);
    void ShowProgress(const UserReadGuard& user, const Ref<Ability>& ability);
    template <class TCmd>
    void Run(const Ref<TCmd>& cmd);

    int32_t _lastLevel = 0;
    bool _isRunning = false;  // a command
};

}
