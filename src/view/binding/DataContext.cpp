#include "view/binding/DataContext.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "view/binding/BaseBinding.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

VANTREL_TYPE(DataContext, Component)
VANTREL_TYPE(VariableDataContext, DataContext)
VANTREL_TYPE(UpdatableVariableDataContext, VariableDataContext)
VANTREL_TYPE(TabDataContext, VariableDataContext,
    FIELD(DataContext), FIELD(FindDataContextInParent), FIELD(Path), FIELD(TabIndex))
VANTREL_TYPE(BindingMasterPath, Component, FIELD(MasterPath))
VANTREL_TYPE(IgnoreMasterPath, Component, FIELD(IgnoreCount))

static constinit Logger Log("TabDataContext");

void DataContext::EnableContext() {
    if (HoldsContext() && _context) _context->Enable();
}

void DataContext::DisableContext() {
    if (HoldsContext() && _context) _context->Disable();
}

/// Replaces the context and updates the bindings. Usually does nothing if `context` is already the current one. But if
/// bindings can be added below this node (`UpdateBindingsOnContextUpdate`), updates them anyway, because new bindings
/// don't show the context yet.
void VariableDataContext::SetContext(const Ref<vantrel::Context>& context) {
    if (context == Context() && !UpdateBindingsOnContextUpdate()) return;
    StoreContext(context);
    UpdateContext();
}

void VariableDataContext::UpdateContext() {
    // A screen with tabs has a `TabDataContext` for each tab page, and the bindings inside a page use its tab. So the
    // pages must find their tabs in the new context before the bindings are updated.
    if (Context())
        // GetAllBelow() also returns this component if it is a `TabDataContext`, so skip it. A page without a context
        // hasn't found its tab yet. It looks for the tab when it starts.
        for (const auto& tab : Node()->GetAllBelow<TabDataContext>(/*alsoInactive=*/true))
            if (tab.Get() != this && tab->Context()) tab->FindTab();
    const bool canBindingsChange = UpdateBindingsOnContextUpdate();
    if (!_bindings || canBindingsChange) _bindings = Node()->GetAllBelow<BaseBinding>(/*alsoInactive=*/true);
    // Use a copy of the list, because a binding can change it.
    for (const auto& binding : _bindings.ToList()) {
        if (!binding) continue;
        if (Context())
            binding->UpdateContext();
        else
            binding->ResetContext();
    }
}

/// `Path` starts at the member `DataContext`. If `DataContext` is null and `FindDataContextInParent` is true, `Path`
/// starts at the nearest data context above.
void TabDataContext::FindTab() {
    if (!DataContext && FindDataContextInParent && Node()->Parent())
        DataContext = Node()->Parent()->GetInParents<vantrel::DataContext>(/*alsoInactive=*/true);
    if (!DataContext) return Log.ErrorFormat("DataContext for TabDataContext is not set: {0}", Node()->Path());
    const auto& start = DataContext->Context();
    const auto tabs = start ? start->FindInnerContext(Path.Steps(), nullptr).As<TabsContext>() : nullptr;
    if (!tabs) return Log.ErrorFormat("Context not found: {0}", Node()->Path());
    SetContext((*tabs)[TabIndex]);
}

}
