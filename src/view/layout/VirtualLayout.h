#pragma once

#include "engine/layout/LayoutGroup.h"
#include "engine/widgets/ScrollView.h"
#include "view/binding/families/ContextListBinding.h"

namespace vantrel {

/// A list that has views only for what can be seen of it. `VirtualLayoutOnCameraBinding` gives it its items.
class IVirtualLayoutOnCameraController : public Interface {
public:
    /// The last item can be seen whole: time to load more.
    virtual Notice<int32_t>& OnLastIndexReached() = 0;
    /// Scrolls to an item.
    virtual void SetItemIndexSelected(int32_t index) = 0;
    virtual void SetCollectionContexts(const Ref<IContextCollection>& items) = 0;
    /// Back to its beginning.
    virtual void ResetLayout() = 0;
    virtual void MovePrev() = 0;
    virtual void MoveNext() = 0;
};

/// The views of neighbouring items. Those that aren't needed wait to be used again.
class UUIVirtualLayoutPoolManager {
public:
    /// Views for these items, and for no others. True if any came or went.
    bool Show(const Ref<IContextCollection>& items, int32_t first, int32_t end, const Link<SceneNode>& parent,
              const Link<SceneNode>& itemTemplate);
    const std::vector<Link<ItemDataContext>>& Views() const noexcept { return _views; }
    /// The items stand so many places further on by now.
    void Renumber(int32_t by);

private:
    std::vector<Link<ItemDataContext>> _views, _spare;
};

/// Base of long lists and grids. It follows the nearest scroll view above, wherever it stands in its content, and is as
/// large as all items together. Its items stand in lines; where these lie is told from its beginning.
class VirtualLayout : public Implements<LinearLayoutGroup, IVirtualLayoutOnCameraController> {
    VANTREL_OBJECT(VirtualLayout)
public:
    Link<SceneNode> Template;
    /// So many lines more than can be seen, on each side.
    int32_t ExtraItems = 2;

    Notice<int32_t>& OnLastIndexReached() override { return _onLastIndexReached; }
    void SetItemIndexSelected(int32_t index) override {
        _wanted = index < 0 ? std::nullopt : std::optional(index);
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
    /// It begins at the left or at the bottom.
    virtual bool BeginsLow() const { return false; }
    virtual int32_t Lines() const = 0;
    virtual Span SpanOf(int32_t line) const = 0;
    virtual int32_t LineOf(int32_t item) const = 0;
    /// From the first item to the one behind the last.
    virtual std::pair<int32_t, int32_t> ItemsOf(int32_t firstLine, int32_t endLine) const = 0;

    int32_t Count() const { return _items ? _items->Count() : 0; }
    /// With the padding at both ends.
    float Length() const;
    float PaddingAtStart() const;
    Vector2 SizeOfTemplate() const;
    const std::vector<Link<ItemDataContext>>& Views() const noexcept { return _pool.Views(); }
    void Renumber(int32_t by) { _pool.Renumber(by); }
    void PlaceOnLine(RectTransform& item, int32_t line) const;
    /// What can be seen of the way; also before its beginning and behind its end.
    Span Seen() const;
    int32_t LineAt(float place) const;
    /// Its items lie so much further from its beginning, but are to stay where they are seen.
    void Shift(float way);

    /// After the scroll view.
    int32_t HookOrder() const noexcept override { return 1; }
    void WhenEnabled() override;
    void EachFrameLate() override;

private:
    Vector2 Move(float way) const;
    void Scroll(float way);

    Ref<IContextCollection> _items;
    UUIVirtualLayoutPoolManager _pool;
    Notice<int32_t> _onLastIndexReached;
    Link<ScrollView> _scroll;
    std::optional<int32_t> _wanted;
    int32_t _toldCount = 0;
};

/// Where a list begins.
VANTREL_ENUM(PivotType, int32_t, Top = 0, Bottom = 1)

/// A column of items, each as high as its view wants to be.
class UUIVirtualLayoutController : public VirtualLayout {
    VANTREL_OBJECT(UUIVirtualLayoutController)
public:
    /// `Bottom` has the last item at the bottom, as a chat.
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
    void Recount();
    /// Of the first line in sight; absent when there is none.
    Link<ItemDataContext> FirstSeen() const;
    bool IsPlaced(const Link<ItemDataContext>& view) const {
        return view && view->Index >= 0 && view->Index < Lines();
    }

    std::vector<float> _heights;  // by item; those not seen yet are taken to be as usual
    std::vector<float> _starts;   // by line
    float _usualHeight = 0;
};

class UUIChatVirtualLayoutController : public UUIVirtualLayoutController {
    VANTREL_OBJECT(UUIChatVirtualLayoutController)
};

/// How many items count when a line is aligned: those that are there, or as many as fit.
VANTREL_ENUM(GridAlignmentTypeId, int32_t, GridElements = 0, GridContainer = 1)

/// Items of the template's size in lines, which follow one another up and down or across.
class UUIGridVirtualLayout : public VirtualLayout {
    VANTREL_OBJECT(UUIGridVirtualLayout)
public:
    GridCorner StartPoint = GridCorner::UpperLeft;
    /// 0 is scrolled across, 1 up and down.
    int32_t LayoutType = 1;
    GridAlignmentTypeId AlignmentType = GridAlignmentTypeId::GridElements;
    Vector2 Gap;
    /// Items in a line; below 1 as many as fit.
    int32_t ElementsInColumn = 0;
    /// So many share the whole line.
    bool ForceExpand = false;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

protected:
    int32_t Axis() const override { return LayoutType; }
    bool BeginsLow() const override;
    int32_t Lines() const override;
    Span SpanOf(int32_t line) const override;
    int32_t LineOf(int32_t item) const override { return item / InLine(); }
    std::pair<int32_t, int32_t> ItemsOf(int32_t firstLine, int32_t endLine) const override;

private:
    int32_t Across() const noexcept { return 1 - LayoutType; }
    float Room() const;
    int32_t InLine() const;
};

}
