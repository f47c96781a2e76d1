#pragma once

#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

/// To where values grow.
VANTREL_ENUM(SliderDirection, int32_t, LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3)

/// Base of what has a handle that a finger moves along an axis. One that moves across it scrolls the page instead.
class HandleWidget : public Implements<Selectable, ITakesBeginDrag, ITakesDrag, ITakesMove> {
    VANTREL_OBJECT(HandleWidget)
public:
    /// Its parent's rectangle is the way along which it goes.
    Link<RectTransform> HandleRect;
    SliderDirection Direction = SliderDirection::LeftToRight;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnMove(MoveEvent& event) override;

protected:
    int32_t Axis() const noexcept { return Direction <= SliderDirection::RightToLeft ? 0 : 1; }
    bool IsReversed() const noexcept {
        return Direction == SliderDirection::RightToLeft || Direction == SliderDirection::TopToBottom;
    }
    /// Lets a rectangle reach over this part of the way, from 0 to 1.
    void Anchor(const Link<RectTransform>& rect, float from, float to) const;

    /// How much of the way the handle itself takes.
    virtual float HandlePart() const { return 0; }
    virtual float Part() const = 0;
    /// From 0 to 1.
    virtual void SetPart(float part) = 0;
    /// A key wants it to go on or back.
    virtual void Step(int32_t direction) = 0;

private:
    void Follow(const PointerEvent& event);

    float _grip = 0;  // from the middle of the handle to where the finger holds it
    bool _isAwaited = false;  // there, once it is known that the finger doesn't scroll
};

class Slider : public HandleWidget {
    VANTREL_OBJECT(Slider)
public:
    /// Reaches from the beginning to the handle.
    Link<RectTransform> FillRect;
    NodeEvent<float> OnValueChanged{"Slider.OnValueChanged"};

    float Value() const noexcept { return _value; }
    void SetValue(float value) { Set(value, true); }
    float MinValue() const noexcept { return _minValue; }
    void SetMinValue(float value);
    float MaxValue() const noexcept { return _maxValue; }
    void SetMaxValue(float value);
    bool HasWholeNumbers() const noexcept { return _wholeNumbers; }
    void SetWholeNumbers(bool whole);
    void Refresh() override;

protected:
    /// Through which every change passes.
    virtual void Set(float value, bool tellsIt);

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
    /// Into how many places the way is divided; 0 for none.
    int32_t Steps = 0;
    NodeEvent<float> OnValueChanged{"ScrollBar.OnValueChanged"};

    /// From 0 to 1.
    float Value() const noexcept { return _value; }
    void SetValue(float value) { Set(value, true); }
    /// The handle's part of the way.
    float Size() const noexcept { return _size; }
    void SetSize(float size);
    void Refresh() override;

protected:
    virtual void Set(float value, bool tellsIt);

    float HandlePart() const override { return _size; }
    float Part() const override { return _value; }
    void SetPart(float part) override { Set(part, true); }
    void Step(int32_t direction) override;

private:
    void Show() const;

    float _value = 0;
    float _size = 0.2f;
};

}
