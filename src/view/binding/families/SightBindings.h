#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/families/BooleanBinding.h"
#include "view/binding/families/ContextListBinding.h"

namespace vantrel {

class Graphic;

/// Calls a method of the context when the player has seen the node, for example to mark an offer as read. The player
/// has seen the node if all of it was on the screen for `InViewTimeOut` seconds. The method is called only once. For
/// another call, the node must first be deactivated and activated, and then leave the screen and come back.
class UUICameraOnSightBinding : public CommandBinding {
    VANTREL_OBJECT(UUICameraOnSightBinding)
    float InViewTimeOut = 1;
    /// When a node that the player has seen leaves the screen, the binding ignores it for this many seconds. So quickly
    /// scrolling away and back doesn't call the method again.
    float ResetSelfSeenTimeOut = 2;
    /// When this property changes, the binding forgets that the player has already seen the node. For example, the
    /// property can be the index of the selected tab, because the node shows something else on each tab.
    BindingPath ResetPath;

protected:
    void RegisterPaths() override;
    void Bind() override;
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override { Reset(); }
    void WhenEnabled() override;
    void EachFrame() override;

private:
    bool OnSight() const;
    void Reset();

    float _seenSince = -1;
    float _ignoredUntil = 0;
    bool _wasMethodCalled = false;  // true if the method was called since the node became visible
    bool _isDisabled = false;
};

// The game doesn't use the classes below.

/// The direction in which a list grows.
VANTREL_ENUM(Direction, int32_t, FromTopToBottom = 0, FromBottomToTop = 1, FromLeftToRight = 2, FromRightToLeft = 3)

class LazyLoadHelper {
public:
    /// Returns true if the end of `last` is at most `minDistance` away from the visible area.
    static bool IsCloseToEdge(const ScrollView& view, const SceneNode& last, Direction direction, float minDistance);
};

/// Shows a list. Creates the views one by one, shortly before the player can see them.
class LazyContextListBinding : public Binding {
    VANTREL_OBJECT(LazyContextListBinding)
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    Link<SceneNode> Template;
    /// The parent of the views. If null, the binding's own node becomes the parent.
    Link<SceneNode> ContainerTarget;
    /// The scroll view that contains the list. If null, the binding uses the scroll view of its own node or of the
    /// nearest parent that has one.
    Link<ScrollView> TargetCamera;
    /// The number of frames to wait after creating a view. Creating many views at once would make the game stutter.
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;
    int32_t PreDelayFrames = 0;

protected:
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    Link<SceneNode> Container() const { return ContainerTarget ? ContainerTarget : Node(); }

    Ref<IContextCollection> _list;
    std::vector<Link<ItemDataContext>> _views;
    int32_t _framesToWait = 0;
};

/// Creates the sections of a long screen one by one, shortly before the player can see them.
class LazyLoader : public BaseBinding {
    VANTREL_OBJECT(LazyLoader)
    /// A section of the screen. Its condition is checked just before the section is created. If the condition is false,
    /// the section is left out.
    class LazyLoadItem : public Object, public BooleanQuestion {
        VANTREL_OBJECT(LazyLoadItem)
        Link<SceneNode> ObjectToLoad;
        bool CheckByBinding = false;
        BindingPath Path;
        bool Invert = false;
    };
    List<Ref<LazyLoadItem>> ObjectsToLoad;
    Link<ScrollView> TargetCamera;
    Link<SceneNode> Container;
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    int32_t PreDelayFrames = 0;
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;

protected:
    void RegisterPaths() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    bool ShouldLoad(const LazyLoadItem& item);

    int32_t _next = 0;
    int32_t _framesToWait = 0;
    Link<SceneNode> _last;
};

}
