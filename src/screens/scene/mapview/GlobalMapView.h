#pragma once

#include "screens/scene/map/GlobalMapContext.h"
#include "screens/scene/mapview/ScrollMapController.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/BaseView.h"

namespace vantrel {

/// The world map: keeps its camera and its context at the same place.
class GlobalMapView : public BaseView {
    VANTREL_OBJECT(GlobalMapView)
public:
    Link<UUIScrollMapController> Controller;

protected:
    bool HoldsContext() const override { return false; }
    void WhenCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnCameraMoved();
    void OnRectChanged();
    void OnPositionChanged();
    void OnMapSizeChanged();

    Ref<GlobalMapContext> _map;
    bool _isMoving = false;  // the context follows the camera now, not the other way round
    const Action<> _onCameraMoved{this, &GlobalMapView::OnCameraMoved};
    const Action<> _onRectChanged{this, &GlobalMapView::OnRectChanged};
    const Action<> _onPositionChanged{this, &GlobalMapView::OnPositionChanged};
    const Action<> _onMapSizeChanged{this, &GlobalMapView::OnMapSizeChanged};
};

}
