#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class RunningRoutine;
class SceneNode;

/// Changes that are reported to the components of a node.
enum class NodeNotice : uint8_t { RectangleChanged, ParentChanged, ChildrenChanged, Animated };

/// A part of a scene node with its own behaviour. It is the base class of all screens, bindings and widgets. A
/// component belongs to its node and is created with `node->Add<T>()`, by a template or by copying.
///
/// The engine calls its hooks, the virtual functions below. By default they do nothing. They are never called from a
/// constructor. If a hook throws, the exception is logged and other hooks still run. A hook can deactivate or destroy
/// its own node.
class Component : public Object {
    VANTREL_OBJECT(Component)
public:
    Component() noexcept { Counts().isOwned = true; }
    ~Component() override;

    /// The node that the component belongs to. Null after the component was freed.
    const Link<SceneNode>& Node() const noexcept { return _node; }
    bool IsEnabled() const noexcept { return _isEnabled; }
    void SetEnabled(bool enabled);
    /// Returns true if the component is enabled and its node and all nodes above are active.
    bool IsActive() const noexcept;

    /// Destroys the component at the end of the frame.
    void Destroy();
    void DestroyNow();

    /// Starts a routine and runs it until its first wait. `engine/nodes/Waits.h` shows what a routine can wait for. The
    /// routine ends if it is stopped, if the node is deactivated or if the component is destroyed. Disabling the
    /// component doesn't stop it. If you start a stopped routine again, it continues after its last wait.
    Ref<RunningRoutine> StartRoutine(const Routine& routine);
    /// Stops a routine of this component. A routine can also use this to stop itself.
    void StopRoutine(const Routine& routine);
    void StopRoutines();
    /// Calls the action once after this much game time, unless the component was destroyed before that.
    void CallLater(float seconds, Action<> call);

    /// The engine often calls the same hook of many components, for example `EachFrame`. Components with a lower
    /// `HookOrder` are called first. If two have the same value, the parent is called before its children.
    virtual int32_t HookOrder() const noexcept { return 0; }

    String ToString() const override;

protected:
    /// Called once when the node and everything below it are complete. Called even if the node is inactive.
    virtual void WhenCreated() {}
    /// Called each time the component becomes active. The first call comes right after `WhenCreated`.
    virtual void WhenEnabled() {}
    /// Called once in the first frame in which the component is active, before `EachFrame`.
    virtual void WhenStarted() {}
    virtual void EachPhysicsStep() {}
    virtual void EachFrame() {}
    /// Called after all `EachFrame` hooks, routines and animations.
    virtual void EachFrameLate() {}
    /// Called after drawing.
    virtual void EachFrameEnd() {}
    virtual void WhenDisabled() {}
    /// Called before the component is destroyed. The node and all its components still exist.
    virtual void WhenDestroyed() {}

    // The following hooks are also called for inactive components.
    virtual void WhenRectangleChanged() {}
    /// Called when the node or a node above it has a new parent.
    virtual void WhenParentChanged() {}
    virtual void WhenChildrenChanged() {}
    /// Called when an animation has changed fields of this component.
    virtual void WhenAnimated() {}

private:
    friend class AnimatedValues;
    friend class ComponentRoutines;
    friend class NodeCopier;
    friend class NodeTree;
    friend class SceneNode;
    template <class T, class... Args>
    friend class Maker;

    enum State : uint8_t { IsCreated = 1, IsOn = 2, IsStarted = 4, IsLeaving = 8, HasRoutines = 16 };
    enum FrameHook : uint8_t { PhysicsStepHook, EachFrameHook, LateHook, EndHook, FrameHooksCount };

    bool IsGone() const noexcept { return Counts().isGone.load(std::memory_order_relaxed); }
    bool IsActiveNode() const noexcept;
    void CallHook(NodeNotice notice);

    /// Stores which frame hooks the class `T` overrides, so that the engine calls only these hooks. `New` calls this
    /// function for each new component.
    ///
    /// If `T` doesn't override a hook, for example `EachFrame`, the type of `&T::EachFrame` is `Inherited`. In all
    /// other cases, the hook counts as overridden. One of these cases is that `&T::EachFrame` doesn't compile here,
    /// because the hook of `T` is protected or private.
    template <class T>
    void MadeAs() noexcept {
        using Inherited = void (Component::*)();
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachPhysicsStep), Inherited>; })
            _frameHooks |= 1 << PhysicsStepHook;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrame), Inherited>; })
            _frameHooks |= 1 << EachFrameHook;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrameLate), Inherited>; })
            _frameHooks |= 1 << LateHook;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrameEnd), Inherited>; })
            _frameHooks |= 1 << EndHook;
    }

    Link<SceneNode> _node;
    bool _isEnabled = true;
    uint8_t _state = 0;
    uint8_t _frameHooks = 0;   // one bit for each overridden `FrameHook`
    uint8_t _listedHooks = 0;  // one bit for each list that contains the component
    int32_t _order = 0;
};

}
