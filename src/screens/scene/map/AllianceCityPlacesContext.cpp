#include "screens/scene/map/AllianceCityPlacesContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/MapManager.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapAllianceCityPlaceContext, GlobalMapItemContext)
VANTREL_TYPE(AllianceCityPlacesContext, RefreshableContext,
    FIELD(Places), FIELD(ShowAllianceCityPlaces), FIELD(ShowBuildButton), FIELD(IsFounding), FIELD(Transfer),
    METHOD(OnSwitchBuildStateClick), METHOD(OnGoToNearestAllianceCityPlace))

void GlobalMapAllianceCityPlaceContext::OpenMenu() {
    OpenPopup(PopupType::GlobalMapAllianceCityPlacePopup, New<MapPos>(Note()->Position.X, Note()->Position.Y));
}

/// Moving an existing city requires a permission. Only the leader can found a city, and only if the alliance is old
/// enough and has enough members.
bool AllianceCityPlacesContext::MayChoose(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const auto& rules = StaticData::Current()->AllianceCityData;
    if (!alliance.HasAlliance() || !rules || !Features()->AllianceCitiesEnabled) return false;
    if (alliance.City().HasAllianceCity()) return alliance.City().HasCityPermissions();
    const auto created = alliance.CreationTime();
    return alliance.IsAllianceLead() && created &&
           alliance.Membership().Members().Count() >= rules->MemberRequiredCount &&
           (AppModel::ServerTime().UtcNow() - *created).TotalDays() >= rules->MinimalAllianceAgeDays;
}

/// Also closes the current screen. If the player's base isn't on the map yet, only shows a message.
void AllianceCityPlacesContext::Choose() {
    if (!GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    const auto scene = Service<MainSceneManager>();
    scene->OpenMap();
    scene->Context()->GlobalMap->CloseTools();
    const auto& places = scene->Context()->GlobalMap->CityPlaces;
    places->ShowAllianceCityPlaces.Set(true);
    places->MarkAsDirty();
    AppViewModel::Forms()->Close();
}

/// Returns the position of the alliance's city, or nothing if it has none.
static std::optional<MapPosStruct> PlaceOfCity(const UserReadGuard& user) {
    const auto pos = user.Alliance().City().MapPos();
    return pos ? std::optional(MapPosStruct(*pos)) : std::nullopt;
}

void AllianceCityPlacesContext::Initialize(const UserReadGuard& user) { _city = PlaceOfCity(user); }

void AllianceCityPlacesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().MembersChanged);
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

/// Updates the places for the alliance's city and the button that shows them. Hides the places if the city was just
/// founded or moved, or if the player isn't allowed to choose a place.
void AllianceCityPlacesContext::Refresh(const UserReadGuard& user) {
    const auto city = PlaceOfCity(user);
    const bool hasCityMoved = std::exchange(_city, city) != city;
    if (hasCityMoved) {
        ShowAllianceCityPlaces.Set(false);
        CityChanged.Raise();
    }
    IsFounding.Set(!user.Alliance().City().HasAllianceCity());
    // The places are only on the map of bases, not on the map of towers.
    const bool mayChoose = MayChoose(user) && !MainSceneManager::Map().IsTowersMode();
    if (!mayChoose) ShowAllianceCityPlaces.Set(false);
    // If the alliance has no city, this button starts and ends the selection. If it has a city, the selection starts in
    // the city's menu, and this button only ends it.
    ShowBuildButton.Set(mayChoose && (!city || ShowAllianceCityPlaces));
    FillEmptySlots(_visibleArea);  // shows the free places, or none outside the selection
}

void AllianceCityPlacesContext::OnSwitchBuildStateClick() {
    const bool show = !ShowAllianceCityPlaces;
    MainSceneManager::Map().CloseTools();
    ShowAllianceCityPlaces.Set(show);
    MarkAsDirty();
}

/// Returns the free places for alliance cities in a part of the map. Ignores what lies outside the possible
/// coordinates.
static List<Ref<MapPos>> GetPlaces(const MapRectStruct& rect) {
    constexpr int32_t MaxCoordinate = MapPosContext::Limit;
    const MapRectStruct area(std::max(rect.X1, -MaxCoordinate), std::min(rect.X2, MaxCoordinate),
                             std::max(rect.Y1, -MaxCoordinate), std::min(rect.Y2, MaxCoordinate));
    return CitiesTransferContext::GetFree(
        area, MapManager::GetAllianceCityMap(MapRect(area.X1, area.Y1, area.X2, area.Y2)));
}

void AllianceCityPlacesContext::FillEmptySlots(const MapRectStruct& seen) {
    _visibleArea = seen;
    if (!ShowAllianceCityPlaces) return Places->Clear();
    Places->Set(GetPlaces(seen).Select([](const auto& pos) { return New<AllianceCityPlace>(*pos); }));
}

/// Moves the camera to the nearest free place for a city. This place can be outside the screen, so first loads the
/// surroundings of the visible part of the map.
void AllianceCityPlacesContext::OnGoToNearestAllianceCityPlace() {
    const auto area = _visibleArea.AddArea(StaticData::Current()->AllianceCityData->CityBlockSize);
    Do(MapManager::CreateMapCmd(MapRect(area.X1, area.Y1, area.X2, area.Y2)), [this, area] { GoToNearest(area); });
}

void AllianceCityPlacesContext::GoToNearest(const MapRectStruct& area) {
    const MapPosStruct from = MainSceneManager::Map().CurrentPosition;
    const auto nearest = GetPlaces(area).FindMin([from](const auto& place) { return from.DistanceTo(*place); });
    if (!nearest) return ShowMessage("globalMap-places-hasntAnyPlaces");
    PlaceWanted.Raise(*nearest);
}

}
