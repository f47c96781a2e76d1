#pragma once

#include "engine/layout/LayoutGroup.h"

namespace vantrel {

/// A margin around one child of a `HorizontalGroup` or `VerticalGroup`, within its place.
class Padding : public Component {
    VANTREL_OBJECT(Padding)
    Ref<RectOffset> Data = New<RectOffset>();

    /// Those of all that the group has placed.
    static void Apply(const std::vector<Link<RectTransform>>& children, int32_t axis);
};

class HorizontalGroup : public HorizontalLayoutGroup {
    VANTREL_OBJECT(HorizontalGroup)
public:
    void Place(int32_t axis) override {
        HorizontalLayoutGroup::Place(axis);
        vantrel::Padding::Apply(Children, axis);
    }
};
class VerticalGroup : public VerticalLayoutGroup {
    VANTREL_OBJECT(VerticalGroup)
public:
    void Place(int32_t axis) override {
        VerticalLayoutGroup::Place(axis);
        vantrel::Padding::Apply(Children, axis);
    }
};

/// Children one after another, in as many rows as they need.
class UUIGridLayout : public LayoutGroup {
    VANTREL_OBJECT(UUIGridLayout)
public:
    Vector2 Spacing;
    /// Each row is aligned by itself, not all of them together.
    bool AlignEachRow = false;
    /// Rows are made as wide as the widest; the last one only if it is full.
    bool AdjustSpaces = false;
    /// How wide rows may be; its own width if absent.
    Link<RectTransform> MaxWidthSize;
    /// Children beyond are switched off. 0 for no limit.
    int32_t MaxRowsAmount = 0;
    /// Children are as wide as they want to be, not as they are.
    bool ChildControlSize = true;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    struct Row {
        std::vector<Link<RectTransform>> children;
        float width = 0, height = 0;
    };
    float Room() const;
    float WidestRow() const;
    float WidthOf(const RectTransform& child) const;
    void SwitchOffExcess();

    std::vector<Row> _rows;
    std::vector<Link<RectTransform>> _excess;  // beyond the limit, as the last pass has it
};

/// Equal cells in centred rows: full ones first, then each with one less.
class UUIPyramidLayout : public LayoutGroup {
    VANTREL_OBJECT(UUIPyramidLayout)
public:
    Vector2 Spacing;
    Vector2 CellSize{100, 100};
    int32_t MaxPerRow = 2;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    std::vector<int32_t> Rows() const;
};

/// As few rows as hold all children, which fill its width. They have equally many, or the later ones one more.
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
