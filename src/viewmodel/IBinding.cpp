#include "viewmodel/IBinding.h"

namespace vantrel {

void CrossBindings::Add(const Link<IBinding>& binding) {
    if (!binding) return;
    if (!_bindings) _bindings = List<Link<IBinding>>::New();
    if (!_bindings.Contains(binding)) _bindings.Add(binding);
}

void CrossBindings::Remove(const Link<IBinding>& binding) {
    if (_bindings) _bindings.Remove(binding);
}

void CrossBindings::Update() {
    // Empty the list before the calls. During its call, a binding follows its path again. If the path still leads
    // through the replaced object, the binding adds itself to the list again.
    const auto bindings = std::exchange(_bindings, nullptr);
    if (!bindings) return;
    for (const auto& binding : bindings)
        if (binding) binding->UpdateContext();
}

}
