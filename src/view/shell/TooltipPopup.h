#pragma once

#include "engine/layout/RectTransform.h"
#include "view/shell/Popup.h"

namespace vantrel {

class Camera;

/// The side of the target on which the tooltip appears.
VANTREL_ENUM(DescriptionPopupAlignment, int32_t, Top = 0, Bottom = 1)

/// Says what a tooltip explains (`Target`), where it appears and what it shows.
class TooltipState : public Object {
public:
    Link<RectTransform> Target;
    DescriptionPopupAlignment Align = DescriptionPopupAlignment::Top;
    /// The tooltip stays visible for this time, in seconds.
    float LifeTime = 5;
    /// What the tooltip shows. `SetState` passes this object to the tooltip's context.
    Ref<Object> Content;
};

/// A bubble that explains something on the screen. It disappears after a while, when the player taps it or touches
/// something else, or when the target moves or is no longer visible. `Controls/TooltipBase` defines its look.
///
/// If it is opened with another state than `TooltipState`, it appears in the middle of the screen and stays until the
/// player taps it.
class TooltipPopup : public Popup {
    VANTREL_OBJECT(TooltipPopup)
    Link<RectTransform> Tooltip, Arrow;

    void OnTap() { CloseSelf(); }

    /// Returns the horizontal position for the centre of the bubble. `arrow` is the horizontal position of the arrow,
    /// which points at the target. The bubble is in the middle of the screen if the arrow touches it there. Otherwise,
    /// it moves towards the arrow.
    static float PlaceBubble(float arrow, float arrowWidth, float bubbleWidth, float screenWidth) noexcept;

protected:
    void SetState(const Ref<Object>& state) override;
    void EachFrame() override;
    void EachFrameLate() override;

private:
    void CloseIfTouchedBeside();
    void Place() const;
    Vector2 GetTargetPosition() const;

    Ref<TooltipState> _state;
    /// The position of the target on the screen when the tooltip opened, in pixels.
    Vector2 _startPosition;
    float _remainingTime = 0;
    bool _isPlaced = false;
};

}
