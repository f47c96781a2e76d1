/*
 * Applies settings from a scene's components to their nodes, renderers and materials. Each method
 * runs from an engine callback and reads the registered fields, and nothing here applies them
 * again if a field changes later.
 */
#include "view/shell/SceneTools.h"

#include <algorithm>
#include <random>

#include "base/Register.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "services/device/DeviceInfoProvider.h"

namespace vantrel {

VANTREL_TYPE(ComponentHolder, Component, "Assets.Core.Views.ComponentHolder", FIELD(HoldedComponent), FIELD(Tag))
VANTREL_TYPE(PositionInitializer, Component, "Assets.Mobile.View.Common.PositionInitializer", FIELD(Min), FIELD(Max))
VANTREL_TYPE(DeviceSpecificDisabler, Component, "Assets.Mobile.View.Common.DeviceSpecificDisabler",
    FIELD(Objects), FIELD(GpuVendorName), FIELD(CpuName))
VANTREL_TYPE(SetOrderInLayer, Component, "Assets.Mobile.View.Common.SetOrderInLayer", FIELD(OrderInLayer))
VANTREL_TYPE(SetRenderQueue, Component, "Assets.Mobile.View.Common.SetRenderQueue", FIELD(Queues))

void PositionInitializer::WhenStarted() {
    // All instances share one generator, seeded on the first call, so nodes that start together
    // draw different numbers.
    static std::minstd_rand random{std::random_device()()};
    const auto between = [](float a, float b) {
        // The distribution needs its lower bound first, so swapped corners also work: 3 and -1
        // give a value from -1 up to 3.
        return std::uniform_real_distribution<float>(std::min(a, b), std::max(a, b))(random);
    };
    Node()->Transform()->SetLocalPosition({between(Min.x, Max.x), between(Min.y, Max.y), between(Min.z, Max.z)});
}

void DeviceSpecificDisabler::WhenCreated() {
    const auto device = DeviceSystemInfo::Create(0, 0);
    // `GpuVendorName` and `CpuName` are in lower case.
    if (device->GpuVendorName.ToLower() != GpuVendorName && device->CpuName.ToLower() != CpuName) return;
    // One matching name is enough to get here, but it must match as a whole.
    for (const auto& object : Objects)
        if (object) object->SetActive(false);
}

void SetOrderInLayer::WhenStarted() {
    if (const auto renderer = Node()->Get<Renderer>()) renderer->SortingOrder = OrderInLayer;
}
void SetRenderQueue::WhenStarted() {
    const auto renderer = Node()->Get<Renderer>();
    if (!renderer) return;
    const auto& materials = renderer->SharedMaterials();
    // Entries pair up by index. With three queues and two materials, the third queue is ignored;
    // materials without a queue keep theirs.
    for (int32_t i = 0; i < std::min(Queues.Count(), materials.Count()); ++i)
        if (materials[i]) materials[i]->RenderQueue = Queues[i];
}

}
