#pragma once

#include "engine/layout/RectTransform.h"
#include "view/shell/Popup.h"

namespace vantrel {

class Camera;

/// At which edge of what it explains a tooltip points.
VANTREL_ENUM(DescriptionPopupAlignes, int32_t, Top = 0, Bottom = 1)

/// What a tooltip is opened with.
class TooltipState : public Object {
public:
    Link<RectTransform> Target;
    DescriptionPopupAlignes Align = DescriptionPopupAlignes::Top;
    /// Seconds.
    float LifeTime = 5;
    /// The record for its context.
    Ref<Object> Content;
};

/// A bubble beside something on the screen, which it explains. It goes after a while, when it is tapped, or as soon as
/// that other thing isn't to be seen any more. `Controls/TooltipBase` has its look.
///
/// Opened with the record of its context alone, it stands in the middle until it is tapped.
class TooltipPopup : public Popup {
    VANTREL_OBJECT(TooltipPopup)
    Link<RectTransform> Tooltip, Arrow;

    void OnTap() { CloseSelf(); }

    /// The middle of a bubble whose arrow is at `arrow`, in a room from 0 to its width: that of the room as long as the
    /// bubble still covers the arrow, otherwise as near to the arrow as it fits.
    static float PlaceBubble(float arrow, float arrowWidth, float bubbleWidth, float roomWidth) noexcept;

protected:
    void TakeState(const Ref<Object>& state) override;
    void EachFrame() override;
    void EachFrameLate() override;

private:
    void Place() const;

    Ref<TooltipState> _state;
    float _left = 0;
    bool _isPlaced = false;
};

}
