#pragma once

#include "view/binding/common/BaseBinding.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The context of one item's view.
class ItemDataContext : public VariableDataContext {
    VANTREL_OBJECT(ItemDataContext)
    /// Its bindings come and go, or must look again even at the same context.
    bool ForceBindingsUpdate = false;
    /// A place for whoever arranges the views.
    int32_t Index = 0;

    void SetContext(const Ref<vantrel::Context>& context, bool force);
    using VariableDataContext::SetContext;
    /// Shows it with the context that it has by now, or keeps it for another one.
    void SetUsed(bool used);

protected:
    bool UpdateBindingsOnContextUpdate() const override { return ForceBindingsUpdate; }
};

/// Tells of the views that a list makes, for components that prepare each of them.
class IItemPostInitProvider : public Interface {
public:
    virtual List<Link<SceneNode>> GetExistingObjects() const = 0;
    virtual Notice<const Link<SceneNode>&>& ItemPostInit() = 0;
};

/// Keeps one view for each item of a list, below a node. Views that are no longer needed wait to be used again.
class ContextListBindingObject : public Implements<Object, IItemPostInitProvider> {
public:
    struct Settings {
        Link<SceneNode> Container;
        Link<SceneNode> Template;
        /// Each view is named after its place.
        bool SetItemsNames = true;
        /// And stands at that place below the container; only together with the names.
        bool SetOrderByNames = true;
        /// Or else new ones come first.
        bool InvertOrderByNames = false;
    };
    Notice<> Updated;

    /// Shows this list from now on; absent for none.
    void SetContextList(const Ref<ContextListBase>& list, const Settings& settings);
    /// Views that are kept for further items.
    void DestroySpare();
    const Ref<ContextListBase>& List() const noexcept { return _list; }
    int32_t Count() const { return _views.Count(); }
    /// Absent for a place without a view.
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
    vantrel::List<Link<ItemDataContext>> _spare = vantrel::List<Link<ItemDataContext>>::New();
    Notice<const Link<SceneNode>&> _itemPostInit;
};

/// Shows a list: a copy of the template for each item, whose bindings start at that item.
///
///     ContextListBinding: {Path: Rows, Template: !template Hospital/Row}
class ContextListBinding : public Implements<Binding, IItemPostInitProvider> {
    VANTREL_OBJECT(ContextListBinding)
    Link<SceneNode> Template;
    /// Its own node when absent.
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

/// Shows several lists one after the other below its node.
class MultiContextListBinding : public Implements<BaseBinding, IItemPostInitProvider> {
    VANTREL_OBJECT(MultiContextListBinding)
    vantrel::List<BindingPath> PathsList;
    Link<SceneNode> Template;
    bool SetItemsNames = true;
    bool SetOrderByNames = true;

    /// Counted through all lists.
    Link<SceneNode> GetItemByIndex(int32_t index) const;
    vantrel::List<Link<SceneNode>> GetExistingObjects() const override;
    Notice<const Link<SceneNode>&>& ItemPostInit() override { return _itemPostInit; }

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;

private:
    vantrel::List<Ref<ContextListBindingObject>> _lists = vantrel::List<Ref<ContextListBindingObject>>::New();
    Notice<const Link<SceneNode>&> _itemPostInit;
};

/// Gives a list to other components.
class ContextListProviderBinding : public Binding {
    VANTREL_OBJECT(ContextListProviderBinding)
    Ref<ContextListBase> List;

protected:
    void Bind() override;
};

/// The list at a path; absent when there is none. Throws when it is a collection of another kind.
Ref<ContextListBase> ToContextList(const Ref<IContextCollection>& collection);

}
