#include "engine/input/Pointers.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "core/TimeCore.h"
#include "engine/FrameStep.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/IHandlesGrip.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenPoint.h"
#include "engine/input/TapGuard.h"

namespace vantrel {

VANTREL_FRAME_STEP(PointerEvents, &Pointers::Process)
VANTREL_FRAME_STEP(Reset, &Pointers::Clear)

namespace {

constexpr int32_t MouseId = 0;  // the id of the mouse while its button is down; without a mouse, fingers can have it
constexpr float DoubleClickTime = 0.3f;  // seconds

struct State {
    std::map<int32_t, PointerEvent> pointers;  // a map, because its elements never move in memory
    Link<SceneNode> selected;
    std::vector<Canvas::VisibleGraphic> shown;
    bool isEnabled = true;
    bool isSelecting = false;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

bool IsOnRect(const RectTransform& rect, const Ray& ray) {
    const auto point = LocalPoint(rect, ray);
    return point && rect.Rect().Contains(*point);
}

/// Returns the topmost node of the canvas at this position of the screen, or null if there is none. Ignores the node
/// `without` and its children. This is used for a dragged node, which would hide the node on which the player drops it.
SceneNode* FindHitNode(const Canvas& canvas, const Camera* camera, Vector2 position, const Link<SceneNode>& without) {
    if (camera && (!camera->IsActive() || !camera->PixelRect().Contains(position))) return nullptr;
    const auto ray = RayAt(position, camera);
    auto& shown = GetState().shown;
    canvas.CollectGraphics(shown);
    // Start with the graphic that is drawn last, because it covers the others.
    for (auto visible = shown.rbegin(); visible != shown.rend(); ++visible) {
        if (!visible->isHit) continue;
        auto& node = *visible->graphic->Node();
        if (camera && !camera->Sees(node.Layer())) continue;
        if (!IsOnRect(visible->graphic->Rectangle(), ray) || (without && node.IsBelow(without))) continue;
        // Masks hide everything outside of them. So the position must lie inside all masks around the graphic. `mask`
        // is null after the loop if this is true.
        const auto* mask = visible->mask;
        while (mask && IsOnRect(*mask->Rectangle(), ray)) mask = mask->OuterMask();
        if (!mask && visible->graphic->IsHit(position, camera)) return &node;
    }
    return nullptr;
}

/// Stores that the pointer is now over `node`, its parent and all further nodes above. Calls `OnPointerExit` of the
/// nodes that the pointer has left, and `OnPointerEnter` of those that it has entered.
void UpdateEnteredNodes(PointerEvent& event, const Link<SceneNode>& node) {
    std::vector<Link<SceneNode>> newNodes;
    for (const auto* each = node.Get(); each; each = each->Parent().Get())
        newNodes.emplace_back(const_cast<SceneNode*>(each));
    const auto oldNodes = std::exchange(event.entered, newNodes);
    for (const auto& each : oldNodes)
        if (each && std::ranges::find(newNodes, each) == newNodes.end())
            Pointers::Send(each, &IHandlesPointerExit::OnPointerExit, event);
    for (const auto& each : newNodes)
        if (each && std::ranges::find(oldNodes, each) == oldNodes.end())
            Pointers::Send(each, &IHandlesPointerEnter::OnPointerEnter, event);
}

/// Moves a finger or the mouse to a new position and finds the node that is there.
void MoveTo(PointerEvent& event, Vector2 position) {
    event.delta = position - event.position;
    event.position = position;
    const auto hit = Pointers::HitAt(position);
    event.hit = hit.node;
    event.camera = hit.camera;
    UpdateEnteredNodes(event, event.hit);
}

/// Returns after how many pixels a press becomes a drag.
float DragThreshold(int32_t id) noexcept {
    // A mouse doesn't slip. With a larger distance, the player couldn't select short words on large screens.
    const bool isMouse = id == Input::SecondButton || (id == MouseId && Input::HasMouse());
    return isMouse ? 10 : Pointers::Slip();
}

/// Handles a finger that touches the screen. Finds the nodes that handle a press, a click and a drag.
void Press(PointerEvent& event, Vector2 position) {
    // Set the position first. Otherwise the distance from the last touch would count as a movement.
    event.position = position;
    MoveTo(event, position);
    // `MoveTo` calls components, and these can disable the pointers.
    if (!Pointers::IsEnabled()) return;
    const auto lastPressPosition = std::exchange(event.pressPosition, position);
    event.pressHit = event.hit;
    event.pressCamera = event.camera;
    event.dragging = false;
    event.useDragThreshold = true;
    // Deselect the selected node if the player presses something else.
    if (Pointers::FindHandler<IHandlesSelect>(event.hit) != Pointers::Selected()) Pointers::Select(nullptr);

    const auto lastClicked = event.clicked;
    const float now = EngineFrame::Current().UnscaledTime;
    // `TapGuard` rejects the tap if something has just appeared here that the player can't have seen yet. The player
    // can still drag.
    const auto tappedNode = TapGuard::Accept(position) ? event.hit : nullptr;
    event.clicked = Pointers::FindHandler<IHandlesPointerClick>(tappedNode);
    event.dragged = Pointers::FindHandler<IHandlesDrag>(event.hit);
    event.pressed = Pointers::FindHandler<IHandlesPointerDown>(tappedNode);
    // A node that handles clicks but not `OnPointerDown` counts as pressed too, so that it still receives
    // `OnPointerUp`.
    if (!event.pressed) event.pressed = event.clicked;
    // Two quick clicks at different places aren't a double click. Otherwise, they would select a word in a text.
    const bool isSamePlace = (position - lastPressPosition).Length() < DragThreshold(event.id);
    const bool isRepeatedClick =
        event.clicked && event.clicked == lastClicked && isSamePlace && now - event.clickTime < DoubleClickTime;
    event.clickCount = isRepeatedClick ? event.clickCount + 1 : 1;
    event.clickTime = now;
    // Call `OnGrip` before `OnPointerDown`, because it can change `event`. For example, a tap on a moving list only
    // stops the list. So the list sets `event.pressed` and `event.clicked` to null.
    Pointers::Send(Pointers::FindHandler<IHandlesGrip>(event.hit), &IHandlesGrip::OnGrip, event);
    Pointers::Send(event.pressed, &IHandlesPointerDown::OnPointerDown, event);
}

/// Handles a movement of a pressed finger. The press becomes a drag when the finger has moved `DragThreshold` pixels.
void Drag(PointerEvent& event) {
    if (!event.dragged || event.delta == Vector2()) return;
    if (!event.dragging) {
        const float distance = (event.position - event.pressPosition).Length();
        if (event.useDragThreshold && distance < DragThreshold(event.id)) return;
        event.dragging = true;
        TapGuard::OnMoved();
        Pointers::Send(event.dragged, &IHandlesBeginDrag::OnBeginDrag, event);
        // Often, the finger has pressed a button, but the list around it handles the drag. Then release the button, so
        // that it doesn't look pressed while the list scrolls.
        if (event.pressed != event.dragged) {
            Pointers::Send(event.pressed, &IHandlesPointerUp::OnPointerUp, event);
            event.pressed = nullptr;
        }
    }
    Pointers::Send(event.dragged, &IHandlesDrag::OnDrag, event);
}

/// Handles a finger that leaves the screen: this can be a click, a drop or the end of a drag.
void Release(PointerEvent& event, bool isCancelled) {
    // The finger can still be on the screen after `SetEnabled` has cancelled its press. Lifting it must not be a click.
    if (isCancelled) event.clicked = nullptr;
    // Set `event.pressed` to null before the call. The called code can disable the pointers. This calls `Release`
    // again, which would otherwise send a second `OnPointerUp`.
    const auto pressed = std::exchange(event.pressed, nullptr);
    Pointers::Send(pressed, &IHandlesPointerUp::OnPointerUp, event);
    const auto isClickedNode = [&event](const Link<SceneNode>& hit) {
        return event.clicked == Pointers::FindHandler<IHandlesPointerClick>(hit);
    };
    // Some buttons shrink while they are pressed. If the player has pressed the edge of such a button, `event.hit`
    // isn't the button. `OnPointerUp` has restored its size, so search the node at this position again.
    if (Pointers::IsEnabled() && event.clicked &&
        (isClickedNode(event.hit) || isClickedNode(Pointers::HitAt(event.position).node))) {
        // A drag that ends on the node where it began is also reported as a click. Most components check
        // `event.dragging` and ignore such a click. Otherwise, a player who scrolls a list would tap its buttons.
        if (!event.dragging) TapGuard::OnTapped(event.clicked, event.position);
        Pointers::Send(event.clicked, &IHandlesPointerClick::OnPointerClick, event);
    }
    // The dragged node lies under the finger, so ignore it when searching the node on which it is dropped.
    if (!isCancelled && Pointers::IsEnabled() && event.dragging && event.dragged)
        Pointers::Send(Pointers::FindHandler<IHandlesDrop>(Pointers::HitAt(event.position, event.dragged).node),
                       &IHandlesDrop::OnDropped, event);
    const auto dragged = std::exchange(event.dragged, nullptr);
    if (event.dragging) Pointers::Send(dragged, &IHandlesEndDrag::OnEndDrag, event);
    event.dragging = false;
    event.pressHit = nullptr;
}

/// Handles what a finger did in this frame.
void HandleTouch(const Touch& touch) {
    auto& state = GetState();
    if (touch.phase == TouchPhase::Began) {
        auto& event = state.pointers[touch.id];
        event.id = touch.id;
        return Press(event, touch.position);
    }
    const auto found = state.pointers.find(touch.id);
    // A touch that began while the pointers were disabled has no event.
    if (found == state.pointers.end() || touch.phase == TouchPhase::Stationary) return;
    auto& event = found->second;
    MoveTo(event, touch.position);
    Drag(event);
    if (touch.phase == TouchPhase::Moved) return;
    Release(event, touch.phase == TouchPhase::Cancelled);
    // A finger that has left the screen isn't over any node, but the mouse still is. Don't delete `event` yet, because
    // it is needed to recognize a double click. `RemoveLiftedFingers` deletes it later.
    if (touch.id != MouseId || !Input::HasMouse()) UpdateEnteredNodes(event, nullptr);
}

/// Deletes the events of fingers that have left the screen, as soon as it is too late for a double click.
void RemoveLiftedFingers() {
    const float now = EngineFrame::Current().UnscaledTime;
    std::erase_if(GetState().pointers, [now](const auto& pointer) {
        return std::ranges::find(Input::Touches(), pointer.first, &Touch::id) == Input::Touches().end() &&
               !(pointer.first == MouseId && Input::HasMouse()) && now - pointer.second.clickTime > DoubleClickTime;
    });
}

/// Handles the movement and the wheel of the mouse while no button is down.
void HandleMouse() {
    if (!Input::HasMouse()) return;
    // While a button is down, `HandleTouch` handles the mouse.
    const bool isButtonDown = std::ranges::find(Input::Touches(), MouseId, &Touch::id) != Input::Touches().end();
    if (isButtonDown) return;
    auto& event = GetState().pointers[MouseId];
    MoveTo(event, Input::Pointer());
    event.wheel = Input::Wheel();
    if (event.wheel == Vector2()) return;
    TapGuard::OnMoved();
    Pointers::Send(Pointers::FindHandler<IHandlesScroll>(event.hit), &IHandlesScroll::OnScroll, event);
}

/// Passes the keys to the selected node. Arrow keys can select another one.
void HandleKeys() {
    const auto selected = Pointers::Selected();
    if (!selected) return;
    if (Input::WentDown(InputKey::Enter)) Pointers::Send(selected, &IHandlesSubmit::OnSubmit);
    // Returns -1 for the first key, 1 for the second one, and 0 for none or both.
    const auto directionOf = [](InputKey less, InputKey more) {
        return static_cast<float>(Input::WentDown(more)) - static_cast<float>(Input::WentDown(less));
    };
    MoveEvent move{{directionOf(InputKey::Left, InputKey::Right), directionOf(InputKey::Down, InputKey::Up)}};
    if (move.direction != Vector2()) Pointers::Send(selected, &IHandlesMove::OnMove, move);
}

}

std::optional<Vector2> LocalPoint(const RectTransform& rect, const Ray& ray) {
    const auto& world = rect.ToWorld();
    const auto normal = Vector3::Cross(world.x, world.y);
    const float approach = Vector3::Dot(normal, ray.direction);
    // The ray is parallel to the plane.
    if (approach == 0) return {};
    const float distance = Vector3::Dot(normal, world.origin - ray.origin) / approach;
    // The plane lies behind the start of the ray.
    if (distance < 0) return {};
    const auto from = ray.At(distance) - world.origin;
    // Count how often each axis of the rectangle fits into `from`. `Dot` returns the distance along an axis, multiplied
    // by the length of this axis. So divide by the length twice.
    return Vector2{Vector3::Dot(from, world.x) / Vector3::Dot(world.x, world.x),
                   Vector3::Dot(from, world.y) / Vector3::Dot(world.y, world.y)};
}

PointerEvent* Pointers::Current(int32_t id) noexcept {
    const auto found = GetState().pointers.find(id);
    return found == GetState().pointers.end() ? nullptr : &found->second;
}

/// Searches the canvases one by one, beginning with the one that is drawn last.
Pointers::Hit Pointers::HitAt(Vector2 position, const Link<SceneNode>& without) {
    struct Candidate {
        Canvas* canvas;
        Link<Camera> camera;
        float depth;
    };
    std::vector<Candidate> candidates;
    for (auto* canvas : Canvas::AllRoots()) {
        // Canvases with a higher depth are drawn later. A canvas without a camera is drawn over all others, so its
        // depth stays infinite.
        Candidate candidate{canvas, canvas->WorldCamera(), INFINITY};
        if (canvas->Mode() == CanvasMode::ScreenOverlay) {
            // An overlay doesn't use its camera.
            candidate.camera = nullptr;
        } else if (canvas->Mode() == CanvasMode::World && !candidate.camera) {
            candidate.camera = Camera::Main();
            if (!candidate.camera) continue;  // a canvas in the world is invisible without a camera
        }
        if (candidate.camera) candidate.depth = candidate.camera->Depth;
        candidates.push_back(candidate);
    }
    std::ranges::stable_sort(candidates, {}, &Candidate::depth);
    for (auto each = candidates.rbegin(); each != candidates.rend(); ++each)
        if (auto* node = FindHitNode(*each->canvas, each->camera.Get(), position, without)) return {node, each->camera};
    return {};
}

float Pointers::Slip() noexcept {
    return 0.03f * static_cast<float>(std::min(Screen::Width(), Screen::Height()));
}

bool Pointers::IsEnabled() noexcept { return GetState().isEnabled; }
/// Enables or disables all input by fingers, mouse and keys. Disabling cancels the current presses.
void Pointers::SetEnabled(bool enabled) {
    auto& state = GetState();
    if (state.isEnabled == enabled) return;
    state.isEnabled = enabled;
    if (enabled) return;
    for (auto& [id, event] : state.pointers) {
        Release(event, /*isCancelled=*/true);
        UpdateEnteredNodes(event, nullptr);
    }
}

bool Pointers::PassDragToParent(PointerEvent& event) {
    const auto above = event.dragged ? FindHandler<IHandlesDrag>(event.dragged->Parent()) : nullptr;
    if (!above) return false;
    event.dragged = above;
    Send(above, &IHandlesBeginDrag::OnBeginDrag, event);
    return true;
}

void Pointers::CancelClicks() noexcept {
    for (auto& [id, event] : GetState().pointers) event.clicked = nullptr;
}

Link<SceneNode> Pointers::Selected() noexcept { return GetState().selected; }
/// Selects a node, for example an input field, so that it receives the keys. Calls `OnDeselect` of the previous node
/// and `OnSelect` of the new one.
void Pointers::Select(const Link<SceneNode>& node) {
    auto& state = GetState();
    // `OnDeselect` and `OnSelect` can call this function again. Ignore such calls, because they could go on forever.
    if (state.isSelecting || node == state.selected) return;
    state.isSelecting = true;
    const auto before = std::exchange(state.selected, node);
    Send(before, &IHandlesDeselect::OnDeselect);
    Send(node, &IHandlesSelect::OnSelect);
    state.isSelecting = false;
}

void Pointers::Process() {
    TapGuard::OnFrame();
    if (!GetState().isEnabled) return;
    RemoveLiftedFingers();
    for (const auto& touch : std::vector(Input::Touches())) {
        if (!GetState().isEnabled) return;
        HandleTouch(touch);
    }
    HandleMouse();
    HandleKeys();
}

void Pointers::Clear() {
    GetState() = {};
    TapGuard::Clear();
}

}
