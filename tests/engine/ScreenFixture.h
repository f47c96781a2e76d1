#pragma once

#include "engine/RectFixture.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"

namespace vantrel {

/// A test with a screen of 400 x 300 pixels that can be touched. A canvas fills the screen.
class ScreenFixture : public RectFixture {
protected:
    ScreenFixture() {
        Screen::SetSize(400, 300);
        canvas = SceneNode::Create("Canvas")->Add<Canvas>();
        screen = RectTransform::Of(canvas->Node().Get());
    }

    /// Adds a control that covers these pixels, counted from the lower left corner of the screen.
    template <class T = Graphic>
    Link<T> AddWidget(const String& name, const Rect& pixels, const Link<RectTransform>& parent = nullptr) {
        const auto rect = AddRect(name, parent ? parent : screen, pixels.Size());
        rect->SetPivot({0, 0});
        rect->SetPosition({pixels.x, pixels.y, 0});
        return rect->Node()->Add<T>();
    }

    // Each of these functions plays at least one frame.
    void Press(Vector2 at) { Touch(TouchPhase::Began, at); }
    void MoveTo(Vector2 to) { Touch(TouchPhase::Moved, to); }
    void Release() { Touch(TouchPhase::Ended, finger); }
    void Tap(Vector2 at) {
        Press(at);
        Release();
    }
    void PressKey(InputKey key) {
        Input::ReportKey(key);
        Frame();
    }
    void Type(const String& text) {
        Input::ReportText(text);
        Frame();
    }

    Link<Canvas> canvas;
    Link<RectTransform> screen;

private:
    void Touch(TouchPhase phase, Vector2 at) {
        finger = at;
        Input::ReportTouch(0, phase, at);
        Frame();
    }

    Vector2 finger;
};

}
