#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

void TransitionModifiersManager::RunWithTransitionModifiers(const Action<>& callback) {
    if (_modifiers.Count() == 0) return callback();
    Action<> nextCallback = callback;
    // Only the first effect gets `callback`, because it must be called only once. The others get null.
    for (const auto& modifier : _modifiers.ToList()) modifier->RunTransition(std::exchange(nextCallback, nullptr));
}

}
