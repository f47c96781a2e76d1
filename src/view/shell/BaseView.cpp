#include "view/shell/BaseView.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "view/binding/ActivityBindings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/RefreshableContextQueue.h"

namespace vantrel {

VANTREL_TYPE(BaseView, UpdatableVariableDataContext, FIELD(ContextType))

static constinit Logger Log("BaseView");

/// Creates a context of the class `ContextType`. Returns null if the view has none.
Ref<Context> BaseView::MakeContext() const {
    if (String::IsNullOrEmpty(ContextType)) return nullptr;
    const auto* type = Types::Find(ContextType.View());
    if (!type || !type->create || !type->Is(vantrel::Context::ThisType))
        throw InvalidOperationException(Format("There is no context {0}", ContextType));
    return Ref<Object>::Adopt(type->create()).Cast<vantrel::Context>();
}

void BaseView::WhenCreated() { StoreContext(MakeContext()); }

void BaseView::ShowContext() {
    EnableContext();
    // Refresh the context now, so that the first frame already shows its values.
    AppViewModel::RefreshQueue()->Refresh();
}

/// Shows the context when the screen or popup becomes visible.
void BaseView::WhenEnabled() {
    ShowContext();
    // An `ActivityBinding` activates or deactivates its own node. While this node is inactive, the binding doesn't run,
    // so it would never activate the node. Update it here instead.
    for (const auto& binding : Node()->GetAllBelow<ActivityBinding>(/*alsoInactive=*/true))
        if (binding && !binding->IsActive()) binding->UpdateContext();
    OnEnabled();
    Log.InfoFormat("{0} - Enabled", *this);
}

void BaseView::WhenDisabled() {
    DisableContext();
    OnDisabled();
    Log.InfoFormat("{0} - Disabled", *this);
}

}
