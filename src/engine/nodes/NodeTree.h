#pragma once

#include <vector>

#include "engine/nodes/SceneNode.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

/// Contains all open scenes and calls the hooks of their components. Only the engine uses this class. Use `SceneNode`,
/// `Component` and `Scenes` instead.
class NodeTree {
public:
    /// Removes the node from its old place and makes it the last child of `parent`. If `parent` is null, the node
    /// becomes the last root node of `scene`.
    static void MoveNode(const Ref<SceneNode>& node, SceneNode* parent, LoadedScene* scene);
    /// Adds new nodes to a parent or, if `parent` is null, to a scene. Then calls `WhenCreated` and `WhenEnabled` of
    /// their components. If the parent is a template, these functions aren't called.
    static void AddNodes(const std::vector<Ref<SceneNode>>& nodes, SceneNode* parent, LoadedScene* scene);
    /// Calls `WhenCreated` of new components, sorted by `HookOrder`. Then calls `WhenEnabled` of those that are active.
    static void Create(std::vector<Component*>& components);
    /// Calls `WhenStarted` of all new active components on the node and below. Use this if they must start at once.
    /// Otherwise `RunStarts` starts them before the next frame is drawn.
    static void Start(SceneNode& node);
    /// Call this after a change that can activate or deactivate the node, such as a new parent. Calls `WhenEnabled` or
    /// `WhenDisabled` of all affected components.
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
    /// Calls `WhenDisabled` and `WhenDestroyed` of a component and marks it as destroyed. Doesn't remove the component
    /// from its node. The caller must do this.
    static void EndComponent(const Ref<Component>& component);

    /// Returns the scene in which new nodes are created. Creates a scene if none is open.
    static LoadedScene& ActiveScene();
    /// Returns the scene for nodes that must survive when other scenes are closed, see `SceneNode::KeepAcrossScenes`.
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
