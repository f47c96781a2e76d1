#include "screens/scene/map/TransferContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceCityData.h"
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

VANTREL_TYPE(TransferTileContext, Context, FIELD(Position), FIELD(IsFree))
VANTREL_TYPE(BaseTransferContext, RefreshableContext,
    FIELD(CanBuild), FIELD(GlobalMapImageProperty), FIELD(InsideTiles))
VANTREL_TYPE(SectorsTransferContext, BaseTransferContext,
    FIELD(CanMoveSector), FIELD(ShowSectorTeleport), METHOD(OnSectorTeleportClick), METHOD(OnApplyClick))
VANTREL_TYPE(CitiesTransferContext, BaseTransferContext, FIELD(IsShown), METHOD(OnApplyClick))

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
               missingArea = AppModel::Map().GetMapMissingRect(MapCacheTypeId::Map);
    return MapHelper::ValidatePoint(cell) && (!size || size->IsInside(cell)) &&
           !(missingArea && missingArea->IsInside(cell));
}

void BaseTransferContext::AddTaken(const UserReadGuard& user, const MapRectStruct& area, List<MapPosStruct>& taken) {
    AppModel::UserNotes().ValidateOnUsers(area, taken);
    taken.AddRange(MapManager::GetTargets(user, area));
}

/// Shows for each cell of the area whether it is free.
void BaseTransferContext::ShowTiles(const MapRectStruct& area, const Func<bool(MapPosStruct)>& isFree) {
    auto cells = List<MapPosStruct>::New();
    for (int32_t x = area.X1; x <= area.X2; ++x)
        for (int32_t y = area.Y1; y <= area.Y2; ++y) cells.Add({x, y});
    InsideTiles->Fill<TransferTileContext>(cells, [&](auto& tile, MapPosStruct cell) {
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

/// Updates the button for moving the base. While the player selects a new place, also shows which cells around the
/// centre of the screen are free, and whether the base can move to the cell in the centre.
void SectorsTransferContext::Refresh(const UserReadGuard& user) {
    CanMoveSector.Set(Features()->SectorTeleportationV2->Enabled && user.Map().IsActiveOnMap() &&
                      !MainSceneManager::Map().IsTowersMode());
    if (!ShowSectorTeleport) return;
    if (const auto note = AppModel::UserNotes()[user.Id()])
        GlobalMapImageProperty.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, note));
    const MapPosStruct middle = MainSceneManager::Map().CurrentPosition, own = MainSceneManager::Map().UserPosition;
    const auto area = CityPositionExtensions::GetSectorRect(middle);
    auto taken = List<MapPosStruct>::New();  // the cells that aren't free
    AppModel::LocationNotes().ValidateSectorPosV2(middle, taken);  // adds cells with mines, towers and cities
    AddTaken(user, area, taken);  // adds cells with bases, raid locations and monsters
    const auto isFree = [&](MapPosStruct cell) {
        // The base leaves its own cell when it moves, so this cell counts as free. Exception: if the player has
        // selected this cell, the base wouldn't move.
        const bool becomesFree = cell == own && cell != middle;
        return IsLand(cell) && (!taken.Contains(cell) || becomesFree);
    };
    ShowTiles(area, isFree);
    CanBuild.Set(isFree(middle));
}

void SectorsTransferContext::OnSectorTeleportClick() {
    if (ShowSectorTeleport) return HideTeleport();
    // The place for the base and the place for the alliance's city are both selected in the centre of the screen. So
    // the player can't select both at the same time.
    if (MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces)
        return ShowMessage("controls-globalMap-doubleTeleport");
    MainSceneManager::Map().ExternalBuildings->EndPlacing();
    const auto user = AppModel::ReadUser();
    // The base moves to the place that the player selects. Other items move it to a random place.
    if (TeleportHelper::CheckTeleportItemExistence(user, /*isRandom=*/false)) return ShowTeleport();
    // After a move, the player must wait before the next one. Don't sell an item that the player can't use yet.
    if (!TeleportHelper::CheckTeleportTimeLimitAvailability(user, /*isDirected=*/true)) return;
    const Action<> onItemBought(this, &SectorsTransferContext::ShowTeleport);
    AppViewModel::Popups()->Open(New<TeleportationUnavailableState>(TeleportInfoType::ItemInfo, onItemBought));
}

/// Asks the player to confirm the new place of the base. If the base can't move now, a message shows the reason. With
/// the first version of the map, the base can only move to certain free places, which the player must tap.
void SectorsTransferContext::OnApplyClick() {
    if (!Features()->SectorTeleportationV2->Enabled) return ShowMessage("controls-globalMap-tapFreePlace");
    if (!CanBuild) return;
    const auto user = AppModel::ReadUser();
    // The player selects the place.
    if (TeleportHelper::CheckTeleportationAvailability(user) &&
        TeleportHelper::CheckTeleportTimeLimitAvailability(user, /*isDirected=*/true))
        AppViewModel::Popups()->Open(New<TeleportActionState>(MainSceneManager::Map().CurrentPosition.Value()));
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

bool CitiesTransferContext::IsFarFromCities(MapPosStruct place, List<MapPosStruct>& occupiedCells) {
    // The whole city must be inside the map. So accept no place while the size of the map isn't known.
    return AppModel::Map().GetMapSize(MapCacheTypeId::Map) &&
           AppModel::LocationNotes().ValidateCityPosV2(place, occupiedCells);
}

/// All cells that the city covers must be free.
List<Ref<MapPos>> CitiesTransferContext::GetFree(const MapRectStruct& area, const List<Ref<MapPos>>& places) {
    auto taken = List<MapPosStruct>::New();
    AddTaken(AppModel::ReadUser(), area.AddArea(CityPositionExtensions::CitySize()), taken);
    const auto isFree = [&](MapPosStruct cell) { return IsLand(cell) && !taken.Contains(cell); };
    // On some servers, cities have fixed places. The cells around these places are reserved for cities, so check only
    // the centre.
    const bool hasFixedPlaces = !Features()->SectorTeleportationV2->Enabled;
    if (hasFixedPlaces) return places.Where([&](const auto& place) { return isFree(*place); });
    return places.Where([&](const auto& place) {
        // `IsFarFromCities` also adds the cells with mines and towers to `taken`.
        if (!isFree(*place) || !IsFarFromCities(*place, taken)) return false;
        const auto city = CityPositionExtensions::GetCityRect(*place);
        for (int32_t x = city.X1; x <= city.X2; ++x)
            for (int32_t y = city.Y1; y <= city.Y2; ++y)
                if (!isFree({x, y})) return false;
        return true;
    });
}

/// Shows whether the alliance's city can stand in the centre of the screen, and which of its cells are free. On servers
/// with fixed places for cities, the map marks these places instead.
void CitiesTransferContext::Refresh(const UserReadGuard& user) {
    IsShown.Set(MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces &&
                Features()->SectorTeleportationV2->Enabled);
    if (!IsShown) return;
    const auto& city = user.Alliance().City();
    GlobalMapImageProperty.Set(
        city.ActiveSkinId().value_or(StaticAllianceCityData::GetCityStateByLevel(city.Level())));
    const MapPosStruct middle = MainSceneManager::Map().CurrentPosition;
    const auto area = CityPositionExtensions::GetCityRect(middle);
    auto taken = List<MapPosStruct>::New();  // the next two functions add the cells that aren't free
    const bool isFarFromCities = IsFarFromCities(middle, taken);
    AddTaken(user, area, taken);
    // If another city is too near, no cell is shown as free.
    bool isAllFree = true;
    ShowTiles(area, [&](MapPosStruct cell) {
        const bool isFree = isFarFromCities && IsLand(cell) && !taken.Contains(cell);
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
