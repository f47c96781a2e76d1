#pragma once

#include "base/List.h"
#include "engine/math/Ray.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// A box that rays can hit. It is aligned with the axes of its node.
class BoxCollider final : public Component {
    VANTREL_OBJECT(BoxCollider)
public:
    Vector3 Center;
    Vector3 Size{1, 1, 1};

    /// A box whose sides are parallel to the axes of the world, given by two opposite corners. `WorldBounds` returns
    /// the smallest such box that contains the collider.
    struct Bounds {
        Vector3 min, max;
    };
    Bounds WorldBounds() const;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

/// The base class of flat shapes. Use `Colliders::OverlapPoint` to find the shape at a point.
class Collider2D : public Component {
    VANTREL_OBJECT(Collider2D)
public:
    /// Returns true if the shape contains the point. `point` is in the coordinates of the node.
    virtual bool Contains(Vector2 point) const { return false; }

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

class BoxCollider2D final : public Collider2D {
    VANTREL_OBJECT(BoxCollider2D)
public:
    Vector2 Offset;
    Vector2 Size{1, 1};
    bool Contains(Vector2 point) const override;
};

class PolygonCollider2D final : public Collider2D {
    VANTREL_OBJECT(PolygonCollider2D)
public:
    List<Vector2> Points = List<Vector2>::New();
    bool Contains(Vector2 point) const override;
};

/// Finds out what a ray or a point hits in the world.
class Colliders {
public:
    struct Hit {
        Link<BoxCollider> collider;
        Vector3 point;
        float distance = 0;
    };
    /// Returns the nearest active collider on these layers that the ray hits. `collider` is null if there is none.
    static Hit Raycast(const Ray& ray, float maxDistance, uint32_t layerMask = ~0u);
    /// Returns the active collider at this point, or null if there is none. If several colliders overlap at the point,
    /// returns the one with the smallest z, because it is nearest to the viewer.
    static Link<Collider2D> OverlapPoint(Vector2 point, uint32_t layerMask = ~0u);
};

}
