#pragma once

#include "engine/layout/LayoutParts.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Arranges rectangles, in four passes over the tree below one of them: measure across, place across, measure up and
/// down, place up and down. Measuring asks what lies below first, placing what lies above.
class Layout {
public:
    /// Once before the next drawing, from the topmost group that this reaches.
    static void MarkForRebuild(const Link<RectTransform>& rect);
    /// Here and now, also from within a pass.
    static void Rebuild(const Link<RectTransform>& rect);
    /// Whether a pass is under way: what changes in it needn't be marked.
    static bool IsRebuilding() noexcept;

    // What the components of its node tell; 0 for what none tells.
    static float MinSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).min; }
    /// At least the minimum.
    static float PreferredSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).preferred; }
    static float FlexibleSize(const RectTransform& rect, int32_t axis) { return SizeOf(rect, axis).flexible; }
    static LayoutSize SizeOf(const RectTransform& rect, int32_t axis);

    /// Whether a group is to place it: active, and not ignored.
    static bool TakesPart(const RectTransform& rect);

    // The steps of a frame.
    static void RebuildMarked();
    static void Clear();

private:
    static void Place(RectTransform& rect, int32_t axis);
};

}
