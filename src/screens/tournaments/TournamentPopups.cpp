/*
 * Picks the text of one popup and the countdown of another, and decides when each of them closes
 * by itself. The first takes its text from the tournament type in its state and, while enabled,
 * listens to popups, forms and the modes of the scene. The second works out the remaining wait
 * anew at each refresh. Handlers attached in `OnEnabled` must be detached in `OnDisabled`.
 */
#include "screens/tournaments/TournamentPopups.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/LocationNote.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TournamentStatsType.h"
#include "net/ServerTimeManager.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TournamentCallToActionPopupContext, PopupContextBase, FIELD(Description), METHOD(ClosePopup))
VANTREL_TYPE(CooloffAlertPopupContext, PopupContextRefreshableBase, FIELD(Time), METHOD(ClosePopup))

bool TournamentCallToActionState::Has(TournamentStatsType type) {
    using enum TournamentStatsType;
    return type == PvP || type == TowerTroopsKilled || type == DowngradeEnemyAllianceCity ||
           type == AllianceCityTroopsKilled;
}

/// Tells the player which enemy to choose on the map: a player, a tower or the city of an alliance.
void TournamentCallToActionPopupContext::Set() {
    using enum TournamentStatsType;
    const auto type = CurrentState()->Type;
    // This default serves both city types that `Has` accepts. A type newly added to `Has` gets it
    // too, unless it has its own line below.
    const char* key = "popups-tournamentCallToAction-description-chooseAllianceHQEnemy";
    if (type == PvP) key = "popups-tournamentCallToAction-description-chooseEnemy";
    if (type == TowerTroopsKilled) key = "popups-tournamentCallToAction-description-chooseAllianceTowerEnemy";
    Description.SetLocalizedValue(key);
}

/// Closes this popup as soon as the player opens a screen, another popup or another mode of the map.
void TournamentCallToActionPopupContext::OnEnabled() {
    _subscriber.Subscribe(AppViewModel::Popups()->PopupChanged(), [this](const Link<IPopupState>& popup) {
        // Skips this popup's own type, so that a change that reports this popup doesn't close it.
        if (popup && popup->Type() != PopupType::TournamentCallToActionPopup) CloseInNextFrame();
    });
    _subscriber.Subscribe(AppViewModel::Forms()->OnFormStateChanged(), [this](const Link<IFormState>& form) {
        if (form && form->IsOpened()) CloseInNextFrame();
    });
    const auto& scene = MainSceneManager::Scene();
    // Without a scene, the two subscriptions above still work.
    if (!scene) return;
    scene->MainSceneMode.OnChange.Subscribe(_onModeChanged);
    scene->GlobalMap->GlobalMapMode.OnChange.Subscribe(_onMapChanged);
    scene->GlobalMap->SectorTransfer->ShowSectorTeleport.OnChange.Subscribe(_onMapChanged);
}

void TournamentCallToActionPopupContext::OnDisabled() {
    _subscriber.Unsubscribe();
    const auto& scene = MainSceneManager::Scene();
    if (!scene) return;
    // The scene's handlers aren't held by `_subscriber`, so each is removed here with the same
    // `Action` member that was added.
    scene->MainSceneMode.OnChange.Unsubscribe(_onModeChanged);
    scene->GlobalMap->GlobalMapMode.OnChange.Unsubscribe(_onMapChanged);
    scene->GlobalMap->SectorTransfer->ShowSectorTeleport.OnChange.Unsubscribe(_onMapChanged);
}

void TournamentCallToActionPopupContext::OnModeChanged() {
    // Other changes of the scene's mode leave the popup open, unlike `OnMapChanged`, which closes
    // it unconditionally.
    if (MainSceneManager::Scene()->SectorActive()) CloseInNextFrame();
}

void CooloffAlertPopupContext::Refresh(const UserReadGuard& user) {
    const auto until = user.Alliance().Tactics().GetCooloffExpiration(CurrentState->City);
    // No expiration counts as zero time left, so it closes the popup just like an expired one.
    // With 30 seconds left, the text is updated instead.
    const auto left = until ? *until - AppModel::ServerTime().UtcNow() : TimeSpan();
    if (left <= TimeSpan()) return ClosePopup();
    Time.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::Full));
}

}
