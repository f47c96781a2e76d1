#pragma once

#include "engine/layout/LayoutGroup.h"

namespace vantrel {

/// A row for wide windows. If the row is wider than `MaxWidth`, its children use only the middle of the row.
class MiddleRow : public HorizontalLayoutGroup {
    VANTREL_OBJECT(MiddleRow)
public:
    float MaxWidth = 1400;

    void Place(int32_t axis) override;
};

/// A row of tabs. All tabs are equally wide if their captions fit. Otherwise tabs with long captions are wider, so that
/// all captions of the row have the same font size.
class TabRow : public MiddleRow {
    VANTREL_OBJECT(TabRow)
public:
    /// The preferred width of a tab is for the smallest font size of its caption. At the largest font size, the caption
    /// is wider by this factor.
    float MaxGrowth = 1.4f;

    void Place(int32_t axis) override;
};

/// Places children one after another and starts a new row when the current one is full.
class UUIGridLayout : public LayoutGroup {
    VANTREL_OBJECT(UUIGridLayout)
public:
    Vector2 Spacing;
    /// If true, `ChildAlignment` applies to each row. Otherwise it applies only to the widest row, and the other rows
    /// begin at the same x as that row.
    bool AlignEachRow = false;
    /// If true, the gaps grow until all rows are equally wide. The last row changes only if it is full.
    bool AdjustSpaces = false;
    /// The rows are at most as wide as this rectangle. If null, they are at most as wide as the layout itself.
    Link<RectTransform> MaxWidthSize;
    /// The maximum number of visible rows. Children in further rows are deactivated. 0 means no limit.
    int32_t MaxRowsAmount = 0;
    /// If true, the children get their preferred width. Otherwise they keep their width.
    bool ChildControlSize = true;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    struct Row {
        std::vector<Link<RectTransform>> children;
        float width = 0, height = 0;
    };
    float AvailableWidth() const;
    float WidestRow() const;
    void DivideIntoRows();
    float WidthOf(const RectTransform& child) const;
    void RemoveExcessRows();
    void SwitchOffExcess();

    std::vector<Row> _rows;
    std::vector<Link<RectTransform>> _excess;  // the children that didn't fit in the last computation
};

/// Shows equal cells as large as possible. Chooses the number of rows for this, and enlarges or shrinks its own node.
class FittingGrid : public LayoutGroup {
    VANTREL_OBJECT(FittingGrid)
public:
    Vector2 Spacing;
    Vector2 CellSize{100, 100};
    /// The group asks for the height that its cells need at this scale. If it gets less, they become even smaller.
    float MinScale = 0.5f;
    float MaxScale = 1;
    /// The group asks for the height of this many rows at most. 0 means no limit.
    int32_t MaxRows = 0;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    /// Returns the size of a number of cells with the gaps between them.
    Vector2 SizeOfCells(int32_t columns, int32_t rows) const;
    int32_t RowsWith(int32_t columns) const;
};

/// Places all children in as few rows as possible. The children fill the whole width. The last rows can have one child
/// more than the others.
class EvenRows : public LayoutGroup {
    VANTREL_OBJECT(EvenRows)
public:
    Vector2 Spacing;
    float RowHeight = 100;
    int32_t MaxPerRow = 4;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    int32_t RowCount() const { return (static_cast<int32_t>(Children.size()) + MaxPerRow - 1) / MaxPerRow; }
};

}
