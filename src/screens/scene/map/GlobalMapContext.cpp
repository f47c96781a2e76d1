#include "screens/scene/map/GlobalMapContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNoteManager.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapWrapper.h"
#include "model/map/NoteCommands.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapContext, RefreshableContext,
    FIELD(Sectors), FIELD(Locations), FIELD(TowerLocations), FIELD(AllianceCities), FIELD(CityPlaces),
    FIELD(SectorTransfer), FIELD(Raids), FIELD(HasRaids), FIELD(Monsters), FIELD(Units), FIELD(RaidUnits),
    FIELD(OtherUnits), FIELD(ExternalBuildings), FIELD(Place), FIELD(GlobalMapMode), FIELD(MapPosInput),
    FIELD(UnitInfo), FIELD(SquadAmount), FIELD(CommandExecuting), FIELD(ShowPointerForAnnexTutorial),
    METHOD(OnGoHomeClick), METHOD(OnGoToRaidersClick), METHOD(OnGoMapOwnSector), METHOD(OnGoToDemoUserClick),
    METHOD(OnGoToButtonClick), METHOD(OnSwitchModeClick), METHOD(OnMoveBaseClick), METHOD(OnNotes),
    METHOD(OnRadarButtonClick), METHOD(OnExternalBuildingsClick))

/// Subscribes to the camera and to the tools of the map. When the visible part changes, the map requests the objects
/// there. When the player chooses a place in a tool, the camera moves there.
GlobalMapContext::GlobalMapContext() {
    CurrentRect.OnChange.Subscribe(_onRectChanged);
    CurrentTowersRect.OnChange.Subscribe(_onRectChanged);
    CurrentPosition.OnChange.Subscribe(_onMoved);
    CurrentTowersPosition.OnChange.Subscribe(_onMoved);
    MapPosInput->Chosen.Subscribe(_onPlaceChosen);
    MapPosInput->IsShowMapPosInput.OnChange.Subscribe(_onKeypadShown);
    CityPlaces->CityChanged.Subscribe(_onRectChanged);
    CityPlaces->PlaceWanted.Subscribe(_onPlaceChosen);
}

void GlobalMapContext::Initialize(const UserReadGuard&) {
    // Show the player's own base at once, because it is known before the server answers.
    if (const auto own = AppModel::UserNotes()[AppModel::UserId()]) Sectors->Set(List<Ref<const UserNote>>{own});
}

void GlobalMapContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Updates the marches, the raid locations and the monsters on the map. If the player's base has moved, also requests
/// the visible part of the map again.
void GlobalMapContext::Refresh(const UserReadGuard& user) {
    UserPosition.Set(user.MapPos());
    ShowTargets(user);
    ShowUnits(user);
    ShowOtherUnits(AppModel::UnitNotes().GetByMapRect(*CurrentRect.GetRect()));
    const bool hasBaseMoved = UserPosition.Value() != std::exchange(_lastUserPosition, UserPosition.Value());
    if (hasBaseMoved) RefreshMap();
    UpdateOccupiedLocations(user);
    // The quest about outposts (`Annex`) has a button that leads to the map. If the player has just tapped it, point to
    // the map's button for outposts.
    ShowPointerForAnnexTutorial.Set(QuestsUtils::Hints().LastTappedQuest ==
                                    FeatureQuestId::WatchExternalBuildingsIntroVideoPrototypeId);
}

/// Some mines (`DynamicMine`) disappear when they are empty, or when nobody has occupied them for too long. The server
/// doesn't report this, so removes these mines from the map. Also keeps the towers up to date.
void GlobalMapContext::RefreshOnNormalized(const UserReadGuard&) {
    auto remaining = List<Ref<const LocationNote>>::New();
    for (const auto& each : Locations->GetContexts()) {
        const auto& note = static_cast<const GlobalMapLocationContext&>(*each).Note();
        if (!note->IsDynamicMine() || !note->IsExpiredDynamicMine()) remaining.Add(note);
    }
    if (remaining.Count() < Locations->Count()) Locations->Set(remaining);
    // The server doesn't report when another alliance has taken a tower. So request the towers every 30 seconds while
    // the player is looking at them. `CanSend` returns false until this time has passed.
    if (IsTowersMode() && !_isRequesting && _towersUpdate->CanSend()) RefreshTowers(/*isQuiet=*/true);
}

void GlobalMapContext::OnEnabled() {
    _subscriber.Subscribe(AppModel::TrackedMap().MapUpdated, {this, &GlobalMapContext::OnMapTracked});
    // When the connection is back, load what couldn't be loaded without it. If this fails too, don't repeat it at once:
    // while only the map's requests fail, the connection seems to come back every second.
    _subscriber.Subscribe<GlobalEventConnectionChanged>("GlobalMapContext", [this](const auto&) {
        if (!GameServerConnectionStatus::IsLost() && std::exchange(_mayRetryAtOnce, false)) RefreshMap();
    });
    // Forget the part of the map that was visible at the last visit, because the camera may now show another one. The
    // view sets the new part right after this, which starts the first request. Each `Set` calls RefreshMap(). So begin
    // with the map that is shown, or its old part would be requested again.
    (IsTowersMode() ? CurrentTowersRect : CurrentRect).Set({});
    CurrentRect.Set({});
    CurrentTowersRect.Set({});
}

void GlobalMapContext::OnDisabled() {
    _subscriber.Unsubscribe();
    CloseTools();
    CloseMenus();
}

void GlobalMapContext::CloseMenus() {
    using enum PopupType;
    for (const auto menu : {GlobalMapDynamicLocationMenuPopup, GlobalMapRaidLocationMenuPopup,
                            GlobalMapMonsterLocationMenuPopup, GlobalMapAllianceCityPlacePopup,
                            GlobalMapLocationMenuPopup, GlobalMapAllianceCityMenuPopup, GlobalMapSectorMenuPopup,
                            GlobalMapTowerMenuPopup, GlobalMapUnitMenuPopup, GlobalMapExternalBuildingMenuPopup})
        AppViewModel::Popups()->Close(menu);
}

/// A dead monster stays visible while the player's troops are still marching to it.
void GlobalMapContext::ShowTargets(const UserReadGuard& user) {
    const MapRectStruct& seen = CurrentRect;
    Raids->Set(user.Raids().FilterLocations(seen));
    HasRaids.Set(Raids->Count() > 0);
    const auto isHunted = [units = user.Units().Get()](const UserMonster& monster) {
        return units.Any(UnitIs::ThisUser && UnitIs::TargetedToGeneralMonster && UnitIs::WithTarget(monster.Id));
    };
    Monsters->Set(user.Generals().Monsters().Get().Where([&](const auto& monster) {
        return monster->Position && seen.Contains(*monster->Position) && (monster->HpLeft > 0 || isHunted(*monster));
    }));
}

/// Shows the marches that concern the player: the player's own marches, marches to the player, and joint attacks with
/// the player's troops. Marches to raid locations have a list of their own.
void GlobalMapContext::ShowUnits(const UserReadGuard& user) {
    constexpr int64_t DemoUser = 0;
    const auto moving = user.Units().Get().Where(UnitIs::Moving);
    RaidUnits->Set(moving.Where(UnitIs::TargetedToRaidLocation));
    // Don't show marches to the demo player, because that player's base can only be visited. The bunker is inside the
    // player's own base, so marches to it have no route on the map.
    Units->Set(moving.Where(!UnitIs::TargetedToRaidLocation && !UnitIs::WithTarget(DemoUser) &&
                            !UnitIs::WithOrder(TroopsOrderId::Bunker)));
}

void GlobalMapContext::UpdateOccupiedLocations(const UserReadGuard& user) {
    auto occupied = user.Units().FindOccupiedLocationIds();
    // Also count troops that were called home but haven't left yet, because they still occupy their location.
    occupied.AddRange(user.Units()
                     .Get()
                     .Where(UnitIs::ThisUser && UnitIs::PendingDepartureBack)
                     .Where(&Unit::TargetIsLocation)
                     .Select(&Unit::TargetLocationId));
    const auto before = std::exchange(_occupied, occupied);
    const auto justOccupied = occupied.Where([&](int64_t id) { return !before.Contains(id); });
    const auto justLeft = before.Where([&](int64_t id) { return !occupied.Contains(id); });
    if (justOccupied.Count() > 0)
        New<GetOwnLocationsCmd>(justOccupied)
            ->DisableErrorPopup()
            ->IfFinished([self = Ref(this)] { self->MarkAsDirty(); })
            ->Execute();
    if (justLeft.Count() > 0) RequestLeftLocations(justLeft);
}

/// Requests the public data of locations that the player's troops have left. Also requests all visible locations,
/// because they may have new owners, too.
void GlobalMapContext::RequestLeftLocations(const List<int64_t>& ids) {
    auto requested = ids.Clone();
    requested.AddRange(AppModel::LocationNotes().GetByMapRect(*CurrentRect.GetRect()).Select(&LocationNote::Id));
    New<GetLocationNotesCmd>(requested.Distinct())
        ->DisableErrorPopup()
        ->IfOk([self = Ref(this)] {
            const auto seen = AppModel::LocationNotes().GetByMapRect(*self->CurrentRect.GetRect());
            self->Locations->Set(seen.Where(&LocationNote::IsMine));
        })
        ->Execute();
}

/// Shows the marches of other players. Leaves out marches that belong to this player or come to this player, because
/// `Units` already contains them. Also leaves out marches that have arrived. `notes` is null if the server has sent
/// none.
void GlobalMapContext::ShowOtherUnits(const List<Ref<const UnitNote>>& notes) {
    if (!notes) return OtherUnits->Clear();
    OtherUnits->Set(notes.Where([now = AppModel::ServerTime().UtcNow(), self = AppModel::UserId()](const auto& note) {
        return note->OwnerUserId != self && note->TargetUserId != self && note->Arrival > now;
    }));
}

/// Updates the map of bases after the server has reported changes there. While the map of towers is shown, ignores the
/// report, because it isn't about towers.
void GlobalMapContext::OnMapTracked() {
    if (!IsTowersMode()) RefreshMap();
}

/// The player hasn't started the map's requests, so their errors aren't shown. But if the player has signed in on
/// another device, or the game has been updated, a message must say why the map stays empty.
static void HideErrors(MapCmd& cmd) {
    if (!GameCmdCoordinator::IsReplaced() && !GameCmdCoordinator::IsOutdated()) cmd.DisableErrorPopup();
}

/// Only one request runs at a time. If the camera moves in the meantime, the next request starts after the answer.
void GlobalMapContext::RefreshMap() {
    if (!AppModel::IsActive() || !Enabled()) return;
    // Raid locations and monsters are part of the player's own state, so they can be shown without a request.
    if (!IsTowersMode()) ShowTargets(AppModel::ReadUser());
    if (_isRequesting) {
        _mapDirty = true;  // starts the next request after the answer
        return;
    }
    if (IsTowersMode()) return RefreshTowers(/*isQuiet=*/false);
    if (CurrentRect.Value().Square() < 1) return;  // the view hasn't set the visible part yet
    const auto requestedArea = CurrentRect.GetRect();
    _isRequesting = true;
    const Ref self(this);
    const auto cmd = MapManager::CreateMapCmd(*requestedArea);
    HideErrors(*cmd);
    cmd->IfOk([self](const Ref<MapCmd>& cmd) { self->Show(cmd->ResultDto); })
        ->IfRequestStart([self, requestedArea](const auto&) {
            self->CommandExecuting.Set(true);
            self->ShowCached(*requestedArea);  // shows the bases that are already known until the server answers
        })
        ->IfFinished([self, requestedArea](const auto&) {
            // If the player is choosing a place for the alliance's city, show the free places in this area.
            self->CityPlaces->FillEmptySlots(*requestedArea);
            self->OnAnswered();
        })
        ->Execute();
}

void GlobalMapContext::RefreshTowers(bool isQuiet) {
    if (CurrentTowersRect.Value().Square() < 1) return;  // the view hasn't set the visible part yet
    const MapRectStruct requestedArea = CurrentTowersRect;
    _isRequesting = true;
    const Ref self(this);
    const auto cmd = New<GetTowersMapCmd>(*CurrentTowersRect.GetRect());
    HideErrors(*cmd);
    cmd->IfRequestStart([self, isQuiet](const auto&) { self->CommandExecuting.Set(!isQuiet); })
        ->IfOk([self, requestedArea](const Ref<MapCmd>& cmd) {
            self->_mayRetryAtOnce = true;
            if (!self->IsTowersMode()) return;
            const auto& notes = cmd->ResultDto->LocationNotes;
            self->TowerLocations->Set(notes.Where(&LocationNote::IsTower));
            self->AllianceCities->Set(notes.Where(&LocationNote::IsCity));
            self->TowersLocationUpdated.Raise(requestedArea);
        })
        ->IfFinished([self](const auto&) { self->OnAnswered(); });
    if (isQuiet)
        _towersUpdate->Send(cmd);
    else
        cmd->Execute();
}

void GlobalMapContext::OnAnswered() {
    _isRequesting = false;
    CommandExecuting.Set(false);
    const bool wasMapDirty = std::exchange(_mapDirty, false);
    if (wasMapDirty) RefreshMap();
}

void GlobalMapContext::ShowCached(const MapRect& rect) {
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(AppModel::UserNotes().GetByMapRect(rect)));
}

/// Shows the bases, locations and marches that the server has sent for the visible part of the map.
void GlobalMapContext::Show(const Ref<MapOutput>& output) {
    _mayRetryAtOnce = true;
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(output->UserNotes));
    ExternalBuildings->ShowOthers(output->UserNotes);  // the outposts of these players
    const auto findLocations = [&](bool (LocationNote::*isWanted)() const noexcept) {
        if (!output->LocationNotes) return List<Ref<const LocationNote>>();
        return output->LocationNotes.Where([=](const auto& note) { return note->MapPos && (*note.*isWanted)(); });
    };
    Locations->Set(findLocations(&LocationNote::IsMine));
    TowerLocations->Set(findLocations(&LocationNote::IsTower));
    AllianceCities->Set(findLocations(&LocationNote::IsCity));
    if (output->UnitNotes) ShowOtherUnits(output->UnitNotes);
    if (output->MapSize) MapSize.Set(*output->MapSize);
    // `MissingRect` is a part of the map without land, where nothing can stand.
    if (output->MissingRect) MissingRect.Set(*output->MissingRect);
    MapUpdated.Raise();
}

void GlobalMapContext::ShowCoordinates() {
    MapCoordinates.Set(IsTowersMode() ? CurrentTowersPosition.Value() : CurrentPosition.Value());
    const auto& seen = MapCoordinates.Value();
    Place.Set(LocationsHelper::GetMapPosString(vantrel::ToString(seen.X), vantrel::ToString(seen.Y)));
}

bool GlobalMapContext::IsToolOpen() const {
    return MapPosInput->IsShowMapPosInput || ExternalBuildings->IsPlacing || SectorTransfer->ShowSectorTeleport ||
           CityPlaces->ShowAllianceCityPlaces;
}

void GlobalMapContext::CloseTools() {
    MapPosInput->OnHide();
    CityPlaces->ShowAllianceCityPlaces.Set(false);
    CityPlaces->MarkAsDirty();
    SectorTransfer->HideTeleport();
    MakeRoomForKeypad();
}

void GlobalMapContext::MakeRoomForKeypad() {
    ExternalBuildings->EndPlacing();
    UnitInfo->Hide();
}

/// The camera stays at the same position. The first visit to the towers completes a quest.
void GlobalMapContext::InvertMapMode() {
    CloseTools();
    if (IsTowersMode()) {
        TowerLocations->Clear();
        AllianceCities->Clear();
        CurrentPosition.Set(CurrentTowersPosition.Value());
        GlobalMapMode.Set(GlobalMapStates::Normal);
    } else {
        CurrentTowersPosition.Set(CurrentPosition.Value());
        GlobalMapMode.Set(GlobalMapStates::Towers);
        constexpr int32_t NoParameter = 0;
        QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::OpenTowersMap,
                                             NoParameter);
    }
    RefreshMap();
}

void GlobalMapContext::Show(MapPosStruct pos, GlobalMapStates mode) {
    if (GlobalMapMode != mode) InvertMapMode();
    (IsTowersMode() ? CurrentTowersPosition : CurrentPosition).Set(pos);
    MarkAsDirty();  // if a quest has led the player here, the map shows a pointer
}

void GlobalMapContext::OnSwitchModeClick() { Service<MainSceneManager>()->SwitchMap(); }

void GlobalMapContext::OnGoHomeClick() {
    if (UserPosition.Value() == MapPosStruct()) return;
    CurrentPosition.Set(UserPosition.Value());
    CurrentTowersPosition.Set(UserPosition.Value());
    UnitInfo->Hide();
}

void GlobalMapContext::OnGoToRaidersClick() {
    CloseTools();
    LocationsHelper::OpenRaids();
}

void GlobalMapContext::OnGoMapOwnSector() {
    CloseTools();
    Service<MainSceneManager>()->OpenMap();
}

void GlobalMapContext::OnGoToDemoUserClick() {
    MapPosInput->OnHide();
    CurrentPosition.Set(MapPosStruct());
}

void GlobalMapContext::OnGoToButtonClick() { MapPosInput->OnShowHide(); }

/// Closes the keypad, and lets the player select a place for the base.
void GlobalMapContext::OnMoveBaseClick() {
    MapPosInput->OnHide();
    SectorTransfer->OnSectorTeleportClick();
}

void GlobalMapContext::OnNotes() {
    if (Features()->UserContact->Enabled)
        return AppViewModel::Forms()->Open(New<PvpContactsState>(PvpContactsTab::Notes));
    CloseTools();
    AppViewModel::Forms()->Open(FormType::MailFriendsForm);
}

void GlobalMapContext::OnRadarButtonClick() {
    CloseTools();
    Service<IFormOpener>()->OpenRaidLocations();
}

/// Opens the shop for outposts, which stand on the map outside the base. If the player is already choosing a place for
/// an outpost, cancels this choice instead.
void GlobalMapContext::OnExternalBuildingsClick() {
    if (ExternalBuildings->IsPlacing) return ExternalBuildings->EndPlacing();
    if (ShowPointerForAnnexTutorial) {
        // The player has found the button, so the quest stops pointing to it.
        ShowPointerForAnnexTutorial.Set(false);
        QuestsUtils::Hints().LastTappedQuest = QuestHints::NoQuest;
    }
    BuildingShopContext::OpenOutposts();
}

void GlobalMapContext::GoToPosition(MapPosStruct pos) {
    if (MapSize.Value() != MapRectStruct() && !MapSize.Value().Contains(pos))
        return ShowMessage("popups-globalMapAlert-wrongCoordinates");
    (IsTowersMode() ? CurrentTowersPosition : CurrentPosition).Set(pos);
}

}
