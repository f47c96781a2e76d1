#include "view/layout/VirtualLayout.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/layout/Axis.h"
#include "engine/layout/Layout.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(VirtualLayout, LinearLayoutGroup,
    FIELD(Template), FIELD(ExtraItems), FIELD(StaysIfVisible), METHOD(ResetLayout), METHOD(MovePrev), METHOD(MoveNext))
VANTREL_TYPE(UUIVirtualLayoutController, VirtualLayout, FIELD(Pivot))
VANTREL_TYPE(UUIChatVirtualLayoutController, UUIVirtualLayoutController)
VANTREL_TYPE(UUIGridVirtualLayout, VirtualLayout,
    FIELD(StartPoint), FIELD(LayoutType), FIELD(AlignmentType), FIELD(Gap), FIELD(ElementsInColumn), FIELD(ForceExpand),
    FIELD(ExtraItems, "ExtraRowsCount"))

/// Shows the items from `first` to `end - 1`. Hides the views of all other items and uses them again for new items.
/// Returns true if views were added or removed.
bool UUIVirtualLayoutPoolManager::Show(const Ref<IContextCollection>& items, int32_t first, int32_t end,
                                       const Link<SceneNode>& parent, const Link<SceneNode>& itemTemplate) {
    bool changed = false;
    std::erase_if(_views, [&](const Link<ItemDataContext>& view) {
        if (view && view->Index >= first && view->Index < end) return false;
        changed = true;
        if (view) {
            view->SetUsed(false);
            _unusedViews.push_back(view);
        }
        return true;
    });
    const auto showItem = [&](const Link<ItemDataContext>& view, int32_t index) {
        view->Index = index;
        view->SetContext(items->Item(index));
    };
    for (int32_t index = first; index < end; ++index) {
        const auto existing = std::ranges::find(_views, index, [](const auto& view) { return view->Index; });
        if (existing != _views.end()) {
            showItem(*existing, index);
            continue;
        }
        changed = true;
        Link<ItemDataContext> view;
        while (!view && !_unusedViews.empty()) {
            view = _unusedViews.back();
            _unusedViews.pop_back();
        }
        if (view) {
            showItem(view, index);
            view->SetUsed(true);
        } else {
            itemTemplate->CloneStarted(parent, [&](const Link<SceneNode>& node) {
                node->SetLayerOfAll(parent->Layer());
                view = node->GetOrAdd<ItemDataContext>();
                showItem(view, index);
            });
        }
        view->Node()->SetName(ToString(index));
        _views.push_back(view);
    }
    return changed;
}

void UUIVirtualLayoutPoolManager::Renumber(int32_t by) {
    for (const auto& view : _views) {
        if (!view) continue;
        view->Index += by;
        view->Node()->SetName(ToString(view->Index));
    }
}

/// Shows another list. Only the visible items have views.
void VirtualLayout::SetCollectionContexts(const Ref<IContextCollection>& items) {
    _items = items;
    // An empty list returns to its beginning. But `ResetLayout` also cancels a request to scroll to an item. Keep this
    // request, because the item may be added later.
    if (Count() == 0) {
        const auto scrollTarget = _scrollTarget;
        ResetLayout();
        _scrollTarget = scrollTarget;
    }
    _reportedCount = 0;  // report the end of the new list too
    MarkForRebuild();
}

void VirtualLayout::WhenEnabled() {
    LinearLayoutGroup::WhenEnabled();
    if (!_scroll) _scroll = Node()->GetInParents<ScrollView>(/*alsoInactive=*/true);
    if (!_scroll) throw NullReferenceException("VirtualLayoutOnCameraController. DragCamera is missing.");
}

VirtualLayout::Span VirtualLayout::Seen() const {
    const auto seen = _scroll->SeenOf(Rectangle());
    const auto& own = Rectangle().Rect();
    const float low = AlongAxis(seen.Min() - own.Min(), Axis()), high = AlongAxis(seen.Max() - own.Min(), Axis());
    const float size = AlongAxis(own.Size(), Axis());
    // `low` and `high` are distances from the left or lower edge. Convert them to distances from the beginning.
    return BeginsLow() ? Span{low, high} : Span{size - high, size - low};
}

/// Returns how the content must move to scroll by `distance`. A positive distance scrolls towards the end of the list.
/// For example, if the list begins at the top, its content moves up.
Vector2 VirtualLayout::Move(float distance) const {
    if (BeginsLow()) distance = -distance;
    return Axis() == HorizontalAxis ? Vector2{distance, 0} : Vector2{0, distance};
}
void VirtualLayout::Scroll(float distance) {
    if (_scroll) _scroll->MoveBy(Move(distance));
}
void VirtualLayout::Shift(float distance) { _scroll->Shift(Move(distance)); }

void VirtualLayout::ResetLayout() {
    _scrollTarget = {};
    if (!_scroll) return;
    _scroll->StopMoving();
    const float beginning = BeginsLow() ? 0 : 1;
    _scroll->SetNormalizedPosition({beginning, beginning});
}

float VirtualLayout::PaddingAtStart() const {
    const auto& padding = *Padding();
    if (Axis() == HorizontalAxis) return static_cast<float>(BeginsLow() ? padding.Left : padding.Right);
    return static_cast<float>(BeginsLow() ? padding.Bottom : padding.Top);
}
float VirtualLayout::Length() const {
    const auto padding = static_cast<float>(PaddingOn(Axis()));
    return Lines() == 0 ? padding : SpanOf(Lines() - 1).end + padding - PaddingAtStart();
}

/// Returns the size that the `LayoutElement` of the template requests, or the size of its rectangle. The list uses this
/// size for items that it hasn't measured yet.
Vector2 VirtualLayout::SizeOfTemplate() const {
    const auto* rect = RectTransform::Of(Template.Get());
    if (!rect) throw ArgumentException("The layout's template has no rectangle");
    const auto element = Template->Get<LayoutElement>();
    const auto sizeOnAxis = [&](int32_t axis) {
        const float elementSize = element ? std::max(element->MinSize(axis), element->PreferredSize(axis)) : 0;
        return elementSize > 0 ? elementSize : AlongAxis(rect->SizeDelta(), axis);
    };
    return {sizeOnAxis(HorizontalAxis), sizeOnAxis(VerticalAxis)};
}

void VirtualLayout::PlaceOnLine(RectTransform& item, int32_t line) const {
    const auto span = SpanOf(line);
    // `span` is measured from the beginning of the list, but `PlaceChild` needs the distance from the left or upper
    // edge. If the list begins at the right or at the bottom, convert it.
    const bool beginsLeftOrTop = BeginsLow() == (Axis() == HorizontalAxis);
    const float position = beginsLeftOrTop ? span.start : AlongAxis(Rectangle().Size(), Axis()) - span.end;
    PlaceChild(item, Axis(), position, span.end - span.start);
}

/// Returns the line at a position of the content. Uses a binary search.
int32_t VirtualLayout::LineAt(float position) const {
    int32_t first = 0;
    for (int32_t end = Lines(); first < end;) {
        const int32_t middle = (first + end) / 2;
        if (SpanOf(middle).end > position)
            end = middle;
        else
            first = middle + 1;
    }
    return first;
}

/// Returns true if the player sees the whole line and the whole next line, if there is one.
bool VirtualLayout::IsVisibleWithNext(int32_t line) const {
    const auto visible = Seen();
    return SpanOf(line).start >= visible.start && SpanOf(std::min(line + 1, Lines() - 1)).end <= visible.end;
}

/// Scrolls to the item that was requested with `SetItemIndexSelected`.
void VirtualLayout::ScrollToTarget() {
    // The positions of the items must be up to date.
    Layout::Rebuild(_scroll->Content);
    const int32_t line = LineOf(std::clamp(*_scrollTarget, 0, Count() - 1));
    if (StaysIfVisible && IsVisibleWithNext(line)) return;
    _scroll->StopMoving();
    Scroll(SpanOf(line).start - PaddingAtStart() - Seen().start);
}

/// If the player sees the last item, raises an event, so that the context can load more items.
void VirtualLayout::ReportEnd(float visibleEnd) {
    const bool isAtEnd = Count() > 0 && SpanOf(Lines() - 1).end <= visibleEnd + 1;
    // Raise the event only once while the last item stays visible. Raise it again if the list has got more items.
    const int32_t reportedCount = std::exchange(_reportedCount, isAtEnd ? Count() : 0);
    if (isAtEnd && reportedCount != Count()) _onLastIndexReached.Raise(Count() - 1);
}

/// Creates the views of the visible items. Also scrolls to a requested item and reports when the end is visible.
void VirtualLayout::EachFrameLate() {
    if (!_scroll || (!_items && Views().empty())) return;
    // If the player drags the list, don't scroll to the requested item any more.
    if (_scroll->IsDragging()) _scrollTarget = {};
    const bool mustScroll = _scrollTarget && Count() > 0;
    if (mustScroll) ScrollToTarget();
    const auto visible = Seen();
    const int32_t firstLine = std::max(LineAt(visible.start) - ExtraItems, 0);
    const int32_t endLine = std::min(LineAt(visible.end) + 1 + ExtraItems, Lines());
    const auto [firstItem, endItem] = ItemsOf(firstLine, std::max(firstLine, endLine));
    // `Show` returns true if views were added or removed. The heights of new views aren't known before the next layout.
    // They can move the requested item, so keep `_scrollTarget` and scroll again in the next frame.
    if (_pool.Show(_items, firstItem, std::min(endItem, Count()), Node(), Template))
        MarkForRebuild();
    else if (mustScroll)
        _scrollTarget = {};  // all items around the wanted one have been measured
    ReportEnd(visible.end);
}

Link<ItemDataContext> UUIVirtualLayoutController::FirstSeen() const {
    if (Lines() == 0 || !IsActive()) return nullptr;
    const int32_t item = LineOf(std::min(LineAt(Seen().start), Lines() - 1));
    const auto view = std::ranges::find_if(Views(), [&](const auto& each) { return each && each->Index == item; });
    return view == Views().end() ? nullptr : *view;
}

/// Returns the index of the item, or -1 if the list doesn't contain it.
static int32_t IndexOf(const Ref<IContextCollection>& items, const Ref<Context>& item) {
    int32_t index = items && item ? items->Count() - 1 : -1;
    while (index >= 0 && items->Item(index) != item) --index;
    return index;
}

/// Shows another list, or the same list after a change. The first visible item stays at its place if it still exists.
void UUIVirtualLayoutController::SetCollectionContexts(const Ref<IContextCollection>& items) {
    const auto firstVisible = FirstSeen();
    const float oldStart = firstVisible ? SpanOf(LineOf(firstVisible->Index)).start : 0;
    VirtualLayout::SetCollectionContexts(items);
    if (_usualHeight <= 0 && Template) {
        // Some templates have no height, because their rows grow with their content. With a height of 0, the list would
        // create far too many views at first.
        constexpr float GuessedHeight = 150;
        const float height = SizeOfTemplate().y;
        _usualHeight = height > 0 ? height : GuessedHeight;
    }
    // Items may have been added or removed before the first visible one. Then it has another index now.
    int32_t newIndex = firstVisible ? IndexOf(items, firstVisible->Context()) : -1;
    int32_t indexShift = newIndex < 0 ? 0 : newIndex - firstVisible->Index;
    const auto hasMovedEqually = [&](const Link<ItemDataContext>& view) {
        return !view || items->Item(view->Index + indexShift) == view->Context();
    };
    // If the indices of all visible items have changed by the same number, items were added or removed before them.
    // Otherwise the list was sorted again, or one of the visible items was removed. Then keep the scroll position and
    // don't follow the first visible item to its new place. A chat is never sorted, so it always follows this item.
    const bool canBeSorted = !BeginsLow();
    if (newIndex >= 0 && canBeSorted && !std::ranges::all_of(Views(), hasMovedEqually)) {
        newIndex = -1;
        indexShift = 0;
    }
    KeepHeights(indexShift);
    if (indexShift != 0) Renumber(indexShift);
    UpdateStarts();
    // If the player has scrolled, new items must not move what the player is reading.
    if (newIndex >= 0 && Seen().start > 0) Shift(SpanOf(LineOf(newIndex)).start - oldStart);
}

/// Moves the measured heights by `indexShift`, because the items have moved by as many indices. If an item has moved
/// differently, it gets the height of another item. It is measured again when it becomes visible.
void UUIVirtualLayoutController::KeepHeights(int32_t indexShift) {
    const auto oldHeights = std::exchange(_heights, std::vector(static_cast<size_t>(Count()), _usualHeight));
    for (int32_t i = std::max(indexShift, 0); i < Count() && i - indexShift < static_cast<int32_t>(oldHeights.size());
         ++i)
        _heights[static_cast<size_t>(i)] = oldHeights[static_cast<size_t>(i - indexShift)];
}

/// Computes where each line begins.
void UUIVirtualLayoutController::UpdateStarts() {
    _starts.assign(1, PaddingAtStart());
    for (int32_t line = 0; line < Lines(); ++line)
        _starts.push_back(_starts.back() + _heights[static_cast<size_t>(LineOf(line))] + Spacing());
}

VirtualLayout::Span UUIVirtualLayoutController::SpanOf(int32_t line) const {
    return {_starts[static_cast<size_t>(line)], _starts[static_cast<size_t>(line) + 1] - Spacing()};
}

std::pair<int32_t, int32_t> UUIVirtualLayoutController::ItemsOf(int32_t firstLine, int32_t endLine) const {
    if (!BeginsLow()) return {firstLine, endLine};
    // In a chat, lines are counted from the bottom, so line 0 contains the last item.
    return {Lines() - endLine, Lines() - firstLine};
}

/// Measures the visible items. Other items keep the height that they had when they were visible.
void UUIVirtualLayoutController::Measure(int32_t axis) {
    if (axis == HorizontalAxis) {
        GatherChildren();
        return MeasureAlong(HorizontalAxis, /*isVertical=*/true);
    }
    // If items before the visible ones have other heights now, the list must scroll by the difference. Otherwise the
    // visible items would move. So remember where the first visible line begins.
    const int32_t firstSeen = Lines() > 0 ? std::min(LineAt(Seen().start), Lines() - 1) : 0;
    const float oldStart = Lines() > 0 ? SpanOf(firstSeen).start : 0;
    bool changed = false;
    for (const auto& view : Views()) {
        if (!IsPlaced(view)) continue;
        const auto& rect = *RectTransform::Of(view->Node().Get());
        float height = Layout::PreferredSize(rect, VerticalAxis);
        // Without a preferred height, use the current one.
        if (height <= 0) height = rect.Height();
        float& knownHeight = _heights[static_cast<size_t>(view->Index)];
        changed = changed || height != knownHeight;
        knownHeight = height;
    }
    if (changed) {
        UpdateStarts();
        if (const float moved = SpanOf(firstSeen).start - oldStart; moved != 0 && Seen().start > 0) Shift(moved);
    }
    SetTotals(VerticalAxis, {.min = Length(), .preferred = Length(), .flexible = 0});
}

void UUIVirtualLayoutController::Place(int32_t axis) {
    if (axis == HorizontalAxis) return PlaceAlong(HorizontalAxis, /*isVertical=*/true);
    for (const auto& view : Views())
        if (IsPlaced(view)) PlaceOnLine(*RectTransform::Of(view->Node().Get()), LineOf(view->Index));
}

bool UUIGridVirtualLayout::BeginsLow() const {
    if (LayoutType == HorizontalAxis) return StartPoint == GridCorner::UpperLeft || StartPoint == GridCorner::LowerLeft;
    return StartPoint == GridCorner::LowerLeft || StartPoint == GridCorner::LowerRight;
}
float UUIGridVirtualLayout::AvailableLength() const {
    return AlongAxis(Rectangle().Size(), OtherAxis()) - static_cast<float>(PaddingOn(OtherAxis()));
}
int32_t UUIGridVirtualLayout::ItemsPerLine() const {
    if (ElementsInColumn > 0) return ElementsInColumn;
    const float gap = AlongAxis(Gap, OtherAxis()), size = AlongAxis(SizeOfTemplate(), OtherAxis()) + gap;
    return size > 0 ? std::max(static_cast<int32_t>((AvailableLength() + gap) / size), 1) : 1;
}
int32_t UUIGridVirtualLayout::Lines() const { return (Count() + ItemsPerLine() - 1) / ItemsPerLine(); }

VirtualLayout::Span UUIGridVirtualLayout::SpanOf(int32_t line) const {
    const float size = AlongAxis(SizeOfTemplate(), Axis());
    const float start = PaddingAtStart() + static_cast<float>(line) * (size + AlongAxis(Gap, Axis()));
    return {start, start + size};
}
std::pair<int32_t, int32_t> UUIGridVirtualLayout::ItemsOf(int32_t firstLine, int32_t endLine) const {
    return {firstLine * ItemsPerLine(), endLine * ItemsPerLine()};
}

void UUIGridVirtualLayout::Measure(int32_t axis) {
    SetTotals(axis, axis == Axis() ? LayoutSize{.min = Length(), .preferred = Length(), .flexible = 0}
                                   : LayoutSize{.min = 0, .preferred = 0, .flexible = 1});
}

/// Places the visible items. If the player scrolls vertically, a line is a row of the grid. The call for the vertical
/// axis then sets the positions of the rows, and the call for the horizontal axis sets the positions within a row.
void UUIGridVirtualLayout::Place(int32_t axis) {
    // The list may have become shorter. Then some views still have the index of an item that no longer exists, so skip
    // them.
    const auto hasItem = [this](const Link<ItemDataContext>& view) { return view && view->Index < Count(); };
    if (axis == Axis()) {
        for (const auto& view : Views())
            if (hasItem(view)) PlaceOnLine(*RectTransform::Of(view->Node().Get()), LineOf(view->Index));
        return;
    }
    const int32_t itemsPerLine = ItemsPerLine();
    const int32_t columns =
        AlignmentType == GridAlignmentTypeId::GridContainer ? itemsPerLine : std::min(itemsPerLine, Count());
    const float gap = AlongAxis(Gap, OtherAxis());
    float itemSize = AlongAxis(SizeOfTemplate(), OtherAxis());
    // The items grow until they fill the line. But if `ElementsInColumn` is 0, the size of the items decides how many
    // of them are in a line. Then they keep their size.
    if (ForceExpand && ElementsInColumn > 0)
        itemSize = std::max((AvailableLength() + gap) / static_cast<float>(itemsPerLine) - gap, 0.0f);
    const float usedLength = static_cast<float>(columns) * (itemSize + gap) - gap;
    const float start =
        static_cast<float>(PaddingBefore(OtherAxis())) + (AvailableLength() - usedLength) * AlignmentOn(OtherAxis());
    // True if the first item of a line is on the right or at the bottom.
    const bool isFromEnd = OtherAxis() == HorizontalAxis
                               ? StartPoint == GridCorner::UpperRight || StartPoint == GridCorner::LowerRight
                               : StartPoint == GridCorner::LowerLeft || StartPoint == GridCorner::LowerRight;
    for (const auto& view : Views()) {
        if (!hasItem(view)) continue;
        const int32_t column = isFromEnd ? columns - 1 - view->Index % itemsPerLine : view->Index % itemsPerLine;
        PlaceChild(*RectTransform::Of(view->Node().Get()), axis, start + static_cast<float>(column) * (itemSize + gap),
                   itemSize);
    }
}

}
