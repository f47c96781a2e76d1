#pragma once

#include "screens/bank/PurchasesProcessingContext.h"
#include "screens/chat/MainSceneChatContext.h"
#include "screens/controls/PopupQueue.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/rewards/LevelUpContexts.h"
#include "screens/scene/AutoAcademyInviteContext.h"
#include "screens/scene/AutoOpenContexts.h"
#include "screens/scene/map/GlobalMapContext.h"
#include "screens/scene/sector/SectorContext.h"
#include "screens/vip/MainSceneVipContexts.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

/// The parts of the main scene. `Sector` is the player's base. `FutureSector` is the future city, a second part of the
/// base for advanced players.
VANTREL_ENUM(MainSceneModes, int32_t, Sector = 0, FutureSector = 1, Map = 2)

/// The screen behind all others: the player's sector, or the world map.
class MainSceneContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneContext)
public:
    MainSceneContext();

    IntProperty MainSceneMode;
    /// True during the transition between the base and the map.
    BoolProperty SceneTransitionActive;
    BoolProperty IsSoundEnabled;
    BoolProperty IsMusicEnabled;
    BoolProperty UserInAlliance;
    LongProperty UserAllianceId{-1};
    Child<VantrelSectorHolder> Sector;
    Child<GlobalMapContext> GlobalMap;
    Child<MainSceneChatContext> Chat;
    Child<NotificationsContext> Notifications;
    Child<LevelUpManagerContext> LevelUpManager;
    Child<GeneralLevelUpManagerContext> GeneralLevelUpManager;
    Child<PurchasesProcessingContext> Purchases;
    Child<MainSceneVipContext> Vip;
    Child<MainSceneLoyaltyProgram> DailyRewards;
    Child<AutoFirstOpenContext> AutoFirstOpening;
    Child<PromotionPackDelayedActionsContext> DelayedOffers;
    Child<ServiceMessageDelayedActionsContext> ServiceMessages;
    Child<AutoReportOpeningContext> AutoBattleReportOpening;
    Child<AutoAcademyInviteContext> AutoAcademyInvite;

    /// True while a tab of the action panel is open. The view sets this.
    BoolProperty IsActionPanelOpen;

    /// True while the player uses a list of the action panel, types coordinates or selects a place on the map.
    /// Automatic popups must wait, because the player could tap them by mistake.
    bool IsToolOpen() const { return IsActionPanelOpen || (MapActive() && GlobalMap->IsToolOpen()); }

    bool MainSectorActive() const { return Mode() == MainSceneModes::Sector; }
    bool FutureSectorActive() const { return Mode() == MainSceneModes::FutureSector; }
    bool SectorActive() const { return MainSectorActive() || FutureSectorActive(); }
    bool MapActive() const { return !SectorActive(); }

    // Functions that show the base or the map at once, without a transition. Other screens use `MainSceneManager`.
    void OpenSector(SceneLayer layer);
    void OpenMap();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override { AppViewModel::Forms()->OnFormStateChanged().Subscribe(_onForm); }
    void OnDisabled() override;

private:
    /// Reports to the statistics which screen the player is looking at.
    void LogScreen(Link<IFormState> form);
    const Action<Link<IFormState>> _onForm{this, &MainSceneContext::LogScreen};
    /// Opens the popups that have waited until the player closed a tool.
    const Action<> _onToolChanged = [] { PopupQueue::Instance().OpenNextSoon(); };
    MainSceneModes Mode() const { return MainSceneModes{MainSceneMode.Value()}; }
};

}
