#pragma once

#include "engine/graphics/Renderer.h"
#include "screens/scene/mapview/ScrollMapController.h"
#include "screens/scene/mapview/Territory.h"

namespace vantrel {

class TerritoryPainter;

/// Colours the world by the alliances that hold it, anew whenever the towers of a part of it are known.
class GlobalMapTowerLocationsAreaController : public Component {
    VANTREL_OBJECT(GlobalMapTowerLocationsAreaController)
public:
    Link<UUIScrollMapController> Controller;
    Link<MeshFilter> Cells, Borders;
    /// How far beyond what is seen towers count, in parts of half its width.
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
