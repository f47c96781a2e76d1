#include "view/shell/LayerManager.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/MainThread.h"
#include "core/StaticEvent.h"
#include "engine/Layers.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "engine/scenes/LoadedScene.h"
#include "engine/scenes/Scenes.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/AppView.h"
#include "view/shell/ScreenManager.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(LayerElement, Component, FIELD(Layer))
VANTREL_TYPE(LayerManagerRoot, Component, FIELD(ReferenceResolution))

void LayerElement::WhenEnabled() { AppView::Current()->Layers()->AttachElementToLayer(Layer); }
void LayerElement::WhenDisabled() {
    if (const auto view = AppView::Current()) view->Layers()->DetachElementFromLayer(Layer);
}

LayerManager::LayerManager() {
    _subscriber.Subscribe(AppViewModel::OnSceneUnloading(), {this, &LayerManager::Reset});
}

static Link<LayerManagerRoot> FindRoot() {
    for (const auto& scene : Scenes::Open())
        for (const auto& node : scene->Roots())
            if (auto root = node->GetBelow<LayerManagerRoot>()) return root;
    return nullptr;
}

/// Makes a camera draw only the nodes of its layer. `number` is the number of this layer in the engine.
static void SetUpCamera(Camera& camera, LayerId id, int32_t number) {
    camera.LayerMask = 1u << number;
    // Cameras with a greater depth draw later, so that higher layers cover lower ones.
    camera.Depth = static_cast<float>(static_cast<int32_t>(id) * 100 + 100);
    // The layer is still empty. When something is shown in it, `LayerManager::Count` enables the camera.
    camera.SetEnabled(false);
    // The notch of the display must not cover texts and buttons. Only the base and the map are also drawn there.
    if (id != LayerId::Ground) ScreenManager::ConstrainCameraBySafeArea(camera);
}

/// Finds or creates a node and a camera for each layer (`LayerId`).
void LayerManager::Build() {
    MainThread::CheckCurrent();
    _root = FindRoot();
    if (!_root)
        throw InvalidOperationException("Cannot init LayerManagerView's layers roots: MainRoot nor found on scene.");
    for (size_t i = 0; i < _layers.size(); ++i) {
        const auto name = vantrel::ToString(static_cast<LayerId>(i));
        auto& layer = _layers[i] = {};
        // The scene file may already contain the node of the layer, for example the layer `Ground` with the base.
        layer.Root = _root->Node()->FindChild(("Layer" + name).View());
        if (!layer.Root) layer.Root = SceneNode::Create("Layer" + name, _root->Node());
        const int32_t number = Layers::Number(name.View());
        layer.Root->SetLayerOfAll(number);
        layer.Cameras = layer.Root->GetAllBelow<Camera>(/*alsoInactive=*/true);
        if (layer.Cameras.Count() == 0) {
            layer.Cameras.Add(SceneNode::Create(name + "Camera", layer.Root)->Add<Camera>());
            layer.Cameras[0]->IsOrthographic = true;
        }
        for (const auto& camera : layer.Cameras) SetUpCamera(*camera, static_cast<LayerId>(i), number);
    }
    _isBuilt = true;
}

LayerManager::LayerState& LayerManager::Layer(LayerId id) {
    if (!_isBuilt || !_root) Build();
    return _layers[static_cast<size_t>(id)];
}

Vector2 LayerManager::GetMainRootSize() {
    if (!_isBuilt || !_root) Build();
    return _root->ReferenceResolution;
}

/// The camera of the layer draws the new object.
Link<SceneNode> LayerManager::AddObject(LayerId id, const SceneNode& prefab) {
    const auto& layer = Layer(id);
    return prefab.CloneStarted(layer.Root, [&](const Link<SceneNode>& node) {
        node->SetLayerOfAll(layer.Root->Layer());
        if (const auto canvas = node->Get<Canvas>()) canvas->SetWorldCamera(layer.Cameras[0]);
        if (const auto scaler = node->Get<CanvasScaler>()) scaler->ReferenceResolution = _root->ReferenceResolution;
    });
}

void LayerManager::ShowLower(LayerId id) {
    for (int32_t lower = 0; lower < static_cast<int32_t>(id); ++lower) Show(static_cast<LayerId>(lower));
    ClearLayer(id);
}

void LayerManager::HideLower(LayerId id) {
    for (int32_t lower = 0; lower < static_cast<int32_t>(id); ++lower) Hide(static_cast<LayerId>(lower));
}

/// Shows or hides a layer.
void LayerManager::Apply(LayerId id, bool active) {
    const auto root = Layer(id).Root;
    if (!root) return;
    // Normally, the node of a hidden layer is deactivated. With a `LayerGentlyDisabler`, this node stays active, and
    // only the expensive parts below it, such as cameras, are switched off.
    const auto disabler = root->Get<LayerGentlyDisabler>();
    const bool isShown = disabler ? disabler->Active : root->IsActiveSelf();
    if (isShown == active) return;
    if (disabler)
        disabler->ApplyLayerState(active);
    else
        root->SetActive(active);
    Changed(id, active);
}

/// Adds `change` to the number of elements in a layer, for example 1 when a popup opens and -1 when it closes. The
/// cameras of the layer are enabled only while the layer has elements.
void LayerManager::Count(LayerId id, int32_t change) {
    auto& layer = Layer(id);
    const bool wasUsed = layer.Elements > 0;
    layer.Elements = std::max(layer.Elements + change, 0);
    const bool isUsed = layer.Elements > 0;
    if (wasUsed == isUsed) return;
    for (const auto& camera : layer.Cameras)
        if (camera) camera->SetEnabled(isUsed);
    Changed(id, isUsed);
}

void LayerManager::ClearLayer(LayerId id) { Count(id, -Layer(id).Elements); }

bool LayerManager::IsAnyLayerActive(std::initializer_list<LayerId> ids) const {
    return _isBuilt && std::any_of(ids.begin(), ids.end(),
                                   [this](LayerId id) { return _layers[static_cast<size_t>(id)].Elements > 0; });
}

void LayerManager::Changed(LayerId id, bool active) {
    // A layer becomes invisible when it is hidden, and also when its last element is removed. If both happen, report it
    // only once.
    auto& reportedActive = Layer(id).ReportedActive;
    if (reportedActive == active) return;
    reportedActive = active;
    if (id == LayerId::Ground && !active) StaticEvent::DispatchEnqueue(GlobalEventGroundLayerBecameInactive());
    LayerEnableChanged.Dispatch(id, active);
}

}
