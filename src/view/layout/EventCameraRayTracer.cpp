#include "view/layout/EventCameraRayTracer.h"

#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "view/layout/ClickHandler.h"

namespace vantrel {

VANTREL_TYPE(EventCameraRayTracer, Component, FIELD(Is2D), FIELD(EventReceiverMask))
VANTREL_TYPE(SectorClickBinding, Component, METHOD(Click))

void EventCameraRayTracer::WhenCreated() { _camera = Node()->Get<Camera>(); }

Link<SceneNode> EventCameraRayTracer::Raycast(Vector2 screenPosition) const {
    const auto ray = _camera->ScreenToRay(screenPosition);
    if (!Is2D) {
        const auto hit = Colliders::Raycast(ray, _camera->FarClip, EventReceiverMask);
        return hit.collider ? hit.collider->Node() : nullptr;
    }
    // In two dimensions, all objects lie on the plane z = 0.
    const auto distance = Plane::Through({}, {0, 0, -1}).Hit(ray);
    if (!distance) return nullptr;
    const auto hit = Colliders::OverlapPoint(Vector2::Of(ray.At(*distance)), EventReceiverMask);
    return hit ? hit->Node() : nullptr;
}

/// Passes a click on to the object below the pointer. Ignores the end of a drag or of a gesture with several fingers.
void EventCameraRayTracer::OnPointerClick(PointerEvent& event) {
    if (event.dragging || _isGesture) return;
    const auto hit = Raycast(event.pressPosition);
    if (!hit) return;
    if (const auto click = hit->Get<IClick>()) click->Click();
    // `Click` may have destroyed the object.
    if (!hit) return;
    if (const auto handler = hit->Get<IHandlesPointerClick>()) handler->OnPointerClick(event);
}

void EventCameraRayTracer::OnPointerDown(PointerEvent& event) {
    _isGesture = Input::TouchCount() > 1;
    OnPointerUp(event);  // Another finger may still hold an object.
    _pressed = Raycast(event.position);
    if (_pressed) Pointers::Send(_pressed, &IHandlesPointerDown::OnPointerDown, event);
}

void EventCameraRayTracer::OnPointerUp(PointerEvent& event) {
    if (const auto pressed = std::exchange(_pressed, nullptr))
        Pointers::Send(pressed, &IHandlesPointerUp::OnPointerUp, event);
}

void EventCameraRayTracer::OnPointerEnter(PointerEvent& event) {
    const auto hit = Is2D ? Raycast(event.position) : nullptr;
    if (!hit) return;
    if (const auto handler = hit->Get<IHandlesPointerEnter>()) handler->OnPointerEnter(event);
}

void EventCameraRayTracer::OnPointerExit(PointerEvent& event) {
    const auto hit = Is2D ? Raycast(event.position) : nullptr;
    if (!hit) return;
    if (const auto handler = hit->Get<IHandlesPointerExit>()) handler->OnPointerExit(event);
}

}
