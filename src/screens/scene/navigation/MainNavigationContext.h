#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// What has come of the alliance's activity: it is to be closed for lack of it, nothing yet, or a prize for the player.
VANTREL_ENUM(AllianceActivityType, int32_t, Shutdown = 0, NoPrize = 1, Prize = 2)

/// The buttons below the sector and the map, with what waits behind them.
class MainNavigationContext : public RefreshableContext {
    VANTREL_OBJECT(MainNavigationContext)
public:
    /// With the scene's context, which must be there.
    MainNavigationContext();

    /// Of the main scene.
    WrapperProperty<int32_t> MainSceneMode;
    IntProperty AllUnreadMailItemsCount;
    /// News to all players.
    IntProperty EventsCount;
    IntProperty AllianceHelpRequestsCount;
    IntProperty AllianceActivityIcon;
    IntProperty ExternalBuildingsBrokenCount;
    BoolProperty BlackMarketDiscount;
    /// On the market's troops alone.
    BoolProperty TroopsPurchaseDiscount;
    /// The player can choose what his wisdom brings.
    BoolProperty IsNewMastery;

    void OnGoToMapClick();
    void OnGoToSectorClick();
    void OnShowBlackMarketClick();
    void OnShowAllianceClick();
    void OnShowUnitShopClick();
    void OnShowCommandCenterClick();
    void OnShowMailClick();
    void OnShowSettingsClick();
    void OnShowFeaturesClick();
    void OnTechsButtonClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
