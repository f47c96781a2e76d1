#pragma once

#include <vector>

#include "engine/cameras/Camera.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// What a finger or the mouse does. Each press has one from beginning to end; those who get it may change it for those
/// who get it later.
struct PointerEvent {
    int32_t id = 0;  // of the touch
    Vector2 position;
    Vector2 pressPosition;  // where the press began
    Vector2 delta;          // since the event before
    Vector2 wheel;
    /// It has moved so far that it drags. A click that still comes then is marked by it.
    bool dragging = false;
    bool useDragThreshold = true;
    /// It ends without having meant anything.
    bool canceled = false;
    int32_t clickCount = 0;
    float clickTime = 0;  // real time of the last click
    /// What it is over now, and what it was over when the press began.
    Link<SceneNode> hit;
    Link<SceneNode> pressHit;
    /// Through which it meets these. Absent for what lies over the whole screen.
    Link<Camera> camera;
    Link<Camera> pressCamera;
    // Who has taken the press, the click to come and the drag.
    Link<SceneNode> pressed;
    Link<SceneNode> clicked;
    Link<SceneNode> dragged;
    /// What was told that the pointer has entered, from below up.
    std::vector<Link<SceneNode>> entered;
};

/// A move among widgets by keys: (1, 0) to the right, (0, -1) down.
struct MoveEvent {
    Vector2 direction;
};

/// \file
/// A component takes pointer events by these interfaces. An event goes to the node under the pointer or the nearest
/// above it whose components take such a one, and there to all of them that are active. Entering and leaving is told to
/// all nodes above as well.

class ITakesPointerEnter : public Interface {
public:
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
class ITakesPointerExit : public Interface {
public:
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
class ITakesPointerDown : public Interface {
public:
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
/// Whoever took the press gets its end too, wherever that is.
class ITakesPointerUp : public Interface {
public:
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
class ITakesPointerClick : public Interface {
public:
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
class ITakesBeginDrag : public Interface {
public:
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
/// Only what takes this can be dragged.
class ITakesDrag : public Interface {
public:
    virtual void OnDrag(PointerEvent& event) = 0;
};
class ITakesEndDrag : public Interface {
public:
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
/// What is let go over it; `dragged` tells what that is. What is dragged hides nothing from it.
class ITakesDrop : public Interface {
public:
    virtual void OnDropped(PointerEvent& event) = 0;
};
class ITakesScroll : public Interface {
public:
    virtual void OnScroll(PointerEvent& event) = 0;
};
class ITakesSelect : public Interface {
public:
    virtual void OnSelect() = 0;
};
class ITakesDeselect : public Interface {
public:
    virtual void OnDeselect() = 0;
};
/// The enter key, while its node is selected.
class ITakesSubmit : public Interface {
public:
    virtual void OnSubmit() = 0;
};
class ITakesMove : public Interface {
public:
    virtual void OnMove(MoveEvent& event) = 0;
};

}
