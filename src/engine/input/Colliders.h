#pragma once

#include "base/List.h"
#include "engine/math/Ray.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// An upright box around a point of its node, which rays hit.
class BoxCollider final : public Component {
    VANTREL_OBJECT(BoxCollider)
public:
    Vector3 Center;
    Vector3 Size{1, 1, 1};

    /// The corners of the upright box in the world that holds it.
    struct Bounds {
        Vector3 min, max;
    };
    Bounds WorldBounds() const;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

/// Base of the shapes on the plane z = 0, for points.
class Collider2D : public Component {
    VANTREL_OBJECT(Collider2D)
public:
    /// In the space of its node.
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

/// What rays and points meet in the world.
class Colliders {
public:
    struct Hit {
        Link<BoxCollider> collider;
        Vector3 point;
        float distance = 0;
    };
    /// The nearest active one on these layers. Absent when there is none.
    static Hit Raycast(const Ray& ray, float maxDistance, uint32_t layerMask = ~0u);
    /// The active one at a point of the plane z = 0, the one nearest to the viewer, who looks along +z.
    static Link<Collider2D> OverlapPoint(Vector2 point, uint32_t layerMask = ~0u);
};

}
