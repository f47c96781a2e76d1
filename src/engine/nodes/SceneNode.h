#pragma once

#include <vector>

#include "base/Action.h"
#include "base/List.h"
#include "base/String.h"
#include "engine/nodes/Component.h"
#include "engine/nodes/ComponentCast.h"
#include "engine/nodes/Link.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

class LoadedScene;

/// A node of a scene. It has a name, a position, components and child nodes. The components give it its behaviour.
/// Refer to nodes with `Link<SceneNode>`. A node exists until it is destroyed. Use this class only on the main thread.
///
/// A template is a node that doesn't belong to a scene. The game never shows it, but creates copies of it with `Clone`.
/// Functions such as `WhenCreated` and `EachFrame` aren't called for the components of a template.
class SceneNode final : public Object {
    VANTREL_OBJECT(SceneNode)
public:
    /// Creates a node as the last child of `parent`. Without a parent, it becomes a root node of the active scene.
    static Link<SceneNode> Create(const String& name, const Link<SceneNode>& parent = nullptr);
    /// Finds an active node in all open scenes. `path` is a name or the end of a path such as "Header/Title".
    static Link<SceneNode> Find(std::string_view path);

    /// Copies a node or a template with everything below it. The copy becomes the last child of `parent` or a root node
    /// of the active scene. It has the same local position as the original. If a field of the original refers to a node
    /// or component that is copied too, the field of the copy refers to that copy. Before this function returns, it
    /// calls `WhenCreated` of all new components and `WhenEnabled` of the active ones.
    Link<SceneNode> Clone(const Link<SceneNode>& parent = nullptr) const;
    /// Like `Clone`, but also calls `WhenStarted` of the active components before it returns. After `Clone`, the engine
    /// calls `WhenStarted` later, before the next frame is drawn. `prepare` gets the new node before `WhenStarted` is
    /// called. Use it to set values that `WhenStarted` needs, for example the item to show.
    Link<SceneNode> CloneStarted(const Link<SceneNode>& parent, const Action<const Link<SceneNode>&>& prepare) const;

    ~SceneNode() override;

    const String& Name() const noexcept { return _name; }
    void SetName(const String& name) { _name = name; }
    const String& Tag() const noexcept { return _tag; }
    void SetTag(const String& tag) { _tag = tag; }
    /// The number of the layer on which the node is drawn. Each camera draws only some of the layers, see `Layers`.
    int32_t Layer() const noexcept { return _layer; }
    void SetLayer(int32_t layer) noexcept { _layer = layer; }
    /// Sets the layer of this node and of all nodes below.
    void SetLayerOfAll(int32_t layer) noexcept;

    /// Returns what was set with `SetActive`. The node is still inactive if a node above it is inactive.
    bool IsActiveSelf() const noexcept { return _isActiveSelf; }
    /// Returns true if this node and all nodes above it are active and belong to an open scene.
    bool IsActive() const noexcept { return _isActive; }
    /// Activates or deactivates the node. Calls `WhenEnabled` or `WhenDisabled` of the affected components before it
    /// returns.
    void SetActive(bool active);

    const Link<SceneNode>& Parent() const noexcept { return _parent; }
    /// Makes the node the last child of another node. With null, it becomes a root node of its scene. If
    /// `keepWorldPlacement` is true, the node stays where it is in the world. Otherwise its local position doesn't
    /// change.
    void SetParent(const Link<SceneNode>& parent, bool keepWorldPlacement = true);
    int32_t ChildCount() const noexcept { return static_cast<int32_t>(_children.size()); }
    Link<SceneNode> Child(int32_t index) const;
    /// Returns a copy of the list of children, so you can add and remove children while you use it.
    List<Link<SceneNode>> Children() const;
    /// Finds a node below this one by a path such as "Header/Title". Also finds inactive nodes. Returns null if there
    /// is none.
    Link<SceneNode> FindChild(std::string_view path) const;
    bool IsBelow(const Link<SceneNode>& other) const noexcept;  // also true if both are the same node
    /// The index among the children of the parent or among the root nodes of the scene.
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    void SetFirstSibling() { SetSiblingIndex(0); }
    void SetLastSibling() { SetSiblingIndex(INT32_MAX); }
    /// Returns a path such as "Screen/Header/Title" for the log.
    String Path() const;

    /// The component with the position of the node. Every node has one.
    const Link<vantrel::Transform>& Transform() const noexcept { return _transform; }

    /// Adds a component and calls its `WhenCreated`. A new transform replaces the old one and takes over its position.
    template <class T>
    Link<T> Add() {
        const auto component = New<T>();
        AddComponent(component);
        return component;
    }
    /// Adds a component of this type. Throws if the type isn't a component or if it can't be created.
    Link<Component> Add(const TypeInfo& type);

    /// Returns the first component with this class or interface: `node->Get<Button>()`. Returns null if there is none.
    template <class T>
    Link<T> Get() const {
        for (const auto& component : _components)
            if (auto* found = Cast<T>(component.Get())) return found;
        return nullptr;
    }
    template <class T>
    Link<T> GetOrAdd() {
        const auto found = Get<T>();
        return found ? found : Add<T>();
    }
    /// Calls `visit` for each active component of this node with this class or interface.
    template <class T, class Visit>
    void EachActive(const Visit& visit) const {
        for (size_t i = 0; i < _components.size(); ++i)
            if (auto* found = Cast<T>(_components[i].Get()); found && _components[i]->IsActive()) visit(*found);
    }
    /// Returns the first component of type `T` on this node or on the nearest node above it that has one. Skips
    /// inactive nodes, unless `alsoInactive` is true.
    template <class T>
    Link<T> GetInParents(bool alsoInactive = false) const {
        for (const auto* node = this; node; node = node->_parent.Get())
            if (alsoInactive || node->_isActive)
                if (auto found = node->Get<T>()) return found;
        return nullptr;
    }
    /// Returns the first component of type `T` on this node or below it. Searches the children of a node before its
    /// siblings. Skips inactive nodes, unless `alsoInactive` is true.
    template <class T>
    Link<T> GetBelow(bool alsoInactive = false) const {
        Link<T> found;
        Walk(alsoInactive, [&](Component& component) {
            auto* match = Cast<T>(&component);
            if (match) found = match;
            return !match;
        });
        return found;
    }
    template <class T>
    List<Link<T>> GetAll() const {
        auto all = List<Link<T>>::New();
        for (const auto& component : _components)
            if (auto* found = Cast<T>(component.Get())) all.Add(found);
        return all;
    }
    template <class T>
    List<Link<T>> GetAllBelow(bool alsoInactive = false) const {
        auto all = List<Link<T>>::New();
        AddAllBelow(all, alsoInactive);
        return all;
    }
    /// Adds all components of type `T` on this node and below to the list `to`. Skips inactive nodes, unless
    /// `alsoInactive` is true.
    template <class T>
    void AddAllBelow(List<Link<T>>& to, bool alsoInactive = false) const {
        Walk(alsoInactive, [&](Component& component) {
            if (auto* found = Cast<T>(&component)) to.Add(found);
            return true;
        });
    }

    /// Destroys the node after the `EachFrameLate` functions of this frame. So it isn't drawn in this frame any more.
    void Destroy();
    /// Destroys the node before this function returns. Its memory is freed at the end of the frame.
    void DestroyNow();
    /// Keeps the node when another scene replaces the current one. If the node has a parent, it is removed from it.
    void KeepAcrossScenes();
    /// Returns the scene that contains the node, or null if the node is a template.
    Link<LoadedScene> Scene() const noexcept;
    bool IsTemplate() const noexcept { return _isTemplate; }

    /// Calls the function that handles the change, for example `WhenParentChanged`, for each component of this node.
    /// Only the engine calls this.
    void Notify(NodeNotice notice) const;

    String ToString() const override { return Path(); }

private:
    friend class NodeCopier;
    friend class NodeTree;
    friend class TemplateReader;
    friend class vantrel::Transform;

    explicit SceneNode(const String& name);
    template <class T, class... Args>
    friend class Maker;

    template <class T>
    static T* Cast(Component* component) noexcept {
        if (component->Counts().isGone) return nullptr;
        return CastComponent<T>(component);
    }
    /// Calls `visit` for each component on this node and below. If `visit` returns false, the search ends and this
    /// function returns false too.
    template <class Visit>
    bool Walk(bool alsoInactive, const Visit& visit) const {
        if (!alsoInactive && !_isActive) return true;
        for (size_t i = 0; i < _components.size(); ++i)
            if (!visit(*_components[i])) return false;
        for (size_t i = 0; i < _children.size(); ++i)
            if (!_children[i]->Walk(alsoInactive, visit)) return false;
        return true;
    }
    void AddComponent(const Ref<Component>& component);
    static Ref<SceneNode> MakeTemplate(const String& name);
    void AddTemplate(const Ref<SceneNode>& child);

    String _name;
    String _tag;
    Link<SceneNode> _parent;
    Link<vantrel::Transform> _transform;
    std::vector<Ref<SceneNode>> _children;
    std::vector<Ref<Component>> _components;
    LoadedScene* _scene = nullptr;  // only set for root nodes
    int32_t _layer = 0;
    bool _isActiveSelf = true;
    bool _isActive = false;
    bool _isTemplate = false;
    bool _isLeaving = false;
};

}
