#pragma once

#include "view/binding/common/DataContext.h"

namespace vantrel {

/// The view of a context: it makes it, and enables it while its node is active. Bindings below show it.
///
///     BaseView: {ContextType: NavigationContext}
class BaseView : public UpdatableVariableDataContext {
    VANTREL_OBJECT(BaseView)
    /// The class of its context.
    String ContextType;

protected:
    /// A new one of its class; absent when it has none.
    Ref<vantrel::Context> MakeContext() const;
    /// Enables and fills it.
    void ShowContext();
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
};

}
