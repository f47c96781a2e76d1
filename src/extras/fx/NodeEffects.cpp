#include "extras/fx/NodeEffects.h"

#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "engine/graphics/Renderer.h"
#include "engine/input/Input.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(NodeLinker, Component, FIELD(Master), FIELD(Position), FIELD(Rotation), FIELD(Scale), FIELD(Slaves))
VANTREL_TYPE(NodeWorldLinker, NodeLinker)
VANTREL_TYPE(MeshMorpher, Component, FIELD(MeshFrom), FIELD(MeshTo), FIELD(MorphUVs))
VANTREL_TYPE(SpriteProgressBar, Component, FIELD(SpriteFrom), FIELD(SpriteTo), FIELD(OrderInLayer), FIELD(Color))
VANTREL_TYPE(ParallaxRotation, Component, FIELD(Smooth), FIELD(MostTilt), FIELD(MostAngle))

/// Limits a change to some axes. Returns the coordinates of `changed` for these axes and those of `old` for the others.
static Vector3 MixAxes(PositionMode axes, Vector3 changed, Vector3 old) {
    const auto bits = static_cast<int32_t>(axes);
    return {bits & 1 ? changed.x : old.x, bits & 2 ? changed.y : old.y, bits & 4 ? changed.z : old.z};
}

void NodeLinker::WhenEnabled() { RememberMaster(); }

/// Stores the position, rotation and scale of the master. The next frame compares them with the new ones.
void NodeLinker::RememberMaster() {
    if (!Master) return;
    _oldPlace = PlaceOf(*Master);
    _oldAngles = Master->Angles();
    _oldScale = Master->LocalScale();
}

/// Moves, turns and scales the nodes in `Slaves` in the same way as `Master` has changed since the last frame.
void NodeLinker::EachFrame() {
    if (!Master || !Slaves) return;
    const auto moved = PlaceOf(*Master) - _oldPlace, turned = Master->Angles() - _oldAngles;
    const auto masterScale = Master->LocalScale();
    // The slaves grow by the same factor as the master. If the old scale of the master was 0, there is no such factor,
    // so the slaves keep their size.
    const auto ratio = [](float now, float before) { return std::abs(before) < 1e-6f ? 1 : now / before; };
    const Vector3 growth{ratio(masterScale.x, _oldScale.x), ratio(masterScale.y, _oldScale.y),
                         ratio(masterScale.z, _oldScale.z)};
    for (const auto& slave : Slaves) {
        if (!slave) continue;
        if (Position != PositionMode::None && moved != Vector3()) {
            const auto position = PlaceOf(*slave);
            SetPlace(*slave, MixAxes(Position, position + moved, position));
        }
        if (Rotation != PositionMode::None && turned != Vector3())
            slave->SetAngles(MixAxes(Rotation, slave->Angles() + turned, slave->Angles()));
        if (Scale != PositionMode::None && growth != Vector3{1, 1, 1}) {
            const auto scale = slave->LocalScale();
            slave->SetLocalScale(MixAxes(Scale, {scale.x * growth.x, scale.y * growth.y, scale.z * growth.z}, scale));
        }
    }
    RememberMaster();
}

/// Shows a shape between `MeshFrom` and `MeshTo`. 0 is the shape of `MeshFrom`, and 1 is that of `MeshTo`.
void MeshMorpher::SetValue(float value) {
    _value = value;
    const auto filter = Node()->Get<MeshFilter>();
    if (!filter || !MeshFrom || !MeshTo) return;
    const auto& target = MeshTo->Data();
    auto data = MeshFrom->Data();
    if (target.Vertices.size() != data.Vertices.size())
        throw InvalidOperationException("Mesh doesn't have the same number of vertices as the first mesh");
    const float share = std::clamp(value, 0.0f, 1.0f);
    for (size_t i = 0; i < data.Vertices.size(); ++i)
        data.Vertices[i] = data.Vertices[i] + (target.Vertices[i] - data.Vertices[i]) * share;
    for (size_t i = 0; MorphUVs && i < std::min(data.Uvs.size(), target.Uvs.size()); ++i)
        data.Uvs[i] = data.Uvs[i] + (target.Uvs[i] - data.Uvs[i]) * share;
    // Other nodes may use `MeshFrom`, so change a separate mesh.
    if (!_current) _current = New<Mesh>();
    _current->SetData(std::move(data));
    filter->Mesh = _current;
}

/// Creates a rectangular mesh that shows the sprite in its normal size.
static Link<Mesh> MeshOf(const Sprite& sprite) {
    const auto size = sprite.Size() * (1 / sprite.PixelsPerUnit), min = size * sprite.Pivot * -1, max = min + size;
    const auto uv = sprite.OuterUv();
    const auto mesh = New<Mesh>();
    mesh->SetData({.Vertices = {{min.x, min.y, 0}, {min.x, max.y, 0}, {max.x, max.y, 0}, {max.x, min.y, 0}},
                   .Uvs = {{uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}, {uv.z, uv.y}},
                   .Triangles = {0, 1, 2, 2, 3, 0}});
    return mesh;
}

/// Creates a mesh that can change its shape from the first sprite to the second one.
void SpriteProgressBar::WhenCreated() {
    if (!SpriteFrom || !SpriteTo) return;
    Node()->GetOrAdd<MeshFilter>();
    const auto renderer = Node()->GetOrAdd<MeshRenderer>();
    renderer->SortingOrder = OrderInLayer;
    if (!renderer->SharedMaterial()) renderer->SetSharedMaterial(New<Material>());
    renderer->Material()->SetMainTexture(SpriteFrom->Texture);
    renderer->Material()->SetMainColor(Color);
    _morpher = Node()->GetOrAdd<MeshMorpher>();
    // The morpher changes the shape from the first mesh to the second one while the bar fills.
    _morpher->MeshFrom = MeshOf(*SpriteFrom);
    _morpher->MeshTo = MeshOf(*SpriteTo);
    SetValue(0);
}
void SpriteProgressBar::SetValue(float value) {
    if (_morpher) _morpher->SetValue(value);
}

/// Turns the node when the player tilts the device. In each frame, the node turns by a part of the remaining angle.
void ParallaxRotation::EachFrame() {
    const auto tilt = Input::Acceleration();
    const auto angles = Node()->Transform()->Angles();
    const auto follow = [this](float tilt, float angle) {
        // `tilt` is 0 if the device lies flat, and 1 or -1 if it stands on its edge. `MostTilt` is a percentage of
        // this, so multiply `tilt` by 100.
        const float tiltPart = std::clamp(tilt * 100 / std::max(MostTilt, 1e-3f), -1.0f, 1.0f);
        // `Angles` returns 350 degrees instead of -10. Convert this, because the node tilts to both sides of 0.
        const float signedAngle = angle > 180 ? angle - 360 : angle;
        return signedAngle + (tiltPart * MostAngle - signedAngle) / std::max(Smooth, 1.0f);
    };
    Node()->Transform()->SetAngles({follow(tilt.y, angles.x), follow(-tilt.x, angles.y), 0});
}

}
