#pragma once

#include "app/ScreenPlayer.h"
#include "engine/input/Input.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

/// Moves the camera to a slot of the base.
inline void LookAt(ScreenPlayer& player, int32_t slotId) {
    bool isThere = false;
    MainSceneView::Modules.Sector()->InitMovingToTarget(
        slotId, [&] { isThere = true; }, false, false, 1);
    player.Await([&] { return isThere; });
}

/// Turns the mouse wheel until the camera is so near that the buildings show their levels, times and numbers.
inline void LookClosely(ScreenPlayer& player) {
    Input::ReportHover(ScreenPlayer::Scaled({270, 500}));
    player.Await([] {
        Input::ReportWheel({0, 1});
        return MainSceneView::Modules.Sector()->SectorCamera->ZoomValue01() < 0.3f;
    });
}

}
