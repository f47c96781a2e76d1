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
    // Empty the list before the calls, because each binding adds itself again if it still needs the value.
    const auto bindings = std::exchange(_bindings, nullptr);
    if (!bindings) return;
    for (const auto& binding : bindings)
        if (binding) binding->UpdateContext();
}

}
