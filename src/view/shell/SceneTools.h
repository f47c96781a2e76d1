#pragma once

#include "base/List.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets nodes below it find a component by a tag.
class ComponentHolder : public Component {
    VANTREL_OBJECT(ComponentHolder)
    Link<Component> HoldedComponent;
    String Tag;
};

/// Moves its node to a random position between two points.
class PositionInitializer : public Component {
    VANTREL_OBJECT(PositionInitializer)
    Vector3 Min, Max;

protected:
    void WhenStarted() override;
};

/// Deactivates nodes on devices that can't show them. Write the names of the GPU vendor and the CPU in lower case.
class DeviceSpecificDisabler : public Component {
    VANTREL_OBJECT(DeviceSpecificDisabler)
    List<Link<SceneNode>> Objects = List<Link<SceneNode>>::New();
    String GpuVendorName;
    String CpuName;

protected:
    void WhenCreated() override;
};

/// Sets when the renderer of its node is drawn. Higher numbers are drawn later.
class SetOrderInLayer : public Component {
    VANTREL_OBJECT(SetOrderInLayer)
    int32_t OrderInLayer = 0;

protected:
    void WhenStarted() override;
};
/// Sets the `RenderQueue` of its node's materials, which decides when they are drawn. This also affects other nodes
/// with these materials.
class SetRenderQueue : public Component {
    VANTREL_OBJECT(SetRenderQueue)
    List<int32_t> Queues = List<int32_t>::New();

protected:
    void WhenStarted() override;
};

}
