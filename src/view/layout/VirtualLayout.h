#pragma once

#include "engine/layout/LayoutGroup.h"
#include "engine/widgets/ScrollView.h"
#include "view/binding/ContextListBinding.h"

namespace vantrel {

/// A list that creates views only for visible items. `VirtualLayoutOnCameraBinding` sets the items.
class IVirtualLayoutOnCameraController : public Interface {
public:
    /// Raised when the last item is completely visible. The context can then load more items.
    virtual Notice<int32_t>& OnLastIndexReached() = 0;
    /// Scrolls to the item with this index in the next frame. If the list is still empty, scrolls as soon as it has
    /// items.
    virtual void SetItemIndexSelected(int32_t index) = 0;
    virtual void SetCollectionContexts(const Ref<IContextCollection>& items) = 0;
    /// Scrolls to the beginning.
    virtual void ResetLayout() = 0;
    virtual void MovePrev() = 0;
    virtual void MoveNext() = 0;
};

/// The views of the visible items. Reuses views that are no longer needed.
class UUIVirtualLayoutPoolManager {
public:
    /// Shows exactly the items from `first` to `end - 1`. Returns true if views were added or removed.
    bool Show(const Ref<IContextCollection>& items, int32_t first, int32_t end, const Link<SceneNode>& parent,
              const Link<SceneNode>& itemTemplate);
    const std::vector<Link<ItemDataContext>>& Views() const noexcept { return _views; }
    /// Call this if items were added or removed before the visible ones. Changes the indices of all views by `by`.
    void Renumber(int32_t by);

private:
    std::vector<Link<ItemDataContext>> _views, _unusedViews;
};

/// The base class of long lists and grids. It creates views only for the items that are visible in the nearest scroll
/// view above it. Its size is that of all items together, so that the player can scroll through the whole list. The
/// items are arranged in lines. All positions are measured from the beginning of the list.
class VirtualLayout : public Implements<LinearLayoutGroup, IVirtualLayoutOnCameraController> {
    VANTREL_OBJECT(VirtualLayout)
public:
    Link<SceneNode> Template;
    /// The list also creates views for this many lines before and after the visible ones. So these lines are ready when
    /// the player scrolls to them.
    int32_t ExtraItems = 2;
    /// If true, a request to scroll to an item does nothing while this item and the next one are visible. So what is
    /// above the list stays visible too.
    bool StaysIfVisible = false;

    Notice<int32_t>& OnLastIndexReached() override { return _onLastIndexReached; }
    void SetItemIndexSelected(int32_t index) override {
        _scrollTarget = index < 0 ? std::nullopt : std::optional(index);
    }
    void SetCollectionContexts(const Ref<IContextCollection>& items) override;
    void ResetLayout() override;
    void MovePrev() override { Scroll(-StepLength); }
    void MoveNext() override { Scroll(StepLength); }

protected:
    static constexpr float StepLength = 50;
    struct Span {
        float start, end;
    };

    virtual int32_t Axis() const { return 1; }
    /// Returns true if the list begins at the left or at the bottom, where the coordinates are lowest.
    virtual bool BeginsLow() const { return false; }
    virtual int32_t Lines() const = 0;
    virtual Span SpanOf(int32_t line) const = 0;
    virtual int32_t LineOf(int32_t item) const = 0;
    /// Returns the indices of the items in these lines: the first item and the item after the last one.
    virtual std::pair<int32_t, int32_t> ItemsOf(int32_t firstLine, int32_t endLine) const = 0;

    int32_t Count() const { return _items ? _items->Count() : 0; }
    /// The length of the whole list, including the padding at both ends.
    float Length() const;
    float PaddingAtStart() const;
    Vector2 SizeOfTemplate() const;
    const std::vector<Link<ItemDataContext>>& Views() const noexcept { return _pool.Views(); }
    void Renumber(int32_t by) { _pool.Renumber(by); }
    void PlaceOnLine(RectTransform& item, int32_t line) const;
    /// Returns the visible part of the list. If the list is shorter than the scroll view, this part ends after the last
    /// item. If the player drags the list beyond its beginning, this part begins before 0.
    Span Seen() const;
    int32_t LineAt(float position) const;
    /// Call this if items have moved by `distance` relative to the beginning. Scrolls by the same distance, so that the
    /// player sees no change.
    void Shift(float distance);

    /// Makes `EachFrameLate` run after that of the scroll view, which moves the content. The list can then create the
    /// views for the new visible area in the same frame.
    int32_t HookOrder() const noexcept override { return 1; }
    void WhenEnabled() override;
    void EachFrameLate() override;

private:
    void ScrollToTarget();
    bool IsVisibleWithNext(int32_t line) const;
    void ReportEnd(float visibleEnd);
    Vector2 Move(float distance) const;
    void Scroll(float distance);

    Ref<IContextCollection> _items;
    UUIVirtualLayoutPoolManager _pool;
    Notice<int32_t> _onLastIndexReached;
    Link<ScrollView> _scroll;
    std::optional<int32_t> _scrollTarget;
    int32_t _reportedCount = 0;
};

/// The end of the view at which the list begins.
VANTREL_ENUM(PivotType, int32_t, Top = 0, Bottom = 1)

/// A list with one item per line. Each item has its own height.
class UUIVirtualLayoutController : public VirtualLayout {
    VANTREL_OBJECT(UUIVirtualLayoutController)
public:
    /// With `Bottom`, the player sees the last items first, as in a chat.
    PivotType Pivot = PivotType::Top;

    void SetCollectionContexts(const Ref<IContextCollection>& items) override;
    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

protected:
    bool BeginsLow() const override { return Pivot == PivotType::Bottom; }
    int32_t Lines() const override { return static_cast<int32_t>(_heights.size()); }
    Span SpanOf(int32_t line) const override;
    int32_t LineOf(int32_t item) const override { return BeginsLow() ? Lines() - 1 - item : item; }
    std::pair<int32_t, int32_t> ItemsOf(int32_t firstLine, int32_t endLine) const override;

private:
    void KeepHeights(int32_t indexShift);
    void UpdateStarts();
    /// Returns the view of the first visible item. Returns null if there is none.
    Link<ItemDataContext> FirstSeen() const;
    bool IsPlaced(const Link<ItemDataContext>& view) const {
        return view && view->Index >= 0 && view->Index < Lines();
    }

    std::vector<float> _heights;  // by item; items that were never visible have the usual height
    std::vector<float> _starts;   // by line
    float _usualHeight = 0;
};

class UUIChatVirtualLayoutController : public UUIVirtualLayoutController {
    VANTREL_OBJECT(UUIChatVirtualLayoutController)
};

/// Decides what `ChildAlignment` moves if a grid has too few items to fill one line. `GridElements` moves the items,
/// for example to the middle. `GridContainer` moves the whole line with its empty places. So the items stay at the
/// beginning of the line.
VANTREL_ENUM(GridAlignmentTypeId, int32_t, GridElements = 0, GridContainer = 1)

/// A grid whose items all have the size of the template. The player can scroll it vertically or horizontally.
class UUIGridVirtualLayout : public VirtualLayout {
    VANTREL_OBJECT(UUIGridVirtualLayout)
public:
    GridCorner StartPoint = GridCorner::UpperLeft;
    /// 0 for horizontal scrolling, 1 for vertical scrolling
    int32_t LayoutType = 1;
    GridAlignmentTypeId AlignmentType = GridAlignmentTypeId::GridElements;
    Vector2 Gap;
    /// The number of items per line. 0 means as many as fit.
    int32_t ElementsInColumn = 0;
    /// If true, the items grow until they fill the line. Works only with `ElementsInColumn`.
    bool ForceExpand = false;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

protected:
    int32_t Axis() const override { return LayoutType; }
    bool BeginsLow() const override;
    int32_t Lines() const override;
    Span SpanOf(int32_t line) const override;
    int32_t LineOf(int32_t item) const override { return item / ItemsPerLine(); }
    std::pair<int32_t, int32_t> ItemsOf(int32_t firstLine, int32_t endLine) const override;

private:
    int32_t OtherAxis() const noexcept { return 1 - LayoutType; }
    float AvailableLength() const;
    int32_t ItemsPerLine() const;
};

}
