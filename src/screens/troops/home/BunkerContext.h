#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/troops/TroopsInfoContext.h"
#include "screens/troops/home/ShieldEffectContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// More room in the bunker for a while, by an item.
class BunkerTroopsCapacityEffectContext : public RefreshableContext {
    VANTREL_OBJECT(BunkerTroopsCapacityEffectContext)
    BoolProperty IsEnabled, IsEffectActive;
    /// In percent of what there is without it.
    IntProperty EffectPower;
    Child<CountdownTimerContext> CountDown;

    void OnAction();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Where the player hides troops.
class BunkerContext : public FormContextBase {
    VANTREL_OBJECT(BunkerContext)
public:
    BunkerContext();

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<TroopsInfoControlContext> TroopsInfo;
    Child<TabsContext> Tabs;
    Child<DropDownContext> KindIdDropDown;
    Child<BunkerTroopsCapacityEffectContext> BunkerTroopsCapacity;
    Child<ShieldEffectContext> ShieldEffect;
    Child<AutoHideContext> AutoHide;
    /// Why nobody can hide there yet; "" when they can.
    StringProperty LockedBunkerText;
    BoolProperty IsBunkerEmpty, CanHideTroops;

    void OnClickSendToBunker();
    void OnClickReturnFromBunker();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const Action<> _onFilter{this, &BunkerContext::MarkAsDirty};
    void OnTabChangeByUser() { TabNavigation->SetCurrentIndex(Tabs->Index()); }
    const Action<> _onTabChangeByUser{this, &BunkerContext::OnTabChangeByUser};
};

}
