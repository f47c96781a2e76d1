#include "screens/scene/menus/AllianceCityPopups.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapAllianceCityPlacePopupContext, PopupContextRefreshableBase,
    FIELD(IsBuildMode), FIELD(Position), METHOD(OnClick))
VANTREL_TYPE(AllianceCityTeleportPopupContext, PopupContextRefreshableBase,
    FIELD(CurrentMapPos), FIELD(NewMapPos), FIELD(AvatarIndex), METHOD(OnMove))

void GlobalMapAllianceCityPlacePopupContext::Refresh(const UserReadGuard& user) {
    IsBuildMode.Set(!user.Alliance().City().HasAllianceCity());
    Position.Set(LocationsHelper::GetMapPosString(CurrentState));
}

/// Founds the alliance's city at the place that the player has tapped on the map. If the alliance already has a city,
/// asks whether to move it to this place.
void GlobalMapAllianceCityPlacePopupContext::OnClick() {
    CloseImmediately();
    if (IsBuildMode)
        AllianceCityHelper::CreateCity(CurrentState, /*showAlertOnOk=*/true);
    else
        AppViewModel::Popups()->Open(PopupType::AllianceCityTeleportPopup, CurrentState);
}

/// Shows the current and the new coordinates of the city. Closes the popup if the alliance has lost its city meanwhile.
void AllianceCityTeleportPopupContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    if (!city.HasAllianceCity()) return ClosePopup();
    AvatarIndex.Set(city.ActiveSkinId().value_or(StaticAllianceCityData::GetCityStateByLevel(city.Level())));
    CurrentMapPos.Set(city.MapPos() ? LocationsHelper::GetMapPosString(city.MapPos()) : String(""));
    NewMapPos.Set(LocationsHelper::GetMapPosString(CurrentState));
}

/// Moves the alliance's city to the selected place. This uses up an item. If the player has no such item, a popup
/// offers to buy one first.
void AllianceCityTeleportPopupContext::OnMove() {
    CloseImmediately();
    AllianceCityHelper::UseCityTeleport([pos = CurrentState] {
        New<TeleportCityCmd>(pos)
            ->IfOk([](const auto&) { AppViewModel::Popups()->Open(PopupType::AllianceCityTeleportationAlertPopup); })
            ->Execute();
        // The player has chosen a place, so hide the other free places on the map.
        MainSceneManager::Map().CityPlaces->ShowAllianceCityPlaces.Set(false);
    });
}

}
