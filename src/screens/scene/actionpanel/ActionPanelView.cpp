#include "screens/scene/actionpanel/ActionPanelView.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

VANTREL_TYPE(VantrelActionPanel, BaseView, "Assets.Mobile.View.MainScene.ActionPanel.VantrelActionPanel",
    FIELD(Buttons), FIELD(Tabs))

/// Returns the events that change what the player sees behind the panel.
static std::vector<Notice<>*> Changes() {
    const auto scene = MainSceneManager::Scene();
    if (!scene) return {};
    return {&scene->MainSceneMode.OnChange, &scene->GlobalMap->GlobalMapMode.OnChange,
            &scene->GlobalMap->MapPosInput->IsShowMapPosInput.OnChange};
}

/// Connects the buttons to their tabs, and closes the panel as soon as the player touches the scene.
void VantrelActionPanel::WhenCreated() {
    BaseView::WhenCreated();
    for (const auto& tab : Tabs) tab->SetActive(false);
    for (int32_t i = 0; i < Buttons.Count(); ++i)
        Buttons[i]->Add<UUITabButtonBehavior>()->SetClickCallback(
            [this, i] { SelectTabWithIndex(i == _selected ? -1 : i); });
    for (auto* change : Changes()) change->Subscribe(_onPressed);
    MainSceneView::Modules.OnSectorChanged.Subscribe(_onModules);
    MainSceneView::Modules.OnMapChanged.Subscribe(_onModules);
    FollowCameras();
}

void VantrelActionPanel::WhenDestroyed() {
    MainSceneView::Modules.OnSectorChanged.Unsubscribe(_onModules);
    MainSceneView::Modules.OnMapChanged.Unsubscribe(_onModules);
    for (const auto& camera : _cameras)
        if (camera) camera->OnCameraPressed.Unsubscribe(_onPressed);
    for (auto* change : Changes()) change->Unsubscribe(_onPressed);
    BaseView::WhenDestroyed();
}

/// Closes the panel when the player touches the base or the map. Both may be loaded later than the panel.
void VantrelActionPanel::FollowCameras() {
    const auto follow = [this](const Link<UniversalCamera3D>& camera) {
        if (!camera || std::find(_cameras.begin(), _cameras.end(), camera) != _cameras.end()) return;
        camera->OnCameraPressed.Subscribe(_onPressed);
        _cameras.push_back(camera);
    };
    if (const auto& sector = MainSceneView::Modules.Sector()) follow(sector->SectorCamera);
    if (const auto& map = MainSceneView::Modules.Map())
        for (const auto& controller : {map->Controller, map->ControllerTowers})
            if (controller) follow(controller->ViewCamera);
}

void VantrelActionPanel::OnPressed() { ClosePanel(); }
void VantrelActionPanel::OnDisabled() { ClosePanel(); }

/// Closes the map's tools and the information about a march, because the panel needs their place.
static void LeaveMapTools() {
    auto& map = MainSceneManager::Map();
    map.ExternalBuildings->EndPlacing();
    map.UnitInfo->Hide();
    map.MapPosInput->OnHide();
}

/// Opens a tab of the panel. Index -1 closes the panel.
void VantrelActionPanel::SelectTabWithIndex(int32_t index) {
    const auto show = [this](int32_t at, bool on) {
        if (at < 0) return;
        Tabs[at]->SetActive(on);
        if (const auto button = Buttons[at]->Get<BaseTabButton>()) button->SetSelected(on);
    };
    if (index == _selected) return;
    const bool was = IsOpened();
    if (!was) LeaveMapTools();  // this also closes the panel, so do it first
    show(std::exchange(_selected, index), false);
    show(index, true);
    if (was == IsOpened()) return;
    if (const auto scene = MainSceneManager::Scene()) scene->IsActionPanelOpen.Set(IsOpened());
    OnStateChanged.Raise(IsOpened());
}

}
