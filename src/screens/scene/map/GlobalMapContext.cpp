#include "screens/scene/map/GlobalMapContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapWrapper.h"
#include "model/map/NoteCommands.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitNoteManager.h"
#include "model/map/UnitWrapper.h"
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
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapContext",
    FIELD(Sectors), FIELD(Locations), FIELD(TowerLocations), FIELD(AllianceCities), FIELD(CityPlaces),
    FIELD(SectorTransfer), FIELD(Raids), FIELD(HasRaids), FIELD(Monsters), FIELD(Units), FIELD(OtherUnits),
    FIELD(ExternalBuildings), FIELD(Place), FIELD(GlobalMapMode), FIELD(MapPosInput), FIELD(UnitInfo),
    FIELD(SquadAmount), FIELD(CommandExecuting), FIELD(ShowPointerForAnnexTutorial), METHOD(OnGoHomeClick),
    METHOD(OnGoToRaidersClick), METHOD(OnGoMapOwnSector), METHOD(OnGoToDemoUserClick), METHOD(OnGoToButtonClick),
    METHOD(OnSwitchModeClick), METHOD(OnNotes), METHOD(OnRadarButtonClick), METHOD(OnExternalBuildingsClick))

GlobalMapContext::GlobalMapContext() {
    CurrentRect.OnChange.Subscribe(_onRectChanged);
    CurrentTowersRect.OnChange.Subscribe(_onRectChanged);
    CurrentPosition.OnChange.Subscribe(_onMoved);
    CurrentTowersPosition.OnChange.Subscribe(_onMoved);
    MapPosInput->Chosen.Subscribe(_onPlaceWanted);
    MapPosInput->IsShowMapPosInput.OnChange.Subscribe(_onKeysShown);
    CityPlaces->CityChanged.Subscribe(_onRectChanged);
    CityPlaces->PlaceWanted.Subscribe(_onPlaceWanted);
}

void GlobalMapContext::Initialize(const UserReadGuard&) {
    // The player's own base is known before the server answers.
    if (const auto own = AppModel::UserNotes()[AppModel::UserId()]) Sectors->Set(List<Ref<const UserNote>>{own});
}

void GlobalMapContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Updates everything on the map that belongs to the player, such as marches and raid locations.
void GlobalMapContext::Refresh(const UserReadGuard& user) {
    UserPosition.Set(user.MapPos());
    ShowTargets(user);
    ShowUnits(user);
    ShowOtherUnits(AppModel::UnitNotes().GetByMapRect(*CurrentRect.GetRect()));
    const bool hasBaseMoved = UserPosition.Value() != std::exchange(_lastUserPosition, UserPosition.Value());
    if (hasBaseMoved) RefreshMap();
    FollowOccupied(user);
    ShowPointerForAnnexTutorial.Set(QuestsUtils::Hints().LastInitedQuestPrototype ==
                                    FeatureQuestId::WatchExternalBuildingsIntroVideoPrototypeId);
}

/// Removes mines whose time is over, because the server doesn't report this.
void GlobalMapContext::RefreshOnNormalized(const UserReadGuard&) {
    auto left = List<Ref<const LocationNote>>::New();
    for (const auto& each : Locations->GetContexts()) {
        const auto& note = static_cast<const GlobalMapLocationContext&>(*each).Note();
        if (!note->IsDynamicMine() || !note->IsExpiredDynamicMine()) left.Add(note);
    }
    if (left.Count() < Locations->Count()) Locations->Set(left);
    // The server doesn't report towers that others have taken, either. Request them regularly while the player looks at
    // them.
    if (IsTowersMode() && !_isAsking && _lookAgain->CanSend()) RefreshTowers(true);
}

void GlobalMapContext::OnEnabled() {
    _subscriber.Subscribe(AppModel::TrackedMap().MapUpdated, {this, &GlobalMapContext::OnMapTracked});
    RefreshMap();
}

void GlobalMapContext::OnDisabled() {
    _subscriber.Unsubscribe();
    CloseTools();
    CloseMenus();
}

/// Closes the menu of any object on the map.
void GlobalMapContext::CloseMenus() {
    using enum PopupType;
    for (const auto menu : {GlobalMapDynamicLocationMenuPopup, GlobalMapRaidLocationMenuPopup,
                            GlobalMapMonsterLocationMenuPopup, GlobalMapAllianceCityPlacePopup,
                            GlobalMapLocationMenuPopup, GlobalMapAllianceCityMenuPopup, GlobalMapSectorMenuPopup,
                            GlobalMapTowerMenuPopup, GlobalMapUnitMenuPopup, GlobalMapExternalBuildingMenuPopup})
        AppViewModel::Popups()->Close(menu);
}

/// Shows the raid locations and monsters in the visible part of the map.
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

void GlobalMapContext::ShowUnits(const UserReadGuard& user) {
    // The way to targets that only he has is nobody's business, and that out of the bunker is none.
    constexpr int64_t DemoUser = 0;
    Units->Set(user.Units().Get().Where(UnitIs::Moving && !UnitIs::TargetedToRaidLocation &&
                                        !UnitIs::WithTarget(DemoUser) && !UnitIs::WithOrder(TroopsOrderId::Bunker)));
}

/// Requests new data for places that the player's troops have just taken or left.
void GlobalMapContext::FollowOccupied(const UserReadGuard& user) {
    auto now = user.Units().FindOccupiedLocationIds();
    // Troops that are called home hold their location until they leave.
    now.AddRange(user.Units()
                     .Get()
                     .Where(UnitIs::ThisUser && UnitIs::PendingDepartureBack)
                     .Where(&Unit::TargetIsLocation)
                     .Select(&Unit::TargetLocationId));
    const auto before = std::exchange(_occupied, now);
    const auto gained = now.Where([&](int64_t id) { return !before.Contains(id); });
    const auto lost = before.Where([&](int64_t id) { return !now.Contains(id); });
    const Ref self(this);
    if (gained.Count() > 0)
        New<GetOwnLocationsCmd>(gained)->DisableErrorPopup()->IfFinished([self] { self->MarkAsDirty(); })->Execute();
    if (lost.Count() == 0) return;
    // Other locations in view may have a new owner, too.
    auto asked = lost.Clone();
    asked.AddRange(AppModel::LocationNotes().GetByMapRect(*CurrentRect.GetRect()).Select(&LocationNote::Id));
    New<GetLocationNotesCmd>(asked.Distinct())
        ->DisableErrorPopup()
        ->IfOk([self] {
            const auto seen = AppModel::LocationNotes().GetByMapRect(*self->CurrentRect.GetRect());
            self->Locations->Set(seen.Where(&LocationNote::IsMine));
        })
        ->Execute();
}

void GlobalMapContext::ShowOtherUnits(const List<Ref<const UnitNote>>& notes) {
    if (!notes) return OtherUnits->Clear();
    OtherUnits->Set(notes.Where([now = AppModel::ServerTime().UtcNow(), self = AppModel::UserId()](const auto& note) {
        return note->OwnerUserId != self && note->TargetUserId != self && note->Arrival > now;
    }));
}

/// The towers aren't among what is tracked.
void GlobalMapContext::OnMapTracked() {
    if (!IsTowersMode()) RefreshMap();
}

/// Requests the visible part of the map. Only one request runs at a time.
void GlobalMapContext::RefreshMap() {
    if (!AppModel::IsActive() || !Enabled()) return;
    if (!IsTowersMode()) ShowTargets(AppModel::ReadUserOrUseCurrent());
    if (_isAsking) {
        _mapDirty = true;
        return;
    }
    if (IsTowersMode()) return RefreshTowers(false);
    if (CurrentRect.Value().Square() < 1) return;
    const auto asked = CurrentRect.GetRect();
    _isAsking = true;
    const Ref self(this);
    MapManager::CreateMapCmd(*asked)
        ->IfRequestStart([self, asked](const auto&) {
            self->CommandExecuting.Set(true);
            self->ShowCached(*asked);
        })
        ->IfOk([self](const Ref<MapCmd>& cmd) { self->Show(cmd->ResultDto); })
        ->IfFinished([self, asked](const auto&) {
            self->CityPlaces->FillEmptySlots(*asked);
            self->OnAnswered();
        })
        ->Execute();
}

/// Requests the visible part of the map of towers. A quiet request shows no progress.
void GlobalMapContext::RefreshTowers(bool isQuiet) {
    if (CurrentTowersRect.Value().Square() < 1) return;
    const MapRectStruct asked = CurrentTowersRect;
    _isAsking = true;
    const Ref self(this);
    const auto cmd = New<GetTowersMapCmd>(*CurrentTowersRect.GetRect());
    cmd->IfRequestStart([self, isQuiet](const auto&) { self->CommandExecuting.Set(!isQuiet); })
        ->IfOk([self, asked](const Ref<MapCmd>& cmd) {
            if (!self->IsTowersMode()) return;
            const auto& notes = cmd->ResultDto->LocationNotes;
            self->TowerLocations->Set(notes.Where(&LocationNote::IsTower));
            self->AllianceCities->Set(notes.Where(&LocationNote::IsCity));
            self->TowersLocationUpdated.Raise(asked);
        })
        ->IfFinished([self](const auto&) { self->OnAnswered(); });
    if (isQuiet)
        _lookAgain->Send(cmd);
    else
        cmd->Execute();
}

void GlobalMapContext::OnAnswered() {
    _isAsking = false;
    CommandExecuting.Set(false);
    const bool wasMapDirty = std::exchange(_mapDirty, false);
    if (wasMapDirty) RefreshMap();
}

void GlobalMapContext::ShowCached(const MapRect& rect) {
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(AppModel::UserNotes().GetByMapRect(rect)));
}

/// Shows the bases, locations and marches that the server has sent for the visible part of the map.
void GlobalMapContext::Show(const Ref<MapOutput>& output) {
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(output->UserNotes));
    ExternalBuildings->ShowOthers(output->UserNotes);
    const auto pick = [&](bool (LocationNote::*isWanted)() const noexcept) {
        if (!output->LocationNotes) return List<Ref<const LocationNote>>();
        return output->LocationNotes.Where([=](const auto& note) { return note->MapPos && (*note.*isWanted)(); });
    };
    Locations->Set(pick(&LocationNote::IsMine));
    TowerLocations->Set(pick(&LocationNote::IsTower));
    AllianceCities->Set(pick(&LocationNote::IsCity));
    if (output->UnitNotes) ShowOtherUnits(output->UnitNotes);
    if (output->MapSize) MapSize.Set(*output->MapSize);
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
    MakeRoomForKeys();
}

void GlobalMapContext::MakeRoomForKeys() {
    ExternalBuildings->EndPlacing();
    UnitInfo->Hide();
}

/// Switches between the ordinary map and the map of towers.
void GlobalMapContext::InvertMapMode() {
    CloseTools();
    if (IsTowersMode()) {
        TowerLocations->Clear();
        AllianceCities->Clear();
        CurrentPosition.Set(CurrentTowersPosition.Value());
        GlobalMapMode.Set(static_cast<int32_t>(GlobalMapStates::Normal));
    } else {
        CurrentTowersPosition.Set(CurrentPosition.Value());
        GlobalMapMode.Set(static_cast<int32_t>(GlobalMapStates::Towers));
        QuestCompletionByClient::TryComplete(AppModel::ReadUserOrUseCurrent(),
                                             QuestCompletionByClientCode::OpenTowersMap, 0);
    }
    RefreshMap();
}

void GlobalMapContext::Show(MapPosStruct pos, GlobalMapStates mode) {
    if (GlobalMapMode != static_cast<int32_t>(mode)) InvertMapMode();
    (IsTowersMode() ? CurrentTowersPosition : CurrentPosition).Set(pos);
    MarkAsDirty();  // a quest may have led here
}

void GlobalMapContext::OnSwitchModeClick() { AppViewModelOf<MainSceneManager>::Impl()->SwitchMap(); }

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
    AppViewModelOf<MainSceneManager>::Impl()->OpenMap();
}

void GlobalMapContext::OnGoToDemoUserClick() {
    MapPosInput->OnHide();
    CurrentPosition.Set(MapPosStruct());
}

void GlobalMapContext::OnGoToButtonClick() { MapPosInput->OnShowHide(); }

void GlobalMapContext::OnNotes() {
    if (Features()->UserContact->Enabled)
        return AppViewModel::Forms()->Open(FormType::PvpContactsForm, New<PvpContactsState>(PvpContactsTab::Notes));
    CloseTools();
    AppViewModel::Forms()->Open(FormType::MailFriendsForm);
}

void GlobalMapContext::OnRadarButtonClick() {
    CloseTools();
    AppViewModelOf<IFormOpener>::Impl()->OpenRaidLocations();
}

/// Opens the shop for buildings outside the base, or ends the search for a place.
void GlobalMapContext::OnExternalBuildingsClick() {
    if (ExternalBuildings->IsPlacing) return ExternalBuildings->EndPlacing();
    if (ShowPointerForAnnexTutorial) {
        ShowPointerForAnnexTutorial.Set(false);
        QuestsUtils::Hints().LastInitedQuestPrototype = -1;
    }
    AppViewModel::Forms()->Open(
        FormType::BuildingShopForm,
        FormNavigation::OpenTab(static_cast<int32_t>(BuildingShopContext::Tab::OutsideBuildings)));
}

void GlobalMapContext::GoToPosition(MapPosStruct pos) {
    if (MapSize.Value() != MapRectStruct() && !MapSize.Value().Contains(pos))
        return ShowMessage("popups-globalMapAlert-wrongCoordinates");
    (IsTowersMode() ? CurrentTowersPosition : CurrentPosition).Set(pos);
}

}
