#pragma once

#include <vector>

#include "engine/nodes/SceneNode.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

/// All open scenes, and the hooks that follow from what happens to their nodes. The engine's own: everybody else calls
/// `SceneNode`, `Component` and `Scenes`.
class NodeTree {
public:
    /// Takes a node out of its parent or scene and puts it last below another, or at the top of a scene.
    static void Place(const Ref<SceneNode>& node, SceneNode* parent, LoadedScene* scene);
    /// Brings what was copied from a template to life, last below `parent` or at the top of a scene.
    static void Adopt(const std::vector<Ref<SceneNode>>& nodes, SceneNode* parent, LoadedScene* scene);
    /// Runs the created hooks of these, in their order, and enables those that are active.
    static void Create(std::vector<Component*>& components);
    /// Runs the started hook at once of all below that are active.
    static void Start(SceneNode& node);
    /// Makes its activity what follows from its own switch and those above, with all below.
    static void Refresh(SceneNode& node);
    /// The same for one component.
    static void Refresh(Component& component);
    static void Destroy(SceneNode& node);
    static void Destroy(Component& component);
    static void DestroyLater(Object& target);
    static void Gather(SceneNode& node, std::vector<Component*>& to);
    static std::vector<Ref<SceneNode>>& Siblings(const SceneNode& node);
    static const std::vector<Ref<SceneNode>>& RootsOf(const LoadedScene& scene) noexcept { return scene._roots; }
    static const std::vector<Ref<SceneNode>>& ChildrenOf(const SceneNode& node) noexcept { return node._children; }
    static LoadedScene& SceneOf(const SceneNode& node);
    /// Another one after each change of who is where in it, and active. So what was found in it can be kept.
    static uint32_t Version() noexcept { return _version; }
    static void NoteChange() noexcept { ++_version; }
    static void TellParentChanged(const SceneNode& node);
    /// Ends a component that is no longer in its node's list.
    static void Drop(const Ref<Component>& component);

    /// Where new nodes go. There always is one.
    static LoadedScene& ActiveScene();
    /// The scene of what is kept while scenes come and go.
    static LoadedScene& KeptScene();
    static const std::vector<Ref<LoadedScene>>& OpenScenes();
    static void SetActive(LoadedScene& scene);
    static void Open(const Ref<LoadedScene>& scene, bool makeActive);
    /// Destroys all its nodes.
    static void Close(LoadedScene& scene);

    // The steps of a frame.
    static void PhysicsStep();
    static void RunStarts();
    static void Update();
    static void LateUpdate();
    static void FrameEnd();
    static void DestroyWaiting();
    static void Free();
    static void Clear();

private:
    static void SetActivity(SceneNode& node, bool active, std::vector<Component*>& changed);
    static void ListHooks(Component& component);
    static void RunHooks(Component::FrameHook hook, const char* name, void (Component::*call)());
    static void StartNow(Component& component);
    static void CallDestroyed(Component& component);
    static void LeaveTemplate(SceneNode& node) noexcept;
    static void MarkGone(SceneNode& node) noexcept;

    static inline uint32_t _version = 1;
};

}
