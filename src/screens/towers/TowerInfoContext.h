#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/towers/FortificationContexts.h"
#include "screens/towers/SendAntigenContext.h"
#include "screens/towers/TowerConversionTabContext.h"
#include "screens/towers/TowerHistoryTabContext.h"
#include "screens/towers/TowerUnitsTabContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The tab with general information about a tower. Members can upgrade it here.
class TowerInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(TowerInfoTabContext)
public:
    /// The tower's picture. A tap on it shows the tower on the map.
    Child<TowerAvatarContext> Avatar;
    StringProperty MapPos;
    /// The radius of the territory that the alliance gets from this tower, in tiles of the map.
    IntProperty CurrentRadius;
    /// The radius of this territory at the tower's next level, or 0 if the tower has its highest level.
    IntProperty NextRadius;
    /// The defence bonus for all troops in the tower, for example "10%". "" if the tower's fortifications give the
    /// bonus instead.
    StringProperty DefenceBonus;
    /// The amount of antigen in the tower and its limit, for example "120/500".
    StringProperty AntigenCount;
    FloatProperty AntigenOccupancy;
    BoolProperty ShowSendAntigenButton;
    Child<TowerUpgradeContext> Upgrade;
    Child<ContextList<FortificationsItemContext>> Fortifications;

    void Set(const UserRef<Location>& tower);
    void OnSendAntigen();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { ShowFortifications(user); }

private:
    void ShowFortifications(const UserReadGuard& user);

    UserRef<Location> _tower;
};

/// The screen of a tower that the player's alliance holds.
class TowerInfoContext : public FormContext<TowerInfoState> {
    VANTREL_OBJECT(TowerInfoContext)
public:
    Child<TowerInfoTabContext> TowerInfo;
    Child<TowerUnitsTabContext> TowerGarrison;
    Child<TowerConversionTabContext> TowerConversion;
    Child<SendAntigenContext> SendAntigen;
    Child<TowerHistoryTabContext> TowerHistory;
    Child<TabsContext> Tabs{
        std::initializer_list<Ref<Context>>{TowerInfo, TowerGarrison, TowerConversion, SendAntigen, TowerHistory}};

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
