#pragma once

#include "engine/nodes/Component.h"
#include "view/binding/BindingPath.h"
#include "viewmodel/Context.h"

namespace vantrel {

class BaseBinding;

/// Holds the `Context` (the data and the actions of a screen) that the bindings of its node and of all nodes below use.
/// The view of each screen has one.
class DataContext : public Component {
    VANTREL_OBJECT(DataContext)
    const Ref<vantrel::Context>& Context() const noexcept { return _context; }
    bool ContextEnabled() const noexcept { return _context && _context->Enabled(); }
    virtual void EnableContext();
    void DisableContext();

protected:
    /// If this returns false, `EnableContext` and `DisableContext` do nothing, because another object enables and
    /// disables the context. For example, a `TabsContext` does this for its tabs.
    virtual bool HoldsContext() const { return true; }
    /// Replaces the context without updating the bindings.
    void StoreContext(Ref<vantrel::Context> context) noexcept { _context = std::move(context); }

private:
    Ref<vantrel::Context> _context;
};

/// A data context whose context can be replaced. The bindings then update.
class VariableDataContext : public DataContext {
    VANTREL_OBJECT(VariableDataContext)
    virtual void SetContext(const Ref<vantrel::Context>& context);
    /// Makes all bindings below look for their members again. If there is no context, they release their members.
    virtual void UpdateContext();

protected:
    /// If this returns true, bindings can be added or removed below this node. Each update then searches for all
    /// bindings again.
    virtual bool UpdateBindingsOnContextUpdate() const { return false; }

private:
    List<Link<BaseBinding>> _bindings;
};

class UpdatableVariableDataContext : public VariableDataContext {
    VANTREL_OBJECT(UpdatableVariableDataContext)
protected:
    bool UpdateBindingsOnContextUpdate() const override { return true; }
};

/// The data context of one page of a screen with tabs. Its context is the tab `TabIndex` of the `TabsContext` at
/// `Path`.
class TabDataContext : public VariableDataContext {
    VANTREL_OBJECT(TabDataContext)
    /// `Path` starts at this data context. If null, `Path` starts at the nearest data context above this node, but only
    /// if `FindDataContextInParent` is true.
    Link<vantrel::DataContext> DataContext;
    bool FindDataContextInParent = false;
    BindingPath Path;
    int32_t TabIndex = 0;

    /// Finds the `TabsContext` at `Path` again and uses its tab `TabIndex` as the context.
    void FindTab();

protected:
    bool HoldsContext() const override { return false; }
    void WhenStarted() override { FindTab(); }
};

/// Adds `MasterPath` at the beginning of the paths of all bindings on its node and below. For example, the shared
/// template of a progress bar has the path "TimeLeft". With the `MasterPath` "UpgradeObject.Job", the progress bar
/// shows "UpgradeObject.Job.TimeLeft".
class BindingMasterPath : public Component {
    VANTREL_OBJECT(BindingMasterPath)
    String MasterPath;
};

/// Makes the bindings of its node ignore the nearest `BindingMasterPath` components. `IgnoreCount` is their number.
class IgnoreMasterPath : public Component {
    VANTREL_OBJECT(IgnoreMasterPath)
    int32_t IgnoreCount = 1;
};

}
