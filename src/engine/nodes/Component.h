#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class RunningRoutine;
class SceneNode;

/// What the components of a node are told of.
enum class NodeNotice : uint8_t { RectangleChanged, ParentChanged, ChildrenChanged, Animated };

/// A part of a scene node that does something: base of all screens, bindings and widgets. It is made by
/// `node->Add<T>()`, by a template or by cloning, and belongs to its node.
///
/// The engine calls its hooks, all of them empty here and none called from a constructor. What a hook throws is logged,
/// and the others go on. Hooks may switch off or destroy their own node.
class Component : public Object {
    VANTREL_OBJECT(Component)
public:
    Component() noexcept { Counts().isOwned = true; }
    ~Component() override;

    /// Absent once the component is freed.
    const Link<SceneNode>& Node() const noexcept { return _node; }
    bool IsEnabled() const noexcept { return _isEnabled; }
    void SetEnabled(bool enabled);
    /// Enabled, on a node that is active together with all above it.
    bool IsActive() const noexcept;

    /// At the end of this frame; until then it stays as it is.
    void Destroy();
    void DestroyNow();

    /// Runs it up to its first wait, here and now, and then as its waits tell (`engine/nodes/Waits.h`). It ends when it
    /// is stopped, its node is switched off or the component destroyed, but not when that is merely disabled. A routine
    /// that was stopped goes on after its last wait when it is started again.
    Ref<RunningRoutine> StartRoutine(const Routine& routine);
    /// Also from within the routine itself.
    void StopRoutine(const Routine& routine);
    void StopRoutines();
    /// Calls once after that much game time, unless the component is destroyed before.
    void CallLater(float seconds, Action<> call);

    /// Among the hooks of one moment lower ones run first, otherwise parents before children.
    virtual int32_t HookOrder() const noexcept { return 0; }

    String ToString() const override;

protected:
    /// The node is complete, with all below it, active or not. Once.
    virtual void WhenCreated() {}
    /// Whenever it becomes active, the first time right after `WhenCreated`.
    virtual void WhenEnabled() {}
    /// Once, in the first frame in which it is active, before its first `EachFrame`.
    virtual void WhenStarted() {}
    virtual void EachPhysicsStep() {}
    virtual void EachFrame() {}
    /// After all `EachFrame`, routines and animations.
    virtual void EachFrameLate() {}
    /// After drawing.
    virtual void EachFrameEnd() {}
    virtual void WhenDisabled() {}
    /// Everything is still there.
    virtual void WhenDestroyed() {}

    // Notices, for active and inactive components alike.
    virtual void WhenRectangleChanged() {}
    /// The node or one above it has another parent.
    virtual void WhenParentChanged() {}
    virtual void WhenChildrenChanged() {}
    /// An animation has set values of this component.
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
    enum FrameHook : uint8_t { PhysicsStepHook, FrameHookItself, LateHook, EndHook, FrameHooksCount };

    bool IsGone() const noexcept { return Counts().isGone.load(std::memory_order_relaxed); }
    bool IsActiveNode() const noexcept;
    void Tell(NodeNotice notice);

    /// Notes which of the frame's hooks the class overrides: the others needn't be called. One that isn't public there
    /// can't be asked for, which tells as much.
    template <class T>
    void MadeAs() noexcept {
        using Inherited = void (Component::*)();
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachPhysicsStep), Inherited>; })
            _frameHooks |= 1 << PhysicsStepHook;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrame), Inherited>; })
            _frameHooks |= 1 << FrameHookItself;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrameLate), Inherited>; })
            _frameHooks |= 1 << LateHook;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::EachFrameEnd), Inherited>; })
            _frameHooks |= 1 << EndHook;
    }

    Link<SceneNode> _node;
    bool _isEnabled = true;
    uint8_t _state = 0;
    uint8_t _frameHooks = 0;   // overridden, a bit for each `FrameHook`
    uint8_t _listedHooks = 0;  // in whose lists it is
    int32_t _order = 0;
};

}
