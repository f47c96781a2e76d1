#pragma once

#include "view/binding/DataContext.h"

namespace vantrel {

/// Shows a context, which contains the data and the actions of a screen. The view creates the context, and enables it
/// while the node of the view is active. The bindings on the nodes below show the data of this context.
///
///     BaseView: {ContextType: NavigationContext}
class BaseView : public UpdatableVariableDataContext {
    VANTREL_OBJECT(BaseView)
    /// The name of the context's class.
    String ContextType;

protected:
    /// Creates a context. Returns null if `ContextType` is empty.
    Ref<vantrel::Context> MakeContext() const;
    /// Enables the context and refreshes it immediately.
    void ShowContext();
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
};

}
