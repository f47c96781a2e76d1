#pragma once

#include "engine/math/Matrix.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Where a node is, in its parent and in the world. Axes are left-handed with y up, the ground is y = 0, angles are
/// degrees. Rectangles derive from it and share all this.
class Transform : public Component {
    VANTREL_OBJECT(Transform)
public:
    Vector3 LocalPosition() const noexcept { return _position; }
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const noexcept { return _rotation; }
    void SetLocalRotation(Quaternion rotation);
    /// From 0 up to 360.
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
    /// Exact unless something above is both turned and scaled unevenly.
    Vector3 Scale() const noexcept;

    Vector3 Right() const noexcept { return Rotation() * Vector3{1, 0, 0}; }
    Vector3 Up() const noexcept { return Rotation() * Vector3{0, 1, 0}; }
    Vector3 Forward() const noexcept { return Rotation() * Vector3{0, 0, 1}; }
    void LookAt(Vector3 point, Vector3 up = {0, 1, 0});

    /// Takes points and directions of this node's space to the world: `ToWorld().Point(corner)`. Kept until something
    /// moves.
    const Matrix& ToWorld() const noexcept;
    Matrix ToLocal() const noexcept { return ToWorld().Inverse(); }

    /// Whether it has moved in the world since this was last cleared. One reader only.
    bool HasChanged() const noexcept;
    void ClearChanged() noexcept;

protected:
    /// Somebody has set its local position, rotation or scale. Not called for `Place`.
    virtual void WhenPlaced() {}
    /// For a placement that works its position out from others.
    void Place(Vector3 position) noexcept;
    /// What lies below moves along.
    void MarkStale() noexcept;
    /// Takes the place of another, which had children and a placement.
    virtual void TakeOver(const Transform& before);
    void WhenAnimated() override { MarkStale(); }

private:
    friend class NodeTree;
    friend class SceneNode;

    const Transform* Above() const noexcept;
    void Changed();
    void SetScale(Vector3 scale);

    Vector3 _position;
    Quaternion _rotation;
    Vector3 _scale{1, 1, 1};
    mutable Matrix _toWorld;
    mutable uint32_t _version = 1;  // of `_toWorld`
    uint32_t _seenVersion = 0;
    mutable bool _isStale = true;  // then that of all below is too
};

}
