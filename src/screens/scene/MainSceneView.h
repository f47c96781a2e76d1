#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class GlobalMapView;
class UUIGlobalMapGoHomeButton;
class VantrelSectorView;

/// The large views of the main scene, which come and go with it.
class MainSceneModulesManager {
public:
    Notice<> OnSectorChanged, OnMapChanged;

    /// Absent while there is none.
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

/// The root of the main scene: it makes the scene's context before any other view asks for it.
class MainSceneView : public BaseView {
    VANTREL_OBJECT(MainSceneView)
public:
    VANTREL_NESTED_ENUM(DefaultViews, int32_t, Sector = 0, Map = 1)

    static MainSceneModulesManager Modules;
    /// What the player sees first. Without a place on the map that is his sector.
    DefaultViews DefaultView = DefaultViews::Sector;

    /// Before all other views of the scene.
    int32_t HookOrder() const noexcept override { return -100; }

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;
};

}
