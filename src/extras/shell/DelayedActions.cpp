#include "extras/shell/DelayedActions.h"

#include "base/Register.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(DelayedComponentActivator, DelayedActivator)
VANTREL_TYPE(DelayedRendererActivator, DelayedActivator)
VANTREL_TYPE(DelayedDestroy, DelayedAction, FIELD(Target), FIELD(ExecuteOnDisable))
VANTREL_TYPE(DelayedContextListItemComponentActivator, Component, FIELD(Delay), FIELD(Type), FIELD(Like))

void DelayedContextListItemComponentActivator::WhenEnabled() { StartRoutine(EnableAll()); }
/// Enables one component in each item of the list, with a pause before each item. `Like` is a component of the same
/// type as those that are enabled.
Routine DelayedContextListItemComponentActivator::EnableAll() {
    // Wait until the list has created the items.
    do co_yield nullptr;
    while (Node()->ChildCount() == 0);
    for (const auto& item : Node()->Children()) {
        if (Type == WaitType::ForSeconds)
            co_yield New<WaitForSeconds>(static_cast<float>(Delay));
        else
            for (int32_t frame = 0; frame < Delay; ++frame) co_yield nullptr;
        if (!item || !Like) continue;  // one of them was destroyed meanwhile
        for (const auto& component : item->GetAll<Component>())
            if (&component->GetType() == &Like->GetType()) component->SetEnabled(true);
    }
}

}
