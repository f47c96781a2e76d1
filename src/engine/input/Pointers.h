#pragma once

#include "core/Guarded.h"
#include "engine/EngineLog.h"
#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Turns touches into pointer events and sends them to nodes. Also stores the selected node, which receives the keys.
class Pointers {
public:
    /// Returns the event of the finger or mouse whose touch has this id. Returns null if there is none.
    static PointerEvent* Current(int32_t id = 0) noexcept;
    /// The node at a point of the screen and the camera that shows it. Both are null if there is no node.
    struct Hit {
        Link<SceneNode> node;
        Link<Camera> camera;
    };
    /// Returns the topmost node at this point of the screen. Ignores the node `without` and its children. Use this if
    /// the player drags a node and you need the node under it.
    static Hit HitAt(Vector2 position, const Link<SceneNode>& without = nullptr);

    /// Returns how far a finger may slip during a tap, in pixels. This is about 2 mm on every phone.
    static float Slip() noexcept;

    /// While the pointers are disabled, no events are sent. Disabling them ends all current presses.
    static bool IsEnabled() noexcept;
    static void SetEnabled(bool enabled);

    /// Call this in `OnBeginDrag` if your component doesn't want the drag. Passes the drag to the nearest node above
    /// that accepts drags, for example from a slider to the list around it. Returns false if there is no such node.
    static bool PassDragToParent(PointerEvent& event);

    /// Call this if a press has closed something. The current presses then aren't reported as clicks, so the player
    /// doesn't also tap what lies below. The player can still drag.
    static void CancelClicks() noexcept;

    static Link<SceneNode> Selected() noexcept;
    static void Select(const Link<SceneNode>& node);

    /// Sends an event to all active components of the node that accept it. Returns false if there are none.
    template <class Handler, class... Args>
    static bool Send(const Link<SceneNode>& node, void (Handler::*method)(Args&...), Args&... args);
    /// Returns the nearest node that has an active component of type `Handler`. Searches `node` and the nodes above it.
    template <class Handler>
    static Link<SceneNode> FindHandler(const Link<SceneNode>& node);

    /// Sends the events for all input since the last frame. Called in each frame.
    static void Process();
    /// Forgets all presses and the selected node. Called after each test.
    static void Clear();
};

/// Calls `method` of all active components of the node that have the interface `Handler`. If one of them throws, the
/// exception is logged and the others are still called. Returns false if there are none.
template <class Handler, class... Args>
bool Pointers::Send(const Link<SceneNode>& node, void (Handler::*method)(Args&...), Args&... args) {
    if (!node) return false;
    const auto handlers = node->GetAll<Handler>();
    bool isHandled = false;
    for (const auto& handler : handlers) {
        const auto component = handler.template As<Component>();
        if (!component || !component->IsActive()) continue;
        isHandled = true;
        Guarded(EngineLog, "PointerEvent", component.Get(), [&] { ((*handler).*method)(args...); });
    }
    return isHandled;
}

template <class Handler>
Link<SceneNode> Pointers::FindHandler(const Link<SceneNode>& node) {
    for (const auto* each = node.Get(); each; each = each->Parent().Get())
        for (const auto& handler : each->GetAll<Handler>())
            if (const auto component = handler.template As<Component>(); component && component->IsActive())
                return const_cast<SceneNode*>(each);
    return nullptr;
}

}
