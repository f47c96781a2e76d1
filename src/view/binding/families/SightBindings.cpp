#include "view/binding/families/SightBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {

VANTREL_TYPE(UUICameraOnSightBinding, CommandBinding, "Assets.Mobile.Views.Base.Bindings.UUICameraOnSightBinding",
    FIELD(InViewTimeOut), FIELD(ResetSelfSeenTimeOut), FIELD(ResetPath))
VANTREL_TYPE(LazyContextListBinding, Binding, "Assets.Mobile.Views.Base.Bindings.LazyContextListBinding",
    FIELD(Direction), FIELD(Template), FIELD(ContainerTarget), FIELD(TargetCamera), FIELD(MinFramesDelta),
    FIELD(MinDistance), FIELD(PreDelayFrames))
VANTREL_TYPE(LazyLoader::LazyLoadItem, Object, "Assets.Core.Views.LazyLoader+LazyLoadItem",
    FIELD(ObjectToLoad), FIELD(CheckByBinding), FIELD(Path), FIELD(CheckType), FIELD(Reference), FIELD(Invert))
VANTREL_TYPE(LazyLoader, BaseBinding, "Assets.Core.Views.LazyLoader",
    FIELD(ObjectsToLoad), FIELD(TargetCamera), FIELD(Container), FIELD(Direction), FIELD(PreDelayFrames),
    FIELD(MinFramesDelta), FIELD(MinDistance))

void UUICameraOnSightBinding::RegisterPaths() {
    CommandBinding::RegisterPaths();
    RegisterNotEmptyPath(ResetPath);
}
void UUICameraOnSightBinding::Bind() {
    CommandBinding::Bind();
    if (!ResetPath.Empty()) Follow(ResetPath);
    Reset();  // a row may now show another item
}
void UUICameraOnSightBinding::Reset() {
    _wasMethodCalled = _isDisabled = false;
    _seenSince = -1;
    _ignoredUntil = 0;
}
void UUICameraOnSightBinding::WhenEnabled() {
    CommandBinding::WhenEnabled();
    // After the binding has called the method of the context, it does nothing until the node is activated again.
    _isDisabled = false;
    _seenSince = -1;
}

/// Returns true if all corners of the rectangle are on the screen.
bool UUICameraOnSightBinding::OnSight() const {
    const auto* rect = RectTransform::Of(Node().Get());
    const auto* canvas = Canvas::Of(Node().Get());
    if (!rect || !canvas) return false;
    const auto camera = canvas->WorldCamera();
    const Vector2 size{static_cast<float>(camera ? camera->PixelWidth() : Screen::Width()),
                       static_cast<float>(camera ? camera->PixelHeight() : Screen::Height())};
    return std::ranges::all_of(rect->WorldCorners(), [&](Vector3 corner) {
        const auto position = camera ? camera->WorldToScreen(corner) : corner;
        // The node can be as wide or as high as the screen. Then some corners are exactly on the right or the upper
        // edge, for example at x = 1920. They must count as visible, so the limit is one pixel larger than the screen.
        return position.x >= 0 && position.y >= 0 && position.x < size.x + 1 && position.y < size.y + 1;
    });
}

/// Calls a method of the context when the whole node was visible for `InViewTimeOut` seconds, for example to mark an
/// offer as read. Then does nothing until the node is activated again. If the node is still visible at that time, it
/// must first leave the screen before the method can be called again.
void UUICameraOnSightBinding::EachFrame() {
    if (_isDisabled) return;
    const float now = TimeCore::Time();
    if (!OnSight()) {
        _seenSince = -1;
        // The player has seen the node, and now it has left the screen. Ignore it for some time, so that quickly
        // scrolling away and back doesn't call the method again.
        if (_wasMethodCalled) _ignoredUntil = now + ResetSelfSeenTimeOut;
        _wasMethodCalled = false;
        return;
    }
    if (_wasMethodCalled || now < _ignoredUntil) return;
    if (_seenSince < 0) _seenSince = now;
    if (now - _seenSince <= InViewTimeOut) return;
    // `WhenEnabled` and `Reset` set `_isDisabled` to false again.
    _wasMethodCalled = _isDisabled = true;
    InvokeCommand();
}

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
    if (!TargetCamera) TargetCamera = Node()->GetInParents<ScrollView>(true);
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
    if (!TargetCamera) TargetCamera = Node()->GetInParents<ScrollView>(true);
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
