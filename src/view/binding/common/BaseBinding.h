#pragma once

#include "view/binding/common/DataContext.h"

namespace vantrel {

/// Shows something of a context on its node, or brings what happens to the node back to the context. Base of all
/// bindings: they tell their paths, take what they need in `Bind`, and apply it in `OnChange`:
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
/// It binds when its node is active, and anew whenever something on the way to its property is replaced. What fails in
/// it is logged and disturbs nobody else.
class BaseBinding : public Implements<Component, IBinding> {
    VANTREL_OBJECT(BaseBinding)
    /// After it has applied a value.
    Notice<> OnBindingValueProcessed;

    void ResetContext() override;
    void UpdateContext() override;
    /// Also forgets the data contexts above it: the node goes elsewhere.
    void ClearBinding();

protected:
    /// Calls `RegisterPath` for each of its paths. Once.
    virtual void RegisterPaths() = 0;
    virtual void Bind() {}
    virtual void Unbind() {}
    /// A followed property has another value, or all was found anew.
    virtual void OnChange() { OnBindingValueProcessed.Raise(); }
    /// Whether it applies the values it finds; false for those that react to changes only.
    virtual bool CallOnChangeOnUpdateContext() const { return true; }
    virtual bool CanUpdateContext() const { return IsStarted() && IsActive(); }

    void RegisterPath(BindingPath& path) { _paths.push_back(&path); }
    void RegisterNotEmptyPath(BindingPath& path) {
        if (!path.Empty()) RegisterPath(path);
    }

    // What a path leads to at present; absent when there is nothing. Never throws.
    FoundProperty FindProperty(const BindingPath& path);
    Command FindCommand(const BindingPath& path);
    Ref<IContextCollection> FindCollection(const BindingPath& path);
    Ref<Context> GetContext(const BindingPath& path);
    /// The property, of which changes are told by `OnChange` until the binding lets go.
    FoundProperty Follow(const BindingPath& path);
    void Subscribe(const FoundProperty& property);
    /// The same for a list.
    Ref<IContextCollection> FollowList(const BindingPath& path);

    /// True when it has to wait for its node; it then updates by itself.
    bool TryPostponeContextUpdate();
    bool IsStarted() const noexcept { return _isStarted; }
    bool ContextUpdating() const noexcept { return _contextUpdating; }

    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDestroyed() override;

private:
    void LetGo();
    void CollectDataContexts();
    Link<DataContext> GetDataContext(const BindingPath& path) const;
    void WhenChanged();

    std::vector<BindingPath*> _paths;
    List<Link<DataContext>> _dataContexts;  // the nearest first
    std::vector<FoundProperty> _followed;
    std::vector<Ref<IContextCollection>> _followedLists;
    bool _pathsRegistered = false;
    bool _isStarted = false;
    bool _contextDirty = false;
    bool _contextUpdating = false;
};

/// One with a single path.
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

/// Calls a method of the context.
class CommandBinding : public Binding {
    VANTREL_OBJECT(CommandBinding)
    bool Binded() const noexcept { return static_cast<bool>(_command); }

protected:
    // Nothing happens as long as it isn't found.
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
