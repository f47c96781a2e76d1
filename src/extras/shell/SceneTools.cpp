#include "extras/shell/SceneTools.h"

#include <algorithm>
#include <random>

#include "base/Register.h"
#include "engine/Layers.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/scenes/Scenes.h"
#include "services/device/DeviceInfoProvider.h"
#include "view/shell/AppView.h"
#include "view/shell/LayerManager.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(PlatformComponentChooser, Component,
    FIELD(IosComponent),
    FIELD(AndroidComponent),
    FIELD(EditorComponent))
VANTREL_TYPE(OnlyProfilerSwitcher, Component)
VANTREL_TYPE(CanvasLayerSetupProvider, Component, FIELD(UseRootResolution))
VANTREL_TYPE(ComponentHolder, Component, FIELD(HeldComponent), FIELD(Tag))
VANTREL_TYPE(PositionInitializer, Component, FIELD(Min), FIELD(Max))
VANTREL_TYPE(DeviceSpecificDisabler, Component, FIELD(Objects), FIELD(GpuVendorName), FIELD(CpuName))
VANTREL_TYPE(SetOrderInLayer, Component, FIELD(OrderInLayer))
VANTREL_TYPE(SetRenderQueue, Component, FIELD(Queues))

void PlatformComponentChooser::WhenStarted() {
    if (IosComponent) IosComponent->Destroy();
    if (AndroidComponent && !AndroidInputListener::IsAvailable()) AndroidComponent->Destroy();
}

void OnlyProfilerSwitcher::WhenEnabled() { Node()->SetActive(false); }

/// Lets the camera of the layer draw the canvas. With `UseRootResolution`, the canvas is also scaled like all screens
/// and popups. These are made for a screen of the size `LayerManagerRoot::ReferenceResolution`, and scaled to the real
/// screen.
void CanvasLayerSetupProvider::WhenStarted() {
    const auto view = AppView::Current();
    const auto canvas = Node()->Get<Canvas>();
    if (!view || !canvas || !Node()->Parent()) return;
    // The parent node belongs to the layer of the screen or popup. To find the `LayerId` of this layer, compare the
    // numbers that the engine uses for layers (`SceneNode::Layer()`).
    for (int32_t id = 0; id <= static_cast<int32_t>(LayerId::Tooltips); ++id) {
        const auto layer = static_cast<LayerId>(id);
        if (view->Layers()->GetLayerRoot(layer)->Layer() == Node()->Parent()->Layer())
            canvas->SetWorldCamera(view->Layers()->GetLayerCamera(layer));
    }
    if (const auto scaler = UseRootResolution ? Node()->Get<CanvasScaler>() : nullptr) {
        scaler->ReferenceResolution = view->Layers()->GetMainRootSize();
        scaler->Apply();
    }
}

void PositionInitializer::WhenStarted() {
    static std::minstd_rand random{std::random_device()()};
    const auto between = [](float a, float b) {
        return std::uniform_real_distribution<float>(std::min(a, b), std::max(a, b))(random);
    };
    Node()->Transform()->SetLocalPosition({between(Min.x, Max.x), between(Min.y, Max.y), between(Min.z, Max.z)});
}

void DeviceSpecificDisabler::WhenCreated() {
    const auto device = DeviceSystemInfo::Create(0, 0);
    // `GpuVendorName` and `CpuName` are in lower case.
    if (device->GpuVendorName.ToLower() != GpuVendorName && device->CpuName.ToLower() != CpuName) return;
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
    for (int32_t i = 0; i < std::min(Queues.Count(), materials.Count()); ++i)
        if (materials[i]) materials[i]->RenderQueue = Queues[i];
}

}
