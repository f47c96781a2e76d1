#include "screens/scene/map/TransferContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/CityPositionExtensions.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapManager.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MapStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TransferTileContext, SimpleContext, "Assets.Mobile.ViewModel.MainScene.Map.TransferTileContext",
             FIELD(Position), FIELD(IsFree))
VANTREL_TYPE(BaseTransferContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.Map.BaseTransferContext",
    FIELD(CanBuild), FIELD(InsideTiles))
VANTREL_TYPE(SectorsTransferContext, BaseTransferContext,
    "Assets.Mobile.ViewModel.MainScene.Map.SectorsTransferContext",
    FIELD(CanMoveSector), FIELD(ShowSectorTeleport), FIELD(GlobalMapImageProperty), METHOD(OnSectorTeleportClick),
    METHOD(OnApplyClick))
VANTREL_TYPE(CitiesTransferContext, BaseTransferContext, "Assets.Mobile.ViewModel.MainScene.Map.CitiesTransferContext",
             FIELD(IsShown), METHOD(OnApplyClick))

void BaseTransferContext::OnEnabled() {
    MainSceneManager::Map().CurrentPosition.OnChange.Subscribe(_refresh);
    MainSceneManager::Map().MapUpdated.Subscribe(_refresh);
}

void BaseTransferContext::OnDisabled() {
    MainSceneManager::Map().CurrentPosition.OnChange.Unsubscribe(_refresh);
    MainSceneManager::Map().MapUpdated.Unsubscribe(_refresh);
}

bool BaseTransferContext::IsLand(MapPosStruct cell) {
    const auto size = AppModel::Map().GetMapSize(MapCacheTypeId::Map),
               hole = AppModel::Map().GetMapMissingRect(MapCacheTypeId::Map);
    return MapHelper::ValiadatePoint(cell) && (!size || size->IsInside(cell)) && !(hole && hole->IsInside(cell));
}

void BaseTransferContext::AddTaken(const UserReadGuard& user, const MapRectStruct& area, List<MapPosStruct>& taken) {
    AppModel::UserNotes().ValidateOnUsers(area, taken);
    taken.AddRange(MapManager::GetTargets(user, area));
}

/// Marks each cell of the area as free or taken.
void BaseTransferContext::ShowTiles(const MapRectStruct& area, const Func<bool(MapPosStruct)>& isFree) {
    auto cells = List<MapPosStruct>::New();
    for (int32_t x = area.X1; x <= area.X2; ++x)
        for (int32_t y = area.Y1; y <= area.Y2; ++y) cells.Add({x, y});
    InsideTiles->Fill<TransferTileContext>(cells, false, [&](auto& tile, MapPosStruct cell) {
        tile.Position.Set(cell);
        tile.IsFree.Set(isFree(cell));
    });
}

// Bases.

void SectorsTransferContext::OnDisabled() {
    BaseTransferContext::OnDisabled();
    HideTeleport();
}

void SectorsTransferContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Map().OnChangingToMapPos);
}

void SectorsTransferContext::Show(bool show) {
    ShowSectorTeleport.Set(show);
    MarkAsDirty();
}

/// Shows whether the player's base can move to the middle of the visible map.
void SectorsTransferContext::Refresh(const UserReadGuard& user) {
    CanMoveSector.Set(Features()->SectorTeleportationV2->Enabled && user.Map().IsActiveOnMap() &&
                      !MainSceneManager::Map().IsTowersMode());
    if (!ShowSectorTeleport) return;
    if (const auto note = AppModel::UserNotes()[user.Id()])
        GlobalMapImageProperty.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, note));
    const MapPosStruct middle = MainSceneManager::Map().CurrentPosition, own = MainSceneManager::Map().UserPosition;
    const auto area = CityPositionExtensions::GetSectorRect(middle);
    auto taken = List<MapPosStruct>::New();
    AppModel::LocationNotes().ValidateSectorPosV2(middle, taken);
    AddTaken(user, area, taken);
    const auto isFree = [&](MapPosStruct cell) {
        return IsLand(cell) &&
               (!taken.Contains(cell) || (cell == own && cell != middle));  // the base leaves its old cell
    };
    ShowTiles(area, isFree);
    CanBuild.Set(isFree(middle));
}

/// Starts or ends the search for a new place of the base. Offers the teleport item if the player has none.
void SectorsTransferContext::OnSectorTeleportClick() {
    if (ShowSectorTeleport) return HideTeleport();
    if (MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces)
        return ShowMessage("controls-globalMap-doubleTeleport");
    MainSceneManager::Map().ExternalBuildings->EndPlacing();
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (TeleportHelper::CheckTeleportItemExistance(user, false)) return ShowTeleport();
    // Don't sell a teleport that the player can't use yet.
    if (!TeleportHelper::CheckTeleportTimeLimitAvailability(user, true)) return;
    AppViewModel::Popups()->Open(
        PopupType::TeleportationUnavailablePopup,
        New<TeleportationUnavailableState>(TeleportInfoType::ItemInfo,
                                           Action<>(this, &SectorsTransferContext::ShowTeleport)));
}

/// Asks the player to confirm the new place of the base.
void SectorsTransferContext::OnApplyClick() {
    if (!CanBuild) return;
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (TeleportHelper::CheckTeleportationAvailability(user) &&
        TeleportHelper::CheckTeleportTimeLimitAvailability(user, true))
        AppViewModel::Popups()->Open(PopupType::TeleportActionPopup,
                                     New<TeleportActionState>(MainSceneManager::Map().CurrentPosition.Value()));
}

// Cities.

void CitiesTransferContext::OnEnabled() {
    BaseTransferContext::OnEnabled();
    MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces.OnChange.Subscribe(_refresh);
}

void CitiesTransferContext::OnDisabled() {
    MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces.OnChange.Unsubscribe(_refresh);
    BaseTransferContext::OnDisabled();
}

bool CitiesTransferContext::IsAlone(MapPosStruct place, List<MapPosStruct>& taken) {
    // Before the map's size is known, a city could end outside of it.
    return AppModel::Map().GetMapSize(MapCacheTypeId::Map) &&
           AppModel::LocationNotes().ValidateCityPosV2(place, taken);
}

/// Returns the places that are free for an alliance city.
List<Ref<MapPos>> CitiesTransferContext::GetFree(const MapRectStruct& area, const List<Ref<MapPos>>& places) {
    auto taken = List<MapPosStruct>::New();
    AddTaken(AppModel::ReadUserOrUseCurrent(), area.AddArea(CityPositionExtensions::CitySize()), taken);
    const auto isFree = [&](MapPosStruct cell) { return IsLand(cell) && !taken.Contains(cell); };
    // On maps of the first version, the cells around these places are always free.
    if (!Features()->SectorTeleportationV2->Enabled)
        return places.Where([&](const auto& place) { return isFree(*place); });
    return places.Where([&](const auto& place) {
        if (!isFree(*place) || !IsAlone(*place, taken)) return false;
        const auto city = CityPositionExtensions::GetCityRect(*place);
        for (int32_t x = city.X1; x <= city.X2; ++x)
            for (int32_t y = city.Y1; y <= city.Y2; ++y)
                if (!isFree({x, y})) return false;
        return true;
    });
}

/// Shows whether the alliance city can stand in the middle of the visible map.
void CitiesTransferContext::Refresh(const UserReadGuard& user) {
    IsShown.Set(MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces &&
                Features()->SectorTeleportationV2->Enabled);
    if (!IsShown) return;
    const MapPosStruct middle = MainSceneManager::Map().CurrentPosition;
    const auto area = CityPositionExtensions::GetCityRect(middle);
    auto taken = List<MapPosStruct>::New();
    const bool isAlone = IsAlone(middle, taken);
    AddTaken(user, area, taken);
    bool isAllFree = true;
    ShowTiles(area, [&](MapPosStruct cell) {
        const bool isFree = isAlone && IsLand(cell) && !taken.Contains(cell);
        isAllFree = isAllFree && isFree;
        return isFree;
    });
    CanBuild.Set(isAllFree);
}

void CitiesTransferContext::OnApplyClick() {
    const MapPosStruct place = MainSceneManager::Map().CurrentPosition;
    if (CanBuild)
        AppViewModel::Popups()->Open(PopupType::GlobalMapAllianceCityPlacePopup, New<MapPos>(place.X, place.Y));
}

}
