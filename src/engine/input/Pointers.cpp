#include "engine/input/Pointers.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "core/TimeCore.h"
#include "engine/FrameStep.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/IHandlesGrip.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenPoint.h"
#include "engine/input/TapGuard.h"

namespace vantrel {

VANTREL_FRAME_STEP(PointerEvents, &Pointers::Process)
VANTREL_FRAME_STEP(Reset, &Pointers::Clear)

namespace {

constexpr float DoubleClickTime = 0.3f;  // seconds
constexpr float DragThreshold = 10;  // a press becomes a drag after so many pixels

struct State {
    std::map<int32_t, PointerEvent> pointers;  // a map, because its elements never move in memory
    Link<SceneNode> selected;
    std::vector<Canvas::VisibleGraphic> shown;
    bool isEnabled = true;
    bool isSelecting = false;
};
State& Root() {
    static auto& state = *new State();
    return state;
}

bool Meets(const RectTransform& rect, const Ray& ray) {
    const auto point = LocalPoint(rect, ray);
    return point && rect.Rect().Contains(*point);
}

SceneNode* HitOf(const Canvas& canvas, const Camera* camera, Vector2 position, const Link<SceneNode>& without) {
    if (camera && (!camera->IsActive() || !camera->PixelRect().Contains(position))) return nullptr;
    const auto ray = RayAt(position, camera);
    auto& shown = Root().shown;
    canvas.CollectGraphics(shown);
    for (auto each = shown.rbegin(); each != shown.rend(); ++each) {
        if (!each->isHit) continue;
        auto& node = *each->graphic->Node();
        if (camera && !camera->Sees(node.Layer())) continue;
        if (!Meets(each->graphic->Rectangle(), ray) || (without && node.IsBelow(without))) continue;
        const auto* mask = each->mask;
        while (mask && Meets(*mask->Rectangle(), ray)) mask = mask->OuterMask();
        if (!mask && each->graphic->IsHit(position, camera)) return &node;
    }
    return nullptr;
}

/// Reports to nodes that the pointer has left or entered them.
void Enter(PointerEvent& event, const Link<SceneNode>& node) {
    std::vector<Link<SceneNode>> now;
    for (const auto* each = node.Get(); each; each = each->Parent().Get())
        now.emplace_back(const_cast<SceneNode*>(each));
    const auto before = std::exchange(event.entered, now);
    for (const auto& each : before)
        if (each && std::ranges::find(now, each) == now.end())
            Pointers::Send(each, &IHandlesPointerExit::OnPointerExit, event);
    for (const auto& each : now)
        if (each && std::ranges::find(before, each) == before.end())
            Pointers::Send(each, &IHandlesPointerEnter::OnPointerEnter, event);
}

void MoveTo(PointerEvent& event, Vector2 position) {
    event.delta = position - event.position;
    event.position = position;
    const auto hit = Pointers::HitAt(position);
    event.hit = hit.node;
    event.camera = hit.camera;
    Enter(event, event.hit);
}

void Press(PointerEvent& event, Vector2 position) {
    event.position = position;
    MoveTo(event, position);
    if (!Pointers::IsEnabled()) return;
    event.pressPosition = position;
    event.pressHit = event.hit;
    event.pressCamera = event.camera;
    event.dragging = false;
    event.useDragThreshold = true;
    event.canceled = false;
    // A press on something else ends the selection.
    if (Pointers::FindHandler<IHandlesSelect>(event.hit) != Pointers::Selected()) Pointers::Select(nullptr);

    const auto clickedBefore = event.clicked;
    const float now = EngineFrame::Current().UnscaledTime;
    const auto tapped = TapGuard::Accept(position) ? event.hit : nullptr;
    event.clicked = Pointers::FindHandler<IHandlesPointerClick>(tapped);
    event.dragged = Pointers::FindHandler<IHandlesDrag>(event.hit);
    event.pressed = Pointers::FindHandler<IHandlesPointerDown>(tapped);
    if (!event.pressed) event.pressed = event.clicked;
    const bool isAgain = event.clicked && event.clicked == clickedBefore && now - event.clickTime < DoubleClickTime;
    event.clickCount = isAgain ? event.clickCount + 1 : 1;
    event.clickTime = now;
    Pointers::Send(Pointers::FindHandler<IHandlesGrip>(event.hit), &IHandlesGrip::OnGrip, event);
    Pointers::Send(event.pressed, &IHandlesPointerDown::OnPointerDown, event);
}

void Drag(PointerEvent& event) {
    if (!event.dragged || event.delta == Vector2()) return;
    if (!event.dragging) {
        const float way = (event.position - event.pressPosition).Length();
        if (event.useDragThreshold && way < DragThreshold) return;
        event.dragging = true;
        TapGuard::OnMoved();
        Pointers::Send(event.dragged, &IHandlesBeginDrag::OnBeginDrag, event);
        // Another node handles the drag, so release the pressed one.
        if (event.pressed != event.dragged) {
            Pointers::Send(event.pressed, &IHandlesPointerUp::OnPointerUp, event);
            event.pressed = nullptr;
        }
    }
    Pointers::Send(event.dragged, &IHandlesDrag::OnDrag, event);
}

void Release(PointerEvent& event, bool isCanceled) {
    event.canceled = isCanceled;
    // Remove the node first. The called code can disable the pointers, which would release it again.
    Pointers::Send(std::exchange(event.pressed, nullptr), &IHandlesPointerUp::OnPointerUp, event);
    const auto meets = [&event](const Link<SceneNode>& hit) {
        return event.clicked == Pointers::FindHandler<IHandlesPointerClick>(hit);
    };
    // A button that shrinks while it is pressed has its normal size again, so check the position a second time.
    if (!isCanceled && Pointers::IsEnabled() && event.clicked &&
        (meets(event.hit) || meets(Pointers::HitAt(event.position).node))) {
        if (!event.dragging) TapGuard::OnTapped(event.clicked, event.position);
        Pointers::Send(event.clicked, &IHandlesPointerClick::OnPointerClick, event);
    }
    if (!isCanceled && Pointers::IsEnabled() && event.dragging && event.dragged)
        Pointers::Send(Pointers::FindHandler<IHandlesDrop>(Pointers::HitAt(event.position, event.dragged).node),
                       &IHandlesDrop::OnDropped, event);
    const auto dragged = std::exchange(event.dragged, nullptr);
    if (event.dragging) Pointers::Send(dragged, &IHandlesEndDrag::OnEndDrag, event);
    event.dragging = false;
    event.pressHit = nullptr;
}

void FollowTouch(const Touch& touch) {
    auto& state = Root();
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
    Release(event, touch.phase == TouchPhase::Canceled);
    // The finger has left the screen. Keep the event, because a second click can follow.
    if (touch.id != 0 || !Input::HasMouse()) Enter(event, nullptr);
}

/// Removes lifted fingers when it is too late for a double click.
void ForgetFingers() {
    const float now = EngineFrame::Current().UnscaledTime;
    std::erase_if(Root().pointers, [now](const auto& pointer) {
        return std::ranges::find(Input::Touches(), pointer.first, &Touch::id) == Input::Touches().end() &&
               !(pointer.first == 0 && Input::HasMouse()) && now - pointer.second.clickTime > DoubleClickTime;
    });
}

void FollowMouse() {
    if (!Input::HasMouse() || std::ranges::find(Input::Touches(), 0, &Touch::id) != Input::Touches().end()) return;
    auto& event = Root().pointers[0];
    MoveTo(event, Input::Pointer());
    event.wheel = Input::Wheel();
    if (event.wheel == Vector2()) return;
    TapGuard::OnMoved();
    Pointers::Send(Pointers::FindHandler<IHandlesScroll>(event.hit), &IHandlesScroll::OnScroll, event);
}

void FollowKeys() {
    const auto selected = Pointers::Selected();
    if (!selected) return;
    if (Input::WentDown(InputKey::Enter)) Pointers::Send(selected, &IHandlesSubmit::OnSubmit);
    const auto part = [](InputKey less, InputKey more) {
        return static_cast<float>(Input::WentDown(more)) - static_cast<float>(Input::WentDown(less));
    };
    MoveEvent move{{part(InputKey::Left, InputKey::Right), part(InputKey::Down, InputKey::Up)}};
    if (move.direction != Vector2()) Pointers::Send(selected, &IHandlesMove::OnMove, move);
}

}

std::optional<Vector2> LocalPoint(const RectTransform& rect, const Ray& ray) {
    const auto& world = rect.ToWorld();
    const auto normal = Vector3::Cross(world.x, world.y);
    const float speed = Vector3::Dot(normal, ray.direction);
    if (speed == 0) return {};
    const float along = Vector3::Dot(normal, world.origin - ray.origin) / speed;
    if (along < 0) return {};
    const auto from = ray.At(along) - world.origin;
    return Vector2{Vector3::Dot(from, world.x) / Vector3::Dot(world.x, world.x),
                   Vector3::Dot(from, world.y) / Vector3::Dot(world.y, world.y)};
}

PointerEvent* Pointers::Current(int32_t id) noexcept {
    const auto found = Root().pointers.find(id);
    return found == Root().pointers.end() ? nullptr : &found->second;
}

Pointers::Hit Pointers::HitAt(Vector2 position, const Link<SceneNode>& without) {
    struct Candidate {
        Canvas* canvas;
        Link<Camera> camera;
        float depth;
    };
    std::vector<Candidate> candidates;
    for (auto* canvas : Canvas::AllRoots()) {
        Candidate candidate{canvas, canvas->WorldCamera(), INFINITY};
        if (canvas->Mode() == CanvasMode::ScreenOverlay) {
            candidate.camera = nullptr;
        } else {
            if (!candidate.camera) candidate.camera = Camera::Main();
            if (!candidate.camera && canvas->Mode() == CanvasMode::World) continue;
            if (candidate.camera) candidate.depth = candidate.camera->Depth;
        }
        candidates.push_back(candidate);
    }
    std::ranges::stable_sort(candidates, {}, &Candidate::depth);
    for (auto each = candidates.rbegin(); each != candidates.rend(); ++each)
        if (auto* node = HitOf(*each->canvas, each->camera.Get(), position, without)) return {node, each->camera};
    return {};
}

bool Pointers::IsEnabled() noexcept { return Root().isEnabled; }
void Pointers::SetEnabled(bool enabled) {
    auto& state = Root();
    if (state.isEnabled == enabled) return;
    state.isEnabled = enabled;
    if (enabled) return;
    for (auto& [id, event] : state.pointers) {
        Release(event, true);
        Enter(event, nullptr);
    }
}

bool Pointers::PassDragToParent(PointerEvent& event) {
    const auto above = event.dragged ? FindHandler<IHandlesDrag>(event.dragged->Parent()) : nullptr;
    if (!above) return false;
    event.dragged = above;
    Send(above, &IHandlesBeginDrag::OnBeginDrag, event);
    return true;
}

Link<SceneNode> Pointers::Selected() noexcept { return Root().selected; }
void Pointers::Select(const Link<SceneNode>& node) {
    auto& state = Root();
    // Ignore calls from the called components. Otherwise there could be an endless loop.
    if (state.isSelecting || node == state.selected) return;
    state.isSelecting = true;
    const auto before = std::exchange(state.selected, node);
    Send(before, &IHandlesDeselect::OnDeselect);
    Send(node, &IHandlesSelect::OnSelect);
    state.isSelecting = false;
}

void Pointers::Process() {
    TapGuard::OnFrame();
    if (!Root().isEnabled) return;
    ForgetFingers();
    for (const auto& touch : std::vector(Input::Touches())) {
        if (!Root().isEnabled) return;
        FollowTouch(touch);
    }
    FollowMouse();
    FollowKeys();
}

void Pointers::Clear() {
    Root() = {};
    TapGuard::Clear();
}

}
