#include "engine/input/Colliders.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/Register.h"
#include "engine/FrameStep.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(BoxCollider, Component, FIELD(Center), FIELD(Size))
VANTREL_TYPE(Collider2D, Component)
VANTREL_TYPE(BoxCollider2D, Collider2D, FIELD(Offset), FIELD(Size))
VANTREL_TYPE(PolygonCollider2D, Collider2D, FIELD(Points))

namespace {

struct State {
    std::vector<BoxCollider*> boxes;
    std::vector<Collider2D*> shapes;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

bool IsOn(const Component& collider, uint32_t layerMask) { return layerMask >> collider.Node()->Layer() & 1; }

}

VANTREL_FRAME_STEP(Reset, [] { GetState() = {}; })

void BoxCollider::WhenEnabled() { GetState().boxes.push_back(this); }
void BoxCollider::WhenDisabled() { std::erase(GetState().boxes, this); }
void Collider2D::WhenEnabled() { GetState().shapes.push_back(this); }
void Collider2D::WhenDisabled() { std::erase(GetState().shapes, this); }

/// Returns the smallest box that contains the collider and whose sides are parallel to the axes of the world.
BoxCollider::Bounds BoxCollider::WorldBounds() const {
    const auto& world = Node()->Transform()->ToWorld();
    const auto center = world.Point(Center);
    const auto half = Size * 0.5f;
    // Returns the distance from the centre of the collider to its furthest corner, measured along one axis of the
    // world. `world.x`, `world.y` and `world.z` are the directions of the collider's own axes in the world.
    const auto reach = [&](float Vector3::* axis) {
        return std::abs(world.x.*axis * half.x) + std::abs(world.y.*axis * half.y) + std::abs(world.z.*axis * half.z);
    };
    const Vector3 extent{reach(&Vector3::x), reach(&Vector3::y), reach(&Vector3::z)};
    return {center - extent, center + extent};
}

bool BoxCollider2D::Contains(Vector2 point) const {
    const auto from = point - Offset;
    return std::abs(from.x) <= std::abs(Size.x) / 2 && std::abs(from.y) <= std::abs(Size.y) / 2;
}

/// Returns true if the point lies inside the outline.
bool PolygonCollider2D::Contains(Vector2 point) const {
    // Imagine a horizontal line from the point to the far right. If it crosses the outline an odd number of times, the
    // point is inside.
    bool isInside = false;
    for (int32_t i = 0, previousIndex = Points.Count() - 1; i < Points.Count(); previousIndex = i++) {
        const auto corner = Points[i], previous = Points[previousIndex];
        // The line crosses the edge between these two corners if one of them lies above the line and the other one
        // below, and if the edge lies to the right of the point at this height.
        if ((corner.y > point.y) != (previous.y > point.y) &&
            point.x < (previous.x - corner.x) * (point.y - corner.y) / (previous.y - corner.y) + corner.x)
            isInside = !isInside;
    }
    return isInside;
}

Colliders::Hit Colliders::Raycast(const Ray& ray, float maxDistance, uint32_t layerMask) {
    Hit nearest;
    nearest.distance = maxDistance;
    for (auto* box : GetState().boxes) {
        if (!IsOn(*box, layerMask)) continue;
        // Convert the ray to the coordinates of the box, where the sides of the box are parallel to the axes. Don't
        // normalize `direction`: this way, a distance along the ray is the same number in both coordinate systems.
        const auto toLocal = box->Node()->Transform()->ToLocal();
        const auto origin = toLocal.Point(ray.origin) - box->Center;
        const auto direction = toLocal.Direction(ray.direction);
        // The ray is inside the box between the distances `enter` and `leave`. Begin with the whole ray up to the
        // nearest hit so far. Then each pair of opposite sides makes this part shorter.
        float enter = 0, leave = nearest.distance;
        for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
            // Each axis belongs to two opposite sides of the box, at `-half` and `half`.
            const float half = std::abs(box->Size.*axis) / 2;
            // The ray is parallel to these two sides. It can only hit the box if it starts between them.
            if (direction.*axis == 0) {
                if (std::abs(origin.*axis) > half) leave = -1;  // before `enter`, so the ray misses the box
                continue;
            }
            // The distances at which the ray crosses these two sides.
            const float a = (-half - origin.*axis) / (direction.*axis), b = (half - origin.*axis) / (direction.*axis);
            enter = std::max(enter, std::min(a, b));
            leave = std::min(leave, std::max(a, b));
        }
        // The ray misses the box, or it hits another box first.
        if (enter > leave) continue;
        nearest = {box, ray.At(enter), enter};
    }
    return nearest.collider ? nearest : Hit();
}

Link<Collider2D> Colliders::OverlapPoint(Vector2 point, uint32_t layerMask) {
    Link<Collider2D> frontmost;
    for (auto* shape : GetState().shapes) {
        if (!IsOn(*shape, layerMask)) continue;
        // A smaller z is nearer to the viewer. Skip this shape if it isn't nearer than the one that was already found.
        if (frontmost && frontmost->Node()->Transform()->Position().z <= shape->Node()->Transform()->Position().z)
            continue;
        if (shape->Contains(Vector2::Of(shape->Node()->Transform()->ToLocal().Point(point)))) frontmost = shape;
    }
    return frontmost;
}

}
