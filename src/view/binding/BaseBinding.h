#pragma once

#include "view/binding/DataContext.h"

namespace vantrel {

/// The base class of all bindings. A binding connects its node to members of a `Context`, which contains the data and
/// the actions of a screen. Some bindings show a property on the node, others call a method of the context after a tap.
/// A binding registers its paths, looks for the members in `Bind` and shows their values in `OnChange`:
///
///     class LevelBinding : public Binding {
///         VANTREL_OBJECT(LevelBinding)
///     protected:
///         void Bind() override { _level = Follow(Path); }
///         void Unbind() override { _level = {}; }
///         void OnChange() override { if (_level) Node()->Get<Text>()->SetText(_level->GetRawValue().ToString()); }
///     private:
///         FoundProperty _level;
///     };
///
/// `Bind` is called when the node becomes active and each time an object on the path was replaced. Exceptions are
/// logged and don't affect other bindings.
class BaseBinding : public Implements<Component, IBinding> {
    VANTREL_OBJECT(BaseBinding)
    /// Raised after the binding has shown a value.
    Notice<> OnBindingValueProcessed;

    void ResetContext() override;
    void UpdateContext() override;
    /// Releases the members of the context. Call this before the node gets another parent, because the binding must
    /// then look for its data contexts again.
    void ClearBinding();

protected:
    /// Called once. Must call `RegisterPath` for each path of the binding.
    virtual void RegisterPaths() = 0;
    virtual void Bind() {}
    virtual void Unbind() {}
    /// Called after each `Bind`, and each time a member changes that was found with Follow() or FollowList().
    virtual void OnChange() { OnBindingValueProcessed.Raise(); }
    /// If this returns false, `OnChange` isn't called after `Bind`, only after changes.
    virtual bool CallOnChangeOnUpdateContext() const { return true; }
    virtual bool CanUpdateContext() const { return IsStarted() && IsActive(); }

    void RegisterPath(BindingPath& path) { _paths.push_back(&path); }
    void RegisterNotEmptyPath(BindingPath& path) {
        if (!path.Empty()) RegisterPath(path);
    }

    // Searches for the member at the end of a path. The results are empty if there is none at the moment. The searches
    // never throw.
    FoundProperty FindProperty(const BindingPath& path);
    Command FindCommand(const BindingPath& path);
    Ref<IContextCollection> FindCollection(const BindingPath& path);
    Ref<Context> GetContext(const BindingPath& path);
    /// Finds a property and calls `OnChange` at each of its changes until the binding releases it.
    FoundProperty Follow(const BindingPath& path);
    void Subscribe(const FoundProperty& property);
    /// Finds a list and calls `OnChange` at each of its changes.
    Ref<IContextCollection> FollowList(const BindingPath& path);

    /// If the node isn't active, postpones the update until the node becomes active and returns true.
    bool TryPostponeContextUpdate();
    bool IsStarted() const noexcept { return _isStarted; }
    bool ContextUpdating() const noexcept { return _contextUpdating; }

    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDestroyed() override;

private:
    void ReleaseProperties();
    void CollectDataContexts();
    Link<DataContext> GetDataContext(const BindingPath& path) const;
    void WhenChanged();

    std::vector<BindingPath*> _paths;
    List<Link<DataContext>> _dataContexts;  // the nearest one comes first
    std::vector<FoundProperty> _followed;
    std::vector<Ref<IContextCollection>> _followedLists;
    bool _pathsRegistered = false;
    bool _isStarted = false;
    bool _contextDirty = false;
    bool _contextUpdating = false;
};

/// A binding with one path.
class Binding : public BaseBinding {
    VANTREL_OBJECT(Binding)
    BindingPath Path;

protected:
    void RegisterPaths() override { RegisterPath(Path); }
};

class MultiBinding : public BaseBinding {
    VANTREL_OBJECT(MultiBinding)
    List<BindingPath> Paths;

protected:
    void RegisterPaths() override {
        if (Paths)
            for (auto& path : Paths) RegisterPath(path);
    }
};

/// A binding that calls a method of the context.
class CommandBinding : public Binding {
    VANTREL_OBJECT(CommandBinding)
    bool IsBound() const noexcept { return static_cast<bool>(_command); }

protected:
    // InvokeCommand() and InvokeCommandWithArgs() do nothing if the method wasn't found.
    void InvokeCommand() { InvokeCommandWithArgs({}); }
    void InvokeCommandWithArgs(std::initializer_list<Value> args);
    void Bind() override { _command = FindCommand(Path); }
    void Unbind() override { _command = {}; }

private:
    Command _command;
};

VANTREL_ENUM(BindingDirection, int32_t, TwoWay = 0, ModelToViewOnly = 1, ViewToModelOnly = 2)
VANTREL_ENUM(BindingInitialValue, int32_t, TakeFromModel = 0, TakeFromView = 1)
constexpr bool NeedsViewTracking(BindingDirection direction) { return direction != BindingDirection::ModelToViewOnly; }
constexpr bool NeedsViewUpdate(BindingDirection direction) { return direction != BindingDirection::ViewToModelOnly; }

}
