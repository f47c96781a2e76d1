#pragma once

#include "engine/layout/Layout.h"

namespace vantrel {

/// Sets the size of its node in a layout. Its values replace the sizes that other components of the node ask for. A
/// value of -1 isn't set and replaces nothing.
class LayoutElement : public Implements<Component, ILayoutElement, ILayoutIgnorer> {
    VANTREL_OBJECT(LayoutElement)
public:
    float MinSize(int32_t axis) const noexcept { return axis == 0 ? _minWidth : _minHeight; }
    void SetMinSize(int32_t axis, float size) { Change(axis == 0 ? _minWidth : _minHeight, size); }
    float PreferredSize(int32_t axis) const noexcept { return axis == 0 ? _preferredWidth : _preferredHeight; }
    void SetPreferredSize(int32_t axis, float size) { Change(axis == 0 ? _preferredWidth : _preferredHeight, size); }
    float FlexibleSize(int32_t axis) const noexcept { return axis == 0 ? _flexibleWidth : _flexibleHeight; }
    void SetFlexibleSize(int32_t axis, float size) { Change(axis == 0 ? _flexibleWidth : _flexibleHeight, size); }

    LayoutSize SizeOn(int32_t axis) const override { return {MinSize(axis), PreferredSize(axis), FlexibleSize(axis)}; }
    int32_t LayoutPriority() const override { return _priority; }
    void SetLayoutPriority(int32_t priority) { Change(_priority, priority); }
    bool IgnoresLayout() const override { return _ignoresLayout; }
    void SetIgnoresLayout(bool ignores) { Change(_ignoresLayout, ignores); }

protected:
    /// Sets a field. If its value changes, the layout is rebuilt before the next frame is drawn.
    template <class T>
    void Change(T& value, const T& wanted) {
        if (value == wanted) return;
        value = wanted;
        MarkForRebuild();
    }
    void MarkForRebuild();

    void WhenEnabled() override { MarkForRebuild(); }
    void WhenDisabled() override { MarkForRebuild(); }
    void WhenAnimated() override { MarkForRebuild(); }

private:
    // -1 means that a size isn't set.
    float _minWidth = -1;
    float _minHeight = -1;
    float _preferredWidth = -1;
    float _preferredHeight = -1;
    float _flexibleWidth = -1;
    float _flexibleHeight = -1;
    int32_t _priority = 1;  // higher than that of other components, so that these values replace theirs
    bool _ignoresLayout = false;
};

VANTREL_ENUM(SizeFit, int32_t, None = 0, MinSize = 1, PreferredSize = 2)

/// Gives its node the minimum or the preferred size that the other components of the node ask for. For example, the
/// rectangle of a text can grow with the text.
class SizeFitter final : public Implements<Component, ILayoutController> {
    VANTREL_OBJECT(SizeFitter)
public:
    SizeFit Fit(int32_t axis) const noexcept { return axis == 0 ? _width : _height; }
    void SetFit(int32_t axis, SizeFit fit);

    void Place(int32_t axis) override;

private:
    void MarkForRebuild();
    void WhenEnabled() override { MarkForRebuild(); }
    void WhenRectangleChanged() override;
    void WhenAnimated() override { MarkForRebuild(); }

    SizeFit _width = SizeFit::None;
    SizeFit _height = SizeFit::None;
};

}
