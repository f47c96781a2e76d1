#include "view/binding/ContextListBinding.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/Guarded.h"
#include "engine/nodes/SceneNode.h"
#include "view/binding/ActivityBindings.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {

static constinit Logger Log("ContextListBinding");

VANTREL_TYPE(ItemDataContext, VariableDataContext, FIELD(ForceBindingsUpdate), FIELD(Index))
VANTREL_TYPE(ContextListBinding, Binding,
    FIELD(Template), FIELD(Container), FIELD(SetItemsNames), FIELD(SetOrderByNames), FIELD(InvertOrderByNames))

Ref<ContextListBase> ToContextList(const Ref<IContextCollection>& collection) {
    const auto list = collection.As<ContextListBase>();
    if (collection && !list)
        throw InvalidOperationException(Format("Wrong collection type = {0}, expected = {1}",
                                               ObjectOf(collection.Get()).GetType().Name(),
                                               ContextListBase::ThisType.Name()));
    return list;
}

void ItemDataContext::SetContext(const Ref<vantrel::Context>& context, bool force) {
    if (!force && context == Context()) return;
    StoreContext(context);
    UpdateContext();
}

void ItemDataContext::SetUsed(bool used) {
    if (!used) SetContext(nullptr);  // otherwise the old item could activate the node again
    Node()->SetActive(used);
    // The node can have an `ActivityBinding`, which hides it for some items. SetActive() has just shown the node
    // without checking this condition, so check it now for the new item.
    if (const auto activity = used ? Node()->Get<ActivityBinding>() : nullptr) activity->UpdateContext();
}

/// Hides the views of the old list, so that they can be used again.
void ContextListBindingObject::SetContextList(const Ref<ContextListBase>& list, const Settings& settings) {
    if (const auto old = std::exchange(_list, nullptr)) {
        old->Added.Unsubscribe({this, &ContextListBindingObject::WhenAdded});
        old->Updated.Unsubscribe({this, &ContextListBindingObject::WhenUpdated});
        old->Removed.Unsubscribe({this, &ContextListBindingObject::WhenRemoved});
        for (const auto& view : std::exchange(_views, vantrel::List<Link<ItemDataContext>>::New()))
            if (view) Hide(view);
    }
    if (!list) return;
    _list = list;
    _settings = settings;
    list->Added.Subscribe({this, &ContextListBindingObject::WhenAdded});
    list->Updated.Subscribe({this, &ContextListBindingObject::WhenUpdated});
    list->Removed.Subscribe({this, &ContextListBindingObject::WhenRemoved});
    WhenAdded(list->GetContexts().ToList());
}

void ContextListBindingObject::Hide(const Link<ItemDataContext>& view) {
    view->SetUsed(false);
    _unusedViews.Add(view);
}

void ContextListBindingObject::DestroySpare() {
    for (const auto& view : std::exchange(_unusedViews, vantrel::List<Link<ItemDataContext>>::New()))
        if (view) view->Node()->Destroy();
}

void ContextListBindingObject::WhenAdded(ContextListBase::Batch added) {
    for (const auto& item : added)
        Guarded(Log, "Failed to show a row", [&] { Show(item); });
    Updated.Raise();
}

void ContextListBindingObject::WhenUpdated(ContextListBase::Batch) {
    for (int32_t i = 0; i < std::min(_views.Count(), _list->Count()); ++i)
        if (const auto view = _views[i]; view && view->Context() != _list->Item(i)) view->SetContext(_list->Item(i));
    Updated.Raise();
}

/// Hides the views that are no longer needed. The others show the remaining items.
void ContextListBindingObject::WhenRemoved(ContextListBase::Batch) {
    while (_views.Count() > _list->Count()) {
        const auto view = _views.Last();
        _views.RemoveAt(_views.Count() - 1);
        if (view) Hide(view);
    }
    // If an item in the middle was removed, the items behind it have moved up. So give each remaining view its item.
    // WhenUpdated() doesn't use its argument.
    WhenUpdated(nullptr);
}

/// Shows an item. Uses a hidden view if there is one, because creating a view takes long.
void ContextListBindingObject::Show(const Ref<Context>& item) {
    while (_unusedViews.Count() > 0) {
        const auto view = _unusedViews.Last();
        _unusedViews.RemoveAt(_unusedViews.Count() - 1);
        if (!view) continue;
        Place(view, item);
        view->SetUsed(true);
        return;
    }
    if (!_settings.Template)
        throw InvalidOperationException("Cannot instantiate instance of template. Template is null");
    _settings.Template->CloneStarted(_settings.Container, [&](const Link<SceneNode>& node) {
        NodeInstantiateExtension::SetLayer(*node, _settings.Container->Layer());
        node->SetActive(true);
        Place(node->GetOrAdd<ItemDataContext>(), item);
        _itemPostInit.Raise(node);
    });
}

/// Connects a view with its item and sets its name and its position.
void ContextListBindingObject::Place(const Link<ItemDataContext>& view, const Ref<Context>& item) {
    view->SetContext(item);
    _views.Add(view);
    // `SetOrderByNames` and `InvertOrderByNames` work only together with `SetItemsNames`.
    if (!_settings.SetItemsNames) return;
    const auto node = view->Node();
    const int32_t index = _views.Count() - 1;
    node->SetName(vantrel::ToString(index));
    // With `SetOrderByNames`, the views are in the order of the items. With `InvertOrderByNames`, each new view comes
    // first, so the order is reversed. With neither, a view stays where it is.
    if (_settings.SetOrderByNames)
        node->SetSiblingIndex(index);
    else if (_settings.InvertOrderByNames)
        node->SetFirstSibling();
}

Link<SceneNode> ContextListBindingObject::GetItemByIndex(int32_t index) const {
    return index >= 0 && index < _views.Count() && _views[index] ? _views[index]->Node() : nullptr;
}

vantrel::List<Link<SceneNode>> ContextListBindingObject::GetExistingObjects() const {
    auto nodes = vantrel::List<Link<SceneNode>>::New();
    for (const auto& view : _views)
        if (view) nodes.Add(view->Node());
    return nodes;
}

void ContextListBinding::Bind() {
    const auto list = ToContextList(FindCollection(Path));
    _views->SetContextList(
        list, {Container ? Container : Node(), Template, SetItemsNames, SetOrderByNames, InvertOrderByNames});
}

void ContextListBinding::Unbind() { _views->SetContextList(nullptr, {}); }

}
