#pragma once

#include "engine/layout/Layout.h"
#include "engine/math/RectOffset.h"
#include "engine/text/TextAnchor.h"

namespace vantrel {

/// The base class of components that arrange the children of their node. Subclasses can override single steps.
class LayoutGroup : public Implements<Component, ILayoutElement, ILayoutGroup> {
    VANTREL_OBJECT(LayoutGroup)
public:
    const Ref<RectOffset>& Padding() const noexcept { return _padding; }
    void SetPadding(const Ref<RectOffset>& padding);
    TextAnchor ChildAlignment() const noexcept { return _childAlignment; }
    void SetChildAlignment(TextAnchor alignment) { Change(_childAlignment, alignment); }

    /// Computes the total size of the children. The layout measures the widths (axis 0) before the heights, so the call
    /// for axis 0 also updates `Children`.
    void Measure(int32_t axis) override;
    void Place(int32_t axis) override {}
    /// Returns the total size of the children, which `Measure` has computed.
    LayoutSize SizeOn(int32_t axis) const override { return _totals[axis]; }

    RectTransform& Rectangle() const;

protected:
    /// The children to place, in their order.
    std::vector<Link<RectTransform>> Children;

    virtual void GatherChildren();
    void SetTotals(int32_t axis, const LayoutSize& totals) { _totals[axis] = totals; }
    /// Returns the distance from the left or upper edge to the first child. `required` is the total size of all
    /// children without padding.
    float StartOffset(int32_t axis, float required) const;
    /// Returns where the children are aligned: 0 for left or top, 0.5 for the middle, 1 for right or bottom.
    float AlignmentOn(int32_t axis) const noexcept;
    int32_t PaddingOn(int32_t axis) const noexcept { return axis == 0 ? _padding->Horizontal() : _padding->Vertical(); }
    int32_t PaddingBefore(int32_t axis) const noexcept { return axis == 0 ? _padding->Left : _padding->Top; }
    /// Sets the position and the size of a child along one axis. `position` is the distance from the left or upper
    /// edge.
    static void PlaceChild(RectTransform& child, int32_t axis, float position, float size);
    /// Sets only the position of a child along one axis. The child keeps its size.
    static void PlaceChild(RectTransform& child, int32_t axis, float position);

    template <class T>
    void Change(T& value, const T& wanted) {
        if (value == wanted) return;
        value = wanted;
        MarkForRebuild();
    }
    void MarkForRebuild();

    void WhenEnabled() override { MarkForRebuild(); }
    void WhenDisabled() override;
    void WhenChildrenChanged() override { MarkForRebuild(); }
    void WhenAnimated() override { MarkForRebuild(); }
    /// Asks for a rebuild, which arranges the children again. This isn't necessary if the parent has a layout group
    /// too, because the rebuild of the parent includes this group.
    void WhenRectangleChanged() override;

private:
    Ref<RectOffset> _padding = New<RectOffset>();
    TextAnchor _childAlignment = TextAnchor::UpperLeft;
    LayoutSize _totals[2] = {{0, 0, 0}, {0, 0, 0}};
};

/// Arranges the children in a row or a column.
class LinearLayoutGroup : public LayoutGroup {
    VANTREL_OBJECT(LinearLayoutGroup)
public:
    float Spacing() const noexcept { return _spacing; }
    void SetSpacing(float spacing) { Change(_spacing, spacing); }
    // If true, the children share the remaining space.
    bool ExpandsWidth() const noexcept { return _expandsWidth; }
    void SetExpandsWidth(bool expands) { Change(_expandsWidth, expands); }
    bool ExpandsHeight() const noexcept { return _expandsHeight; }
    void SetExpandsHeight(bool expands) { Change(_expandsHeight, expands); }

protected:
    /// Computes the size that the children need along this axis. `isVertical` is true for a column and false for a row.
    void MeasureAlong(int32_t axis, bool isVertical);
    /// Gives the children their places and sizes along this axis.
    void PlaceAlong(int32_t axis, bool isVertical);
    void GatherChildren() override;

private:
    LayoutSize ChildSize(const RectTransform& child, int32_t axis) const;

    float _spacing = 0;
    bool _expandsWidth = true;
    bool _expandsHeight = true;
    // If true, the children get their preferred size. Otherwise they keep their size.
    bool _controlsWidth = true;
    bool _controlsHeight = true;
    bool _isReversed = false;
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
    VANTREL_OBJECT(HorizontalLayoutGroup)
public:
    void Measure(int32_t axis) override;
    void Place(int32_t axis) override { PlaceAlong(axis, /*isVertical=*/false); }
};

class VerticalLayoutGroup : public LinearLayoutGroup {
    VANTREL_OBJECT(VerticalLayoutGroup)
public:
    void Measure(int32_t axis) override;
    void Place(int32_t axis) override { PlaceAlong(axis, /*isVertical=*/true); }
};

/// The corner in which a grid begins.
VANTREL_ENUM(GridCorner, int32_t, UpperLeft = 0, UpperRight = 1, LowerLeft = 2, LowerRight = 3)
VANTREL_ENUM(GridConstraint, int32_t, Flexible = 0, FixedColumns = 1, FixedRows = 2)

/// Arranges the children in a grid of equal cells.
class GridLayoutGroup : public LayoutGroup {
    VANTREL_OBJECT(GridLayoutGroup)
public:
    Vector2 CellSize() const noexcept { return _cellSize; }
    void SetCellSize(Vector2 size) { Change(_cellSize, size); }
    Vector2 Spacing() const noexcept { return _spacing; }
    void SetSpacing(Vector2 spacing) { Change(_spacing, spacing); }
    void SetStartCorner(GridCorner corner) { Change(_startCorner, corner); }
    /// 0 fills the grid row by row, 1 column by column.
    void SetStartAxis(int32_t axis) { Change(_startAxis, axis); }
    GridConstraint Constraint() const noexcept { return _constraint; }
    void SetConstraint(GridConstraint constraint) { Change(_constraint, constraint); }
    /// The number of columns for `GridConstraint::FixedColumns`, or the number of rows for `FixedRows`.
    void SetConstraintCount(int32_t count) { Change(_constraintCount, std::max(count, 1)); }

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    /// Returns how many cells fit into the width or the height.
    int32_t FittingCells(int32_t axis) const noexcept;

    Vector2 _cellSize{100, 100};
    Vector2 _spacing;
    GridCorner _startCorner = GridCorner::UpperLeft;
    int32_t _startAxis = 0;
    GridConstraint _constraint = GridConstraint::Flexible;
    int32_t _constraintCount = 2;
};

}
