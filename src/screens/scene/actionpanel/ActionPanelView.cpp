#include "screens/scene/actionpanel/ActionPanelView.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

VANTREL_TYPE(VantrelActionPanel, BaseView, FIELD(Buttons), FIELD(Tabs), METHOD(OnActionPanelButtonClick))

/// Returns the events after which the panel closes: the player switches between the base and the maps, or opens the
/// keypad for the map's coordinates. Returns nothing if the scene isn't loaded.
static std::vector<Notice<>*> GetClosingEvents() {
    const auto scene = MainSceneManager::Scene();
    if (!scene) return {};
    return {&scene->MainSceneMode.OnChange, &scene->GlobalMap->GlobalMapMode.OnChange,
            &scene->GlobalMap->MapPosInput->IsShowMapPosInput.OnChange};
}

/// Hides all tabs and connects the buttons to them. A second tap on a button closes its tab. Also subscribes to the
/// events after which the panel closes.
void VantrelActionPanel::WhenCreated() {
    BaseView::WhenCreated();
    for (const auto& tab : Tabs) tab->SetActive(false);
    _originalOrder = Buttons[0]->Parent()->Children();
    for (int32_t i = 0; i < Buttons.Count(); ++i)
        Buttons[i]->Add<UUITabButtonBehaviour>()->SetClickCallback(
            [this, i] { SelectTabWithIndex(i == _selectedTab ? NoTab : i); });
    for (auto* event : GetClosingEvents()) event->Subscribe(_closePanel);
    MainSceneView::Modules.OnSectorChanged.Subscribe(_onSceneLoaded);
    MainSceneView::Modules.OnMapChanged.Subscribe(_onSceneLoaded);
    CloseWhenTouched();
}

void VantrelActionPanel::WhenDestroyed() {
    MainSceneView::Modules.OnSectorChanged.Unsubscribe(_onSceneLoaded);
    MainSceneView::Modules.OnMapChanged.Unsubscribe(_onSceneLoaded);
    for (const auto& camera : _cameras)
        if (camera) camera->OnCameraPressed.Unsubscribe(_onTouched);
    for (auto* event : GetClosingEvents()) event->Unsubscribe(_closePanel);
    BaseView::WhenDestroyed();
}

/// Ensures that the panel closes when the player touches the base or the map. Called again when the base or the map is
/// loaded, because this can happen after the panel was created.
void VantrelActionPanel::CloseWhenTouched() {
    const auto follow = [this](const Link<UniversalCamera3D>& camera) {
        const bool isAlreadyFollowed = std::find(_cameras.begin(), _cameras.end(), camera) != _cameras.end();
        if (!camera || isAlreadyFollowed) return;
        camera->OnCameraPressed.Subscribe(_onTouched);
        _cameras.push_back(camera);
    };
    if (const auto& sector = MainSceneView::Modules.Sector()) follow(sector->SectorCamera);
    if (const auto& map = MainSceneView::Modules.Map())
        for (const auto& controller : {map->Controller, map->ControllerTowers})
            if (controller) follow(controller->ViewCamera);
}

/// Closes the panel when the player taps beside it. The tap must not also open the building below. Its screen has a
/// button for paying where the player may want to tap next.
void VantrelActionPanel::OnTouched() {
    if (!IsOpened()) return;
    Pointers::CancelClicks();
    ClosePanel();
}

void VantrelActionPanel::OnDisabled() { ClosePanel(); }

/// Closes the map's tools and the information about a march, because the panel opens at their place on the screen.
static void LeaveMapTools() {
    auto& map = MainSceneManager::Map();
    map.ExternalBuildings->EndPlacing();
    map.UnitInfo->Hide();
    map.MapPosInput->OnHide();
}

/// When the panel opens, moves the buttons that appear to the right of the visible ones. So each visible button keeps
/// its place, and a second tap on it closes the panel. Restores the original order when the panel closes.
void VantrelActionPanel::ArrangeButtons() {
    if (!IsOpened())
        for (const auto& node : _originalOrder) node->SetLastSibling();
    else
        for (const auto& button : Buttons)
            if (!button->IsActive()) button->SetLastSibling();
}

/// Opens a tab of the panel and closes the previous one. `NoTab` closes the panel.
void VantrelActionPanel::SelectTabWithIndex(int32_t index) {
    const auto setTabOpen = [this](int32_t tab, bool isOpen) {
        if (tab == NoTab) return;
        Tabs[tab]->SetActive(isOpen);
        if (const auto button = Buttons[tab]->Get<BaseTabButton>()) button->SetSelected(isOpen);
    };
    if (index == _selectedTab) return;
    const bool wasOpened = IsOpened();
    // Closing the map's keypad also closes this panel, so do it before the tab opens.
    if (!wasOpened) LeaveMapTools();
    const int32_t previousTab = std::exchange(_selectedTab, index);
    setTabOpen(previousTab, false);
    setTabOpen(index, true);
    if (IsOpened()) _lastTab = index;
    if (wasOpened == IsOpened()) return;
    ArrangeButtons();
    if (const auto scene = MainSceneManager::Scene()) scene->IsActionPanelOpen.Set(IsOpened());
    OnStateChanged.Raise(IsOpened());
}

}
