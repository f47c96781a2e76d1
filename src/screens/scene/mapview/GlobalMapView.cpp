#include "screens/scene/mapview/GlobalMapView.h"

#include "base/Register.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "viewmodel/AppViewModelOf.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapView, BaseView, "Assets.Mobile.View.MainScene.Map.GlobalMapView", FIELD(Controller))

void GlobalMapView::WhenCreated() {
    _map = AppViewModelOf<MainSceneManager>::Impl()->Context()->GlobalMap;
    StoreContext(_map);
    MainSceneView::Modules.SetMap(this);
}

void GlobalMapView::OnEnabled() {
    Controller->PositionChanged.Subscribe(_onCameraMoved);
    Controller->MapRectChanged.Subscribe(_onRectChanged);
    _map->CurrentPosition.OnChange.Subscribe(_onPositionChanged);
    _map->MapSize.OnChange.Subscribe(_onMapSizeChanged);
    OnMapSizeChanged();
    OnPositionChanged();
    OnRectChanged();
}

void GlobalMapView::OnDisabled() {
    Controller->PositionChanged.Unsubscribe(_onCameraMoved);
    Controller->MapRectChanged.Unsubscribe(_onRectChanged);
    _map->CurrentPosition.OnChange.Unsubscribe(_onPositionChanged);
    _map->MapSize.OnChange.Unsubscribe(_onMapSizeChanged);
}

void GlobalMapView::OnCameraMoved() {
    _isMoving = true;
    _map->CurrentPosition.Set(Controller->CurrentPosition());
    _isMoving = false;
}

void GlobalMapView::OnRectChanged() { _map->CurrentRect.Set(Controller->CurrentRect()); }
void GlobalMapView::OnMapSizeChanged() { Controller->SetMapRect(_map->MapSize); }

void GlobalMapView::OnPositionChanged() {
    if (_isMoving) return;
    Controller->ViewCamera->StopMoveCamera();
    Controller->SetCurrentPosition(_map->CurrentPosition);
}

}
