#pragma once

#include "base/List.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"
#include "platform/keyboard/AndroidInputListener.h"

namespace vantrel {

/// Destroys the components that are made for other devices.
class PlatformComponentChooser : public Component {
    VANTREL_OBJECT(PlatformComponentChooser)
public:
    Link<Component> IosComponent;
    Link<Component> AndroidComponent;
    /// Despite its name, this component is kept on all devices.
    Link<Component> EditorComponent;

protected:
    void WhenStarted() override;
};

/// Always hides its node. Put this on displays for performance measurements ("profiler"), which only special builds of
/// the game show.
class OnlyProfilerSwitcher : public Component {
    VANTREL_OBJECT(OnlyProfilerSwitcher)
protected:
    void WhenEnabled() override;
};

/// Put this on a canvas that is loaded into an open screen or popup. The camera that draws this screen or popup then
/// also draws the canvas. Screens and popups themselves don't need this component, because `LayerManager::AddObject`
/// sets their camera.
class CanvasLayerSetupProvider : public Component {
    VANTREL_OBJECT(CanvasLayerSetupProvider)
    bool UseRootResolution = true;

protected:
    void WhenStarted() override;
};

/// Makes a component available to the nodes below. They search their parents for a `ComponentHolder` with a certain
/// `Tag` and use its `HeldComponent`. For example, the preview of a building uses the tag "PreviewCameraHolder" to
/// find the node that it must rotate.
class ComponentHolder : public Component {
    VANTREL_OBJECT(ComponentHolder)
    Link<Component> HeldComponent;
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
