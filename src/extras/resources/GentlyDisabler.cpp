#include "extras/resources/GentlyDisabler.h"

#include "base/Register.h"
#include "engine/cameras/Camera.h"
#include "view/shell/BaseView.h"

namespace vantrel {

VANTREL_TYPE(GentlyDisabler, Component)
VANTREL_TYPE(NodeGentlyDisabler, GentlyDisabler)
VANTREL_TYPE(CameraGentlyDisabler, GentlyDisabler)
VANTREL_TYPE(ContextGentlyDisabler, GentlyDisabler, FIELD(TargetView))
VANTREL_TYPE(SiblingActivator, Component, FIELD(TargetBehaviour), FIELD(Target), FIELD(SiblingIndex), FIELD(OnLast))

void CameraGentlyDisabler::Switch(bool on) {
    if (const auto camera = Node()->Get<Camera>()) camera->SetEnabled(on);
}

void ContextGentlyDisabler::Switch(bool on) {
    const auto context = TargetView ? TargetView->Context() : nullptr;
    if (!context) return;
    if (on)
        context->Enable();
    else
        context->Disable();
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
