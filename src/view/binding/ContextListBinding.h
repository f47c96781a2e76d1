#pragma once

#include "view/binding/BaseBinding.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Holds the context of one item in a list.
class ItemDataContext : public VariableDataContext {
    VANTREL_OBJECT(ItemDataContext)
    /// If true, the bindings below this node update even if `SetContext` gets the same context again. Set this if
    /// bindings are added or removed below this node.
    bool ForceBindingsUpdate = false;
    /// The index of the item in a `VirtualLayout`. Lists without such a layout don't set it.
    int32_t Index = 0;

    void SetContext(const Ref<vantrel::Context>& context, bool force);
    using VariableDataContext::SetContext;
    /// With true, shows the view. With false, hides it until another item needs a view.
    void SetUsed(bool used);

protected:
    bool UpdateBindingsOnContextUpdate() const override { return ForceBindingsUpdate; }
};

/// Reports each view that a list creates. An `ItemPostInitHandler` uses this to prepare the views, for example to set
/// their size.
class IItemPostInitProvider : public Interface {
public:
    virtual List<Link<SceneNode>> GetExistingObjects() const = 0;
    virtual Notice<const Link<SceneNode>&>& ItemPostInit() = 0;
};

/// Creates a view for each item of a list as a child of a node. Reuses views that are no longer needed.
class ContextListBindingObject : public Implements<Object, IItemPostInitProvider> {
public:
    struct Settings {
        Link<SceneNode> Container;
        Link<SceneNode> Template;
        /// Name the node of each view after the index of its item, for example "0" for the first one.
        bool SetItemsNames = true;
        /// Sort the children by index. Works only with `SetItemsNames`.
        bool SetOrderByNames = true;
        /// Put each new view before the others, so that the last item comes first. Works only with `SetItemsNames` and
        /// without `SetOrderByNames`.
        bool InvertOrderByNames = false;
    };
    Notice<> Updated;

    /// Shows the items of this list. With null, shows nothing.
    void SetContextList(const Ref<ContextListBase>& list, const Settings& settings);
    /// Destroys the hidden views that were kept for further items.
    void DestroySpare();
    const Ref<ContextListBase>& List() const noexcept { return _list; }
    int32_t Count() const { return _views.Count(); }
    /// Returns the view of the item with this index. Returns null if there is none.
    Link<SceneNode> GetItemByIndex(int32_t index) const;
    vantrel::List<Link<SceneNode>> GetExistingObjects() const override;
    Notice<const Link<SceneNode>&>& ItemPostInit() override { return _itemPostInit; }

private:
    void WhenAdded(ContextListBase::Batch added);
    void WhenUpdated(ContextListBase::Batch updated);
    void WhenRemoved(ContextListBase::Batch removed);
    void Show(const Ref<Context>& item);
    void Place(const Link<ItemDataContext>& view, const Ref<Context>& item);
    void Hide(const Link<ItemDataContext>& view);

    Settings _settings;
    Ref<ContextListBase> _list;
    vantrel::List<Link<ItemDataContext>> _views = vantrel::List<Link<ItemDataContext>>::New();
    vantrel::List<Link<ItemDataContext>> _unusedViews = vantrel::List<Link<ItemDataContext>>::New();
    Notice<const Link<SceneNode>&> _itemPostInit;
};

/// Shows a list. Creates a copy of the template for each item. Inside the copy, paths start at the item.
///
///     ContextListBinding: {Path: Rows, Template: !template Hospital/Row}
class ContextListBinding : public Implements<Binding, IItemPostInitProvider> {
    VANTREL_OBJECT(ContextListBinding)
    Link<SceneNode> Template;
    /// The parent of the rows, which are copies of `Template`. If null, the binding's own node becomes the parent.
    Link<SceneNode> Container;
    bool SetItemsNames = true;
    bool SetOrderByNames = true;
    bool InvertOrderByNames = false;

    ContextListBindingObject& Views() const noexcept { return *_views; }
    vantrel::List<Link<SceneNode>> GetExistingObjects() const override { return _views->GetExistingObjects(); }
    Notice<const Link<SceneNode>&>& ItemPostInit() override { return _views->ItemPostInit(); }

protected:
    void Bind() override;
    void Unbind() override;

private:
    const Ref<ContextListBindingObject> _views = New<ContextListBindingObject>();
};

/// Converts a collection to a list. Returns null for null. Throws if the collection isn't a `ContextListBase`.
Ref<ContextListBase> ToContextList(const Ref<IContextCollection>& collection);

}
