#include "view/binding/BaseBinding.h"

#include "base/Register.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "viewmodel/containers/IContextCollection.h"

namespace vantrel {

static constinit Logger Log("BaseBinding");

VANTREL_TYPE(BaseBinding, Component)
VANTREL_TYPE(Binding, BaseBinding, FIELD(Path))
VANTREL_TYPE(MultiBinding, BaseBinding, FIELD(Paths))
VANTREL_TYPE(CommandBinding, Binding)

void BaseBinding::WhenStarted() {
    _isStarted = true;
    UpdateContext();
}

void BaseBinding::WhenEnabled() {
    // If the context has changed while the node was inactive, update the binding now.
    if (_contextDirty && CanUpdateContext()) UpdateContext();
}

void BaseBinding::WhenDestroyed() { ReleaseProperties(); }

void BaseBinding::ReleaseProperties() {
    for (const auto& property : std::exchange(_followed, {}))
        property->OnChange.Unsubscribe({this, &BaseBinding::WhenChanged});
    for (const auto& list : std::exchange(_followedLists, {}))
        list->OnItemsChanged().Unsubscribe({this, &BaseBinding::WhenChanged});
    Unbind();
}

void BaseBinding::ResetContext() { ReleaseProperties(); }

void BaseBinding::ClearBinding() {
    ReleaseProperties();
    _dataContexts = nullptr;
}

bool BaseBinding::TryPostponeContextUpdate() {
    if (CanUpdateContext()) return false;
    _contextDirty = true;
    return true;
}

/// Called when the node starts and each time its data context gets another view model (`Context`). Finds the properties
/// in this view model and shows their values.
void BaseBinding::UpdateContext() {
    _contextUpdating = true;
    if (!_pathsRegistered) {
        _pathsRegistered = true;
        RegisterPaths();
    }
    ReleaseProperties();
    // If the node is inactive, stop here. WhenEnabled() calls this function again when the node becomes active.
    // `_contextUpdating` stays true until the update is done, because OnChange() treats a new context differently from
    // a changed value. For example, it shows the values of a new context without an animation.
    if (TryPostponeContextUpdate()) return;
    _contextDirty = false;
    Guarded(Log, "Binding", [&] {
        if (!_dataContexts) CollectDataContexts();
        Bind();
        if (CallOnChangeOnUpdateContext()) OnChange();
    });
    _contextUpdating = false;
}

void BaseBinding::WhenChanged() {
    Guarded(Log, "OnChange", [&] { OnChange(); });
}

/// Collects the data contexts above this binding, up to the farthest one at which a path starts. Also adds the prefixes
/// to the paths. A prefix comes from a `BindingMasterPath` on this node or on a node above. For example, the prefix
/// "Job" changes the path "TimeLeft" to "Job.TimeLeft".
void BaseBinding::CollectDataContexts() {
    int32_t deepest = 0;
    for (auto* path : _paths) {
        deepest = std::max(deepest, path->Depth());
        path->ClearMasterPaths();
    }
    // An `IgnoreMasterPath` on the node turns off the nearest prefixes. `IgnoreCount` is their number.
    const auto ignorer = Node()->Get<IgnoreMasterPath>();
    int32_t prefixesToIgnore = ignorer ? ignorer->IgnoreCount : 0;
    _dataContexts = List<Link<DataContext>>::New();
    for (auto node = Node(); node && _dataContexts.Count() <= deepest; node = node->Parent()) {
        if (const auto context = node->Get<DataContext>()) _dataContexts.Add(context);
        const auto prefix = node->Get<BindingMasterPath>();
        if (!prefix) continue;
        if (prefixesToIgnore > 0) {
            --prefixesToIgnore;
            continue;
        }
        // The prefix belongs to the next data context above, so add it only to paths that start at this data context.
        // Its depth is the number of nearer data contexts, and `_dataContexts` contains exactly those.
        const int32_t nextDepth = _dataContexts.Count();
        for (auto* path : _paths)
            if (std::max(path->Depth(), 0) == nextDepth) path->AddMasterPath(prefix->MasterPath);
    }
}

/// Returns the data context at which a path starts. The depth of the path is the number of nearer data contexts to
/// skip. For example, "#1.Name" skips one.
Link<DataContext> BaseBinding::GetDataContext(const BindingPath& path) const {
    if (path.Empty()) {
        Log.ErrorFormat("BindingPath cannot be empty: {0}", *this);
        return nullptr;
    }
    if (std::find(_paths.begin(), _paths.end(), &path) == _paths.end())
        Log.ErrorFormat("BindingPath is not registered: {0}", path.ToString());
    if (!_dataContexts || _dataContexts.Count() == 0) return nullptr;
    if (path.Depth() == BindingPath::MaxDepth) return _dataContexts.Last();  // "##"
    // A path without a depth has -1. It starts at the nearest data context, like a path with 0.
    const int32_t depth = std::max(path.Depth(), 0);
    return depth < _dataContexts.Count() ? _dataContexts[depth] : nullptr;
}

Ref<Context> BaseBinding::GetContext(const BindingPath& path) {
    const auto data = GetDataContext(path);
    return data ? data->Context() : nullptr;
}

/// Calls `find`, which looks for the member at the end of a path. Returns an empty result if an object on the path is
/// null. This isn't an error: when the object is set later, the binding looks for the member again.
template <class Find>
static auto Try(const Ref<Context>& context, const Find& find) -> decltype(find(*context)) {
    if (!context) return {};
    try {
        return find(*context);
    } catch (const NotFoundException&) {
        return {};
    }
}

FoundProperty BaseBinding::FindProperty(const BindingPath& path) {
    return Try(GetContext(path), [&](Context& context) { return context.FindProperty(path.Steps(), this); });
}
Command BaseBinding::FindCommand(const BindingPath& path) {
    return Try(GetContext(path), [&](Context& context) { return context.FindCommand(path.Steps(), this); });
}
Ref<IContextCollection> BaseBinding::FindCollection(const BindingPath& path) {
    return Try(GetContext(path), [&](Context& context) { return context.FindCollection(path.Steps(), this); });
}

void BaseBinding::Subscribe(const FoundProperty& property) {
    if (!property) return;
    property->OnChange.Subscribe({this, &BaseBinding::WhenChanged});
    _followed.push_back(property);
}

FoundProperty BaseBinding::Follow(const BindingPath& path) {
    auto property = FindProperty(path);
    Subscribe(property);
    return property;
}

Ref<IContextCollection> BaseBinding::FollowList(const BindingPath& path) {
    auto list = FindCollection(path);
    if (list) {
        list->OnItemsChanged().Subscribe({this, &BaseBinding::WhenChanged});
        _followedLists.push_back(list);
    }
    return list;
}

void CommandBinding::InvokeCommandWithArgs(std::initializer_list<Value> args) {
    // Executing the command can release the binding, so keep a copy of the command.
    if (const auto command = _command) command.Execute(args);
}

}
