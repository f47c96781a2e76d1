#include "view/shell/ScreenManager.h"

#include "base/Register.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "view/shell/AppView.h"
#include "view/shell/LayerManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(CanvasLayerSetupProvider, Component, "Assets.Core.Views.EngineUI.CanvasLayerSetupProvider",
    FIELD(UseRootResolution))
VANTREL_TYPE(WaitingViewDataContext, BaseView, "Assets.Core.Views.WaitingViewDataContext")

Vector2 ScreenManager::SafeAreaToScreenCoeff() {
    const auto safe = Screen::SafeArea().Size();
    return {safe.x / static_cast<float>(std::max(Screen::Width(), 1)),
            safe.y / static_cast<float>(std::max(Screen::Height(), 1))};
}

void ScreenManager::ConstrainCameraBySafeArea(Camera& camera) {
    const float height = SafeAreaToScreenCoeff().y;
    const float bottom = Screen::SafeArea().y / static_cast<float>(std::max(Screen::Height(), 1));
    camera.Viewport.y = bottom + camera.Viewport.y * height;
    camera.Viewport.height *= height;
}

void CanvasLayerSetupProvider::WhenStarted() {
    const auto view = AppView::Current();
    const auto canvas = Node()->Get<Canvas>();
    if (!view || !canvas || !Node()->Parent()) return;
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

void WaitingViewDataContext::WhenCreated() { StoreContext(AppViewModel::WaitingView()); }

}
