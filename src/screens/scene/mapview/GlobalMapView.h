#pragma once

#include "screens/scene/map/GlobalMapContext.h"
#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/mapview/MarchPaths.h"
#include "screens/scene/mapview/ScrollMapController.h"
#include "view/fx/CameraClients.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/BaseView.h"

namespace vantrel {

/// Synchronises a camera of the map with the position in the map's context.
class MapCameraBond {
public:
    /// Connects the camera with the properties. All arguments must outlive this object.
    void Bind(UUIScrollMapController& controller, MapPosProperty& position, MapRectProperty& rect);
    void Unbind();

private:
    void OnPositionChanged();

    UUIScrollMapController* _controller = nullptr;
    MapPosProperty* _position = nullptr;
    MapRectProperty* _rect = nullptr;
    bool _isMoving = false;  // true while the context follows the camera, and not the other way round
    const Action<> _onCameraMoved{[this] {
        _isMoving = true;
        _position->Set(_controller->CurrentPosition());
        _isMoving = false;
    }};
    const Action<> _onRectChanged{[this] { _rect->Set(_controller->CurrentRect()); }};
    const Action<> _onPositionChanged{[this] { OnPositionChanged(); }};
};

/// The view of the world map. It has one camera for the map of bases and one for the map of towers, which shows the
/// territory of the alliances.
class GlobalMapView : public BaseView {
    VANTREL_OBJECT(GlobalMapView)
public:
    Link<UUIScrollMapController> Controller, ControllerTowers;
    Link<GlobalMapBuilder> Ground;
    /// The camera of the map. Nodes outside this view find it through `UUIGlobalCameraProvider`.
    Link<UniversalCameraProvider> CameraProvider;
    /// The button for returning home is shown if the player's base is at least this number of cells away. The second
    /// distance is for the map of towers.
    int32_t GoHomeButtonShowDistance = 10, TowersModeGoHomeButtonShowDistance = 100;

    GlobalMapUnitPathGrids MarchPaths{0.5f, 16};

    /// Returns the rotation of the current camera about the vertical axis in degrees.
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
    void OnBoundsChanged();
    void Approach(MapPosStruct pos);
    void UpdateGoHomeButton();
    /// Called when the player switches between the map of bases and the map of towers. In the next frame, when the
    /// cameras are ready, updates the button that leads to the player's base.
    void OnModeChanged() { StartRoutine(UpdateGoHomeButtonNextFrame()); }
    Routine UpdateGoHomeButtonNextFrame();

    Ref<GlobalMapContext> _map;
    MapCameraBond _bases, _towers;
    const Action<> _onBoundsChanged{this, &GlobalMapView::OnBoundsChanged};
    const Action<MapPosStruct> _onApproached{this, &GlobalMapView::Approach};
    const Action<> _onMoved{this, &GlobalMapView::UpdateGoHomeButton};
    const Action<> _onModeChanged{this, &GlobalMapView::OnModeChanged};
    void OnPressed() { _map->UnitInfo->Hide(); }
    const Action<> _onPressed{this, &GlobalMapView::OnPressed};
};

}
