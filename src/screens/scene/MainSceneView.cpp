#include "screens/scene/MainSceneView.h"

#include "base/Register.h"
#include "core/Locator.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "screens/scene/sectorview/SectorView.h"

namespace vantrel {

VANTREL_TYPE(MainSceneView, BaseView, FIELD(DefaultView))

MainSceneModulesManager MainSceneView::Modules;

void MainSceneModulesManager::SetSector(const Link<VantrelSectorView>& sector) {
    _sector = sector;
    OnSectorChanged.Raise();
}

void MainSceneModulesManager::SetMap(const Link<GlobalMapView>& map) {
    _map = map;
    OnMapChanged.Raise();
}

/// Creates the context of the main scene. Then shows the map if `DefaultView` requests it and the player's base has a
/// place on the map. Otherwise shows the base.
void MainSceneView::WhenCreated() {
    const auto context = New<MainSceneContext>();
    StoreContext(context);
    const auto manager = Service<MainSceneManager>();
    manager->SetMainSceneContext(context);
    if (DefaultView == DefaultViews::Map && GlobalMapSectorsHelper::IsMapAllowed())
        manager->OpenMap();
    else
        manager->OpenSector();
}

void MainSceneView::WhenDestroyed() { Service<MainSceneManager>()->Reset(); }

}
