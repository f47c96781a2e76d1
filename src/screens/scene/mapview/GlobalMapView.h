#pragma once

#include "screens/scene/map/GlobalMapContext.h"
#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/mapview/MarchPaths.h"
#include "screens/scene/mapview/ScrollMapController.h"
#include "view/fx/CameraClients.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/BaseView.h"

namespace vantrel {

/// Keeps a camera of the map and its place in the context together.
class MapCameraBond {
public:
    /// Both must outlive the bond.
    void Bind(UUIScrollMapController& controller, MapPosProperty& position, MapRectProperty& rect);
    void Unbind();

private:
    void OnPositionChanged();

    UUIScrollMapController* _controller = nullptr;
    MapPosProperty* _position = nullptr;
    MapRectProperty* _rect = nullptr;
    bool _isMoving = false;  // the context follows the camera now, not the other way round
    const Action<> _onCameraMoved{[this] {
        _isMoving = true;
        _position->Set(_controller->CurrentPosition());
        _isMoving = false;
    }};
    const Action<> _onRectChanged{[this] { _rect->Set(_controller->CurrentRect()); }};
    const Action<> _onPositionChanged{[this] { OnPositionChanged(); }};
};

/// The world map: its two cameras, one for the alliances' territory, and the way home.
class GlobalMapView : public BaseView {
    VANTREL_OBJECT(GlobalMapView)
public:
    Link<UUIScrollMapController> Controller, ControllerTowers;
    Link<GlobalMapBuilder> Ground;
    /// For those elsewhere that follow its camera.
    Link<UniversalCameraProvider> CameraProvider;
    /// In cells from the player's base.
    int32_t GoHomeButtonShowDistance = 10, TowersModeGoHomeButtonShowDistance = 100;

    GlobalMapUnitPathGrids MarchPaths{0.5f, 16};

    /// Of the map that is shown, about the upright axis, in degrees.
    float CameraRotation() const;

protected:
    bool HoldsContext() const override { return false; }
    void WhenCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const Link<UUIScrollMapController>& CurrentController() const {
        return _map->IsTowersMode() ? ControllerTowers : Controller;
    }
    void OnMapSizeChanged();
    void Approach(MapPosStruct pos);
    void UpdateGoHomeButton();
    /// He has come from somewhere else, perhaps far from home. The cameras and the button are there in the next frame.
    void OnJumped() { StartRoutine(ShowWayHome()); }
    Routine ShowWayHome();

    Ref<GlobalMapContext> _map;
    MapCameraBond _bases, _towers;
    const Action<> _onMapSizeChanged{this, &GlobalMapView::OnMapSizeChanged};
    const Action<MapPosStruct> _onApproached{this, &GlobalMapView::Approach};
    const Action<> _onMoved{this, &GlobalMapView::UpdateGoHomeButton};
    const Action<> _onJumped{this, &GlobalMapView::OnJumped};
    void OnPressed() { _map->UnitInfo->Hide(); }
    const Action<> _onPressed{this, &GlobalMapView::OnPressed};
};

}
