#pragma once

#include <vector>

#include "engine/nodes/SceneNode.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

/// Contains all open scenes and calls the hooks of their components. Only the engine uses this class. Use `SceneNode`,
/// `Component` and `Scenes` instead.
class NodeTree {
public:
    /// Removes the node from its parent or scene. Makes it the last child of `parent` or the last root node of `scene`.
    static void MoveNode(const Ref<SceneNode>& node, SceneNode* parent, LoadedScene* scene);
    /// Adds copies of templates to a parent or a scene and calls their hooks.
    static void AddCopies(const std::vector<Ref<SceneNode>>& nodes, SceneNode* parent, LoadedScene* scene);
    /// Calls `WhenCreated` of these components in their order. Then enables the active ones.
    static void Create(std::vector<Component*>& components);
    /// Immediately calls `WhenStarted` of all active components on the node and below.
    static void Start(SceneNode& node);
    /// Computes again whether the node and everything below it are active.
    static void UpdateActivity(SceneNode& node);
    /// Calls `WhenEnabled` or `WhenDisabled` if the component has become active or inactive.
    static void UpdateActivity(Component& component);
    static void Destroy(SceneNode& node);
    static void Destroy(Component& component);
    static void DestroyLater(Object& target);
    static void CollectComponents(SceneNode& node, std::vector<Component*>& to);
    static std::vector<Ref<SceneNode>>& Siblings(const SceneNode& node);
    static const std::vector<Ref<SceneNode>>& RootsOf(const LoadedScene& scene) noexcept { return scene._roots; }
    static const std::vector<Ref<SceneNode>>& ChildrenOf(const SceneNode& node) noexcept { return node._children; }
    static LoadedScene& SceneOf(const SceneNode& node);
    /// A number that changes each time nodes or components are added, removed, moved, activated or deactivated. Use it
    /// to find out whether earlier search results are still valid.
    static uint32_t Version() noexcept { return _version; }
    static void IncreaseVersion() noexcept { ++_version; }
    static void NotifyParentChanged(const SceneNode& node);
    /// Calls the last hooks of a component and marks it as destroyed. The caller removes it from its node.
    static void EndComponent(const Ref<Component>& component);

    /// Returns the scene in which new nodes are created. Creates a scene if none is open.
    static LoadedScene& ActiveScene();
    /// The scene with the nodes that are kept when scenes change.
    static LoadedScene& PersistentScene();
    static const std::vector<Ref<LoadedScene>>& OpenScenes();
    static void SetActive(LoadedScene& scene);
    static void Open(const Ref<LoadedScene>& scene, bool makeActive);
    /// Closes the scene and destroys all its nodes.
    static void Close(LoadedScene& scene);

    // Called in each frame.
    static void PhysicsStep();
    static void RunStarts();
    static void Update();
    static void LateUpdate();
    static void FrameEnd();
    static void DestroyPending();
    static void Free();
    static void Clear();

private:
    static void SetActivity(SceneNode& node, bool active, std::vector<Component*>& changed);
    static void AddToHookLists(Component& component);
    static void RunHooks(Component::FrameHook hook, const char* name, void (Component::*call)());
    static void StartNow(Component& component);
    static void CallDestroyed(Component& component);
    static void MarkAsInScene(SceneNode& node) noexcept;
    static void MarkDestroyed(SceneNode& node) noexcept;

    static inline uint32_t _version = 1;
};

}
