#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/ContextListBinding.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Shows the items of several lists. Creates a copy of the template for each item, as a child of the binding's node.
class MultiContextListBinding : public Implements<BaseBinding, IItemPostInitProvider> {
    VANTREL_OBJECT(MultiContextListBinding)
    vantrel::List<BindingPath> PathsList;
    Link<SceneNode> Template;
    bool SetItemsNames = true;
    bool SetOrderByNames = true;

    /// Returns the view of an item. The index counts the items of all lists together.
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

/// Finds the list at `Path` and makes it available to other components as `List`.
class ContextListProviderBinding : public Binding {
    VANTREL_OBJECT(ContextListProviderBinding)
    Ref<ContextListBase> List;

protected:
    void Bind() override;
};

/// The direction in which a list grows.
VANTREL_ENUM(Direction, int32_t, FromTopToBottom = 0, FromBottomToTop = 1, FromLeftToRight = 2, FromRightToLeft = 3)

class LazyLoadHelper {
public:
    /// Returns true if the end of `last` is at most `minDistance` away from the visible area.
    static bool IsCloseToEdge(const ScrollView& view, const SceneNode& last, Direction direction, float minDistance);
};

/// Shows a list. Creates the views one by one, shortly before the player can see them.
class LazyContextListBinding : public Binding {
    VANTREL_OBJECT(LazyContextListBinding)
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    Link<SceneNode> Template;
    /// The parent of the views. If null, the binding's own node becomes the parent.
    Link<SceneNode> ContainerTarget;
    /// The scroll view that contains the list. If null, the binding uses the scroll view of its own node or of the
    /// nearest parent that has one.
    Link<ScrollView> TargetCamera;
    /// The number of frames to wait after creating a view. Creating many views at once would make the game stutter.
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;
    int32_t PreDelayFrames = 0;

protected:
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    Link<SceneNode> Container() const { return ContainerTarget ? ContainerTarget : Node(); }

    Ref<IContextCollection> _list;
    std::vector<Link<ItemDataContext>> _views;
    int32_t _framesToWait = 0;
};

/// Creates the sections of a long screen one by one, shortly before the player can see them.
class LazyLoader : public BaseBinding {
    VANTREL_OBJECT(LazyLoader)
    /// A section of the screen. Its condition is checked just before the section is created. If the condition is false,
    /// the section is left out.
    class LazyLoadItem : public Object, public BooleanQuestion {
        VANTREL_OBJECT(LazyLoadItem)
        Link<SceneNode> ObjectToLoad;
        bool CheckByBinding = false;
        BindingPath Path;
        bool Invert = false;
    };
    List<Ref<LazyLoadItem>> ObjectsToLoad;
    Link<ScrollView> TargetCamera;
    Link<SceneNode> Container;
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    int32_t PreDelayFrames = 0;
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;

protected:
    void RegisterPaths() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    bool ShouldLoad(const LazyLoadItem& item);

    int32_t _next = 0;
    int32_t _framesToWait = 0;
    Link<SceneNode> _last;
};

}
