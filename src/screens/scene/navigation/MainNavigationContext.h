#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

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
    /// The alliance was active, and the player can claim his prize for it.
    BoolProperty HasAlliancePrize;
    IntProperty ExternalBuildingsBrokenCount;
    BoolProperty BlackMarketDiscount;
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
