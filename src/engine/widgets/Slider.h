#pragma once

#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

/// The direction in which the value grows.
VANTREL_ENUM(SliderDirection, int32_t, LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3)

/// The base class of sliders and scroll bars. Their handle moves along one axis. If the player drags at a right angle
/// to this axis, the page is scrolled instead.
class HandleWidget
    : public Implements<Selectable, IHandlesPointerClick, IHandlesBeginDrag, IHandlesDrag, IHandlesMove> {
    VANTREL_OBJECT(HandleWidget)
public:
    /// The part that the player drags. It moves inside the rectangle of its parent.
    Link<RectTransform> HandleRect;
    SliderDirection Direction = SliderDirection::LeftToRight;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnMove(MoveEvent& event) override;

protected:
    int32_t Axis() const noexcept { return Direction <= SliderDirection::RightToLeft ? 0 : 1; }
    bool IsReversed() const noexcept {
        return Direction == SliderDirection::RightToLeft || Direction == SliderDirection::TopToBottom;
    }
    /// Stretches `rect` along the bar from `from` to `to`. 0 is the start of the bar and 1 is its end.
    void Anchor(const Link<RectTransform>& rect, float from, float to) const;

    /// Returns the length of the handle. 1 is the length of the whole bar.
    virtual float HandlePart() const { return 0; }
    /// Returns the position of the handle on the bar. 0 is the start of the bar and 1 is its end.
    virtual float Part() const = 0;
    /// Moves the handle to a position on the bar. 0 is the start of the bar and 1 is its end.
    virtual void SetPart(float part) = 0;
    /// Called when the player presses an arrow key. `direction` is 1 or -1.
    virtual void Step(int32_t direction) = 0;

private:
    void MoveHandleTo(const PointerEvent& event);

    float _grip = 0;  // the distance between the finger and the middle of the handle
    Vector2 _slip;  // how far the finger had moved when the drag began, in pixels
    bool _waitsForDrag = false;  // true if the handle must wait until it is clear that the player isn't scrolling
};

class Slider : public HandleWidget {
    VANTREL_OBJECT(Slider)
public:
    /// The filled part of the slider. It extends from the start of the slider to the handle.
    Link<RectTransform> FillRect;
    NodeEvent<float> OnValueChanged{"Slider.OnValueChanged"};

    float Value() const noexcept { return _value; }
    void SetValue(float value) { Set(value, /*raisesEvent=*/true); }
    float MinValue() const noexcept { return _minValue; }
    void SetMinValue(float value);
    float MaxValue() const noexcept { return _maxValue; }
    void SetMaxValue(float value);
    void SetWholeNumbers(bool whole);
    void Refresh() override;

protected:
    /// Sets the value. All changes go through this function, so subclasses can override it.
    virtual void Set(float value, bool raisesEvent);

    float Part() const override;
    void SetPart(float part) override;
    void Step(int32_t direction) override;

private:
    void Show() const;

    float _minValue = 0;
    float _maxValue = 1;
    bool _wholeNumbers = false;
    float _value = 0;
};

class ScrollBar : public HandleWidget {
    VANTREL_OBJECT(ScrollBar)
public:
    /// The number of positions of the handle. 0 means no fixed positions.
    int32_t Steps = 0;
    NodeEvent<float> OnValueChanged{"ScrollBar.OnValueChanged"};

    /// The position of the handle, from 0 to 1.
    float Value() const noexcept { return _value; }
    void SetValue(float value) { Set(value, /*raisesEvent=*/true); }
    /// The length of the handle. 1 is the length of the whole bar.
    float Size() const noexcept { return _size; }
    void SetSize(float size);
    void Refresh() override;

protected:
    virtual void Set(float value, bool raisesEvent);

    float HandlePart() const override { return _size; }
    float Part() const override { return _value; }
    void SetPart(float part) override { Set(part, /*raisesEvent=*/true); }
    void Step(int32_t direction) override;

private:
    void Show() const;

    float _value = 0;
    float _size = 0.2f;
};

}
