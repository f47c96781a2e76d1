#pragma once

#include <vector>

#include "engine/cameras/Camera.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// The state of a finger or of the mouse during a press. All events of the press pass the same object. If a component
/// changes it, the components that receive it later see the change.
struct PointerEvent {
    int32_t id = 0;  // the id of the touch
    Vector2 position;
    Vector2 pressPosition;  // where the press began
    Vector2 delta;          // the movement since the last event
    Vector2 wheel;
    /// True if the pointer has moved so far that the press has become a drag. If the drag ends on the node where it
    /// began, `OnPointerClick` is still called. So check `dragging` there. Otherwise, a player who scrolls a list also
    /// taps its buttons.
    bool dragging = false;
    /// If false, even the smallest movement begins a drag.
    bool useDragThreshold = true;
    int32_t clickCount = 0;
    float clickTime = 0;  // the time of the last click, not affected by `Engine::SetTimeScale`
    /// The node under the pointer, now and at the beginning of the press.
    Link<SceneNode> hit;
    Link<SceneNode> pressHit;
    /// The cameras that show `hit` and `pressHit`. Null if the canvas of the node is drawn without a camera.
    Link<Camera> camera;
    Link<Camera> pressCamera;
    // The nodes that handle the press, the click and the drag.
    Link<SceneNode> pressed;
    Link<SceneNode> clicked;
    Link<SceneNode> dragged;
    /// The node under the pointer, followed by its parent and all further nodes above it.
    std::vector<Link<SceneNode>> entered;
};

/// A key press that moves the selection. (1, 0) is right and (0, -1) is down.
struct MoveEvent {
    Vector2 direction;
};

/// \file
/// Components implement these interfaces to receive pointer events. An event goes to the node under the pointer. If no
/// component there accepts it, it goes to the nearest node above with such a component. All active components of this
/// node that accept the event receive it. `IHandlesPointerEnter` and `IHandlesPointerExit` are also called for all
/// nodes above.

class IHandlesPointerEnter : public Interface {
public:
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
class IHandlesPointerExit : public Interface {
public:
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
class IHandlesPointerDown : public Interface {
public:
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
/// Called at the end of a press. A component that has received the press also receives its end, wherever the pointer
/// is.
class IHandlesPointerUp : public Interface {
public:
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
class IHandlesPointerClick : public Interface {
public:
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
class IHandlesBeginDrag : public Interface {
public:
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
/// Called while the player drags the node. Only nodes with this interface can be dragged.
class IHandlesDrag : public Interface {
public:
    virtual void OnDrag(PointerEvent& event) = 0;
};
class IHandlesEndDrag : public Interface {
public:
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
/// Called when the player drops another node on this one. `PointerEvent::dragged` is the dropped node.
class IHandlesDrop : public Interface {
public:
    virtual void OnDropped(PointerEvent& event) = 0;
};
class IHandlesScroll : public Interface {
public:
    virtual void OnScroll(PointerEvent& event) = 0;
};
class IHandlesSelect : public Interface {
public:
    virtual void OnSelect() = 0;
};
class IHandlesDeselect : public Interface {
public:
    virtual void OnDeselect() = 0;
};
/// Called when the player presses the enter key while the node is selected.
class IHandlesSubmit : public Interface {
public:
    virtual void OnSubmit() = 0;
};
class IHandlesMove : public Interface {
public:
    virtual void OnMove(MoveEvent& event) = 0;
};

}
