#pragma once

#include "screens/dragon/DragonAbilitiesTreeContext.h"
#include "screens/dragon/DragonBattleContext.h"
#include "screens/dragon/DragonBonusContexts.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class ResourceTypeId : int32_t;

/// The dragon himself, and the abilities that work for a while once the player has paid for them.
class DragonInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(DragonInfoTabContext)
public:
    StringProperty Name;
    BoolProperty DragonIsActive;
    Child<ContextList<DragonBonusListItemContext>> Abilities;
    /// For which they work, or would.
    StringProperty LeftTime;
    Child<DragonResourcesContext> UserDragonResources, Price;

    void OnChangeName();
    void OnSelectAbilities();
    void OnActivateDragon() { Activate({}); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// Asks about whatever speaks against it. The player has accepted that his stores lose some of these resources.
    void Activate(const List<ResourceTypeId>& accepted);
    void Execute();
};

/// `PopupType::ChangeDragonNamePopup`. The first new name is free.
class ChangeDragonNamePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(ChangeDragonNamePopupContext)
    StringProperty NewName{""};
    /// In gold.
    IntProperty Price;

    void OnRename();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// `FormType::DragonInfoForm`
class DragonInfoContext : public FormContext<Object> {
    VANTREL_OBJECT(DragonInfoContext)
public:
    Child<DragonInfoAnimationContext> AnimationContext;
    Child<DragonInfoTabContext> Info;
    Child<DragonBattleContext> Battle{AnimationContext.operator const Ref<DragonInfoAnimationContext>&()};
    Child<DragonAbilitiesTreeContext> AbilitiesTree;
    /// By `DragonTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, Battle, AbilitiesTree}};
    // Something can be done there.
    BoolProperty CanActivateDragon, HasEnergyForBattle, CanResearchAbilityNow;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void OnTabChanged();

    Ref<vantrel::TabNavigation> _shown;
};

}
