#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/nodes/Guard.h"

namespace vantrel {

/// Makes pointer events of touches, finds whom they meet, and keeps the selected node.
class Pointers {
public:
    /// What a press or the hovering mouse does now. Null when there is no such pointer.
    static PointerEvent* Current(int32_t id = 0) noexcept;
    /// The node, and the camera through which it is met, at a point of the screen, as if `without` and all below it
    /// weren't there. Both absent for none.
    struct Hit {
        Link<SceneNode> node;
        Link<Camera> camera;
    };
    static Hit HitAt(Vector2 position, const Link<SceneNode>& without = nullptr);

    /// Off, nothing is sent: presses that are on their way end.
    static bool IsEnabled() noexcept;
    static void SetEnabled(bool enabled);
    /// Something has come or gone on the screen: the second half of a double tap, or a finger that was already on its
    /// way, doesn't mean what lies there now. For a moment presses may drag, but tap nothing.
    static void Settle() noexcept;
    /// The same for longer, as the player hasn't asked for what comes or goes now: he may be about to tap what was
    /// there. So long he needs to see that something else is; longer where a careless tap would buy something.
    static void Surprise(float seconds = 0.8f) noexcept;
    /// Whether a tap there does nothing yet. So it is, too, where the player has tapped something else, and another has
    /// just come into its place: he means the first once more.
    static bool IsSettling(Vector2 position);
    /// A tap on this node does something else from now on, as if another had come into its place.
    static void Renew(const Link<SceneNode>& node);

    /// For who begins a drag that isn't meant for him: the next above who takes drags begins it instead. False when
    /// there is none.
    static bool PassDragOn(PointerEvent& event);

    static Link<SceneNode> Selected() noexcept;
    static void Select(const Link<SceneNode>& node);

    /// Calls those active components of the node that take this event; false when there are none.
    template <class Taker, class... Args>
    static bool Send(const Link<SceneNode>& node, void (Taker::*method)(Args&...), Args&... args);
    /// The node or the nearest above it with an active component that takes such events.
    template <class Taker>
    static Link<SceneNode> FindTaker(const Link<SceneNode>& node);

    // The steps of a frame.
    static void Process();
    static void Clear();
};

template <class Taker, class... Args>
bool Pointers::Send(const Link<SceneNode>& node, void (Taker::*method)(Args&...), Args&... args) {
    if (!node) return false;
    const auto takers = node->GetAll<Taker>();
    bool isTaken = false;
    for (const auto& taker : takers) {
        const auto component = taker.template As<Component>();
        if (!component || !component->IsActive()) continue;
        isTaken = true;
        Guarded("PointerEvent", component.Get(), [&] { ((*taker).*method)(args...); });
    }
    return isTaken;
}

template <class Taker>
Link<SceneNode> Pointers::FindTaker(const Link<SceneNode>& node) {
    for (const auto* each = node.Get(); each; each = each->Parent().Get())
        for (const auto& taker : each->GetAll<Taker>())
            if (const auto component = taker.template As<Component>(); component && component->IsActive())
                return const_cast<SceneNode*>(each);
    return nullptr;
}

}
