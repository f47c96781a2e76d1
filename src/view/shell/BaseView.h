#pragma once

#include "view/binding/common/DataContext.h"

namespace vantrel {

/// Shows a context. It creates the context and enables it while its node is active. The bindings below use the context.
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
