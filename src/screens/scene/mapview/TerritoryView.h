#pragma once

#include "engine/graphics/Renderer.h"
#include "screens/scene/mapview/ScrollMapController.h"
#include "screens/scene/mapview/Territory.h"

namespace vantrel {

class TerritoryPainter;

/// Colours the map by the alliances that hold it. Updates the colours each time the towers in a part of the map were
/// loaded.
class GlobalMapTowerLocationsAreaController : public Component {
    VANTREL_OBJECT(GlobalMapTowerLocationsAreaController)
public:
    Link<UUIScrollMapController> Controller;
    Link<MeshFilter> Cells, Borders;
    /// Towers outside the visible area also affect the territory in it. This is the largest distance of such towers
    /// from the visible area. 1 stands for half the visible width.
    float SignalRectExpandValue = 1;
    float CellWidthKm = 20;
    float LineWidth = 1;
    bool OneLine = false;
    float CellsOpacity = 0.5f;

private:
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    void OnTowersKnown(const MapRectStruct& seen);

    Ref<TerritoryPainter> _painter;
    const Action<const MapRectStruct&> _onTowersKnown{this, &GlobalMapTowerLocationsAreaController::OnTowersKnown};
};

}
