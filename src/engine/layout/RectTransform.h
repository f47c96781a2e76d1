#pragma once

#include <array>
#include <vector>

#include "engine/math/Rect.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_ENUM(RectEdge, int32_t, Left = 0, Right = 1, Top = 2, Bottom = 3)

/// The placement of what lies in a rectangle: screens and their widgets. Its edges hang on two anchors, which are parts
/// of the parent's rectangle from (0, 0) at the lower left to (1, 1); its size grows and shrinks around its pivot, a
/// part of its own rectangle.
///
/// Where an axis is told, 0 is across and 1 is up and down.
class RectTransform final : public Transform {
    VANTREL_OBJECT(RectTransform)
public:
    /// Relative to the pivot.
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
    /// The pivot's place, from the point between the anchors that corresponds to it.
    Vector2 AnchoredPosition() const noexcept { return _anchoredPosition; }
    void SetAnchoredPosition(Vector2 position) { Set(_anchoredPosition, position); }
    /// By how much it is larger than the space between its anchors: its size, where they meet.
    Vector2 SizeDelta() const noexcept { return _sizeDelta; }
    void SetSizeDelta(Vector2 size) { Set(_sizeDelta, size); }
    /// The lower left corner, from the lower left anchor.
    Vector2 OffsetMin() const noexcept { return _anchoredPosition - _sizeDelta * _pivot; }
    void SetOffsetMin(Vector2 offset);
    /// The upper right corner, from the upper right anchor.
    Vector2 OffsetMax() const noexcept { return _anchoredPosition + _sizeDelta * (Vector2{1, 1} - _pivot); }
    void SetOffsetMax(Vector2 offset);

    /// Makes it so large, around its pivot, wherever its anchors are.
    void SetSize(int32_t axis, float size);
    /// Anchors it to an edge of the parent, at this distance from it and so large.
    void SetInsetAndSize(RectEdge edge, float inset, float size);

    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const noexcept;
    std::array<Vector3, 4> WorldCorners() const noexcept;

    /// The rectangle that it lies in. Null when that is no rectangle, or there is nothing above.
    RectTransform* ParentRect() const noexcept;
    /// Of a node; null when it isn't placed as a rectangle.
    static RectTransform* Of(const SceneNode* node) noexcept;

    /// So that all other hooks find it measured.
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
    void TakeOver(const Transform& before) override;

    void Set(Vector2& value, Vector2 wanted);
    /// Works its rectangle out anew, with those below it if it is another one than before.
    void Refresh();
    void Refresh(std::vector<Ref<SceneNode>>& changed);
    void Measure() const noexcept;
    /// Where the pivot is at an anchored position of nothing.
    Vector2 AnchorPoint() const noexcept;

    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    mutable vantrel::Rect _rect;
    mutable bool _isMeasured = false;
    bool _isMarked = false;  // for a rebuild of the layout
};

}
