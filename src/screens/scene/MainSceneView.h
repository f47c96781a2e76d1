#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class GlobalMapView;
class UUIGlobalMapGoHomeButton;
class VantrelSectorView;

/// Gives access to the view of the base, the view of the map, and the map's button that leads to the player's own base.
/// Each link is null while its view isn't loaded.
class MainSceneModulesManager {
public:
    Notice<> OnSectorChanged, OnMapChanged;

    /// Returns the view of the base, or null if it isn't loaded.
    const Link<VantrelSectorView>& Sector() const noexcept { return _sector; }
    void SetSector(const Link<VantrelSectorView>& sector);
    const Link<GlobalMapView>& Map() const noexcept { return _map; }
    void SetMap(const Link<GlobalMapView>& map);
    const Link<UUIGlobalMapGoHomeButton>& GoHomeButton() const noexcept { return _goHomeButton; }
    void SetGoHomeButton(const Link<UUIGlobalMapGoHomeButton>& button) noexcept { _goHomeButton = button; }

private:
    Link<VantrelSectorView> _sector;
    Link<GlobalMapView> _map;
    Link<UUIGlobalMapGoHomeButton> _goHomeButton;
};

/// The root of the main scene. It creates the scene's context before other views use it.
class MainSceneView : public BaseView {
    VANTREL_OBJECT(MainSceneView)
public:
    VANTREL_NESTED_ENUM(DefaultViews, int32_t, Sector = 0, Map = 1)

    static MainSceneModulesManager Modules;
    /// The part of the scene that is shown first. A player without a place on the map always sees the base first.
    DefaultViews DefaultView = DefaultViews::Sector;

    /// Ensures that this view is initialised before all other views of the scene.
    int32_t HookOrder() const noexcept override { return -100; }

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;
};

}
