#pragma once

// The game doesn't use these classes.

#include "base/List.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Makes a component available to the nodes below. They search their parents for a `ComponentHolder` with a certain
/// `Tag` and use its `HoldedComponent`. For example, the preview of a building uses the tag "PreviewCameraHolder" to
/// find the node that it must rotate.
class ComponentHolder : public Component {
    VANTREL_OBJECT(ComponentHolder)
    Link<Component> HoldedComponent;
    String Tag;
};

/// Moves its node to a random position when the node first becomes active. The position is inside the box with the
/// corners `Min` and `Max`, relative to the parent node.
class PositionInitializer : public Component {
    VANTREL_OBJECT(PositionInitializer)
    Vector3 Min, Max;

protected:
    void WhenStarted() override;
};

/// Hides the nodes in `Objects` on certain devices: those with a GPU of the vendor `GpuVendorName`, and those with the
/// CPU `CpuName`. Write both names in lower case.
class DeviceSpecificDisabler : public Component {
    VANTREL_OBJECT(DeviceSpecificDisabler)
    List<Link<SceneNode>> Objects = List<Link<SceneNode>>::New();
    String GpuVendorName;
    String CpuName;

protected:
    void WhenCreated() override;
};

/// Sets the `SortingOrder` of the renderer on its node. Renderers with a higher number are drawn later, so they cover
/// the others.
class SetOrderInLayer : public Component {
    VANTREL_OBJECT(SetOrderInLayer)
    int32_t OrderInLayer = 0;

protected:
    void WhenStarted() override;
};
/// Sets the `RenderQueue` of its node's materials. Materials with a higher number are drawn later. Other nodes with the
/// same materials change too.
class SetRenderQueue : public Component {
    VANTREL_OBJECT(SetRenderQueue)
    List<int32_t> Queues = List<int32_t>::New();

protected:
    void WhenStarted() override;
};

}
