#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/troops/TroopsInfoContext.h"
#include "screens/troops/home/ShieldEffectContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// Lets the player activate an item that enlarges the bunker for a limited time.
class BunkerTroopsCapacityEffectContext : public RefreshableContext {
    VANTREL_OBJECT(BunkerTroopsCapacityEffectContext)
    BoolProperty IsEnabled, IsEffectActive;
    /// The capacity of the bunker in percent of its normal capacity, for example 150 if the effect adds 50%.
    IntProperty EffectPower;
    Child<CountdownTimerContext> CountDown;

    void OnAction();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen of the bunker, where the player hides troops from attacks.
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
    /// The reason why the player can't hide troops yet, or "".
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
