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

/// The button of a tab. One of its nodes is visible while the tab is selected, the other one at all other times.
class UUITabSpriteButton : public BaseTabButton {
    VANTREL_OBJECT(UUITabSpriteButton)
    Link<SceneNode> ActiveStateImage;
    Link<SceneNode> NormalStateImage;

protected:
    void ShowState(bool active) override;
};

/// Reports taps on its node to the tab manager.
class TabButtonBehaviour : public Component {
    VANTREL_OBJECT(TabButtonBehaviour)
    void SetClickCallback(Action<> callback) { _click = std::move(callback); }
    void OnClick() { _click.SafeInvoke(); }

private:
    Action<> _click;
};

class UUITabButtonBehavior : public Implements<TabButtonBehaviour, IHandlesPointerClick> {
    VANTREL_OBJECT(UUITabButtonBehavior)
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) OnClick();
    }
};

/// Shows the page that belongs to the tapped button. Add a `TabManagerBinding` to connect the selected button with the
/// `TabIndex` of a `TabsContext`. `Controls/Tabs.yaml` contains a row of tabs.
class BaseTabManager : public Component {
    VANTREL_OBJECT(BaseTabManager)
    List<Link<SceneNode>> Buttons;
    /// The pages that belong to the buttons. There can be fewer pages than buttons.
    List<Link<SceneNode>> Tabs;
    /// The page that shows the content of all tabs, if `Tabs` is empty. It slides in when the player taps a button.
    Link<SceneNode> CommonPage;
    int32_t StartIndex = 0;
    Notice<> OnSelectedIndexChanged;

    int32_t SelectedIndex() const noexcept { return _selectedIndex; }
    void SetSelectedIndex(int32_t index);
    /// With -1 or another invalid index, no tab is selected.
    void SelectTabWithIndex(int32_t index);

protected:
    virtual Link<TabButtonBehaviour> AddClick(SceneNode& button) = 0;
    void WhenCreated() override;
    void WhenDisabled() override { _slide.Finish(); }
    /// This component must start after its buttons, because they store their normal look first.
    int32_t HookOrder() const noexcept override { return 1; }

private:
    void OnTap(int32_t index);
    void SlideIn(const Link<SceneNode>& page, float offset);

    Glide _slide;
    bool _isInited = false;
    int32_t _selectedIndex = -1;
    Link<SceneNode> _selectedTab;
    Link<ITabBehaviour> _selectedButton;
};

class UUITabManager : public BaseTabManager {
    VANTREL_OBJECT(UUITabManager)
protected:
    Link<TabButtonBehaviour> AddClick(SceneNode& button) override;
};

/// A tab manager for buttons on the map.
class TabManager : public BaseTabManager {
    VANTREL_OBJECT(TabManager)
protected:
    Link<TabButtonBehaviour> AddClick(SceneNode& button) override;
};

}
