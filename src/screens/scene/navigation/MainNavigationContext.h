#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The buttons around the sector and the map, with what waits behind them.
class MainNavigationContext : public RefreshableContext {
    VANTREL_OBJECT(MainNavigationContext)
public:
    /// With the scene's context, which must be there.
    MainNavigationContext();

    /// Of the main scene.
    WrapperProperty<int32_t> MainSceneMode;
    IntProperty AllUnreadMailItemsCount, UnreadDialogsCount, UnreadVantrelReportsCount, UnreadSocialReportsCount,
        UnreadScientificReportsCount, NewsCount, EventsCount;
    IntProperty LocationsCount, RaidLocationsCount;
    BoolProperty BlackMarketDiscount, TroopsPurchaseDiscount;
    BoolProperty ShowBuyExperienceButton;
    BoolProperty GeneralsAvailable, GeneralsEnabled;
    BoolProperty IsActive;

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
    void OnShowRatingClick();
    void OnNewSkillClick();
    void OnGeneralsButtonClick();

protected:
    void OnEnabled() override { IsActive.Set(true); }
    void OnDisabled() override { IsActive.Set(false); }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void RefreshMail(const UserReadGuard& user);

    int32_t _generalsCenterRequiredUserLevel = 0;
};

}
