#include "extras/binding/ListBindings.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {

VANTREL_TYPE(MultiContextListBinding, BaseBinding,
    FIELD(PathsList), FIELD(Template), FIELD(SetItemsNames), FIELD(SetOrderByNames))
VANTREL_TYPE(ContextListProviderBinding, Binding)
VANTREL_TYPE(LazyContextListBinding, Binding,
    FIELD(Direction), FIELD(Template), FIELD(ContainerTarget), FIELD(TargetCamera), FIELD(MinFramesDelta),
    FIELD(MinDistance), FIELD(PreDelayFrames))
VANTREL_TYPE(LazyLoader::LazyLoadItem, Object,
    FIELD(ObjectToLoad), FIELD(CheckByBinding), FIELD(Path), FIELD(CheckType), FIELD(Reference), FIELD(Invert))
VANTREL_TYPE(LazyLoader, BaseBinding,
    FIELD(ObjectsToLoad), FIELD(TargetCamera), FIELD(Container), FIELD(Direction), FIELD(PreDelayFrames),
    FIELD(MinFramesDelta), FIELD(MinDistance))

void MultiContextListBinding::RegisterPaths() {
    for (auto& path : PathsList) RegisterPath(path);
}

/// Shows the items of several lists in one container.
void MultiContextListBinding::Bind() {
    for (const auto& path : PathsList) {
        const auto views = New<ContextListBindingObject>();
        views->ItemPostInit().Subscribe([this](const Link<SceneNode>& node) { _itemPostInit.Raise(node); });
        views->SetContextList(ToContextList(FindCollection(path)),
                              {Node(), Template, SetItemsNames, SetOrderByNames, /*InvertOrderByNames=*/false});
        _lists.Add(views);
    }
}

void MultiContextListBinding::Unbind() {
    for (const auto& views : std::exchange(_lists, vantrel::List<Ref<ContextListBindingObject>>::New())) {
        views->SetContextList(nullptr, {});
        views->DestroySpare();
    }
}

Link<SceneNode> MultiContextListBinding::GetItemByIndex(int32_t index) const {
    const auto all = GetExistingObjects();
    return index >= 0 && index < all.Count() ? all[index] : nullptr;
}

vantrel::List<Link<SceneNode>> MultiContextListBinding::GetExistingObjects() const {
    return _lists.SelectMany([](const Ref<ContextListBindingObject>& views) { return views->GetExistingObjects(); });
}

void ContextListProviderBinding::Bind() { List = ToContextList(FindCollection(Path)); }

/// Returns true if the player has scrolled almost to the end of the last item, so that the next item is needed soon.
bool LazyLoadHelper::IsCloseToEdge(const ScrollView& view, const SceneNode& last, Direction direction,
                                   float minDistance) {
    const auto* rect = RectTransform::Of(&last);
    // If the item has no rectangle, its position is unknown. Return true, so that the next item is created.
    if (!rect) return true;
    // Each case computes the distance between the end of the item and the visible area. For example, a list from top to
    // bottom ends at the lower edge of its last item. The distance is negative if the player already sees the end. The
    // y axis points up.
    const auto visibleArea = view.SeenOf(*rect);
    const auto& itemRect = rect->Rect();
    switch (direction) {
    case Direction::FromTopToBottom: return minDistance >= visibleArea.Min().y - itemRect.Min().y;
    case Direction::FromBottomToTop: return minDistance >= itemRect.Max().y - visibleArea.Max().y;
    case Direction::FromLeftToRight: return minDistance >= itemRect.Max().x - visibleArea.Max().x;
    default: return minDistance >= visibleArea.Min().x - itemRect.Min().x;
    }
}

void LazyContextListBinding::WhenStarted() {
    if (!TargetCamera) TargetCamera = Node()->GetInParents<ScrollView>(/*alsoInactive=*/true);
    _framesToWait = PreDelayFrames;
    Binding::WhenStarted();
}
void LazyContextListBinding::Bind() { _list = FollowList(Path); }
void LazyContextListBinding::Unbind() { _list = nullptr; }

/// Shows the changed list in the existing views, and destroys views without an item. If views are missing, `EachFrame`
/// creates them when the player scrolls to them.
void LazyContextListBinding::OnChange() {
    const int32_t count = _list ? _list->Count() : 0;
    for (int32_t i = 0; i < static_cast<int32_t>(_views.size()); ++i) {
        const auto& view = _views[static_cast<size_t>(i)];
        if (i < count)
            view->SetContext(_list->Item(i));
        else
            view->Node()->Destroy();
    }
    _views.resize(std::min(_views.size(), static_cast<size_t>(count)));
    Binding::OnChange();
}

/// Creates the view of the next item when the player scrolls near the end of the last view. Then waits for
/// `MinFramesDelta` frames, because creating many views at once would make the game stutter.
void LazyContextListBinding::EachFrame() {
    const auto next = static_cast<int32_t>(_views.size());
    if (_framesToWait > 0 || !_list || next >= _list->Count() || !TargetCamera) {
        _framesToWait = std::max(_framesToWait - 1, 0);
        return;
    }
    // Create the first view immediately. Create the others when the end of the last view is near the visible area of
    // `TargetCamera`, which is a scroll view despite its name.
    if (!_views.empty()) {
        const auto last = _views.back()->Node();
        if (!LazyLoadHelper::IsCloseToEdge(*TargetCamera, *last, Direction, MinDistance)) return;
    }
    _framesToWait = MinFramesDelta;
    NodeInstantiateExtension::AddChildWithInit(Container(), *Template, [&](const Link<SceneNode>& node) {
        _views.push_back(node->GetOrAdd<ItemDataContext>());
        _views.back()->SetContext(_list->Item(next));
        // The first child of the container is at the top or on the left. If the list grows towards it, the new item
        // must become the first child.
        if (Direction == Direction::FromBottomToTop || Direction == Direction::FromRightToLeft) node->SetFirstSibling();
    });
}

void LazyLoader::RegisterPaths() {
    if (!ObjectsToLoad) return;
    for (const auto& item : ObjectsToLoad)
        if (item->CheckByBinding) RegisterPath(item->Path);
}
void LazyLoader::WhenStarted() {
    if (!TargetCamera) TargetCamera = Node()->GetInParents<ScrollView>(/*alsoInactive=*/true);
    _framesToWait = PreDelayFrames;
    BaseBinding::WhenStarted();
}
/// Returns true if the section has no condition or if its condition is true. For example, a section with a list is only
/// needed if the list has items.
bool LazyLoader::ShouldLoad(const LazyLoadItem& item) {
    if (!item.CheckByBinding) return true;
    // Here `EmptyList` means that the section is only created if the list has items. Careful: for other bindings, it
    // means that the list is empty.
    if (item.CheckType == BooleanQuestion::CheckTypes::EmptyList) {
        const auto list = FindCollection(item.Path);
        return (list && list->Count() > 0) != item.Invert;
    }
    return item.Evaluate(FindProperty(item.Path), nullptr) != item.Invert;
}
/// Creates the next section of the screen when the player scrolls near the end of the last one.
void LazyLoader::EachFrame() {
    if (_framesToWait > 0 || !TargetCamera || !ObjectsToLoad || _next >= ObjectsToLoad.Count()) {
        _framesToWait = std::max(_framesToWait - 1, 0);
        return;
    }
    const auto container = Container ? Container : Node();
    if (_last && !LazyLoadHelper::IsCloseToEdge(*TargetCamera, *_last, Direction, MinDistance)) return;
    while (_next < ObjectsToLoad.Count()) {
        const auto& item = *ObjectsToLoad[_next++];
        // Leave out sections whose condition is false.
        if (!item.ObjectToLoad || !ShouldLoad(item)) continue;
        _last = NodeInstantiateExtension::AddChildWithInit(container, *item.ObjectToLoad);
        _framesToWait = MinFramesDelta;
        return;
    }
}

}
