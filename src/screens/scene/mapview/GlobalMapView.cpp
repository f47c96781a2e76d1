#include "screens/scene/mapview/GlobalMapView.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/MapNavigationViews.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapView, BaseView, FIELD(Controller),
             FIELD(ControllerTowers), FIELD(Ground), FIELD(CameraProvider), FIELD(GoHomeButtonShowDistance),
             FIELD(TowersModeGoHomeButtonShowDistance))

/// Keeps the camera and the position in the map's context synchronised. A change of one also changes the other.
void MapCameraBond::Bind(UUIScrollMapController& controller, MapPosProperty& position, MapRectProperty& rect) {
    _controller = &controller;
    _position = &position;
    _rect = &rect;
    controller.PositionChanged.Subscribe(_onCameraMoved);
    controller.MapRectChanged.Subscribe(_onRectChanged);
    position.OnChange.Subscribe(_onPositionChanged);
    OnPositionChanged();
    _onRectChanged();
}

void MapCameraBond::Unbind() {
    _controller->PositionChanged.Unsubscribe(_onCameraMoved);
    _controller->MapRectChanged.Unsubscribe(_onRectChanged);
    _position->OnChange.Unsubscribe(_onPositionChanged);
}

/// Moves the camera to the position in the context, unless the position has changed because the camera has moved.
void MapCameraBond::OnPositionChanged() {
    if (_isMoving) return;
    // `StopMoveCamera` writes the camera's current position into `_position`. So copy the new position first.
    const MapPosStruct wanted = *_position;
    _controller->ViewCamera->StopMoveCamera();
    _controller->SetCurrentPosition(wanted);
}

void GlobalMapView::WhenCreated() {
    _map = MainSceneManager::Scene()->GlobalMap;
    StoreContext(_map);
    MainSceneView::Modules.SetMap(this);
    UUIGlobalCameraProvider::MapCameraProvider = CameraProvider;
}

/// Connects the view with the map's context while the map is shown: its size, its position and its mode.
void GlobalMapView::OnEnabled() {
    _map->MapSize.OnChange.Subscribe(_onBoundsChanged);
    _map->MissingRect.OnChange.Subscribe(_onBoundsChanged);
    _map->Approached.Subscribe(_onApproached);
    OnBoundsChanged();
    _bases.Bind(*Controller, _map->CurrentPosition, _map->CurrentRect);
    _towers.Bind(*ControllerTowers, _map->CurrentTowersPosition, _map->CurrentTowersRect);
    _map->MapCoordinates.OnChange.Subscribe(_onMoved);
    _map->GlobalMapMode.OnChange.Subscribe(_onModeChanged);
    OnModeChanged();
    Controller->ViewCamera->OnCameraPressed.Subscribe(_onPressed);
}

/// Stops following the map, because the player has left it.
void GlobalMapView::OnDisabled() {
    _map->MapSize.OnChange.Unsubscribe(_onBoundsChanged);
    _map->MissingRect.OnChange.Unsubscribe(_onBoundsChanged);
    _map->Approached.Unsubscribe(_onApproached);
    _map->MapCoordinates.OnChange.Unsubscribe(_onMoved);
    _map->GlobalMapMode.OnChange.Unsubscribe(_onModeChanged);
    Controller->ViewCamera->OnCameraPressed.Unsubscribe(_onPressed);
    _bases.Unbind();
    _towers.Unbind();
}

void GlobalMapView::OnBoundsChanged() {
    Controller->SetMapRect(_map->MapSize);
    ControllerTowers->SetMapRect(_map->MapSize);
    Ground->SetBounds(_map->MapSize, _map->MissingRect);
}

void GlobalMapView::Approach(MapPosStruct pos) {
    const auto& controller = CurrentController();
    constexpr float UnusedZoom = 1;
    controller->ViewCamera->MoveCameraWithTweener(controller->PointOf(pos), nullptr, /*tweenZoom=*/false, UnusedZoom);
}

float GlobalMapView::CameraRotation() const { return CurrentController()->ViewCamera->RotationPoint->LocalAngles().y; }

Routine GlobalMapView::UpdateGoHomeButtonNextFrame() {
    co_yield nullptr;
    UpdateGoHomeButton();
}

/// Shows a button with the distance and the direction of the player's base if the base is far away. Hides the button if
/// the base is near, or if it has no place on the map.
void GlobalMapView::UpdateGoHomeButton() {
    const auto& button = MainSceneView::Modules.GoHomeButton();
    if (!button) return;
    const MapPosStruct home = _map->UserPosition, seen = _map->MapCoordinates;
    const double distance = home.DistanceTo(seen);
    bool isFar = distance >= GoHomeButtonShowDistance;
    // The map of towers shows a larger area, so a base that is further away can still be visible there.
    if (_map->IsTowersMode())
        isFar = distance >= TowersModeGoHomeButtonShowDistance || !ControllerTowers->CurrentRect().Contains(home);
    const bool hasPlaceOnMap = home != MapPosStruct();
    if (!isFar || !hasPlaceOnMap) return button->Hide();
    const auto way = home - seen;
    button->UpdateStaticButton({static_cast<float>(way.X), static_cast<float>(way.Y)},
                               MapHelper::GetDistanceString(distance), CameraRotation());
}

}
