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

/// The tab with the dragon and its active abilities. The player pays to activate them for a limited time.
class DragonInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(DragonInfoTabContext)
public:
    StringProperty Name;
    BoolProperty DragonIsActive;
    Child<ContextList<DragonBonusListItemContext>> Abilities;
    /// The remaining time of the active abilities, or the duration of the next activation.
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
    /// Activates the dragon. Asks for a confirmation if resources would be lost. The player has already accepted the
    /// loss of the resources in `accepted`.
    void Activate(const List<ResourceTypeId>& accepted);
};

/// The popup where the player gives the dragon another name. The first change is free.
class ChangeDragonNamePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(ChangeDragonNamePopupContext)
    StringProperty NewName{""};
    /// The price for a new name, in gold.
    IntProperty Price;

    void OnRename();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen of the dragon, `FormType::DragonInfoForm`.
class DragonInfoContext : public FormContext<Object> {
    VANTREL_OBJECT(DragonInfoContext)
public:
    Child<DragonInfoAnimationContext> AnimationContext;
    Child<DragonInfoTabContext> Info;
    Child<DragonBattleContext> Battle{AnimationContext.operator const Ref<DragonInfoAnimationContext>&()};
    Child<DragonAbilitiesTreeContext> AbilitiesTree;
    /// The tabs are in the order of `DragonTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, Battle, AbilitiesTree}};
    // A tab gets a mark if the player can do something there. `CanActivateDragon` is for the first tab,
    // `HasEnergyForBattle` for the second and `CanResearchAbilityNow` for the third.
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
