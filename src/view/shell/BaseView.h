#pragma once

#include "view/binding/common/DataContext.h"

namespace vantrel {

/// The view of a context: it makes it, and enables it while its node is active. Bindings below show it.
///
///     BaseView: {ContextType: NavigationContext}
class BaseView : public DataContext {
    VANTREL_OBJECT(BaseView)
    /// The class of its context.
    String ContextType;

protected:
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
};

}
