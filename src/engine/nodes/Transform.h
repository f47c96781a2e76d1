#pragma once

#include "engine/math/Matrix.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// The position, rotation and scale of a node, relative to its parent and in the world. The coordinate system is
/// left-handed and y points up. The ground is at y = 0. Angles are in degrees. Nodes of the user interface have the
/// subclass `RectTransform`, which also has a size.
class Transform : public Component {
    VANTREL_OBJECT(Transform)
public:
    Vector3 LocalPosition() const noexcept { return _position; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    /// The rotation relative to the parent, in degrees. Each angle is at least 0 and less than 360.
    Vector3 LocalAngles() const noexcept { return _rotation.EulerAngles(); }
    void SetLocalAngles(Vector3 angles) { SetLocalRotation(Quaternion::Euler(angles)); }
    Vector3 LocalScale() const noexcept { return _scale; }
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const noexcept { return ToWorld().origin; }
    void SetPosition(Vector3 position);
    Quaternion Rotation() const noexcept;
    void SetRotation(Quaternion rotation);
    Vector3 Angles() const noexcept { return Rotation().EulerAngles(); }
    void SetAngles(Vector3 angles) { SetRotation(Quaternion::Euler(angles)); }
    /// Returns the scale in the world. If a node above is stretched in only one direction and this node is rotated,
    /// this node looks slanted. Three numbers can't describe this, so the result isn't exact.
    Vector3 Scale() const noexcept;

    Vector3 Right() const noexcept { return Rotation() * Vector3{1, 0, 0}; }
    Vector3 Up() const noexcept { return Rotation() * Vector3{0, 1, 0}; }
    Vector3 Forward() const noexcept { return Rotation() * Vector3{0, 0, 1}; }
    void LookAt(Vector3 point, Vector3 up = {0, 1, 0});

    /// Converts points and directions from local to world coordinates: `ToWorld().Point(corner)`. The result is kept
    /// until something moves.
    const Matrix& ToWorld() const noexcept;
    Matrix ToLocal() const noexcept { return ToWorld().Inverse(); }

    /// Returns true if the node has moved in the world since the last `ClearChanged`. Only one component per node can
    /// use this, because `ClearChanged` would hide the movement from the others.
    bool HasChanged() const noexcept;
    void ClearChanged() noexcept;

protected:
    /// Called after other code has set the local position, rotation or scale. Override this if the subclass computes
    /// the position from other values. For example, `RectTransform` computes it from anchors, so this function stores
    /// the new position relative to the anchors.
    virtual void WhenPlaced() {}
    /// Sets the local position without calling `WhenPlaced`. A subclass calls this with the position that it has
    /// computed.
    void Place(Vector3 position) noexcept;
    /// Call this after a change of the position, rotation or scale. The world positions of this node and of all nodes
    /// below are then computed again.
    void MarkStale() noexcept;
    /// Takes over the position, rotation and scale of the transform that this one replaces.
    virtual void CopyPlacement(const Transform& before);
    void WhenAnimated() override { MarkStale(); }

private:
    friend class NodeTree;
    friend class SceneNode;

    const Transform* ParentTransform() const noexcept;
    void Changed();
    void SetScale(Vector3 scale);

    Vector3 _position;
    Quaternion _rotation;
    Vector3 _scale{1, 1, 1};
    mutable Matrix _toWorld;
    mutable uint32_t _version = 1;  // version of `_toWorld`
    uint32_t _seenVersion = 0;
    mutable bool _isStale = true;  // if true, all transforms below are stale too
};

}
