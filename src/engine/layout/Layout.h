#pragma once

#include "engine/layout/LayoutParts.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Computes positions and sizes of rectangles in four steps: measure widths, set widths, measure heights, set heights.
/// Measuring starts with the lowest children and setting with the highest parent.
class Layout {
public:
    /// Call this after a change that affects the layout of the rectangle, for example a longer text. Before the next
    /// frame is drawn, the layout is rebuilt once, including the groups around the rectangle.
    static void MarkForRebuild(const Link<RectTransform>& rect);
    /// Rebuilds the layout immediately. You can also call this during a rebuild.
    static void Rebuild(const Link<RectTransform>& rect);
    /// Returns true while layouts are being rebuilt. If the rectangle of a component changes during this time, the
    /// change usually comes from the rebuild itself and doesn't need another one.
    static bool IsRebuilding() noexcept;

    // Sizes that the components of the node ask for. A size is 0 if none of them sets it.
    static float MinSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).min; }
    /// Returns the size that the rectangle gets if there is enough space. It is never smaller than `MinSize`.
    static float PreferredSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).preferred; }
    /// Returns how much the rectangle grows if a group has more space than its children prefer. A child with the value
    /// 2 grows twice as much as a child with the value 1. A child with the value 0 doesn't grow.
    static float FlexibleSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).flexible; }
    static LayoutSize SizeOf(const RectTransform& rect, int32_t axis);

    /// Returns true if a group must place this rectangle. Inactive and ignored rectangles aren't placed.
    static bool IsArranged(const RectTransform& rect);

    /// Rebuilds the layouts for which `MarkForRebuild` was called. Called in each frame.
    static void RebuildMarked();
    /// Forgets which layouts must be rebuilt. Called after each test.
    static void Clear();

private:
    static void Place(RectTransform& rect, int32_t axis);
};

}
