#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"
#include "view/fx/Movement.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class Image;
class Outline;
class SceneNode;
class Sprite;
class Text;

/// A component that can be selected, for example the button of a tab.
class ITabBehaviour : public Interface {
public:
    virtual bool IsSelected() const = 0;
    virtual void SetSelected(bool selected) = 0;
};

/// The button of a tab. It changes its look while the tab is selected.
class BaseTabButton : public Implements<Component, ITabBehaviour> {
    VANTREL_OBJECT(BaseTabButton)
    bool IsSelected() const override { return _isSelected; }
    void SetSelected(bool selected) override {
        _isSelected = selected;
        ShowState(selected);
    }

protected:
    virtual void ShowState(bool active) = 0;
    void WhenEnabled() override { ShowState(_isSelected); }

private:
    bool _isSelected = false;
};

/// Changes image, text and outline while the tab is selected.
class UUITabButton : public BaseTabButton {
    VANTREL_OBJECT(UUITabButton)
    Link<Image> TargetGraphics;
    Link<Sprite> ActiveStateSprite;
    Link<vantrel::Text> Text;
    Color ActiveTextColor = Color::White();
    Link<vantrel::Outline> Outline;
    Vector2 ActiveOutline;
    /// Visible only while the tab is selected.
    Link<SceneNode> ActiveElement;
    /// Hidden when the player selects the tab. It can show that the tab has new content.
    Link<SceneNode> DisableOnActiveElement;

protected:
    void WhenCreated() override;
    void ShowState(bool active) override;

private:
    Link<Sprite> _sprite;  // these three fields contain the look of an unselected tab
    Color _textColor;
    Vector2 _outline;
};

/// Reports taps on a tab's button to the tab manager, which adds this component to each of its buttons.
class TabButtonBehaviour : public Component {
    VANTREL_OBJECT(TabButtonBehaviour)
    void SetClickCallback(Action<> callback) { _click = std::move(callback); }
    void OnClick() { _click.SafeInvoke(); }

private:
    Action<> _click;
};

class UUITabButtonBehaviour : public Implements<TabButtonBehaviour, IHandlesPointerClick> {
    VANTREL_OBJECT(UUITabButtonBehaviour)
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) OnClick();
    }
};

/// Manages a row of tabs. When the player taps a button in `Buttons`, the page with the same index in `Tabs` becomes
/// visible. With a `TabManagerBinding` on the same node, the context of the screen knows the selected index and can
/// change it. `Controls/Tabs.yaml` contains an example.
class BaseTabManager : public Component {
    VANTREL_OBJECT(BaseTabManager)
    List<Link<SceneNode>> Buttons;
    /// The pages, in the order of the buttons. If a button has no page, a tap on it leaves the last page visible.
    List<Link<SceneNode>> Tabs;
    /// Use this instead of `Tabs` if the same page shows the content of all tabs. When the player taps a button, this
    /// page slides in as if it were a new one.
    Link<SceneNode> CommonPage;
    int32_t StartIndex = 0;
    Notice<> OnSelectedIndexChanged;

    int32_t SelectedIndex() const noexcept { return _selectedIndex; }
    void SetSelectedIndex(int32_t index);
    /// Marks the button with this index and shows its page. With -1, no button is marked, but the last page stays
    /// visible.
    void SelectTabWithIndex(int32_t index);

protected:
    virtual Link<TabButtonBehaviour> AddClick(SceneNode& button) = 0;
    void WhenCreated() override;
    void WhenDisabled() override { _slide.Finish(); }
    /// Returns 1, so that `WhenCreated` of the buttons runs before that of this component. The buttons store their
    /// normal look there. Then this component marks the selected button, which changes its look.
    int32_t HookOrder() const noexcept override { return 1; }

private:
    void OnTap(int32_t index);
    void SlideIn(const Link<SceneNode>& page, float offset);

    Glide _slide;
    bool _isInitialized = false;
    int32_t _selectedIndex = -1;
    Link<SceneNode> _selectedTab;
    Link<ITabBehaviour> _selectedButton;
};

class UUITabManager : public BaseTabManager {
    VANTREL_OBJECT(UUITabManager)
protected:
    Link<TabButtonBehaviour> AddClick(SceneNode& button) override;
};

}
