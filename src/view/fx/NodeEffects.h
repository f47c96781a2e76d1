#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/nodes/Transform.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

VANTREL_FLAGS(PositionMode, int32_t, None = 0, X = 1, Y = 2, Z = 4, XY = 3, XZ = 5, YZ = 6, All = 7)

/// Lets others move, turn and grow along with a node, on some axes, from where they are.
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
    Vector3 _place, _angles, _scale;
};

/// By their places in the world.
class NodeWorldLinker : public NodeLinker {
    VANTREL_OBJECT(NodeWorldLinker)
protected:
    Vector3 PlaceOf(const Transform& node) const override { return node.Position(); }
    void SetPlace(Transform& node, Vector3 place) const override { node.SetPosition(place); }
};

/// Shows a mesh between two others with as many corners.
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

/// A bar that goes from the shape of one sprite to that of another.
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

/// Leans as the device is held.
class ParalaxRotation : public Component {
    VANTREL_OBJECT(ParalaxRotation)
    /// The larger, the slower it follows.
    float Smooth = 5;
    /// In hundredths of gravity: there it leans most.
    float MostTilt = 45;
    /// Degrees.
    float MostAngle = 10;

protected:
    void EachFrame() override;
};

}
