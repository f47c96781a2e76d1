#include "screens/scene/MainSceneContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/map/MapManager.h"
#include "model/map/TrackedMapManager.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(MainSceneContext, RefreshableContext,
    FIELD(MainSceneMode), FIELD(SceneTransitionActive), FIELD(IsSoundEnabled), FIELD(IsMusicEnabled),
    FIELD(UserInAlliance), FIELD(UserAllianceId), HIDDEN(Sector), HIDDEN(GlobalMap), FIELD(Chat), FIELD(Notifications),
    FIELD(LevelUpManager), FIELD(GeneralLevelUpManager), FIELD(Purchases), FIELD(Vip), FIELD(DailyRewards),
    FIELD(AutoFirstOpening), FIELD(DelayedOffers), FIELD(ServiceMessages), FIELD(AutoBattleReportOpening),
    FIELD(AutoAcademyInvite))

/// Popups in the `PopupQueue` wait while the player uses the action panel or a tool of the map, for example the keypad
/// for coordinates. So the queue must be informed when the panel or a tool closes.
MainSceneContext::MainSceneContext() {
    for (auto* tool : {&IsActionPanelOpen, &GlobalMap->MapPosInput->IsShowMapPosInput,
                       &GlobalMap->ExternalBuildings->IsPlacing, &GlobalMap->SectorTransfer->ShowSectorTeleport,
                       &GlobalMap->CityPlaces->ShowAllianceCityPlaces})
        tool->OnChange.Subscribe(_onToolChanged);
}

void MainSceneContext::Initialize(const UserReadGuard&) {
    // Deliver purchases that were paid but not delivered yet.
    AppModel::Payments().ProcessLost();
    AppModel::Payments().UpdateSubscriptionStatus();
}

void MainSceneContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.GameSettings().OnChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
}

void MainSceneContext::Refresh(const UserReadGuard& user) {
    IsSoundEnabled.Set(user.GameSettings().SoundsEnabled());
    IsMusicEnabled.Set(user.GameSettings().MusicEnabled());
    UserInAlliance.Set(user.Alliance().HasAlliance());
    UserAllianceId.Set(user.Alliance().UserAllianceId().value_or(-1));
}

void MainSceneContext::LogScreen(Link<IFormState> form) {
    if (form && form->IsOpened())
        AppModel::Analytics().LogScreen(vantrel::ToString(form->Type()));
    else if (!AppViewModel::Forms()->FormsChainOpened())
        AppModel::Analytics().LogScreen(SectorActive() ? "Sector" : "GlobalMap");
}

void MainSceneContext::OnDisabled() {
    AppViewModel::Forms()->OnFormStateChanged().Unsubscribe(_onForm);
    // The scene has ended. Disable the base or the map, whichever was shown.
    Sector->Disable();
    GlobalMap->Disable();
}

/// Shows the map instead of the base.
void MainSceneContext::OpenMap() {
    GlobalMap->Enable();
    Sector->Disable();
    MainSceneMode.Set(MainSceneModes::Map);
    SceneTransitionActive.Set(false);
    Notifications->MarkAsDirty();  // some notifications are shown only over the base
    AppModel::Analytics().LogScreen("GlobalMap");
}

/// Shows the base instead of the map. `layer` selects the ordinary base or the future city, which is the second part of
/// the base.
void MainSceneContext::OpenSector(SceneLayer layer) {
    // The server reports changes on the map only while the map is open. So forget the map, and load it again next time.
    AppModel::Map().Clear(MapCacheTypeId::Map);
    AppModel::TrackedMap().ClearTracked();
    GlobalMap->Disable();
    Sector->Sector->Show(layer);
    Sector->Enable();
    MainSceneMode.Set(layer == SceneLayer::Future ? MainSceneModes::FutureSector : MainSceneModes::Sector);
    SceneTransitionActive.Set(false);
    Notifications->MarkAsDirty();  // some notifications are shown only over the base
    AppModel::Analytics().LogScreen("Sector");
}

}
