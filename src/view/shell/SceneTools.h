#pragma once

#include "base/List.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets those below it find a component by a tag.
class ComponentHolder : public Component {
    VANTREL_OBJECT(ComponentHolder)
    Link<Component> HoldedComponent;
    String Tag;
};

/// Puts its node somewhere between two points.
class PositionInitializer : public Component {
    VANTREL_OBJECT(PositionInitializer)
    Vector3 Min, Max;

protected:
    void WhenStarted() override;
};

/// Switches off what a device can't show. Both names are in lower case.
class DeviceSpecificDisabler : public Component {
    VANTREL_OBJECT(DeviceSpecificDisabler)
    List<Link<SceneNode>> Objects = List<Link<SceneNode>>::New();
    String GpuVendorName;
    String CpuName;

protected:
    void WhenCreated() override;
};

/// When the renderer of its node is drawn: the later, the higher the number.
class SetOrderInLayer : public Component {
    VANTREL_OBJECT(SetOrderInLayer)
    int32_t OrderInLayer = 0;

protected:
    void WhenStarted() override;
};
/// The same for its materials, also where others use them.
class SetRenderQueue : public Component {
    VANTREL_OBJECT(SetRenderQueue)
    List<int32_t> Queues = List<int32_t>::New();

protected:
    void WhenStarted() override;
};

}
