#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class Image;
class Outline;
class SceneNode;
class Sprite;
class Text;

/// Something of which one is selected at a time.
class ITabBehaviour : public Interface {
public:
    virtual bool IsSelected() const = 0;
    virtual void SetSelected(bool selected) = 0;
};

/// A tab's button with one look while its page is shown and another one otherwise.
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

/// Changes its image, text and outline.
class UUITabButton : public BaseTabButton {
    VANTREL_OBJECT(UUITabButton)
    Link<Image> TargetGraphics;
    Link<Sprite> ActiveStateSprite;
    Link<vantrel::Text> Text;
    Color ActiveTextColor = Color::White();
    Link<vantrel::Outline> Outline;
    Vector2 ActiveOutline;
    /// Shown while it is selected.
    Link<SceneNode> ActiveElement;
    /// Hidden once it is selected, as a sign that there is something new.
    Link<SceneNode> DisableOnActiveElement;

protected:
    void WhenCreated() override;
    void ShowState(bool active) override;

private:
    Link<Sprite> _sprite;  // while it isn't selected, as the two others
    Color _textColor;
    Vector2 _outline;
};

/// Has a node for each look.
class UUITabSpriteButton : public BaseTabButton {
    VANTREL_OBJECT(UUITabSpriteButton)
    Link<SceneNode> ActiveStateImage;
    Link<SceneNode> NormalStateImage;

protected:
    void ShowState(bool active) override;
};

/// A click on its node, for the tab manager.
class TabButtonBehaviour : public Component {
    VANTREL_OBJECT(TabButtonBehaviour)
    void SetClickCallback(Action<> callback) { _click = std::move(callback); }
    void OnClick() { _click.SafeInvoke(); }

private:
    Action<> _click;
};

class UUITabButtonBehavior : public Implements<TabButtonBehaviour, ITakesPointerClick> {
    VANTREL_OBJECT(UUITabButtonBehavior)
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) OnClick();
    }
};

/// Shows the page of the button that was tapped. With a `TabManagerBinding` it follows the `TabIndex` of a
/// `TabsContext`; `Controls/Tabs.yaml` is such a row of tabs.
class BaseTabManager : public Component {
    VANTREL_OBJECT(BaseTabManager)
    List<Link<SceneNode>> Buttons;
    /// The page of each button; there may be fewer, or none.
    List<Link<SceneNode>> Tabs;
    int32_t StartIndex = 0;
    Notice<> OnSelectedIndexChanged;

    int32_t SelectedIndex() const noexcept { return _selectedIndex; }
    void SetSelectedIndex(int32_t index);
    /// -1, and any other without a button and page, deselects the button and leaves the page.
    void SelectTabWithIndex(int32_t index);

protected:
    virtual Link<TabButtonBehaviour> AddClick(SceneNode& button) = 0;
    void WhenCreated() override;
    /// After its buttons, which remember how they look before they are selected.
    int32_t HookOrder() const noexcept override { return 1; }

private:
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

/// For buttons in the world.
class TabManager : public BaseTabManager {
    VANTREL_OBJECT(TabManager)
protected:
    Link<TabButtonBehaviour> AddClick(SceneNode& button) override;
};

}
