#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ITabBehaviour;
class UniversalCamera3D;

/// The panel above the base and the map that lists running activities. Each of its buttons opens a tab, or closes the
/// tab if it is already open. The panel also closes when the player touches the base or the map.
class VantrelActionPanel : public BaseView {
    VANTREL_OBJECT(VantrelActionPanel)
public:
    static constexpr int32_t NoTab = -1;

    List<Link<SceneNode>> Buttons;
    /// The contents of the tabs, in the order of the buttons.
    List<Link<SceneNode>> Tabs;
    /// Called when the panel opens or closes. The argument is true if it is open.
    Notice<bool> OnStateChanged;

    bool IsOpened() const noexcept { return _selectedTab != NoTab; }
    void SelectTabWithIndex(int32_t index);
    void ClosePanel() { SelectTabWithIndex(NoTab); }
    /// Opens the tab that was open last, or closes the panel if it is open.
    void OnActionPanelButtonClick() { SelectTabWithIndex(IsOpened() ? NoTab : _lastTab); }

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;
    void OnDisabled() override;

private:
    void CloseWhenTouched();
    void ArrangeButtons();
    void OnTouched();

    int32_t _selectedTab = NoTab;
    int32_t _lastTab = 0;  // the selected tab, or the one that was open last
    List<Link<SceneNode>> _originalOrder;  // the buttons and the nodes beside them, as in the template
    std::vector<Link<UniversalCamera3D>> _cameras;
    const Action<> _closePanel{this, &VantrelActionPanel::ClosePanel};
    const Action<> _onTouched{this, &VantrelActionPanel::OnTouched};
    const Action<> _onSceneLoaded{this, &VantrelActionPanel::CloseWhenTouched};
};

}
