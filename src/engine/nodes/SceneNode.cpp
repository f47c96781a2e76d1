#include "engine/nodes/SceneNode.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/Guarded.h"
#include "engine/EngineLog.h"
#include "engine/nodes/NodeCopier.h"
#include "engine/nodes/NodeTree.h"

namespace vantrel {

VANTREL_TYPE(SceneNode, Object)

namespace {

/// Returns true if the path of the node ends with `path`.
bool EndsWith(const SceneNode& node, std::string_view path) {
    for (const auto* current = &node; current; current = current->Parent().Get()) {
        // Compare the node with the last name of the path, then its parent with the name before it, and so on.
        const auto slash = path.rfind('/');
        if (current->Name() != path.substr(slash + 1)) return false;
        if (slash == std::string_view::npos) return true;
        path = path.substr(0, slash);
        // A path that begins with a slash starts at a root node.
        if (path.empty()) return !current->Parent();
    }
    return false;
}

/// Returns the first active node whose path ends with `path`. Searches the children of a node before its siblings.
SceneNode* FindActive(const std::vector<Ref<SceneNode>>& nodes, std::string_view path) {
    for (const auto& node : nodes) {
        if (!node->IsActive()) continue;
        if (EndsWith(*node, path)) return node.Get();
        if (auto* found = FindActive(NodeTree::ChildrenOf(*node), path)) return found;
    }
    return nullptr;
}

}

SceneNode::SceneNode(const String& name) : _name(name) { Counts().isOwned = true; }

SceneNode::~SceneNode() { Counts().isGone = true; }

/// Creates a template that has only a `Transform`.
Ref<SceneNode> SceneNode::MakeTemplate(const String& name) {
    const auto node = New<SceneNode>(name);
    node->_isTemplate = true;
    const auto placement = New<vantrel::Transform>();
    placement->_node = node;
    node->_transform = placement;
    node->_components.push_back(placement);
    return node;
}

void SceneNode::AddTemplate(const Ref<SceneNode>& child) {
    child->_parent = this;
    _children.push_back(child);
}

Link<SceneNode> SceneNode::Create(const String& name, const Link<SceneNode>& parent) {
    const auto node = MakeTemplate(name);
    NodeTree::AddNodes({node}, parent.Get(), parent ? nullptr : &NodeTree::ActiveScene());
    return node;
}

Link<SceneNode> SceneNode::Find(std::string_view path) {
    for (const auto& scene : NodeTree::OpenScenes())
        if (auto* found = FindActive(NodeTree::RootsOf(*scene), path)) return found;
    return FindActive(NodeTree::RootsOf(NodeTree::PersistentScene()), path);
}

Link<SceneNode> SceneNode::Clone(const Link<SceneNode>& parent) const {
    const auto copy = NodeCopier::Copy(*this);
    NodeTree::AddNodes({copy}, parent.Get(), parent ? nullptr : &NodeTree::ActiveScene());
    return copy;
}

Link<SceneNode> SceneNode::CloneStarted(const Link<SceneNode>& parent,
                                        const Action<const Link<SceneNode>&>& prepare) const {
    const auto copy = Clone(parent);
    if (prepare) prepare(copy);
    if (copy) NodeTree::Start(*copy);
    return copy;
}

void SceneNode::SetLayerOfAll(int32_t layer) noexcept {
    _layer = layer;
    for (const auto& child : _children) child->SetLayerOfAll(layer);
}

void SceneNode::SetActive(bool active) {
    if (_isActiveSelf == active) return;
    _isActiveSelf = active;
    if (!_isTemplate && !_isLeaving) NodeTree::UpdateActivity(*this);
}

void SceneNode::SetParent(const Link<SceneNode>& parent, bool keepWorldPlacement) {
    // Do nothing if the node already has this parent or already is a root node of a scene.
    if (parent == _parent && (parent || _scene)) return;
    if (parent && parent->IsBelow(this))
        throw InvalidOperationException(Format("{0} can't be put below itself", Path()));
    if (parent && parent->_isTemplate != _isTemplate)
        throw InvalidOperationException(Format("{0}: a template and a scene's node don't go together", Path()));
    // The local position is relative to the parent, so the move to another parent also changes the place in the world.
    // Remember this place before the move, because `keepWorldPlacement` needs it.
    const auto position = _transform->Position();
    const auto rotation = _transform->Rotation();
    const auto scale = _transform->Scale();
    const Ref held(this);
    NodeTree::MoveNode(held, parent.Get(), _isTemplate ? nullptr : &NodeTree::SceneOf(*this));
    if (keepWorldPlacement) {
        _transform->SetRotation(rotation);
        _transform->SetScale(scale);
        _transform->SetPosition(position);
    }
    if (_isTemplate) return;
    NodeTree::UpdateActivity(*this);
    NodeTree::NotifyParentChanged(*this);
}

Link<SceneNode> SceneNode::Child(int32_t index) const {
    if (index < 0 || index >= ChildCount()) ThrowIndexOutOfRange();
    return _children[static_cast<size_t>(index)];
}

List<Link<SceneNode>> SceneNode::Children() const {
    auto children = List<Link<SceneNode>>::New();
    for (const auto& child : _children) children.Add(child);
    return children;
}

Link<SceneNode> SceneNode::FindChild(std::string_view path) const {
    const auto slash = path.find('/');
    const auto name = path.substr(0, slash);
    for (const auto& child : _children) {
        if (child->_name != name) continue;
        if (slash == std::string_view::npos) return child;
        // If this child doesn't contain the rest of the path, another child with the same name may contain it.
        if (auto found = child->FindChild(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

bool SceneNode::IsBelow(const Link<SceneNode>& other) const noexcept {
    for (const auto* node = this; node; node = node->_parent.Get())
        if (other == node) return true;
    return false;
}

int32_t SceneNode::SiblingIndex() const {
    const auto& siblings = NodeTree::Siblings(*this);
    const auto at = std::ranges::find(siblings, this, &Ref<SceneNode>::Get);
    return static_cast<int32_t>(at - siblings.begin());
}

/// Moves the node to this index among its siblings.
void SceneNode::SetSiblingIndex(int32_t index) {
    auto& siblings = NodeTree::Siblings(*this);
    const auto oldPlace = siblings.begin() + SiblingIndex();
    const auto newPlace = siblings.begin() + std::clamp(index, 0, static_cast<int32_t>(siblings.size()) - 1);
    if (oldPlace == newPlace) return;
    // Move the node. The siblings between the old and the new position move by one.
    if (oldPlace < newPlace)
        std::rotate(oldPlace, oldPlace + 1, newPlace + 1);
    else
        std::rotate(newPlace, oldPlace, oldPlace + 1);
    NodeTree::IncreaseVersion();
    if (_parent) _parent->Notify(NodeNotice::ChildrenChanged);
}

String SceneNode::Path() const {
    const auto* parent = _parent.Get();
    return parent ? Format("{0}/{1}", parent->Path(), _name) : _name;
}

/// Adds a component. Every node has exactly one transform. So if the new component is a transform, for example a
/// `RectTransform`, it replaces the old one and takes over its position.
void SceneNode::AddComponent(const Ref<Component>& component) {
    component->_node = this;
    component->_order = component->HookOrder();
    if (const auto newTransform = component.As<vantrel::Transform>()) {
        // The transform is always the first component. The new transform hasn't computed its world position yet. Then
        // the positions of all nodes below must count as outdated too, so mark them before the exchange.
        _transform->MarkStale();
        const auto oldTransform = std::exchange(_components.front(), component);
        _transform = newTransform;
        newTransform->CopyPlacement(static_cast<vantrel::Transform&>(*oldTransform));
        NodeTree::EndComponent(oldTransform);
    } else {
        _components.push_back(component);
    }
    NodeTree::IncreaseVersion();
    // `WhenCreated` and `WhenEnabled` are never called for the components of a template.
    if (_isTemplate) return;
    std::vector<Component*> components{component.Get()};
    NodeTree::Create(components);
}

Link<Component> SceneNode::Add(const TypeInfo& type) {
    if (!type.Is(Component::ThisType) || !type.create)
        throw ArgumentException(Format("{0} is no component that can be made by name", type.Name()));
    const auto component = Ref<Object>::Adopt(type.create()).Cast<Component>();
    AddComponent(component);
    return component;
}

void SceneNode::Destroy() { NodeTree::DestroyLater(*this); }
void SceneNode::DestroyNow() { NodeTree::Destroy(*this); }

void SceneNode::KeepAcrossScenes() {
    SetParent(nullptr);
    NodeTree::MoveNode(this, nullptr, &NodeTree::PersistentScene());
}

Link<LoadedScene> SceneNode::Scene() const noexcept {
    const auto* root = this;
    while (const auto* parent = root->_parent.Get()) root = parent;
    return root->_scene;
}

void SceneNode::Notify(NodeNotice notice) const {
    for (size_t i = 0; i < _components.size(); ++i) {
        const auto component = _components[i];
        Guarded(EngineLog, "Notice", component.Get(), [&] { component->CallHook(notice); });
    }
}

}
