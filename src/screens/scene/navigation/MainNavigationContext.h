#pragma once

#include "screens/scene/navigation/SideButtonsContext.h"

namespace vantrel {

/// What has come of the alliance's activity: it is to be closed for lack of it, nothing yet, or a prize for the player.
VANTREL_ENUM(AllianceActivityType, int32_t, Shutdown = 0, NoPrize = 1, Prize = 2)

/// The buttons below the sector and the map, and those beside them, with what waits behind each.
class MainNavigationContext : public RefreshableContext {
    VANTREL_OBJECT(MainNavigationContext)
public:
    /// With the scene's context, which must be there.
    MainNavigationContext();

    /// Of the main scene.
    WrapperProperty<int32_t> MainSceneMode;
    IntProperty AllUnreadMailItemsCount;
    IntProperty AllianceHelpRequestsCount;
    IntProperty AllianceActivityIcon;
    IntProperty ExternalBuildingsBrokenCount;
    BoolProperty BlackMarketDiscount;
    Child<SideButtonsContext> Side;

    void OnGoToMapClick();
    void OnGoToSectorClick();
    void OnShowAllianceClick();
    void OnShowCommandCenterClick();
    void OnShowMailClick();
    void OnShowFeaturesClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
