#include "engine/nodes/Transform.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Transform, Component,
    FIELD(_position, "Position"),
    FIELD(_rotation, "Rotation"),
    FIELD(_scale, "Scale"),
    COMPUTED(LocalAngles, "Angles"))

const Transform* Transform::ParentTransform() const noexcept {
    const auto* node = Node().Get();
    const auto* parent = node ? node->Parent().Get() : nullptr;
    return parent ? parent->Transform().Get() : nullptr;
}

void Transform::MarkStale() noexcept {
    // If this transform is already marked, all transforms below it are marked too, so there is nothing to do.
    if (_isStale) return;
    _isStale = true;
    const auto* node = Node().Get();
    if (!node) return;
    for (const auto& child : node->_children)
        if (auto* placement = child->_transform.Get()) placement->MarkStale();
}

void Transform::Changed() {
    MarkStale();
    WhenPlaced();
}

void Transform::SetLocalPosition(Vector3 position) {
    if (position == _position) return;
    _position = position;
    Changed();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    if (rotation == _rotation) return;
    _rotation = rotation;
    Changed();
}

void Transform::SetLocalScale(Vector3 scale) {
    if (scale == _scale) return;
    _scale = scale;
    Changed();
}

void Transform::Place(Vector3 position) noexcept {
    if (position == _position) return;
    _position = position;
    MarkStale();
}

void Transform::CopyPlacement(const Transform& before) {
    _position = before._position;
    _rotation = before._rotation;
    _scale = before._scale;
}

const Matrix& Transform::ToWorld() const noexcept {
    if (!_isStale) return _toWorld;
    const auto toParent = Matrix::Of(_position, _rotation, _scale);
    const auto* above = ParentTransform();
    _toWorld = above ? above->ToWorld() * toParent : toParent;
    _isStale = false;
    // The node has moved in the world. `HasChanged` notices this by the new version number.
    ++_version;
    return _toWorld;
}

Quaternion Transform::Rotation() const noexcept {
    auto rotation = _rotation;
    for (const auto* above = ParentTransform(); above; above = above->ParentTransform())
        rotation = above->_rotation * rotation;
    return rotation;
}

void Transform::SetRotation(Quaternion rotation) {
    const auto* above = ParentTransform();
    SetLocalRotation(above ? (above->Rotation().Inverse() * rotation).Normalized() : rotation);
}

void Transform::SetPosition(Vector3 position) {
    const auto* above = ParentTransform();
    SetLocalPosition(above ? above->ToLocal().Point(position) : position);
}

Vector3 Transform::Scale() const noexcept {
    // `ToWorld` contains the scale, but also the rotation. So undo the rotation. Then a step of length 1 along the
    // node's x axis leads to (scale.x, 0, 0), and its x part is the scale. The other axes work in the same way.
    const auto& world = ToWorld();
    const auto back = Rotation().Inverse();
    return {(back * world.x).x, (back * world.y).y, (back * world.z).z};
}

/// Sets the scale in the world. For example, if the parent is drawn at twice its size, a world scale of 1 needs a local
/// scale of 0.5.
void Transform::SetScale(Vector3 scale) {
    const auto* above = ParentTransform();
    if (!above) return SetLocalScale(scale);
    // The parents have no function that returns their scale alone. So set the local scale to 1 for a moment. Then
    // `Scale` returns only the scale that comes from the nodes above.
    SetLocalScale({1, 1, 1});
    const auto scaleOfParents = Scale();
    const auto divide = [](float wanted, float parentScale) { return parentScale == 0 ? 0 : wanted / parentScale; };
    SetLocalScale(
        {divide(scale.x, scaleOfParents.x), divide(scale.y, scaleOfParents.y), divide(scale.z, scaleOfParents.z)});
}

void Transform::LookAt(Vector3 point, Vector3 up) { SetRotation(Quaternion::LookRotation(point - Position(), up)); }

bool Transform::HasChanged() const noexcept {
    // The version is only increased when `ToWorld` computes a new position, so call it first.
    ToWorld();
    return _version != _seenVersion;
}

void Transform::ClearChanged() noexcept {
    ToWorld();
    _seenVersion = _version;
}

}
