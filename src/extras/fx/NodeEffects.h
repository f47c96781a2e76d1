#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/nodes/Transform.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

VANTREL_FLAGS(PositionMode, int32_t, None = 0, X = 1, Y = 2, Z = 4, XY = 3, XZ = 5, YZ = 6, All = 7)

/// Moves, turns and scales the nodes in `Slaves` together with `Master`. Each of these three changes can be limited to
/// some axes.
class NodeLinker : public Component {
    VANTREL_OBJECT(NodeLinker)
    Link<Transform> Master;
    PositionMode Position = PositionMode::None;
    PositionMode Rotation = PositionMode::None;
    PositionMode Scale = PositionMode::None;
    List<Link<Transform>> Slaves;

protected:
    virtual Vector3 PlaceOf(const Transform& node) const { return node.LocalPosition(); }
    virtual void SetPlace(Transform& node, Vector3 place) const { node.SetLocalPosition(place); }
    void WhenEnabled() override;
    void EachFrame() override;

private:
    void RememberMaster();

    Vector3 _oldPlace, _oldAngles, _oldScale;  // of the master in the last frame
};

/// Like `NodeLinker`, but uses positions in the world instead of local ones.
class NodeWorldLinker : public NodeLinker {
    VANTREL_OBJECT(NodeWorldLinker)
protected:
    Vector3 PlaceOf(const Transform& node) const override { return node.Position(); }
    void SetPlace(Transform& node, Vector3 place) const override { node.SetPosition(place); }
};

/// Shows a shape between the meshes `MeshFrom` and `MeshTo`. Both meshes must have the same number of vertices.
class MeshMorpher : public Implements<Component, IProgressBar> {
    VANTREL_OBJECT(MeshMorpher)
    Link<Mesh> MeshFrom;
    Link<Mesh> MeshTo;
    bool MorphUVs = true;

    float Value() const override { return _value; }
    void SetValue(float value) override;

protected:
    void WhenCreated() override { SetValue(_value); }

private:
    float _value = 0;
    Link<Mesh> _current;
};

/// A progress bar that has the shape of `SpriteFrom` at 0 and the shape of `SpriteTo` when it is full.
class SpriteProgressBar : public Implements<Component, IProgressBar> {
    VANTREL_OBJECT(SpriteProgressBar)
    Link<Sprite> SpriteFrom;
    Link<Sprite> SpriteTo;
    int32_t OrderInLayer = 0;
    vantrel::Color Color = vantrel::Color::White();

    float Value() const override { return _morpher ? _morpher->Value() : 0; }
    void SetValue(float value) override;

protected:
    void WhenCreated() override;

private:
    Link<MeshMorpher> _morpher;
};

/// Tilts its node when the player tilts the device.
class ParallaxRotation : public Component {
    VANTREL_OBJECT(ParallaxRotation)
    /// A larger value makes the movement slower.
    float Smooth = 5;
    /// The tilt of the device at which the node reaches `MostAngle`, in percent. At 0 percent the device lies flat, and
    /// at 100 percent it stands on its edge.
    float MostTilt = 45;
    /// The largest rotation of the node, in degrees.
    float MostAngle = 10;

protected:
    void EachFrame() override;
};

}
