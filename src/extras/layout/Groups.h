#pragma once

#include "engine/layout/LayoutGroup.h"

namespace vantrel {

/// The margin of a child in a `HorizontalGroup` or `VerticalGroup`. It makes the child smaller.
class Padding : public Component {
    VANTREL_OBJECT(Padding)
    Ref<RectOffset> Data = New<RectOffset>();

    /// Applies the margins of all children that the group has placed.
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

/// Places equal cells in the shape of an upside-down pyramid. For example, 13 cells with `MaxPerRow` 4 are placed in
/// centred rows of 4, 4, 3 and 2 cells.
class UUIPyramidLayout : public LayoutGroup {
    VANTREL_OBJECT(UUIPyramidLayout)
public:
    Vector2 Spacing;
    Vector2 CellSize{100, 100};
    /// The number of cells in a full row. Values below 2 count as 2.
    int32_t MaxPerRow = 2;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    int32_t CellsInFullRow() const { return std::max(MaxPerRow, 2); }
    std::vector<int32_t> Rows() const;
};

}
