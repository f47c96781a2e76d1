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

/// A place in a scene: a name, a placement, components that do something, and child nodes. Held by `Link<SceneNode>`;
/// its parent or scene keeps it until it is destroyed. Main thread only.
///
/// A template is a node as well, outside of all scenes: its components can be asked, but no hook of theirs runs.
class SceneNode final : public Object {
    VANTREL_OBJECT(SceneNode)
public:
    /// At the top of the active scene, or last below `parent`.
    static Link<SceneNode> Create(const String& name, const Link<SceneNode>& parent = nullptr);
    /// An active one anywhere in the open scenes, by its name or the end of its path: "Header/Title".
    static Link<SceneNode> Find(std::string_view path);

    /// A copy of a node or template with all below it, last below `parent` or at the top of the active scene, in the
    /// same local placement. References inside it lead to the copy's own parts. The created hooks have run when it
    /// returns, whether it is active or not; if it is, the enabled ones too.
    Link<SceneNode> Clone(const Link<SceneNode>& parent = nullptr) const;
    /// The same, but what is active is also started at once. `prepare` runs before that, when the new node can already
    /// be measured.
    Link<SceneNode> CloneStarted(const Link<SceneNode>& parent, const Action<const Link<SceneNode>&>& prepare) const;

    ~SceneNode() override;

    const String& Name() const noexcept { return _name; }
    void SetName(const String& name) { _name = name; }
    const String& Tag() const noexcept { return _tag; }
    void SetTag(const String& tag) { _tag = tag; }
    /// The render layer's number, see `Layers`.
    int32_t Layer() const noexcept { return _layer; }
    void SetLayer(int32_t layer) noexcept { _layer = layer; }
    /// For this one and all below.
    void SetLayerOfAll(int32_t layer) noexcept;

    /// Its own switch.
    bool IsActiveSelf() const noexcept { return _isActiveSelf; }
    /// Switched on, with all above it, in an open scene.
    bool IsActive() const noexcept { return _isActive; }
    /// Runs the hooks that follow from it before it returns.
    void SetActive(bool active);

    const Link<SceneNode>& Parent() const noexcept { return _parent; }
    /// Puts it last below another node, or at the top of its scene, where it keeps its placement in the world or that
    /// in its parent.
    void SetParent(const Link<SceneNode>& parent, bool keepWorldPlacement = true);
    int32_t ChildCount() const noexcept { return static_cast<int32_t>(_children.size()); }
    Link<SceneNode> Child(int32_t index) const;
    /// A copy of the list, safe against whatever is done to the nodes meanwhile.
    List<Link<SceneNode>> Children() const;
    /// Below this one by names, inactive ones too: "Header/Title". Absent when there is none.
    Link<SceneNode> FindChild(std::string_view path) const;
    bool IsBelow(const Link<SceneNode>& other) const noexcept;  // or the same
    /// Its place among the children of its parent, or at the top of its scene.
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    void SetFirstSibling() { SetSiblingIndex(0); }
    void SetLastSibling() { SetSiblingIndex(INT32_MAX); }
    /// "Screen/Header/Title", for logs.
    String Path() const;

    /// Where the node is. It always has one, and it is one of its components.
    const Link<vantrel::Transform>& Transform() const noexcept { return _transform; }

    /// Its created hook has run when it returns. A placement takes over from the one before it.
    template <class T>
    Link<T> Add() {
        const auto component = New<T>();
        AddComponent(component);
        return component;
    }
    /// By a registered class; throws when it isn't a component or can't be made.
    Link<Component> Add(const TypeInfo& type);

    /// The first component of a class or interface: `node->Get<Button>()`. Absent when there is none.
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
    /// Calls `visit` with each active component of this node that is of a class or interface.
    template <class T, class Visit>
    void EachActive(const Visit& visit) const {
        for (size_t i = 0; i < _components.size(); ++i)
            if (auto* found = Cast<T>(_components[i].Get()); found && _components[i]->IsActive()) visit(*found);
    }
    /// Of this node or the nearest above that has one.
    template <class T>
    Link<T> GetInParents(bool alsoInactive = false) const {
        for (const auto* node = this; node; node = node->_parent.Get())
            if (alsoInactive || node->_isActive)
                if (auto found = node->Get<T>()) return found;
        return nullptr;
    }
    /// Of this node or those below, depth first.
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
    /// Into a list that the caller uses again.
    template <class T>
    void AddAllBelow(List<Link<T>>& to, bool alsoInactive = false) const {
        Walk(alsoInactive, [&](Component& component) {
            if (auto* found = Cast<T>(&component)) to.Add(found);
            return true;
        });
    }

    /// At the end of this frame; until then it stays as it is.
    void Destroy();
    void DestroyNow();
    /// Stays when another scene takes the place of this one. For nodes without a parent; others leave theirs.
    void KeepAcrossScenes();
    /// Absent for a template.
    Link<LoadedScene> Scene() const noexcept;
    bool IsTemplate() const noexcept { return _isTemplate; }

    /// Tells all components of this node. For the engine's parts.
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
    /// Until `visit` gives false.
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
    LoadedScene* _scene = nullptr;  // of a node without a parent
    int32_t _layer = 0;
    bool _isActiveSelf = true;
    bool _isActive = false;
    bool _isTemplate = false;
    bool _isLeaving = false;
};

}
