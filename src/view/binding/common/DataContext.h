#pragma once

#include "engine/nodes/Component.h"
#include "view/binding/common/BindingPath.h"
#include "viewmodel/Context.h"

namespace vantrel {

class BaseBinding;

/// Holds the context for the bindings of its node and those below. The view of each screen is one.
class DataContext : public Component {
    VANTREL_OBJECT(DataContext)
    const Ref<vantrel::Context>& Context() const noexcept { return _context; }
    bool ContextEnabled() const noexcept { return _context && _context->Enabled(); }
    virtual void EnableContext();
    void DisableContext();

protected:
    /// Whether it enables its context, or somebody else does.
    virtual bool HoldsContext() const { return true; }
    /// Tells nobody.
    void StoreContext(Ref<vantrel::Context> context) noexcept { _context = std::move(context); }

private:
    Ref<vantrel::Context> _context;
};

/// One whose context may be replaced: its bindings follow.
class VariableDataContext : public DataContext {
    VANTREL_OBJECT(VariableDataContext)
    virtual void SetContext(const Ref<vantrel::Context>& context);
    /// Lets all bindings below find their way anew, or let go when there is no context.
    virtual void UpdateContext();

protected:
    /// Whether bindings come and go below it, so that it must look for them each time.
    virtual bool UpdateBindingsOnContextUpdate() const { return false; }

private:
    List<Link<BaseBinding>> _bindings;
};

class UpdatableVariableDataContext : public VariableDataContext {
    VANTREL_OBJECT(UpdatableVariableDataContext)
protected:
    bool UpdateBindingsOnContextUpdate() const override { return true; }
};

/// Shows one tab of the tabs that a path leads to.
class TabDataContext : public VariableDataContext {
    VANTREL_OBJECT(TabDataContext)
    /// Where the path starts; absent for the nearest one above, if that is asked for.
    Link<vantrel::DataContext> DataContext;
    bool FindDataContextInParent = false;
    BindingPath Path;
    int32_t TabIndex = 0;

    /// The tab that the path leads to by now.
    void FindTab();

protected:
    bool HoldsContext() const override { return false; }
    void WhenStarted() override { FindTab(); }
};

/// Puts names in front of the paths of all bindings below its node.
class BindingMasterPath : public Component {
    VANTREL_OBJECT(BindingMasterPath)
    String MasterPath;
};

/// Lets the binding of its node pass by that many of them.
class IgnoreMasterPath : public Component {
    VANTREL_OBJECT(IgnoreMasterPath)
    int32_t IgnoreCount = 1;
};

}
