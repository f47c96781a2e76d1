#include "view/resources/GentlyDisabler.h"

#include "base/Register.h"
#include "engine/cameras/Camera.h"
#include "view/shell/BaseView.h"

namespace vantrel {

VANTREL_TYPE(NodeGentlyDisabler, Component, "Assets.Core.Views.NodeGentlyDisabler")
VANTREL_TYPE(CameraGentlyDisabler, Component, "Assets.Core.Views.CameraGentlyDisabler")
VANTREL_TYPE(ContextGentlyDisabler, Component, "Assets.Core.Views.ContextGentlyDisabler", FIELD(TargetView))
VANTREL_TYPE(LayerGentlyDisabler, Component, "Assets.Core.Views.LayerGentlyDisabler", FIELD(Active))
VANTREL_TYPE(SiblingActivator, Component, "Assets.Core.Views.SiblingActivator",
    FIELD(TargetBehaviour), FIELD(Target), FIELD(SiblingIndex), FIELD(OnLast))

void NodeGentlyDisabler::Apply(bool disable) {
    Node()->SetActive(!disable);
    _isDisabled = disable;
}

void CameraGentlyDisabler::Apply(bool disable) {
    const auto camera = Node()->Get<Camera>();
    if (!camera) return;
    camera->SetEnabled(!disable);
    _isDisabled = disable;
}

void ContextGentlyDisabler::Apply(bool disable) {
    if (std::exchange(_isDisabled, disable) == disable || !TargetView || !TargetView->Context()) return;
    if (disable)
        TargetView->Context()->Disable();
    else
        TargetView->Context()->Enable();
}

void LayerGentlyDisabler::ApplyLayerState(bool state) {
    for (const auto& disabler : Node()->GetAllBelow<IGentlyDisabler>(true)) {
        if (!disabler) continue;
        if (state)
            disabler->EnableGently();
        else
            disabler->DisableGently();
    }
    Active = state;
}

void Activator::Activate(const Link<SceneNode>& node) {
    if (!node) return;
    node->SetActive(true);
    if (const auto disabler = node->Get<IGentlyDisabler>(); disabler && disabler->GentlyDisabled())
        disabler->EnableGently();
}

void Activator::Deactivate(const Link<SceneNode>& node) {
    if (!node) return;
    node->SetActive(false);
    if (const auto disabler = node->Get<IGentlyDisabler>(); disabler && !disabler->GentlyDisabled())
        disabler->DisableGently();
}

void SiblingActivator::WhenCreated() {
    const int32_t place = Node()->SiblingIndex();
    if (OnLast) SiblingIndex = Node()->Parent()->ChildCount() - 1;
    if (Target) Target->SetActive(place == SiblingIndex);
    if (TargetBehaviour) TargetBehaviour->SetEnabled(place == SiblingIndex);
}

}
