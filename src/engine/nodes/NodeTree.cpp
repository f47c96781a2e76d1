#include "engine/nodes/NodeTree.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Register.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/EngineLog.h"
#include "engine/FrameStep.h"
#include "engine/nodes/ComponentRoutines.h"

namespace vantrel {

VANTREL_TYPE(LoadedScene, Object)

namespace {

/// The components that override one frame hook, such as `EachFrame`. `RunHooks` sorts them by `HookOrder` before it
/// calls them.
struct HookList {
    std::vector<Ref<Component>> components;
    bool isSorted = true;
};

struct State {
    std::vector<Ref<LoadedScene>> scenes;
    Ref<LoadedScene> active;
    Ref<LoadedScene> persistent;
    HookList hooks[4];
    std::vector<Ref<Component>> toStart;
    std::vector<Link<Object>> toDestroy;
    // Keeps objects that were destroyed in this frame, because their code may still be running.
    std::vector<Ref<Object>> destroyed;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

template <class Pointer>
void SortByOrder(std::vector<Pointer>& components, int32_t Component::* order) {
    const auto before = [order](const Pointer& a, const Pointer& b) { return (*a).*order < (*b).*order; };
    if (!std::ranges::is_sorted(components, before)) std::ranges::stable_sort(components, before);
}

}

LoadedScene::~LoadedScene() = default;

List<Link<SceneNode>> LoadedScene::Roots() const {
    auto roots = List<Link<SceneNode>>::New();
    for (const auto& state : _roots) roots.Add(state);
    return roots;
}

std::vector<Ref<SceneNode>>& NodeTree::Siblings(const SceneNode& node) {
    if (auto* parent = node._parent.Get()) return parent->_children;
    if (!node._scene) throw InvalidOperationException("A template has no siblings: " + node.Name());
    return node._scene->_roots;
}

/// Moves the node to another parent or scene. If both are null, the node only leaves its old place.
void NodeTree::MoveNode(const Ref<SceneNode>& node, SceneNode* parent, LoadedScene* scene) {
    IncreaseVersion();
    auto* oldParent = node->_parent.Get();
    // Remove the node from its old place. A new node has neither a parent nor a scene yet.
    if (oldParent || node->_scene) std::erase(Siblings(*node), node);
    node->_parent = parent;
    node->_scene = parent ? nullptr : scene;
    // The position in the world depends on the parent, so it must be computed again.
    node->_transform->MarkStale();
    if (parent)
        parent->_children.push_back(node);
    else if (scene)
        scene->_roots.push_back(node);
    if (oldParent) oldParent->Notify(NodeNotice::ChildrenChanged);
    if (parent) parent->Notify(NodeNotice::ChildrenChanged);
}

LoadedScene& NodeTree::SceneOf(const SceneNode& node) {
    const auto scene = node.Scene();
    return scene ? *scene : ActiveScene();
}

void NodeTree::MarkAsInScene(SceneNode& node) noexcept {
    node._isTemplate = false;
    for (const auto& child : node._children) MarkAsInScene(*child);
}

void NodeTree::AddNodes(const std::vector<Ref<SceneNode>>& nodes, SceneNode* parent, LoadedScene* scene) {
    std::vector<Component*> components, changed;
    for (const auto& node : nodes) {
        // If the parent is a template, this node becomes a part of it. The hooks of templates are never called.
        if (parent && parent->_isTemplate) {
            LoadedScene* const noScene = nullptr;
            MoveNode(node, parent, noScene);
            continue;
        }
        CollectComponents(*node, components);
        MarkAsInScene(*node);
        MoveNode(node, parent, scene);
        // Mark all nodes as active before the first hook runs, so that hooks see the final state. `SetActivity` lists
        // the affected components in `changed`. Ignore this list, because `Create` calls the hooks of all new
        // components.
        if (node->_isActiveSelf && (!parent || parent->_isActive)) SetActivity(*node, true, changed);
    }
    Create(components);
}

void NodeTree::NotifyParentChanged(const SceneNode& node) {
    node.Notify(NodeNotice::ParentChanged);
    for (size_t i = 0; i < node._children.size(); ++i) NotifyParentChanged(*Ref(node._children[i]));
}

void NodeTree::CollectComponents(SceneNode& node, std::vector<Component*>& to) {
    for (const auto& component : node._components) to.push_back(component.Get());
    for (const auto& child : node._children) CollectComponents(*child, to);
}

void NodeTree::Create(std::vector<Component*>& components) {
    SortByOrder(components, &Component::_order);
    for (auto* component : components) {
        // Skip the component if the hook of another one has already created or destroyed it.
        if (component->_state & Component::IsCreated || component->IsGone()) continue;
        component->_state |= Component::IsCreated;
        Guarded(EngineLog, "WhenCreated", component, [&] { component->WhenCreated(); });
    }
    for (auto* component : components) UpdateActivity(*component);
}

void NodeTree::UpdateActivity(Component& component) {
    // The flag `IsOn` is set from the call of `WhenEnabled` until the call of `WhenDisabled`.
    const auto shouldBeOn = component.IsActive() && component._state & Component::IsCreated && !component.IsGone();
    if (shouldBeOn == static_cast<bool>(component._state & Component::IsOn)) return;
    component._state ^= Component::IsOn;
    IncreaseVersion();
    if (!shouldBeOn) return Guarded(EngineLog, "WhenDisabled", &component, [&] { component.WhenDisabled(); });
    // The engine calls frame hooks such as `EachFrame` only for components in the hook lists. `WhenStarted` must be
    // called before these hooks. So a new component first waits in `toStart`. `RunStarts` calls its `WhenStarted` and
    // adds it to the hook lists.
    if (component._state & Component::IsStarted)
        AddToHookLists(component);
    else
        GetState().toStart.emplace_back(&component);
    Guarded(EngineLog, "WhenEnabled", &component, [&] { component.WhenEnabled(); });
}

/// Lets the engine call `EachFrame` and the other frame hooks of the component. There is one list for each of these
/// hooks. The component is added to a list only if its class overrides the hook, which saves many empty calls.
void NodeTree::AddToHookLists(Component& component) {
    // Each bit stands for one `FrameHook`.
    const uint8_t missingHooks = component._frameHooks & ~component._listedHooks;
    if (!missingHooks) return;
    component._listedHooks |= missingHooks;
    for (size_t hook = 0; hook < std::size(GetState().hooks); ++hook) {
        if (!(missingHooks & 1 << hook)) continue;
        auto& list = GetState().hooks[hook];
        if (!list.components.empty() && list.components.back()->_order > component._order) list.isSorted = false;
        list.components.emplace_back(&component);
    }
}

/// Marks the node as active or inactive. The nodes below it change too. But a node stays inactive if `SetActive(false)`
/// was called for this node itself. Adds the components of all changed nodes to `changed`, but doesn't call their hooks
/// yet.
void NodeTree::SetActivity(SceneNode& node, bool active, std::vector<Component*>& changed) {
    node._isActive = active;
    IncreaseVersion();
    for (const auto& component : node._components) changed.push_back(component.Get());
    for (const auto& child : node._children)
        // Skip children that keep their state, because the nodes below them keep theirs too.
        if (child->_isActive != (active && child->_isActiveSelf)) SetActivity(*child, active, changed);
}

void NodeTree::UpdateActivity(SceneNode& node) {
    const auto* parent = node._parent.Get();
    const bool active = node._isActiveSelf && (parent ? parent->_isActive : node._scene != nullptr);
    if (node._isActive == active) return;
    std::vector<Component*> changed;
    SetActivity(node, active, changed);
    SortByOrder(changed, &Component::_order);
    for (auto* component : changed) {
        // Routines run only on active nodes. Don't rely on `active` here, because the hook of an earlier component may
        // have activated or deactivated the node again.
        if (!component->IsActiveNode()) ComponentRoutines::StopAll(*component);
        UpdateActivity(*component);
    }
}

void NodeTree::StartNow(Component& component) {
    if (component._state & Component::IsStarted || !(component._state & Component::IsOn)) return;
    component._state |= Component::IsStarted;
    AddToHookLists(component);
    Guarded(EngineLog, "WhenStarted", &component, [&] { component.WhenStarted(); });
}

void NodeTree::Start(SceneNode& node) {
    std::vector<Component*> components;
    CollectComponents(node, components);
    SortByOrder(components, &Component::_order);
    for (auto* component : components) StartNow(*component);
}

/// Destroys a node with everything below it. First calls `WhenDisabled` and `WhenDestroyed` of all components, and then
/// removes the node from its parent or scene. The memory is freed only at the end of the frame, because code of the
/// node may still be running.
void NodeTree::Destroy(SceneNode& node) {
    if (node._isLeaving) return;
    node._isLeaving = true;
    const Ref held(&node);
    std::vector<Component*> components;
    // `WhenDisabled` and `WhenDestroyed` can add new components to the node. They must be called for these too, so
    // repeat the loop until the number of components stays the same.
    for (size_t handledCount = SIZE_MAX; handledCount != components.size();) {
        handledCount = components.size();
        components.clear();
        CollectComponents(node, components);
        SortByOrder(components, &Component::_order);
        // Deactivate the node first, because `UpdateActivity` calls `WhenDisabled` only for components that aren't
        // active any more.
        if (node._isActive) {
            std::vector<Component*> changed;
            SetActivity(node, false, changed);
        }
        for (auto* component : components) {
            ComponentRoutines::StopAll(*component);
            UpdateActivity(*component);
        }
        for (auto* component : components) CallDestroyed(*component);
    }
    auto* parent = node._parent.Get();
    if (parent || node._scene) std::erase(Siblings(node), held);
    MarkDestroyed(node);
    IncreaseVersion();
    GetState().destroyed.emplace_back(held);
    if (parent && !parent->_isLeaving) parent->Notify(NodeNotice::ChildrenChanged);
}

void NodeTree::CallDestroyed(Component& component) {
    if (!(component._state & Component::IsCreated) || component._state & Component::IsLeaving) return;
    component._state |= Component::IsLeaving;
    Guarded(EngineLog, "WhenDestroyed", &component, [&] { component.WhenDestroyed(); });
}

void NodeTree::MarkDestroyed(SceneNode& node) noexcept {
    node._isLeaving = true;
    node.Counts().isGone = true;
    for (const auto& component : node._components) component->Counts().isGone = true;
    for (const auto& child : node._children) MarkDestroyed(*child);
}

/// Destroys a component and removes it from its node. Does nothing if the component is already being destroyed.
void NodeTree::Destroy(Component& component) {
    auto* node = component._node.Get();
    if (component.IsGone() || component._state & Component::IsLeaving || !node) return;
    // Each node needs its `Transform`, which contains its position.
    if (node->_transform.Get() == &component) throw InvalidOperationException("A node can't be without its placement");
    const Ref held(&component);
    EndComponent(held);
    // Remove the component only now. During its `WhenDisabled` and `WhenDestroyed`, other code may still search the
    // node for it.
    std::erase(node->_components, held);
}

void NodeTree::EndComponent(const Ref<Component>& component) {
    ComponentRoutines::StopAll(*component);
    // `UpdateActivity` calls `WhenDisabled` only for components that aren't active any more.
    component->_isEnabled = false;
    UpdateActivity(*component);
    CallDestroyed(*component);
    component->Counts().isGone = true;
    IncreaseVersion();
    GetState().destroyed.emplace_back(component);
}

void NodeTree::DestroyLater(Object& target) { GetState().toDestroy.emplace_back(&target); }

LoadedScene& NodeTree::ActiveScene() {
    auto& state = GetState();
    if (!state.active) Open(New<LoadedScene>("Untitled"), /*makeActive=*/true);
    return *state.active;
}

LoadedScene& NodeTree::PersistentScene() {
    auto& state = GetState();
    if (!state.persistent) state.persistent = New<LoadedScene>("Kept");
    return *state.persistent;
}

const std::vector<Ref<LoadedScene>>& NodeTree::OpenScenes() { return GetState().scenes; }

void NodeTree::SetActive(LoadedScene& scene) { GetState().active = &scene; }

/// Adds a scene to the open scenes. If `makeActive` is true, new nodes are created in this scene from now on.
void NodeTree::Open(const Ref<LoadedScene>& scene, bool makeActive) {
    auto& state = GetState();
    state.scenes.push_back(scene);
    // There must always be an active scene, so the first open scene becomes active in any case.
    if (makeActive || !state.active) state.active = scene;
}

/// New nodes are created in the active scene. So if the closed scene was active, the first remaining scene becomes
/// active.
void NodeTree::Close(LoadedScene& scene) {
    const Ref held(&scene);
    auto& state = GetState();
    // Destroying a node removes it from this list.
    while (!scene._roots.empty()) Destroy(*scene._roots.back());
    scene.Counts().isGone = true;
    std::erase(state.scenes, held);
    if (state.active == held) state.active = state.scenes.empty() ? nullptr : state.scenes.front();
    if (state.persistent == held) state.persistent = nullptr;
}

/// Calls one frame hook, such as `EachFrame`, of all active components that override it. `name` is its name for the
/// log.
void NodeTree::RunHooks(Component::FrameHook hook, const char* name, void (Component::*call)()) {
    auto& list = GetState().hooks[hook];
    if (!list.isSorted) {
        SortByOrder(list.components, &Component::_order);
        list.isSorted = true;
    }
    // Components that are added during this loop are called in the next frame.
    const size_t count = list.components.size();
    bool hasInactive = false;
    for (size_t i = 0; i < count; ++i) {
        auto& component = *list.components[i];
        if (component._state & Component::IsOn)
            Guarded(EngineLog, name, &component, [&] { (component.*call)(); });
        hasInactive |= !(component._state & Component::IsOn);
    }
    if (!hasInactive) return;
    // Remove inactive components from the list, so that later frames needn't check them. Also clear their bit for this
    // list in `_listedHooks`. Then `UpdateActivity` adds them again when they become active.
    std::erase_if(list.components, [hook](const Ref<Component>& component) {
        if (component->_state & Component::IsOn) return false;
        component->_listedHooks &= static_cast<uint8_t>(~(1 << hook));
        return true;
    });
}

/// Calls `WhenStarted` of new components. This can create further components, which are started too.
void NodeTree::RunStarts() {
    auto& toStart = GetState().toStart;
    std::vector<Ref<Component>> batch;
    while (!toStart.empty()) {
        batch.clear();
        batch.swap(toStart);
        SortByOrder(batch, &Component::_order);
        for (const auto& component : batch) StartNow(*component);
    }
}

/// Destroys everything for which `Destroy` was called in this frame.
void NodeTree::DestroyPending() {
    auto& toDestroy = GetState().toDestroy;
    std::vector<Link<Object>> batch;
    while (!toDestroy.empty()) {
        batch.clear();
        batch.swap(toDestroy);
        for (const auto& target : batch) {
            Guarded(EngineLog, "Destroy", target.Get(), [&] {
                if (const auto node = target.As<SceneNode>())
                    Destroy(*node);
                else if (const auto component = target.As<Component>())
                    Destroy(*component);
            });
        }
    }
}

/// Frees the memory of objects that were destroyed in this frame. First destroys the objects for which `Destroy` was
/// called late in the frame, for example in `EachFrameEnd`.
void NodeTree::Free() {
    DestroyPending();
    auto& state = GetState();
    if (state.destroyed.empty()) return;
    // Remove the destroyed components from these lists, which would otherwise keep them in memory.
    const auto isGone = [](const Ref<Component>& component) { return component->IsGone(); };
    for (auto& list : state.hooks) std::erase_if(list.components, isGone);
    std::erase_if(state.toStart, isGone);
    ComponentRoutines::Clean();
    // The objects are freed when this function ends and the local list `destroyed` is deleted. Their destructors can
    // destroy further objects. These are added to `state.destroyed` and freed in the next frame.
    auto destroyed = std::move(state.destroyed);
    state.destroyed.clear();
}

void NodeTree::Clear() {
    auto& state = GetState();
    while (!state.scenes.empty()) Close(*state.scenes.back());
    if (state.persistent) Close(*state.persistent);
    // Freeing objects can destroy further ones, so repeat this until all are gone.
    while (!state.destroyed.empty() || !state.toDestroy.empty()) Free();
    state = State();
}

void NodeTree::PhysicsStep() { RunHooks(Component::PhysicsStepHook, "EachPhysicsStep", &Component::EachPhysicsStep); }
void NodeTree::Update() { RunHooks(Component::EachFrameHook, "EachFrame", &Component::EachFrame); }
void NodeTree::LateUpdate() { RunHooks(Component::LateHook, "EachFrameLate", &Component::EachFrameLate); }
void NodeTree::FrameEnd() { RunHooks(Component::EndHook, "EachFrameEnd", &Component::EachFrameEnd); }

VANTREL_FRAME_STEP(Physics, &NodeTree::PhysicsStep)
VANTREL_FRAME_STEP(Starts, &NodeTree::RunStarts)
VANTREL_FRAME_STEP(Updates, &NodeTree::Update)
// Many nodes are created or activated during the updates. Start them now, so that the player never sees them without
// their data.
VANTREL_FRAME_STEP(LateUpdates, &NodeTree::RunStarts, INT32_MIN)
VANTREL_FRAME_STEP(LateUpdates, &NodeTree::LateUpdate)
// Run `DestroyPending` after all other code that can destroy nodes, so that destroyed nodes are neither laid out nor
// drawn.
VANTREL_FRAME_STEP(LateUpdates, &NodeTree::DestroyPending, INT32_MAX)
VANTREL_FRAME_STEP(FrameEnd, &NodeTree::FrameEnd)
VANTREL_FRAME_STEP(Freeing, &NodeTree::Free, INT32_MAX)
VANTREL_FRAME_STEP(Reset, &NodeTree::Clear, INT32_MIN)
}
