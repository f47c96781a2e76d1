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
    /// Towers near the visible area affect the territories in it. This value says how near they must be: at 1, their
    /// distance from the visible area can be up to half of its width.
    float SignalRectExpandValue = 1;
    /// The width of a hexagon in cells of the map.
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
