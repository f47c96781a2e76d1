#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ITabBehaviour;
class UniversalCamera3D;

/// The panel above the base and the map that lists running activities. Each of its buttons opens a page, or closes the
/// page if it is already open. The panel also closes when the player moves the camera.
class VantrelActionPanel : public BaseView {
    VANTREL_OBJECT(VantrelActionPanel)
public:
    List<Link<SceneNode>> Buttons;
    /// The pages, in the order of the buttons.
    List<Link<SceneNode>> Tabs;
    /// Called when the panel opens or closes. The argument is true if it is open.
    Notice<bool> OnStateChanged;

    bool IsOpened() const noexcept { return _selected >= 0; }
    void SelectTabWithIndex(int32_t index);
    void ClosePanel() { SelectTabWithIndex(-1); }

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;
    void OnDisabled() override;

private:
    void FollowCameras();
    void OnPressed();

    int32_t _selected = -1;
    std::vector<Link<UniversalCamera3D>> _cameras;
    const Action<> _onPressed{this, &VantrelActionPanel::OnPressed};
    const Action<> _onModules{this, &VantrelActionPanel::FollowCameras};
};

}
