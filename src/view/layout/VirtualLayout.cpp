#include "view/layout/VirtualLayout.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/layout/Layout.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(VirtualLayout, LinearLayoutGroup, "Assets.Core.Views.EngineUI.VirtualLayout",
    FIELD(Template), FIELD(ExtraItems), METHOD(ResetLayout), METHOD(MovePrev), METHOD(MoveNext))
VANTREL_TYPE(UUIVirtualLayoutController, VirtualLayout, "Assets.Core.Views.EngineUI.UUIVirtualLayoutController",
    FIELD(Pivot))
VANTREL_TYPE(UUIChatVirtualLayoutController, UUIVirtualLayoutController,
    "Assets.Core.Views.EngineUI.UUIChatVirtualLayoutController")
VANTREL_TYPE(UUIGridVirtualLayout, VirtualLayout, "Assets.Core.Views.EngineUI.UUIGridVirtualLayout",
    FIELD(StartPoint), FIELD(LayoutType), FIELD(AlignmentType), FIELD(Gap), FIELD(ElementsInColumn), FIELD(ForceExpand),
    FIELD(ExtraItems, "ExtraRowsCount"))

static float On(int32_t axis, Vector2 size) { return axis == 0 ? size.x : size.y; }

bool UUIVirtualLayoutPoolManager::Show(const Ref<IContextCollection>& items, int32_t first, int32_t end,
                                       const Link<SceneNode>& parent, const Link<SceneNode>& itemTemplate) {
    bool changed = false;
    std::erase_if(_views, [&](const Link<ItemDataContext>& view) {
        if (view && view->Index >= first && view->Index < end) return false;
        changed = true;
        if (view) {
            view->SetUsed(false);
            _spare.push_back(view);
        }
        return true;
    });
    const auto bind = [&](const Link<ItemDataContext>& view, int32_t index) {
        view->Index = index;
        view->SetContext(items->Item(index));
    };
    for (int32_t index = first; index < end; ++index) {
        const auto shown = std::ranges::find(_views, index, [](const auto& view) { return view->Index; });
        if (shown != _views.end()) {
            bind(*shown, index);
            continue;
        }
        changed = true;
        Link<ItemDataContext> view;
        while (!view && !_spare.empty()) {
            view = _spare.back();
            _spare.pop_back();
        }
        if (view) {
            bind(view, index);
            view->SetUsed(true);
        } else {
            itemTemplate->CloneStarted(parent, [&](const Link<SceneNode>& node) {
                node->SetLayerOfAll(parent->Layer());
                view = node->GetOrAdd<ItemDataContext>();
                bind(view, index);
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

void VirtualLayout::SetCollectionContexts(const Ref<IContextCollection>& items) {
    _items = items;
    if (Count() == 0) {
        const auto wanted = _wanted;
        ResetLayout();
        _wanted = wanted;
    }
    _toldCount = 0;
    MarkForRebuild();
}

void VirtualLayout::WhenEnabled() {
    LinearLayoutGroup::WhenEnabled();
    if (!_scroll) _scroll = Node()->GetInParents<ScrollView>(true);
    if (!_scroll) throw NullReferenceException("VirtualLayoutOnCameraController. DragCamera is missing.");
}

VirtualLayout::Span VirtualLayout::Seen() const {
    const auto seen = _scroll->SeenOf(Rectangle());
    const auto& own = Rectangle().Rect();
    const float low = On(Axis(), seen.Min() - own.Min()), high = On(Axis(), seen.Max() - own.Min());
    const float size = On(Axis(), own.Size());
    return BeginsLow() ? Span{low, high} : Span{size - high, size - low};
}

Vector2 VirtualLayout::Move(float way) const {
    if (BeginsLow()) way = -way;
    return Axis() == 0 ? Vector2{way, 0} : Vector2{0, way};
}
void VirtualLayout::Scroll(float way) {
    if (_scroll) _scroll->MoveBy(Move(way));
}
void VirtualLayout::Shift(float way) { _scroll->Shift(Move(way)); }

void VirtualLayout::ResetLayout() {
    _wanted = {};
    if (!_scroll) return;
    _scroll->StopMoving();
    const float beginning = BeginsLow() ? 0 : 1;
    _scroll->SetNormalizedPosition({beginning, beginning});
}

float VirtualLayout::PaddingAtStart() const {
    const auto& padding = *Padding();
    if (Axis() == 0) return static_cast<float>(BeginsLow() ? padding.Left : padding.Right);
    return static_cast<float>(BeginsLow() ? padding.Bottom : padding.Top);
}
float VirtualLayout::Length() const {
    const auto padding = static_cast<float>(PaddingOn(Axis()));
    return Lines() == 0 ? padding : SpanOf(Lines() - 1).end + padding - PaddingAtStart();
}

Vector2 VirtualLayout::SizeOfTemplate() const {
    const auto* rect = RectTransform::Of(Template.Get());
    if (!rect) throw ArgumentException("The layout's template has no rectangle");
    const auto element = Template->Get<LayoutElement>();
    const auto on = [&](int32_t axis) {
        const float told = element ? std::max(element->MinSize(axis), element->PreferredSize(axis)) : 0;
        return told > 0 ? told : On(axis, rect->SizeDelta());
    };
    return {on(0), on(1)};
}

void VirtualLayout::PlaceOnLine(RectTransform& item, int32_t line) const {
    const auto span = SpanOf(line);
    const bool isFromEdge = BeginsLow() == (Axis() == 0);  // positions are counted from the left or from the top
    const float place = isFromEdge ? span.start : On(Axis(), Rectangle().Size()) - span.end;
    PlaceChild(item, Axis(), place, span.end - span.start);
}

int32_t VirtualLayout::LineAt(float place) const {
    int32_t first = 0;
    for (int32_t end = Lines(); first < end;) {
        const int32_t middle = (first + end) / 2;
        if (SpanOf(middle).end > place)
            end = middle;
        else
            first = middle + 1;
    }
    return first;
}

void VirtualLayout::EachFrameLate() {
    if (!_scroll || (!_items && Views().empty())) return;
    if (_scroll->IsDragging()) _wanted = {};
    const bool scrolls = _wanted && Count() > 0;
    if (scrolls) {
        Layout::Rebuild(_scroll->Content);
        _scroll->StopMoving();
        Scroll(SpanOf(LineOf(std::clamp(*_wanted, 0, Count() - 1))).start - PaddingAtStart() - Seen().start);
    }
    const auto seen = Seen();
    const int32_t first = std::max(LineAt(seen.start) - ExtraItems, 0);
    const int32_t end = std::min(LineAt(seen.end) + 1 + ExtraItems, Lines());
    const auto [firstItem, endItem] = ItemsOf(first, std::max(first, end));
    if (_pool.Show(_items, firstItem, std::min(endItem, Count()), Node(), Template))
        MarkForRebuild();
    else if (scrolls)
        _wanted = {};  // all items around the wanted one have been measured
    const bool isAtEnd = Count() > 0 && SpanOf(Lines() - 1).end <= seen.end + 1;
    const int32_t told = std::exchange(_toldCount, isAtEnd ? Count() : 0);
    if (isAtEnd && told != Count()) _onLastIndexReached.Raise(Count() - 1);
}

Link<ItemDataContext> UUIVirtualLayoutController::FirstSeen() const {
    if (Lines() == 0 || !IsActive()) return nullptr;
    const int32_t item = LineOf(std::min(LineAt(Seen().start), Lines() - 1));
    const auto view = std::ranges::find_if(Views(), [&](const auto& each) { return each && each->Index == item; });
    return view == Views().end() ? nullptr : *view;
}

static int32_t IndexOf(const Ref<IContextCollection>& items, const Ref<Context>& item) {
    int32_t index = items && item ? items->Count() - 1 : -1;
    while (index >= 0 && items->Item(index) != item) --index;
    return index;
}

void UUIVirtualLayoutController::SetCollectionContexts(const Ref<IContextCollection>& items) {
    const auto seen = FirstSeen();
    const float before = seen ? SpanOf(LineOf(seen->Index)).start : 0;
    VirtualLayout::SetCollectionContexts(items);
    if (_usualHeight <= 0 && Template) _usualHeight = SizeOfTemplate().y;
    // Items may have been added or removed before this one. Except in a chat, the player may also have sorted the list.
    int32_t place = seen ? IndexOf(items, seen->Context()) : -1;
    const auto cameAlong = [&, by = place - (seen ? seen->Index : 0)](const Link<ItemDataContext>& view) {
        return !view || items->Item(view->Index + by) == view->Context();
    };
    if (place >= 0 && !BeginsLow() && !std::ranges::all_of(Views(), cameAlong)) place = -1;
    const int32_t by = place < 0 ? 0 : place - seen->Index;
    const auto heights = std::exchange(_heights, std::vector(static_cast<size_t>(Count()), _usualHeight));
    for (int32_t i = std::max(by, 0); i < Count() && i - by < static_cast<int32_t>(heights.size()); ++i)
        _heights[static_cast<size_t>(i)] = heights[static_cast<size_t>(i - by)];
    if (by != 0) Renumber(by);
    Recount();
    // If the player has scrolled, new items must not move what the player is reading.
    if (place >= 0 && Seen().start > 0) Shift(SpanOf(LineOf(place)).start - before);
}

void UUIVirtualLayoutController::Recount() {
    _starts.assign(1, PaddingAtStart());
    for (int32_t line = 0; line < Lines(); ++line)
        _starts.push_back(_starts.back() + _heights[static_cast<size_t>(LineOf(line))] + Spacing());
}

VirtualLayout::Span UUIVirtualLayoutController::SpanOf(int32_t line) const {
    return {_starts[static_cast<size_t>(line)], _starts[static_cast<size_t>(line) + 1] - Spacing()};
}

std::pair<int32_t, int32_t> UUIVirtualLayoutController::ItemsOf(int32_t firstLine, int32_t endLine) const {
    if (!BeginsLow()) return {firstLine, endLine};
    return {Lines() - endLine, Lines() - firstLine};
}

void UUIVirtualLayoutController::Measure(int32_t axis) {
    if (axis == 0) {
        GatherChildren();
        return MeasureAlong(0, true);
    }
    // If items above the visible area change their heights, the visible items must not move.
    const int32_t firstSeen = Lines() > 0 ? std::min(LineAt(Seen().start), Lines() - 1) : 0;
    const float before = Lines() > 0 ? SpanOf(firstSeen).start : 0;
    bool changed = false;
    for (const auto& view : Views()) {
        if (!IsPlaced(view)) continue;
        const auto& rect = *RectTransform::Of(view->Node().Get());
        float height = Layout::PreferredSize(rect, 1);
        if (height <= 0) height = rect.Height();
        changed |= std::exchange(_heights[static_cast<size_t>(view->Index)], height) != height;
    }
    if (changed) {
        Recount();
        if (const float moved = SpanOf(firstSeen).start - before; moved != 0 && Seen().start > 0) Shift(moved);
    }
    SetTotals(1, {Length(), Length(), 0});
}

void UUIVirtualLayoutController::Place(int32_t axis) {
    if (axis == 0) return PlaceAlong(0, true);
    for (const auto& view : Views())
        if (IsPlaced(view)) PlaceOnLine(*RectTransform::Of(view->Node().Get()), LineOf(view->Index));
}

bool UUIGridVirtualLayout::BeginsLow() const {
    if (LayoutType == 0) return StartPoint == GridCorner::UpperLeft || StartPoint == GridCorner::LowerLeft;
    return StartPoint == GridCorner::LowerLeft || StartPoint == GridCorner::LowerRight;
}
float UUIGridVirtualLayout::Room() const {
    return On(Across(), Rectangle().Size()) - static_cast<float>(PaddingOn(Across()));
}
int32_t UUIGridVirtualLayout::InLine() const {
    if (ElementsInColumn > 0) return ElementsInColumn;
    const float gap = On(Across(), Gap), size = On(Across(), SizeOfTemplate()) + gap;
    return size > 0 ? std::max(static_cast<int32_t>((Room() + gap) / size), 1) : 1;
}
int32_t UUIGridVirtualLayout::Lines() const { return (Count() + InLine() - 1) / InLine(); }

VirtualLayout::Span UUIGridVirtualLayout::SpanOf(int32_t line) const {
    const float size = On(Axis(), SizeOfTemplate());
    const float start = PaddingAtStart() + static_cast<float>(line) * (size + On(Axis(), Gap));
    return {start, start + size};
}
std::pair<int32_t, int32_t> UUIGridVirtualLayout::ItemsOf(int32_t firstLine, int32_t endLine) const {
    return {firstLine * InLine(), endLine * InLine()};
}

void UUIGridVirtualLayout::Measure(int32_t axis) {
    SetTotals(axis, axis == Axis() ? LayoutSize{Length(), Length(), 0} : LayoutSize{0, 0, 1});
}

void UUIGridVirtualLayout::Place(int32_t axis) {
    const int32_t inLine = InLine();
    const int32_t counted = AlignmentType == GridAlignmentTypeId::GridContainer ? inLine : std::min(inLine, Count());
    const float gap = On(Across(), Gap);
    float size = On(Across(), SizeOfTemplate());
    if (ForceExpand && ElementsInColumn > 0) size = std::max((Room() + gap) / static_cast<float>(inLine) - gap, 0.0f);
    const float used = static_cast<float>(counted) * (size + gap) - gap;
    const float start = static_cast<float>(PaddingBefore(Across())) + (Room() - used) * AlignmentOn(Across());
    const bool isFromEnd = Across() == 0 ? StartPoint == GridCorner::UpperRight || StartPoint == GridCorner::LowerRight
                                         : StartPoint == GridCorner::LowerLeft || StartPoint == GridCorner::LowerRight;
    for (const auto& view : Views()) {
        if (!view || view->Index >= Count()) continue;
        auto& rect = *RectTransform::Of(view->Node().Get());
        if (axis == Axis()) {
            PlaceOnLine(rect, LineOf(view->Index));
            continue;
        }
        const int32_t column = isFromEnd ? counted - 1 - view->Index % inLine : view->Index % inLine;
        PlaceChild(rect, axis, start + static_cast<float>(column) * (size + gap), size);
    }
}

}
