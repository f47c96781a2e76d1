#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

void TransitionModifiersManager::RunWithTransitionModifiers(const Action<>& callback) {
    if (_modifiers.Count() == 0) return callback();
    Action<> change = callback;
    // The first animation makes the change. The others get no callback.
    for (const auto& modifier : _modifiers.ToList()) modifier->RunTransition(std::exchange(change, nullptr));
}

}
