#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ITabBehaviour;
class UniversalCamera3D;

/// The panel over sector and map with what is going on: a row of buttons, each opens its page and, tapped again, closes
/// it. The player closes it as well when he goes on to look around.
class VantrelActionPanel : public BaseView {
    VANTREL_OBJECT(VantrelActionPanel)
public:
    List<Link<SceneNode>> Buttons;
    /// The page of each button.
    List<Link<SceneNode>> Tabs;
    /// With whether it is open.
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
