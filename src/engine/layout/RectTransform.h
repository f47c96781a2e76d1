#pragma once

#include <array>
#include <vector>

#include "engine/math/Rect.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_ENUM(RectEdge, int32_t, Left = 0, Right = 1, Top = 2, Bottom = 3)

/// The position and the size of a node on a screen or in a widget. They are relative to two anchors. An anchor is a
/// point of the parent's rectangle, from (0, 0) in the lower left corner to (1, 1) in the upper right one. If both
/// anchors are equal, the size is fixed. If they are (0, 0) and (1, 1), the rectangle grows with its parent.
///
/// The pivot is a point of the rectangle itself, also from (0, 0) to (1, 1). If the size changes, the pivot stays in
/// its place.
///
/// Axis 0 is horizontal and axis 1 is vertical.
class RectTransform final : public Transform {
    VANTREL_OBJECT(RectTransform)
public:
    /// The rectangle in the coordinates of the node. The pivot is at (0, 0).
    const vantrel::Rect& Rect() const noexcept;
    Vector2 Size() const noexcept { return Rect().Size(); }
    float Width() const noexcept { return Rect().width; }
    float Height() const noexcept { return Rect().height; }

    Vector2 AnchorMin() const noexcept { return _anchorMin; }
    void SetAnchorMin(Vector2 anchor) { Set(_anchorMin, anchor); }
    Vector2 AnchorMax() const noexcept { return _anchorMax; }
    void SetAnchorMax(Vector2 anchor) { Set(_anchorMax, anchor); }
    Vector2 Pivot() const noexcept { return _pivot; }
    void SetPivot(Vector2 pivot) { Set(_pivot, pivot); }
    /// The position of the pivot relative to the anchors. If the anchors differ, the pivot decides which point between
    /// them is used: `AnchorMin` for the pivot (0, 0), the middle for (0.5, 0.5), and `AnchorMax` for (1, 1).
    Vector2 AnchoredPosition() const noexcept { return _anchoredPosition; }
    void SetAnchoredPosition(Vector2 position) { Set(_anchoredPosition, position); }
    /// The size minus the distance between the anchors. If both anchors are equal, it is the size itself.
    Vector2 SizeDelta() const noexcept { return _sizeDelta; }
    void SetSizeDelta(Vector2 size) { Set(_sizeDelta, size); }
    /// The lower left corner relative to the lower left anchor.
    Vector2 OffsetMin() const noexcept { return _anchoredPosition - _sizeDelta * _pivot; }
    void SetOffsetMin(Vector2 offset);
    /// The upper right corner relative to the upper right anchor.
    Vector2 OffsetMax() const noexcept { return _anchoredPosition + _sizeDelta * (Vector2{1, 1} - _pivot); }
    void SetOffsetMax(Vector2 offset);

    /// Changes the size. The anchors and the position of the pivot don't change.
    void SetSize(int32_t axis, float size);
    /// Attaches the rectangle to an edge of the parent. `inset` is the distance from this edge. `size` is the width if
    /// the edge is on the left or right, and otherwise the height.
    void SetInsetAndSize(RectEdge edge, float inset, float size);

    /// Lower left, upper left, upper right and lower right corner.
    std::array<Vector3, 4> LocalCorners() const noexcept;
    std::array<Vector3, 4> WorldCorners() const noexcept;

    /// Returns the rectangle of the parent node. Returns null if the parent has none or if there is no parent.
    RectTransform* ParentRect() const noexcept;
    /// Returns the rectangle of the node. Returns null if the node has another type of transform.
    static RectTransform* Of(const SceneNode* node) noexcept;

    /// The engine calls the hooks of this component before those of all others. So the other components already know
    /// the size, for example in `WhenCreated`.
    int32_t HookOrder() const noexcept override { return INT32_MIN; }

private:
    friend class Layout;

    void WhenCreated() override { Refresh(); }
    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenParentChanged() override { Refresh(); }
    void WhenAnimated() override {
        MarkStale();
        Refresh();
    }
    void WhenPlaced() override;
    void CopyPlacement(const Transform& before) override;

    void Set(Vector2& value, Vector2 wanted);
    /// Computes the rectangle again. If it has changed, also computes the rectangles of the nodes below.
    void Refresh();
    void Refresh(std::vector<Ref<SceneNode>>& changed);
    void Measure() const noexcept;
    /// The position of the pivot if `AnchoredPosition` is (0, 0).
    Vector2 AnchorPoint() const noexcept;

    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    mutable vantrel::Rect _rect;
    mutable bool _isMeasured = false;
    bool _isMarked = false;  // true if the layout must rebuild it
};

}
