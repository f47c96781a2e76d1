#pragma once

#include "screens/scene/navigation/SideButtonsContext.h"

namespace vantrel {

/// The result of the alliance members' activity. `Shutdown`: the alliance will be closed, because its members aren't
/// active enough. `Prize`: a reward is waiting for the player.
VANTREL_ENUM(AllianceActivityType, int32_t, Shutdown = 0, NoPrize = 1, Prize = 2)

/// The buttons at the edges of the main scene. They show how many new things wait on the screens that they open.
class MainNavigationContext : public RefreshableContext {
    VANTREL_OBJECT(MainNavigationContext)
public:
    /// Connects properties to the context of the main scene, so this context must already exist.
    MainNavigationContext();

    /// The part of the main scene that is shown: the base, the future city or the map. Contains a `MainSceneModes`.
    WrapperProperty<int32_t> MainSceneMode;
    /// True while the report of a battle is about to open by itself. The tutorial then doesn't point at the mail.
    WrapperProperty<bool> IsReportOpeningSoon;
    IntProperty AllUnreadMailItemsCount;
    IntProperty AllianceHelpRequestsCount, AllianceJoinRequestsCount;
    IntProperty AllianceActivityIcon;
    IntProperty ExternalBuildingsBrokenCount;
    BoolProperty BlackMarketDiscount;
    IntProperty UnreadChatCount;
    /// True if the newest chat messages are shown. This ends some minutes after the last message.
    BoolProperty ShowsChat;
    Child<SideButtonsContext> Side;

    void OnGoToMapClick();
    void OnGoToSectorClick();
    void OnShowAllianceClick();
    void OnShowCommandCenterClick();
    void OnShowMailClick();
    void OnShowChatClick();
    void OnShowFeaturesClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
